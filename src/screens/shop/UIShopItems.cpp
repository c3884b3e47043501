/*
 * Fills one tab of the shop with item cards and offers the filters that suit what is on it. The
 * view makes a provider for its page and tab; the provider fetches the entries, hands them back
 * through OnLoaded so that the filters can be set up, then filters, marks and sorts a copy for the
 * cells. A change of filters or of the unseen marks refreshes the provider, which works again from
 * the entries it has kept. A tap marks an unseen entry as seen and opens its details.
 */
#include "screens/shop/UIShopItems.h"

#include <set>

#include "avatar/ClothingDescriptor.h"
#include "commands/Items.h"
#include "items/GameItem.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/Culture.h"
#include "l10n/strings/screens/shop.h"
#include "screens/designer/UIRoomDesigner.h"
#include "screens/items/UIMyItemsFilters.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "social/UnseenIndicators.h"
#include "ui/IGame.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopItems, UIView)

using Shop::ShopItemEntry;

static Ref<Engine::VisualElement> PopupParentOf(const Engine::VisualElement& shop) {
  if (auto* designer = shop.GetFirstAncestor<UIRoomDesigner>()) return designer->Share();
  return IGame::Instance ? IGame::Instance->PopupsContainer() : nullptr;
}

void ShowItemOfShop(const Engine::VisualElement& shop, ItemInfoConfiguration about) {
  ScheduleCommand(RouteToItemInfo{.Configuration = std::make_shared<const ItemInfoConfiguration>(std::move(about)),
                                  .ParentView = PopupParentOf(shop)});
}

// What has been seen comes first, then by name.
class ShopItemsProvider final : public UICollectionAsyncProvider<Ref<ShopItemEntry>> {
 public:
  ShopItemsProvider(Shop::ShopPageIdentifier page, std::string tabId) : _page(page), _tabId(std::move(tabId)) {}

  std::function<void(const std::vector<Ref<ShopItemEntry>>&)> OnLoaded;
  void Filter(const MyItemsFilterSettings& settings) {
    _settings = settings;
    RefreshNow();
  }

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    // Changes of filters and unseen marks come through here too, so entries that have been fetched
    // are kept and not asked for again. An empty answer looks the same as none yet: the next
    // refresh asks once more.
    if (_entries.empty()) {
      _entries = co_await Module::Get<IShopCatalogue>().GetShopItemTabAsync(_page, _tabId);
      if (OnLoaded) OnLoaded(_entries);
    }
    // A copy in both cases, so sorting leaves _entries in the order the shop gave. The entries
    // themselves are shared: the marks set below are seen through _entries as well.
    auto shown = _settings.AllFiltersClear()
                     ? _entries
                     : FilterItems(_settings, _entries, [](auto& entry) { return entry->Item->ToItem(); });
    if (const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>()) {
      for (auto& entry : shown) entry->UpdateIsUnseen(indicators->Unseen());
    }
    // Stable, so two entries with the same mark and equally ranked names keep the order the shop
    // gave.
    std::ranges::stable_sort(shown, [&culture = Localization::Culture::Current()](auto& a, auto& b) {
      return a->IsUnseen != b->IsUnseen ? b->IsUnseen : culture.IsBefore(a->Item->Text, b->Item->Text);
    });
    co_return PrefetchResult(std::move(shown), false);
  }
  std::string IdOf(const Ref<ShopItemEntry>& entry) const override { return entry->Item->Key().Id; }
  Ref<UIView> AsyncCellForIndex(int) override {
    return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::Cost);
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    card.Card().BindEntry(*Items()[index]);
    // The entry is held by the callback, so a tap opens what the card was bound to, whatever
    // Items() holds by then.
    card.OnPress = [this, entry = Items()[index]] { Open(*entry); };
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  void Open(const ShopItemEntry& entry) {
    auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
    // The entry keeps its mark here; FetchPageAsync works it out again from the manager at the
    // next refresh.
    if (entry.IsUnseen && indicators) indicators->SeeShopItem({Shop::ToRawId(_page), _tabId}, entry.Item->Id);
    ShowItemOfShop(*Cells(), ItemInfoConfiguration::ForShop(entry.Item));
  }

  const Shop::ShopPageIdentifier _page;
  const std::string _tabId;
  std::vector<Ref<ShopItemEntry>> _entries;
  MyItemsFilterSettings _settings;
};

Ref<UIShopItems> UIShopItems::Instantiate(Shop::ShopPageIdentifier page, std::string tabId) {
  auto view = UIView::Instantiate<UIShopItems>();
  view->_provider = std::make_shared<ShopItemsProvider>(page, std::move(tabId));
  // A bare pointer, because the view owns the provider: a Ref would make a ring that keeps both
  // alive. It is set before SetProvider, so that a load started there finds it.
  view->_provider->OnLoaded = [view = view.get()](auto& entries) { view->SetUpFilters(entries); };
  view->_itemCells->SetProvider(view->_provider);
  return view;
}

void UIShopItems::Bind() {
  _itemCells->SetCellLayout(UIItemGrid::MakeLayout());
  _uiFilters->SetDisplay(false);
  // _provider is read when the filters change, not now: Instantiate sets it once the view has been
  // made.
  _uiFilters->OnFiltersChange = [this](auto& settings) { _provider->Filter(settings); };
}

void UIShopItems::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The parent depends on the ancestors of this view, so it is looked up at display and not in
  // Bind.
  _uiFilters->SetPresentationParent(PopupParentOf(*this));
  ListenWhileDisplayed<Indicators::UnseenIndicatorsUpdated>([this](auto& signal) {
    if (Has(signal.Properties, Indicators::UnseenIndicatorsProperty::ShopItems)) _provider->Refresh();
  });
}

void UIShopItems::Reset() { _provider->Refresh(true); }

// Those that can tell these things apart.
void UIShopItems::SetUpFilters(const std::vector<Ref<ShopItemEntry>>& entries) {
  std::set<ClothingType> clothes;
  // The sets drop duplicates and give the pickers a fixed order, here from the highest rarity
  // down.
  std::set<ItemRarity, std::greater<>> rarities;
  bool hasFurniture = false;
  for (auto& entry : entries) {
    rarities.insert(entry->Item->Rarity);
    const auto descriptor = entry->Item->Descriptor();
    if (auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor.get())) clothes.insert(clothing->ClothingType);
    hasFurniture |= dynamic_cast<const FurnitureDescriptor*>(descriptor.get()) != nullptr;
  }
  rarities.erase(ItemRarity::None);
  const bool isHair = clothes.contains(ClothingType::HairBack) || clothes.contains(ClothingType::HairFront);
  std::vector<MyItemsFilterType> filters{MyItemsFilterType::Color};
  if (hasFurniture) filters.push_back(MyItemsFilterType::Search);
  if (!clothes.empty()) filters.push_back(MyItemsFilterType::Gender);
  // One type leaves nothing to choose. Back and front hair count as two types, yet a tab with
  // either goes without the picker.
  if (clothes.size() > 1 && !isHair) filters.push_back(MyItemsFilterType::ClothingType);
  _uiFilters->SetUpClothingTypePicker({clothes.begin(), clothes.end()});
  _uiFilters->SetUpRarities({rarities.begin(), rarities.end()});
  _uiFilters->SetFilters(filters);
  _uiFilters->SetDisplay(!entries.empty());
}

}  // namespace Vaziza::UI
