#pragma once
#include "items/CurrencyCost.h"
#include "items/GameItem.h"

namespace Vaziza {

class User;

// What users sell to each other.
namespace Shop {

using fbs::shop::MyListingStatus;

// The lowest or the highest, as the servers sort them; none: there is no price in gold.
std::optional<CurrencyCost> FirstGoldPrice(std::span<const CurrencyCost> prices);

// An item that somebody sells.
struct MarketplaceItem {
  Ref<const GameItem> Item{};
  std::optional<CurrencyCost> FloorPrice{};  // in gold
  bool IsNFI = false;                        // numbered copies of it, each with a price of its own

  static MarketplaceItem Read(const fbs::shop::MarketplaceItem& table);
  // One that the program has already. Of a numbered copy it is the edition.
  static MarketplaceItem Of(const Ref<const GameItem>& item, bool isNFI);
  friend bool operator==(const MarketplaceItem& a, const MarketplaceItem& b) {
    return a.IsNFI == b.IsNFI && a.Item->Key() == b.Item->Key();
  }
};

// Of somebody.
struct MarketplaceListing {
  std::string Id{};
  CurrencyCost Price{};
  Ref<const GameItem> Item{};  // these two may be none; it can be bought all the same
  Ref<User> Seller{};
  Clock::Utc CreatedAt{}, ExpiresAt{};

  static Ref<const MarketplaceListing> Read(const fbs::shop::Listing& table);
};

// Of the local user.
struct MyListing {
  std::string Id{};
  CurrencyCost Price{};
  Ref<const GameItem> Item{};
  MyListingStatus Status = MyListingStatus::Unknown;
  std::optional<Clock::Utc> SoldAt{};
  Clock::Utc ExpiresAt{};

  static Ref<const MyListing> Read(const fbs::shop::MyListing& table);
  Ref<const MyListing> WithStatus(MyListingStatus status) const;
};

// What the user has sold and not been paid yet.
struct MyListingsClaimingInfo {
  uint32_t UncollectedListingsCount = 0;
  CurrencyCost UncollectedSum{};

  void Collected(const CurrencyCost& earned);  // for one of them
};

struct MyListingsData {
  std::vector<Ref<const MyListing>> Listings{};
  MyListingsClaimingInfo ClaimingInfo{};
  bool HasMore = false;
};

struct MarketplaceItemsResponse {
  std::vector<MarketplaceItem> Items{};
  bool HasMore = false;
  std::string LastElasticSearchIndex{};  // from which the next page goes on
};

struct MarketplaceListingsResponse {
  std::vector<Ref<const MarketplaceListing>> Listings{};
  bool HasMore = false;
};

// A machine whose prizes have reached the marketplace.
struct MarketplaceGacha {
  std::string Id{}, Title{}, PrimaryImageUrl{}, SecondaryImageUrl{}, BannerImageUrl{};
  Color BackgroundColor{};

  static MarketplaceGacha Read(const fbs::shop::MarketplaceGacha& table);
};

struct MarketplaceFeatured {
  std::vector<MarketplaceItem> HotItems{};
  std::vector<MarketplaceGacha> Gachas{};
};

struct NewlyAvailableItems {
  MarketplaceGacha Gacha{};
  std::vector<MarketplaceItem> Items{};
};

struct RelistItemsResponse {
  int32_t NumRequested = 0, NumRelisted = 0;
};

struct BuyListingResult {
  Ref<const GameItem> Item{};
  CurrencyCost Cost{};
};

}  // namespace Shop

}  // namespace Vaziza
