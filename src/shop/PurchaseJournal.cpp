/*
 * Remembers who buys and in which sale, in two saved maps from a key to a text. An entry starts
 * under the product id in Begin, moves to the transaction id in Complete and goes away in Forget,
 * or in Cancel if nothing comes of it.
 */
#include "shop/PurchaseJournal.h"

#include "shop/Settings.h"

namespace Vaziza {

namespace {

// Both maps go by transaction, or by product as long as there is none.
PurchaseJournal::Entry Find(const std::string& key) {
  auto find = [&](const TextMap& map) {
    const auto found = map.find(key);
    return found == map.end() ? std::string() : found->second;
  };
  return {find(Settings::PurchaseBuyers.Get()), find(Settings::CachedSalePurchases.Get())};
}

// An empty field erases its key, so writing an empty entry removes it from both maps.
void Write(const std::string& key, const PurchaseJournal::Entry& entry) {
  auto set = [&](auto& setting, const std::string& value) {
    auto map = setting.Get();
    if (value.empty()) map.erase(key);
    else map[key] = value;
    setting.Set(std::move(map));
  };
  set(Settings::PurchaseBuyers, entry.UserId);
  set(Settings::CachedSalePurchases, entry.SaleId);
}

}  // namespace

void PurchaseJournal::Begin(const std::string& productId, const Entry& entry) {
  Write(productId, entry);
  SettingsStore::Current().Save();
}

void PurchaseJournal::Cancel(const std::string& productId) { Write(productId, {}); }

PurchaseJournal::Entry PurchaseJournal::Complete(const std::string& productId, const std::string& transactionId) {
  // The transaction is looked up first, so that a repeated Complete returns the same entry and
  // leaves alone what a newer Begin has put under the same product.
  auto entry = Find(transactionId);
  const bool isKnown = !entry.UserId.empty() || !entry.SaleId.empty();
  if (!isKnown) entry = Find(productId);
  if (isKnown || (entry.UserId.empty() && entry.SaleId.empty())) return entry;
  Write(transactionId, entry);
  Write(productId, {});
  SettingsStore::Current().Save();
  return entry;
}

void PurchaseJournal::Forget(const std::string& transactionId) {
  Write(transactionId, {});
  SettingsStore::Current().Save();
}

}  // namespace Vaziza
