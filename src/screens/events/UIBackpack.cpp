/*
 * Shows what the user owns in the event as a collection of cards, with shop banners in a footer.
 * Once displayed, it subscribes to both updates, draws what is already known and then asks the
 * event manager to load its info, so the footer can fill in later. Cards and banners are redrawn
 * separately, each on its own signal.
 */
#include "screens/events/UIBackpack.h"

#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/events.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/ShopPageLink.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBackpack, UINavigationView)

namespace {

class BagProvider final : public UICollectionProvider {
 public:
  explicit BagProvider(std::vector<Ref<GameItem>> items) : _items(std::move(items)) {}
  void Bind() override { AddCells(int(_items.size())); }
  Ref<UIView> CellForIndex(int) override { return UIItemCard::Instantiate(UIItemCardOptions::Name); }
  void BindCell(UIView& cell, int index) override {
    const Ref<const GameItem> item = _items[size_t(index)];
    static_cast<UIItemCard&>(cell).BindItem(item);
    // The handler holds its own reference to the item, so the info can still open after the
    // provider has been replaced.
    BindPress(cell, [item, &cell] { ShowItemInfo({.Item = item}, cell.Share()); });
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

 private:
  const std::vector<Ref<GameItem>> _items;
};

}  // namespace

void UIBackpack::Bind() { NavigationItem().SetTitle(Strings::my_bag); }

void UIBackpack::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::BackpackUpdated>([this](auto&) { ShowItems(); });
  ListenWhileDisplayed<Events::EventInfoUpdated>([this](auto&) { ShowShops(); });
  ShowItems();
  ShowShops();
  if (auto* manager = Events::EventManager::Instance()) manager->LoadInfo();
}

void UIBackpack::ShowItems() {
  const auto* backpack = Module::TryGet<BackpackManager>();
  auto items = backpack ? backpack->GetOwnedItems() : std::vector<Ref<GameItem>>();
  // Entries with an amount of 0 may still be in the list. They are dropped here, so a bag holding
  // nothing else gives the provider zero cells.
  std::erase_if(items, [](auto& item) { return item->Amount < 1; });
  _cells->SetProvider(std::make_shared<BagProvider>(std::move(items)));
}

void UIBackpack::ShowShops() {
  const auto* manager = Events::EventManager::Instance();
  const auto info = manager ? manager->Info() : nullptr;
  // Leaves before the footer is cleared, so banners already shown stay while there is no info.
  if (!info) return;
  ClearAndDisposeChildren(*_footer);
  const auto add = [this] {
    auto cell = UIShopBannerCell::Instantiate();
    _footer->Add(cell);
    return cell;
  };
  if (info->ItemCollection) add()->BindItemCollection(*info->ItemCollection);
  if (info->LuckyGacha) add()->BindShopPageLink(info->LuckyGacha);
}

}  // namespace Vaziza::UI
