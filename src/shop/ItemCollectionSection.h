#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;

namespace Shop {

// How often one user may buy something.
struct MaxPurchasableConfiguration {
  uint32_t MaxPurchasablePerPeriod = 0;
  fbs::shop::MaxPurchasePeriod Period = fbs::shop::MaxPurchasePeriod::Day;
  uint32_t PurchasesRemaining = 0;
  Clock::Utc ResetsAt{};
};

// Some items for one price. The first of them is the one that is shown.
struct ItemCollectionSectionOffer {
  std::string Title{};  // of the offer itself; see DisplayName
  std::string Description{};
  std::optional<CurrencyCost> Cost{};  // its own; see Price
  uint32_t PctOff = 0;
  std::string ImageUrl{}, LargeImageUrl{};
  std::vector<Ref<const GameItem>> Rewards{};
  uint32_t LimitedStockRemaining = 0, LimitedStockTotal = 0;
  bool IsUnlimitedStock = false;
  std::optional<MaxPurchasableConfiguration> Limit{};

  static Ref<ItemCollectionSectionOffer> Read(const fbs::shop::ItemCollectionSectionOffer& table);
  std::string DisplayName() const;
  std::optional<CurrencyCost> Price() const;  // of the first item, unless it has its own
};

struct ItemCollectionSection {
  std::string Title{}, Description{}, IconUrl{};
  std::vector<Ref<ItemCollectionSectionOffer>> Offers{};
  bool ForCrew = false;

  static ItemCollectionSection Read(const fbs::shop::ItemCollectionSection& table);
};

// An offer in its collection.
struct CollectionOfferItem {
  Ref<ItemCollectionSectionOffer> Offer;
  int32_t SectionIndex = 0, OfferIndex = 0;
  bool HasLimitedStock = false, IsSoldOut = false;

  static std::vector<CollectionOfferItem> Of(const ItemCollectionSection& section, int32_t sectionIndex,
                                             fbs::shop::LimitedSaleType saleType);
  bool CanPurchaseMore() const { return !Offer->Limit || Offer->Limit->PurchasesRemaining > 0; }
};

// An item on a page of the shop.
struct ShopItemEntry {
  Ref<const GameItem> Item;
  bool IsUnseen = false;  // by the user
};

}  // namespace Shop

}  // namespace Vaziza
