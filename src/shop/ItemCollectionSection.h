#pragma once
#include "items/CurrencyCost.h"
#include "shop/Hint.h"

namespace Vaziza {

class GameItem;

namespace Shop {

// How often one user may buy something.
struct MaxPurchasableConfiguration {
  uint32_t MaxPurchasablePerPeriod = 0;
  fbs::shop::MaxPurchasePeriod Period = fbs::shop::MaxPurchasePeriod::Day;
  uint32_t PurchasesRemaining = 0;  // falls with each purchase
  Clock::Utc ResetsAt{};

  void UpdateRemainingPurchasesAllowed(uint32_t itemsPurchased) {
    PurchasesRemaining -= std::min(PurchasesRemaining, itemsPurchased);
  }
  std::string FormattedNoteString() const;  // "3 of 5 left today"
};

// Some items for one price. The first of them is the one that is shown. Cells, sheets and pages share it: its stock and
// what is left to buy change in place.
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
  bool HasLimitedPurchasingPeriod() const { return Limit.has_value(); }
  uint32_t PurchasesRemaining() const { return Limit ? Limit->PurchasesRemaining : 0; }
  bool HasNoRewards() const { return Rewards.empty(); }
  bool HasMultipleRewards() const { return Rewards.size() > 1; }
};

struct ItemCollectionSection {
  std::string Title{}, Description{}, IconUrl{};
  std::vector<Ref<ItemCollectionSectionOffer>> Offers{};
  bool ForCrew = false;

  static ItemCollectionSection Read(const fbs::shop::ItemCollectionSection& table);
  std::optional<Shop::Hint> Hint() const;
};

// An offer in its collection.
struct CollectionOfferItem {
  Ref<ItemCollectionSectionOffer> Offer;
  int32_t SectionIndex = 0, OfferIndex = 0;
  bool HasLimitedStock = false;

  static std::vector<CollectionOfferItem> Of(const ItemCollectionSection& section, int32_t sectionIndex,
                                             fbs::shop::LimitedSaleType saleType);
  bool IsSoldOut() const { return HasLimitedStock && Offer->LimitedStockRemaining == 0; }
  bool CanPurchaseMore() const { return !Offer->Limit || Offer->Limit->PurchasesRemaining > 0; }
};

}  // namespace Shop

}  // namespace Vaziza
