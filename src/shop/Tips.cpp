/*
 * Reads jars and their tips from the server's tables, keeps a jar's totals current, and works out
 * what an item is worth in gold, by which tip options are sorted and fees reckoned.
 */
#include "shop/Tips.h"

#include "base/Numbers.h"
#include "core/Dates.h"
#include "items/GameItemExtensions.h"
#include "items/ShopAttributes.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

Ref<TipJar> TipJar::Read(const fbs::room::TipJar& table) {
  auto jar = std::make_shared<TipJar>();
  jar->Id = GetString(table.id());
  jar->RoomOwner = User::Get(table.room_owner());
  jar->TippersCount = Saturate<int32_t>(table.tippers_count());
  jar->GoldCollected = CurrencyCost::Read(table.gold_collected());
  return jar;
}

// Changes only this object and asks nobody. Whoever else holds the jar sees it emptied too.
void TipJar::ClaimGold() {
  GoldCollected = {};
  TippersCount = 0;
}

// The event carries totals, not additions: they replace the old values.
void TipJar::Update(const fbs::networking::socket::room::tip_jar::TipJarOwnerUpdateEvent& event) {
  GoldCollected = CurrencyCost::Read(event.gold_earned());
  TippersCount = Saturate<int32_t>(event.tippers_count());
}

Ref<TipJarRecentTip> TipJarRecentTip::Read(const fbs::room::TipJarRecentTip& table) {
  return std::make_shared<TipJarRecentTip>(GetString(table.id()), GetString(table.message()),
                                           GetString(table.message_language()), User::Get(table.tipper()),
                                           FromUnixSeconds(table.tipped_at()), CurrencyCost::Read(table.item()));
}

// Gold counts as itself, and furniture by its sell price if that is in gold: 3 pieces at 50 give
// 150. The price is widened first, so the product is reckoned in 64 bits.
int64_t GoldValueMultipliedByAmount(const GameItem& item) {
  if (item.Type == GameItemType::Gold) return item.Amount;
  const auto attributes = item.Type == GameItemType::Furniture ? GetShopAttributes(item) : std::nullopt;
  if (!attributes || !attributes->SellPrice || attributes->SellPrice->Type != CurrencyType::Gold) return 0;
  return int64_t(attributes->SellPrice->Amount) * item.Amount;
}

}  // namespace Vaziza
