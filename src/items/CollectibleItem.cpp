/*
 * Turns one event table into an item together with its descriptor; the descriptor is not looked up
 * among known ones, because the same table carries the data of both.
 */
#include "items/CollectibleItem.h"

namespace Vaziza {

Ref<const CollectibleDescriptor> CollectibleDescriptor::Read(const fbs::events::Collectible& table) {
  using flatbuffers::GetString;
  auto collectible = std::make_shared<CollectibleDescriptor>();
  collectible->Id = GetString(table.id());
  collectible->Name = GetString(table.name());
  collectible->SetShopAttributes(Vaziza::ShopAttributes::Read(table.shop_attributes()));
  collectible->Rarity = ItemRarity::None;
  collectible->ThumbnailUrl = GetString(table.image_url());
  collectible->ImageUrl = GetString(table.large_image_url());
  return collectible;
}

Ref<CollectibleItem> CollectibleItem::Read(const fbs::events::Collectible& table) {
  auto item = std::make_shared<CollectibleItem>(CollectibleDescriptor::Read(table),
                                                ItemStack{.Count = table.owned_amount(), .IsAccountBound = true});
  item->Subtitle = flatbuffers::GetString(table.subtitle());
  item->SuperBoostDuration = std::chrono::seconds(table.party_time_duration());
  // A percentage of 25 becomes 0.25. The cast comes before the division, so that whole numbers
  // keep their fraction.
  item->SuperBoostBonus = static_cast<float>(table.party_time_pct()) / 100;
  return item;
}

void CollectibleItem::AddAmount(int64_t amount) {
  // The sum is made in 64 bits and then held to the range of int32_t: 2147483647 plus 5 stays
  // 2147483647.
  _count = static_cast<int32_t>(std::clamp<int64_t>(_count + amount, std::numeric_limits<int32_t>::min(),
                                                    std::numeric_limits<int32_t>::max()));
}

}  // namespace Vaziza
