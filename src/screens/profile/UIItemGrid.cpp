/*
 * Shows items of a user as a grid of cards: those on display, those wished for or those designed.
 * Each kind has a provider that fetches the items and decides what a press, a long press or an
 * empty list leads to, on top of a shared base that makes and binds the cards. The factory
 * functions of UIItemGrid join a provider to the common layout. For the local user's showcase and
 * wishlist they also listen for signals that refresh the list.
 */
#include "screens/profile/UIItemGrid.h"

#include "commands/Items.h"
#include "commands/Shop.h"
#include "core/Constants.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/profile.h"
#include "screens/profile/UserObjectMenu.h"
#include "shop/Showcase.h"
#include "shop/Wishlist.h"
#include "social/Creations.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

// Has no item to bind; its press handler is attached when the cell is made.
class UIAddItemCell : public UIRecyclableCell {
  VIEW(UIAddItemCell)
};

VIEW_CLASS(UIItemGrid, UIView)
VIEW_CLASS(UIAddItemCell, UIRecyclableCell)

void OpenItemInfo(const Ref<const GameItem>& item, const Ref<User>& displayedBy) {
  ItemInfoConfiguration info{.Item = item};
  // Without a user the info keeps its default mode. With one, it opens as an item on display by
  // that user.
  if (displayedBy) {
    info.Mode = ItemInfoMode::Showcase;
    info.Details = ItemInfoConfiguration::ShowcaseInfo{displayedBy};
  }
  ShowItemInfo(std::move(info));
}

namespace {

void ChooseForShowcase() { ScheduleCommand(OpenItemPicker{MyItemsMode::ShowcasesPicker}); }

constexpr auto CardOptions = UIItemCardOptions::Name | UIItemCardOptions::Rarity | UIItemCardOptions::HighImageQuality;

class ItemGridProvider : public UICollectionAsyncProvider<Ref<GameItem>> {
 protected:
  // The null item stands for the cell that adds more. It has no key, so it gets a fixed id.
  std::string IdOf(const Ref<GameItem>& item) const override { return item ? item->Key().ToString() : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIItemCardRecyclable::Instantiate(CardOptions); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    // The callbacks below hold the item itself and not its index, as indices shift when the list
    // is moved or refreshed.
    const auto item = Items()[size_t(index)];
    // The cast relies on AsyncCellForIndex making this type. A provider that makes other cells
    // must not let them get here.
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    card.BindItem(item);
    card.OnPress = [this, item] { Open(item); };
    card.OnLongPress = [this, item] { OpenMenu(item); };
  }
  virtual void Open(const Ref<GameItem>& item) { OpenItemInfo(item); }
  virtual void OpenMenu(const Ref<GameItem>&) {}
  std::function<void()> RefreshLater() {  // for menus, which may outlive the list
    return [this, weak = weak_from_this()] {
      // The locked reference isn't used by name, but it keeps this provider alive while Refresh is
      // called.
      if (const auto list = weak.lock()) Refresh();
    };
  }
};

// What somebody displays. One's own begins with the way to more.
class ShowcasesProvider final : public ItemGridProvider {
 public:
  explicit ShowcasesProvider(Ref<User> owner) : _owner(std::move(owner)) {}
  void Move(const GameItem& pinned) {  // and so do those that are so no longer, when the list comes again
    // Negative if the item is not in the list, in which case nothing moves.
    const int index = IndexOf(pinned.Key().ToString());
    // Place 0 belongs to the add cell, so a pinned item goes to place 1, the first one for items.
    if (index >= 0 && pinned.IsPinned) MoveItem(index, 1);
  }

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    auto items = co_await GetShowcaseAsync(_owner->Id);
    // An empty list stays empty, so that EmptyCell is shown, which has an add button of its own.
    // With three items, the list has four entries and the items start at 1.
    if (_owner->IsLocal() && !items.empty()) items.insert(items.begin(), nullptr);
    // The false says that no more pages follow: the showcase is fetched whole.
    co_return PrefetchResult(std::move(items), false);
  }
  // Separate types keep recycled item cards and the add cell from being used in each other's
  // place.
  int TypeForIndex(int index) override { return Items()[size_t(index)] ? 0 : 1; }
  Ref<UIView> AsyncCellForIndex(int index) override {
    if (Items()[size_t(index)]) return ItemGridProvider::AsyncCellForIndex(index);
    auto cell = UIView::Instantiate<UIAddItemCell>();
    BindPress(*cell, ChooseForShowcase);
    return cell;
  }
  void BindCell(UIView& cell, int index) override {
    // The add cell is not an item card, so it must not reach the cast in the base class.
    if (Items()[size_t(index)]) ItemGridProvider::BindCell(cell, index);
  }
  Ref<UIView> EmptyCell() override {
    if (!_owner->IsLocal()) return UIEmptyState::Instantiate(Strings::this_user_isnt_displaying_any_items);
    auto empty = UIEmptyState::Instantiate(Strings::exhibit_your_prized_belongings);
    empty->AddButton(Strings::add_my_first_item, ChooseForShowcase);
    return empty;
  }
  void Open(const Ref<GameItem>& item) override { OpenItemInfo(item, _owner); }
  void OpenMenu(const Ref<GameItem>& item) override {
    if (_owner->IsLocal()) OpenShowcaseItemMenu(item);
    else OpenWishMenu(item, false);
  }

  const Ref<User> _owner;
};

