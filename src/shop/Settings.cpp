/*
 * Reads and changes maps kept in the settings: when limited items were bought, and which sale a
 * transaction belongs to. Each change takes a copy of the map, alters it and sets it as a whole,
 * as altering the copy alone would store nothing.
 */
#include "shop/Settings.h"

namespace Vaziza {

namespace {

// Offer 0 in section 2 of "hats" becomes "item_hats_2_0". Saving and looking up must share this
// form, or earlier purchases are no longer found.
std::string GetLimitedItemKey(std::string_view collectionId, int sectionIndex, int offerIndex) {
  return fmt::format("item_{}_{}_{}", collectionId, sectionIndex, offerIndex);
}

}  // namespace

void Settings::SaveLimitedItemPurchase(std::string_view collectionId, int sectionIndex, int offerIndex) {
  auto purchases = LimitedItemPurchases.Get();
  purchases[GetLimitedItemKey(collectionId, sectionIndex, offerIndex)] = Clock::Current().UtcNow();
  LimitedItemPurchases.Set(std::move(purchases));
}
std::optional<Clock::Utc> Settings::GetLimitedItemPurchaseDateTime(std::string_view collectionId, int sectionIndex,
                                                                   int offerIndex) {
  auto purchases = LimitedItemPurchases.Get();
  auto found = purchases.find(GetLimitedItemKey(collectionId, sectionIndex, offerIndex));
  return found == purchases.end() ? std::nullopt : std::optional(found->second);
}

void Settings::CacheSalePurchase(const std::string& transactionId, const std::string& saleId) {
  auto purchases = CachedSalePurchases.Get();
  purchases[transactionId] = saleId;
  CachedSalePurchases.Set(std::move(purchases));
}
// An unknown transaction is no error: erase then does nothing.
void Settings::RemoveSalePurchaseFromCache(const std::string& transactionId) {
  auto purchases = CachedSalePurchases.Get();
  purchases.erase(transactionId);
  CachedSalePurchases.Set(std::move(purchases));
}

}  // namespace Vaziza
