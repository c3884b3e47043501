/*
 * Declares the shop's stored settings and helpers that change single entries in them. The two maps
 * of texts are also written by PurchaseJournal, which uses product ids as keys too.
 */
#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza::Settings {

USER_SETTING(PurchaseTimes, LimitedItemPurchases, "Shop.LimitedItemPurchases");
void SaveLimitedItemPurchase(std::string_view collectionId, int sectionIndex, int offerIndex);
// Empty if no purchase was saved for this very place.
Time GetLimitedItemPurchaseDateTime(std::string_view collectionId, int sectionIndex, int offerIndex);

SETTING(TextMap, CachedSalePurchases, "Vaziza.CachedSalePurchases");  // sales by transaction: shop/PurchaseJournal.h
SETTING(TextMap, PurchaseBuyers, "Vaziza.PurchaseBuyers");            // ids of users, likewise
void CacheSalePurchase(const std::string& transactionId, const std::string& saleId);
void RemoveSalePurchaseFromCache(const std::string& transactionId);

}  // namespace Vaziza::Settings
