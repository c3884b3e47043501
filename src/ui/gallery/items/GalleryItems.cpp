/*
 * Fills a page with sample items. Bind makes one shared list of eleven items, shows five of them
 * as tiny cards and hands the whole list to a provider that binds recycled cells on demand. The
 * first eleven cells show the items plainly; those after them go through ShowState, which puts the
 * cards of its first states into special forms such as gacha, marketplace, quantity or checked.
 */
#include "ui/gallery/items/GalleryItems.h"

#include "avatar/ClothingDescriptor.h"
#include "commands/Items.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/ProfileBackground.h"
#include "shop/GachaReward.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryItems, UIView)

namespace {

using Items = std::vector<Ref<Item>>;

// Their names and rarities are those of the town, where these are known.
Ref<Item> Piece(const char* id, ItemStack stack = {}) {
  auto descriptor = std::make_shared<ClothingDescriptor>();
  descriptor->Id = descriptor->Name = id;
  descriptor->IsTradable = true;
  return std::make_shared<ClothingItem>(descriptor, std::move(stack));
}

Items MakeItems() {
  const auto now = Clock::Current().UtcNow();
  auto made = [](ItemMetaData metadata) { return std::make_shared<const ItemMetaData>(std::move(metadata)); };
  // Others pick from this list by position: the lines below mark 0 and 2 as new, the tiny cards
  // take 1 to 5, and ShowState takes 7 for its quantity. New entries belong at the end.
  Items items{
      Piece("hair-afro"),
      Piece("suit-jumpsuit"),
      Piece("top-hoodie", {.Count = 2}),
      Piece("hat-crown", {.IsAccountBound = true}),
      Piece("jacket-bomber", {.Metadata = made({.SetMetadata = SetMetadata{"harbour"}})}),
      Piece("handbag-flowers", {.Metadata = made({.NFIItemData = NFIItemMetadata{"", 12}})}),
      Piece("dress-wrap"),
      Piece("shoes-boots", {.Count = 1204}),
  };
  items[0]->IsNew = items[2]->IsNew = true;
  auto gift = std::make_shared<Container>();
  gift->Id = "gallery-gift";
  gift->Name = "Birthday present";
  gift->ContainerType = fbs::container::ContainerType::Gift;
  gift->ThumbnailUrl = "addressables://GoldGiftBox";
  gift->SetShopAttributes(
      ShopAttributes{.BecomesTradableAt = now + std::chrono::days(1), .Rarity = ItemRarity::Mythical});
  items.push_back(std::make_shared<ContainerItem>(gift));
  auto tickets = std::make_shared<CurrencyDescriptor>();
  tickets->Id = "gallery-tickets";
  tickets->Name = "Spin tickets";
  tickets->GameItemType = GameItemType::CustomCurrency;
  tickets->ThumbnailUrl = "addressables://LuckyToken";
  // Counted from the moment the list is made, so the tickets have two minutes left when the page
  // is built.
  tickets->ExpiresAt = now + std::chrono::minutes(2);
  items.push_back(std::make_shared<CurrencyItem>(tickets, 6));
  items.push_back(std::make_shared<ProfileBackgroundItem>(ProfileBackground::OfColor("Purple")));
  return items;
}

// What they look like in other places of the client, one after the other.
void ShowState(UIItemCardRecyclable& cell, const Items& items, size_t state) {
  auto& card = cell.Card();
  // The remainder keeps any state within the list: the last cell, 4999, has state 4988, and 4988 %
  // 11 picks item 5. It also falls to the default case and is bound plainly.
  const auto item = items[state % items.size()]->ToGameItem();
  switch (state) {
    case 0: return cell.BindGachaItem({.Item = item}, false, true);
    case 1: return cell.BindGachaItem({.Item = item, .IsWished = true}, false, false);
    case 2: return cell.BindLegacyGachaItem({.Item = item, .IsWon = true});
    case 3:
      card.SetOptions(UIItemCardOptions::Shop);
      return cell.BindMarketplaceItem(item, CurrencyCost{CurrencyType::Gold, 1250}, true);
    case 4:
      // Item 7 is the stack of 1204 boots, so the picker's 7 is a part of what is there.
      cell.BindItem(items[7]);
      return card.UpdateQuantityPicker(7);
    case 5:
      cell.BindItem(item);
      return card.SetCheckedPseudoState(true);
    default: cell.BindItem(items[state % items.size()]);
  }
}

}  // namespace

void GalleryItems::Bind() {
  const auto items = MakeItems();
  for (size_t i = 0; i < 5; ++i) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*items[i + 1]->ToGameItem(), UITinyItemCardOptions::Missions);
    _tiny->Add(std::move(card));
  }
  // The binding function holds its own copy of the list, and with it shared references to the
  // items, so they outlive this call.
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); },
      [items](UIView& view, int index) {
        auto& cell = static_cast<UIItemCardRecyclable&>(view);
        // A recycled cell may still have the shop options that state 3 gave it, so they are reset
        // before anything is bound.
        cell.Card().SetOptions(UIItemCardOptions::Default);
        const auto place = size_t(index);
        if (place < items.size()) cell.BindItem(items[place]);
        else ShowState(cell, items, place - items.size());
      }));
  _cells->Provider()->AddCells(5000);
}

}  // namespace Vaziza::UI
