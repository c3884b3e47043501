#include "screens/profile/UIItemGrid.h"

#include <unordered_set>

#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/Strings.h"
#include "screens/profile/UserObjectMenu.h"
#include "shop/Showcase.h"
#include "shop/Wishlist.h"
#include "social/Creations.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/commands/Commands.h"
#include "ui/commands/PopupCommands.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemGrid, UIView)

void OpenItemInfo(const Ref<const GameItem>& item, const Ref<User>& displayedBy) {
  ItemInfoConfiguration info{.Item = item};
  if (displayedBy) {
    info.Mode = ItemInfoMode::Showcase;
    info.Details = ItemInfoConfiguration::ShowcaseInfo{displayedBy};
  }
  ScheduleCommand(RouteToItemInfo{std::make_shared<const ItemInfoConfiguration>(std::move(info))});
}

namespace {

constexpr auto CardOptions = UIItemCardOptions::Name | UIItemCardOptions::Rarity | UIItemCardOptions::HighImageQuality;

class ItemGridProvider : public UICollectionAsyncProvider<Ref<GameItem>> {
  std::string IdOf(const Ref<GameItem>& item) const override { return item ? item->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIItemCardRecyclable::Instantiate(CardOptions); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto item = Items()[size_t(index)];
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    card.BindItem(item);
    card.OnPress = [this, item] { Open(item); };
    card.OnLongPress = [this, item] { OpenMenu(item); };
  }
  virtual void Open(const Ref<GameItem>& item) { OpenItemInfo(item); }
  virtual void OpenMenu(const Ref<GameItem>&) {}
};

class ShowcasesProvider final : public ItemGridProvider {
 public:
  explicit ShowcasesProvider(Ref<User> owner) : _owner(std::move(owner)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    co_return PrefetchResult(co_await GetShowcaseAsync(_owner->Id), false);
  }
  Ref<UIView> EmptyCell() override {
    return UIEmptyState::Instantiate(_owner->IsLocal() ? Strings::exhibit_your_prized_belongings
                                                       : Strings::this_user_isnt_displaying_any_items);
  }
  void Open(const Ref<GameItem>& item) override { OpenItemInfo(item, _owner); }
  void OpenMenu(const Ref<GameItem>& item) override {
    if (_owner->IsLocal()) OpenShowcaseItemMenu(item, [this] { Refresh(); });
    else OpenWishMenu(item, false);
  }

  const Ref<User> _owner;
};

class WishlistProvider final : public ItemGridProvider {
 public:
  explicit WishlistProvider(Ref<User> owner) : _owner(std::move(owner)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    const auto last = page.Index == 0 ? std::nullopt : std::optional(page.Cursor);
    auto wishes = co_await GetWishlistAsync(_owner->Id, last);
    co_return PrefetchResult(std::move(wishes.Items), wishes.HasMore, std::move(wishes.LastId));
  }
  Ref<UIView> EmptyCell() override {
    return UIEmptyState::Instantiate(_owner->IsLocal() ? Strings::items_you_saved_will_show_up_here_and
                                                       : Strings::nothing_here_yet);
  }
  void OpenMenu(const Ref<GameItem>& item) override {
    OpenWishMenu(item, _owner->IsLocal(), [this] { Refresh(); });
  }

  const Ref<User> _owner;
};

// What the user has, and could show to others.
class OwnItemsProvider final : public ItemGridProvider {
 public:
  std::function<void(const Ref<GameItem>& item)> OnChosen;

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    std::unordered_set<ItemKey> shown;
    for (auto& item : co_await GetShowcaseAsync(User::Local()->Id)) shown.insert(item->Key());
    std::vector<Ref<GameItem>> items;
    for (auto& item : *Module::Get<IInventoryManager>().Items()) {
      if (item->IsDefaultItem() || item->IsAccountBound() || item->Count() == 0 || shown.contains(item->Key()))
        continue;
      auto one = item->ToGameItem(1);
      if (!one->IsCurrency()) items.push_back(std::move(one));
    }
    co_return PrefetchResult(std::move(items), false);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }
  void Open(const Ref<GameItem>& item) override { OnChosen(item); }
};

class DesignedItemsProvider final : public ItemGridProvider {
 public:
  explicit DesignedItemsProvider(std::string userId) : _userId(std::move(userId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto designed = co_await FetchAllUserDesignedItemsAsync(page.Index, _userId);
    co_return PrefetchResult(std::move(designed.Items));
  }
  void OpenMenu(const Ref<GameItem>& item) override {
    if (_userId == User::Local()->Id) OpenOwnerItemMenu(item, [this] { Refresh(); });
  }

  const std::string _userId;
};

}  // namespace

Ref<UIItemGrid> UIItemGrid::Instantiate(Ref<UICollectionPagedProvider> provider) {
  auto grid = UIView::Instantiate<UIItemGrid>();
  grid->_add->SetDisplay(false);
  grid->_provider = std::move(provider);
  grid->_cells->SetProvider(grid->_provider);
  return grid;
}

Ref<UIItemGrid> UIItemGrid::Showcase(const Ref<User>& owner) {
  auto grid = Instantiate(std::make_shared<ShowcasesProvider>(owner));
  grid->_add->SetDisplay(owner->IsLocal());
  BindPress(*grid->_add, [self = grid.get()] { self->ChooseForShowcase(); });
  return grid;
}

Ref<UIItemGrid> UIItemGrid::Wishlist(const Ref<User>& owner) {
  return Instantiate(std::make_shared<WishlistProvider>(owner));
}

Ref<UIItemGrid> UIItemGrid::DesignedItems(const std::string& userId) {
  return Instantiate(std::make_shared<DesignedItemsProvider>(userId));
}

Ref<UINavigationView> UIItemGrid::MakePage(LocalizedString title, const Ref<UIItemGrid>& grid) {
  auto page = Engine::Make<UINavigationView>();
  page->AddToClassList("page");
  page->NavigationItem().SetTitle(title);
  page->Add(grid);
  return page;
}

void UIItemGrid::ChooseForShowcase() {
  auto choose = [showcase = Weak<VisualElement>(Share())](UIItemGrid& grid, const Ref<GameItem>& item) {
    grid.RunAsync([&grid, item, showcase](Ref<AsyncContext>) -> Task<> {
      co_await ChangeShowcaseAsync(item, true);
      if (auto shown = std::static_pointer_cast<UIItemGrid>(showcase.lock())) shown->Reset();
      ClosePopupOrNavigateBack(*grid.GetFirstAncestor<UINavigationView>());
    });
  };
  auto items = std::make_shared<OwnItemsProvider>();
  auto grid = Instantiate(items);
  items->OnChosen = [choose, grid = grid.get()](auto& item) { choose(*grid, item); };
  ScheduleCommand(OpenFullscreen{.View = MakePage(Strings::add_to_showcase, grid)});
}

void UIItemGrid::Reset() {
  if (_provider) _provider->Refresh();
}

}  // namespace Vaziza::UI
