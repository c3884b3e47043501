/*
 * Prepares what the item page is to show and sends it there as a command. Each factory sets the
 * mode together with the matching kind of Details, and GetItemCost() later goes by those Details,
 * not by the mode.
 */
#include "items/ItemInfoConfiguration.h"

#include "commands/Items.h"
#include "items/GameItemExtensions.h"
#include "items/Item.h"
#include "shop/ItemCollectionSection.h"

namespace Vaziza {

ItemInfoConfiguration ItemInfoConfiguration::ForShop(Ref<const GameItem> item) {
  auto owned = item->ToItem();
  // It is only an example of what would be owned; without the flag, IsDiscardable() and with it
  // IsRecyclable() are false.
  if (owned) owned->IsInRemoteInventory = false;
  return {.Mode = ItemInfoMode::Shop, .Item = std::move(item), .Details = ShopItemInfo{std::move(owned)}};
}

std::optional<ItemInfoConfiguration> ItemInfoConfiguration::ForCollectionItem(CollectionItemInfo details) {
  const auto& rewards = details.Item->Offer->Rewards;
  // The page shows the first reward, so an offer without any has no page.
  if (rewards.empty()) return std::nullopt;
  return ItemInfoConfiguration{
      .Mode = ItemInfoMode::CollectionItem, .Item = rewards.front(), .Details = std::move(details)};
}

ItemInfoConfiguration ItemInfoConfiguration::ForInventoryCollectionItem(InventoryCollectionItemInfo details) {
  // The amount is what is available: of 5 copies with 2 in use it is 3.
  return {.Mode = ItemInfoMode::InventoryCollection, .Item = details.Item->ToGameItem(), .Details = details};
}

void ShowItemInfo(ItemInfoConfiguration about, Weak<Engine::VisualElement> origin) {
  ScheduleCommand(RouteToItemInfo{.Configuration = std::make_shared<const ItemInfoConfiguration>(std::move(about)),
                                  .PopoverOrigin = std::move(origin)});
}

std::optional<CurrencyCost> ItemInfoConfiguration::GetItemCost() const {
  if (auto* offer = Get<CollectionItemInfo>()) return offer->Item->Offer->Price();
  // Other uses of the page have no price, even if the item has shop attributes.
  if (!Get<ShopItemInfo>()) return std::nullopt;
  const auto attributes = GetShopAttributes(*Item);
  return attributes ? attributes->Cost : std::nullopt;
}

}  // namespace Vaziza
