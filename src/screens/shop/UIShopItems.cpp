#include "screens/shop/UIShopItems.h"

#include <set>

#include "base/EnumNames.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RarityColors.h"
#include "l10n/Strings.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopItems, UIView)

using Shop::ShopItemEntry;

// What has been seen comes first, then by name.
class ShopItemsProvider final : public UICollectionAsyncProvider<Ref<ShopItemEntry>> {
 public:
  ShopItemsProvider(Shop::ShopPageIdentifier page, std::string tabId) : _page(page), _tabId(std::move(tabId)) {}

  std::function<void()> OnLoaded;
  const std::vector<Ref<ShopItemEntry>>& Entries() const { return _entries; }
  void Filter(std::optional<ItemRarity> rarity) {  // none: all
    _rarity = rarity;
    RefreshNow();
  }

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    if (_entries.empty()) {
      _entries = co_await Module::Get<IShopCatalogue>().GetShopItemTabAsync(_page, _tabId);
      if (OnLoaded) OnLoaded();
    }
    if (const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>()) {
      for (auto& entry : _entries) entry->UpdateIsUnseen(indicators->Unseen());
    }
    std::vector<Ref<ShopItemEntry>> shown;
    std::ranges::copy_if(_entries, std::back_inserter(shown),
                         [this](auto& entry) { return !_rarity || entry->Item->Rarity == *_rarity; });
    std::ranges::stable_sort(shown, {}, [](auto& entry) { return entry->IsUnseen; });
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
    card.OnPress = [this, entry = Items()[index]] { Open(*entry); };
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  void Open(const ShopItemEntry& entry) {
    auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
    if (entry.IsUnseen && indicators) indicators->SeeShopItem({Shop::ToRawId(_page), _tabId}, entry.Item->Id);
    ShowItemInfo(ItemInfoConfiguration::ForShop(entry.Item));
  }

  const Shop::ShopPageIdentifier _page;
  const std::string _tabId;
  std::vector<Ref<ShopItemEntry>> _entries;
  std::optional<ItemRarity> _rarity;
};

Ref<UIShopItems> UIShopItems::Instantiate(Shop::ShopPageIdentifier page, std::string tabId) {
  auto view = UIView::Instantiate<UIShopItems>();
  view->_provider = std::make_shared<ShopItemsProvider>(page, std::move(tabId));
  view->_provider->OnLoaded = [view = view.get()] { view->SetUpFilters(); };
  view->_itemCells->SetProvider(view->_provider);
  return view;
}

void UIShopItems::Bind() { _itemCells->SetCellLayout(UIItemGrid::MakeLayout()); }

void UIShopItems::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Indicators::UnseenIndicatorsUpdated>([this](auto& signal) {
    if (Has(signal.Properties, Indicators::UnseenIndicatorsProperty::ShopItems)) _provider->Refresh();
  });
}

void UIShopItems::Reset() { _provider->Refresh(); }

// Those rarities that there are, the rarest first.
void UIShopItems::SetUpFilters() {
  std::set<ItemRarity, std::greater<>> rarities;
  for (auto& entry : _provider->Entries()) rarities.insert(entry->Item->Rarity);
  const auto add = [this](std::string text, std::optional<ItemRarity> rarity) {
    auto pill = UILabel::PreLocalized(std::move(text));
    pill->AddToClassList("pill");
    pill->SetCheckedPseudoState(!rarity);
    BindPress(*pill, [this, rarity, pill = pill.get()] {
      for (auto& other : _filters->Children()) other->SetCheckedPseudoState(other.get() == pill);
      _provider->Filter(rarity);
    });
    _filters->Add(pill);
  };
  ClearAndDisposeChildren(*_filters);
  if (rarities.size() < 2) return;
  add(Strings::all, std::nullopt);
  for (auto rarity : rarities) add(ToLocalizedString(rarity), rarity);
}

}  // namespace Vaziza::UI