class WishlistProvider final : public ItemGridProvider {
 public:
  explicit WishlistProvider(Ref<User> owner) : _owner(std::move(owner)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    const auto wishes =
        co_await Module::Get<IWishlist>().GetWishlist({.UserId = _owner->Id, .LastKnownItemId = page.Cursor});
    std::vector<Ref<GameItem>> items;
    // Items are copied into new objects, so the grid doesn't share them with the wishlist's
    // answer.
    for (auto& wish : wishes.Items) items.push_back(std::make_shared<GameItem>(*wish->Item));
    // The cursor is the id of the last wish, not of the item in it, and comes back as
    // LastKnownItemId for the next page. An empty page has no last wish, hence the check before
    // back().
    co_return PrefetchResult(std::move(items), wishes.HasMore, wishes.Items.empty() ? "" : wishes.Items.back()->Id);
  }
  Ref<UIView> EmptyCell() override {
    if (!_owner->IsLocal()) return UIEmptyState::Instantiate(Strings::nothing_here_yet);
    auto empty = UIEmptyState::Instantiate(Strings::items_you_saved_will_show_up_here_and);
    empty->AddButton(Strings::go_to_store, [] { ScheduleCommand(RouteToShop()); });
    return empty;
  }
  void Open(const Ref<GameItem>& item) override {
    ScheduleCommand(RouteToMarketplaceItem{item->Id, item->Type, item->IsNFI() || item->IsNFITemplate()});
  }
  void OpenMenu(const Ref<GameItem>& item) override {
    OpenWishMenu(item, _owner->IsLocal(), RefreshLater());
  }

  const Ref<User> _owner;
};

class DesignedItemsProvider final : public ItemGridProvider {
 public:
  explicit DesignedItemsProvider(std::string userId) : _userId(std::move(userId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // Asks by page number, where the wishlist goes on from a cursor.
    auto designed = co_await FetchAllUserDesignedItemsAsync(page.Index, _userId);
    co_return PrefetchResult(std::move(designed.Items));
  }
  void OpenMenu(const Ref<GameItem>& item) override {
    // On somebody else's designs a long press does nothing.
    if (_userId == User::Local()->Id) OpenOwnerItemMenu(item, RefreshLater());
  }

  const std::string _userId;
};

}  // namespace

Ref<UIItemGrid> UIItemGrid::Instantiate(Ref<UICollectionPagedProvider> provider) {
  auto grid = UIView::Instantiate<UIItemGrid>();
  grid->_cells->SetCellLayout(MakeLayout());
  grid->_provider = std::move(provider);
  grid->_cells->SetProvider(grid->_provider);
  return grid;
}

Ref<UIItemGrid> UIItemGrid::Showcase(const Ref<User>& owner) {
  auto provider = std::make_shared<ShowcasesProvider>(owner);
  auto grid = Instantiate(provider);
  // Somebody else's showcase is not listened to and stays as fetched until it is refreshed, for
  // instance by Reset.
  if (!owner->IsLocal()) return grid;
  grid->_listening.push_back(Signal::AddListener<Signals::ShowcaseChanged>([=](auto&) { provider->Refresh(); }));
  // The connection is kept in the grid's own list, so the handler refers to the grid by raw
  // pointer and not by a Ref, which would form a cycle.
  grid->_listening.push_back(
      Signal::AddListener<Signals::ShowcaseItemPinnedStatusChange>([provider, self = grid.get()](auto& signal) {
        // Moved before scrolling, so that the pinned item is at the top when the beginning comes
        // into view. Unpinning leaves the list where it is.
        provider->Move(*signal.Item);
        if (signal.Item->IsPinned) self->_collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
      }));
  return grid;
}

Ref<UIItemGrid> UIItemGrid::Wishlist(const Ref<User>& owner) {
  auto provider = std::make_shared<WishlistProvider>(owner);
  auto grid = Instantiate(provider);
  if (!owner->IsLocal()) return grid;
  grid->_listening.push_back(Signal::AddListener<Shop::WishlistUpdate>([=](auto&) { provider->Refresh(); }));
  return grid;
}

Ref<UIItemGrid> UIItemGrid::DesignedItems(const std::string& userId) {
  return Instantiate(std::make_shared<DesignedItemsProvider>(userId));
}

Ref<UICollectionLayout> UIItemGrid::MakeLayout() {
  constexpr float spacing = 8, widest = 140;
  auto layout = std::make_shared<UICollectionGridLayout>(UICollectionGridLayout::Options{.spacing = spacing});
  layout->CellSizeProvider = [](float width) {
    // A column takes a cell and a gap, and the last one has no gap, so one spacing is added to the
    // width. Rounding up keeps cells no wider than widest. A width of 600 gives 608 / 148 = 4.1,
    // so 5 columns; 360 gives 2.5, so 3. Narrower widths keep 3 columns and get smaller cells.
    const float columns = std::max(3.0f, std::ceil((width + spacing) / (widest + spacing)));
    // For a width of 600 this is 608 / 5 - 8 - 0.01, about 113.6.
    const float cell = (width + spacing) / columns - spacing - 0.01f;  // rounding shall not cost a column
    // The height follows from the width at a fixed 157 to 114, so a cell 113.6 wide is about 156.4
    // high.
    return Vector2{cell, cell * 157 / 114};
  };
  return layout;
}

Ref<UINavigationView> UIItemGrid::MakePage(LocalizedString title, const Ref<UIItemGrid>& grid) {
  auto page = Engine::Make<UINavigationView>();
  page->AddToClassList("page");
  page->NavigationItem().SetTitle(title);
  page->Add(grid);
  return page;
}

void UIItemGrid::Reset() {
  // A grid that wasn't made by one of the factory functions has no provider.
  if (_provider) _provider->Refresh(true);
}

}  // namespace Vaziza::UI
