#pragma once
#include "items/Container.h"

namespace Vaziza {

// What the shop knows of an item besides its price.
struct ItemDetails {
  Ref<GameItem> Item;
  std::vector<std::string> AvailableInGrabs, AvailableInSales, InspiredBy;
  std::string ItemDescriptionKey;
  std::optional<Vaziza::ContainerDetails> ContainerDetails;
  std::string OwnerName, GiftedByUserId, GiftedByUserName;
  std::optional<Vaziza::ListingMetadata> ListingMetadata;

  static ItemDetails Read(const fbs::networking::socket::shop::GetItemDetailsResponse& response);
};

// How much of each rarity there is among items. What is worth gold counts as that.
struct GameItemRarityCount {
  int64_t LegendaryCount = 0, EpicCount = 0, RareCount = 0, UncommonCount = 0, CommonCount = 0, NoneCount = 0,
          GoldCount = 0;

  explicit GameItemRarityCount(std::span<const Ref<const GameItem>> items);
};

}  // namespace Vaziza
