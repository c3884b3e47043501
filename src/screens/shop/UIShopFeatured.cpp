/*
 * Shows a shop page's offers and links in one list in portrait windows, or in three filtered lists
 * in landscape ones. Lists picks the collections for the window's present shape, and each gets its
 * own provider that turns the shared _shopPage into cells. Refresh starts Fetch, which replaces
 * _shopPage and calls Show to reload the providers. Signals that arrive in the meantime either
 * update the displayed lists or mark the view stale, and OnDisplayBegin refreshes a stale view.
 */
#include "screens/shop/UIShopFeatured.h"

#include "commands/Shop.h"
#include "core/Constants.h"
#include "core/Timers.h"
#include "device/Screen.h"
#include "net/InBackground.h"
#include "screens/shop/ShopLinkNavigator.h"
#include "screens/shop/UIShopBannerCell.h"
#include "screens/shop/UIShopFeaturedCell.h"
#include "screens/shop/UIShopOfferCell.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "social/UnseenIndicators.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSkeletonProvider.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopFeatured, UIView)
VIEW_CLASS(UIShopDropSkeletons, UIView)

using fbs::shop::ShopBadge, fbs::shop::ShopPageLinkStyle;

class ShopFeaturedProvider final : public UICollectionSkeletonProvider {
 public:
  struct Filter {
    bool Offers = true, Links = true;
    std::optional<ShopPageLinkStyle> Style{};  // none: all
  };
  explicit ShopFeaturedProvider(Filter filter) : _filter(filter) {
    _opening.ThrottledAction = [this] { SelectLink(_selectedLink); };
  }

  void Reload(const Ref<Shop::ShopPage>& page) {
    _page = page;
    _entries.clear();
    for (auto& offer : page->Offers) {
      // An offer without entries gets no cell. As offers are added first, they stand before the
      // links.
      if (_filter.Offers && !offer->Entries.empty()) _entries.push_back({.Offer = offer});
    }
    for (auto& link : page->Links) {
      if (_filter.Links && (!_filter.Style || link->Style == _filter.Style)) _entries.push_back({.Link = link});
    }
    ShowSkeletons(false);
    if (!_entries.empty()) AddCells(int(_entries.size()));
  }

  // Each list in use is told of each stock change, so an id that isn't in this one is normal.
  // IndexOf matches links only, which is why Link can be used unchecked below.
  void UpdateStock(const std::string& collectionId, uint32_t stock) {
    const int index = IndexOf(collectionId);
    if (index < 0) return;
    _entries[index].Link->Stock = stock;
    RebuildCell(index);
  }

 private:
  struct Entry {  // one of the two
    Ref<Shop::ShopPageOffer> Offer{};
    Ref<Shop::ShopPageLink> Link{};
  };
  enum Type { Offer, BigLink, SmallLink };

  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIShopDropSkeletons>(); }
  int NumberOfSkeletonCells() override { return 1; }
  int TypeFor(int index) override {
    const auto& entry = _entries[index];
    return entry.Offer ? Offer : entry.Link->Style == ShopPageLinkStyle::Big ? BigLink : SmallLink;
  }
  float EstimatedSizeForIndex(int index) override {
    // Checked before TypeFor, which indexes _entries without a check.
    if (size_t(index) >= _entries.size()) return -1;
    return TypeFor(index) == BigLink ? 300 : 124;
  }
  Ref<UIView> CellFor(int index) override {
    const auto open = [this](auto& link) {
      _selectedLink = link;
      _opening.Invoke();  // two taps open it once
    };
    switch (TypeFor(index)) {
      case Offer:
        return UIShopOfferCell::Instantiate(
            [](auto& offer, auto& entry) { ScheduleCommand(RouteToShopFreeOffer{offer, entry}); });
      case BigLink: return UIShopFeaturedCell::Instantiate(open);
      default: return UIShopBannerCell::Instantiate(open);
    }
  }
  void Bind(UIView& cell, int index) override {
    const auto& entry = _entries[index];
    if (auto* offer = dynamic_cast<UIShopOfferCell*>(&cell)) offer->Bind(entry.Offer);
    else if (auto* big = dynamic_cast<UIShopFeaturedCell*>(&cell)) big->BindShopPageLink(entry.Link);
    else if (auto* small = dynamic_cast<UIShopBannerCell*>(&cell)) small->BindShopPageLink(entry.Link);
  }

  int IndexOf(std::string_view linkId) const {
    const auto found = std::ranges::find_if(_entries, [&](auto& entry) { return entry.Link && entry.Link->LinkId == linkId; });
    return found == _entries.end() ? -1 : int(found - _entries.begin());
  }

  // Opening a link also ends its being new: the badge goes and the cell is rebuilt before the
  // navigation starts. Only an active link is reported to the indicators manager, though the badge
  // is dropped here in either case.
  void SelectLink(const Ref<Shop::ShopPageLink>& link) {
    if (link->HasBadge(ShopBadge::New)) {
      auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
      const auto page = ToRawId(_page->PageId);
      if (link->IsActive() && indicators) indicators->SeeShopItem({page, page}, link->LinkId);
      link->RemoveBadge(ShopBadge::New);
      if (const int index = IndexOf(link->LinkId); index >= 0) RebuildCell(index);
    }
    ShopLinkNavigator::OpenLink(*link, NavigationWindowType::Fullscreen);
  }

  const Filter _filter;
  Ref<Shop::ShopPage> _page;
  std::vector<Entry> _entries;
  Throttler _opening{1};
  Ref<Shop::ShopPageLink> _selectedLink;
};

struct UIShopFeatured::List {
  UICollectionCells* Cells;
  UICollection* Collection;
  ShopFeaturedProvider::Filter Filter;

  // Lists makes fresh List values on each call, so the provider is kept by Cells and made only
  // when there is none yet. It keeps the filter it was given then.
  ShopFeaturedProvider& Provider() const {
    if (!Cells->Provider()) Cells->SetProvider(std::make_shared<ShopFeaturedProvider>(Filter));
    return static_cast<ShopFeaturedProvider&>(*Cells->Provider());
  }
};

// Those that are used in windows of this shape
std::vector<UIShopFeatured::List> UIShopFeatured::Lists() const {
  if (!Screen::IsLandscape()) return {{&*_portraitCells, &*_portrait, {}}};
  return {{&*_bigLandscapeCells, &*_bigLinks, {.Offers = false, .Style = ShopPageLinkStyle::Big}},
          {&*_smallLandscapeCells, &*_smallLinks, {.Offers = false, .Style = ShopPageLinkStyle::Small}},
          {&*_offerLandscapeCells, &*_offers, {.Links = false}}};
}

Ref<UIShopFeatured> UIShopFeatured::Instantiate(Shop::ShopPageIdentifier page, Ref<Shop::ShopPage> known) {
  auto view = UIView::Instantiate<UIShopFeatured>();
  view->SetUp(page, std::move(known));
  return view;
}

// As many beside each other as still show their pictures, which are wide.
static Ref<UICollectionLayout> MakeLayout(float widest, float (*height)(float width)) {
  static constexpr float spacing = 8;
  auto layout = std::make_shared<UICollectionGridLayout>(UICollectionGridLayout::Options{.spacing = spacing});
  layout->CellSizeProvider = [widest, height](float width) {
    // Rounds up so that no cell is wider than widest. With width 1000 and widest 500 that is 2
    // columns of (1000 - 8) / 2 - 0.01 = 495.99. The hundredth taken off leaves a margin against
    // rounding when the row is summed up, and max keeps the count at 1 or more, so the division is
    // never by zero.
    const float columns = std::ceil(std::max(width, 1.0f) / widest);
    const float cell = (width - (columns - 1) * spacing) / columns - 0.01f;
    return Vector2{cell, height(cell)};
  };
  return layout;
}

void UIShopFeatured::Bind() {
  _smallLandscapeCells->SetCellLayout(MakeLayout(500, [](float width) { return std::max(width / 2.6f, 96.0f); }));
  _bigLandscapeCells->SetCellLayout(MakeLayout(600, [](float width) {
    const bool isLarge = Screen::IsLargeScreen(Screen::DisplayWidth(), Screen::DisplayHeight());
    // On a large screen a width of 400 gives 320, and 600 is cut from 480 to 420. Elsewhere a
    // width of 300 gives the floor of 200, since 0.6 of it is only 180.
    return isLarge ? std::clamp(width * 0.8f, 300.0f, 420.0f) : std::max(width * 0.6f, 200.0f);
  }));
  _pullToRefresh->OnRefresh = [this] { Refresh(true); };
  // All that happens on other pages, too.
  AddStaleListener<Shop::GachaSpun>([this](auto& spun) { return HasOpenedFreeBox(*spun.Result); });
  AddStaleListener<Shop::ItemCollectionStockUpdate>([this](auto& update) {
    // While displayed, the listener in OnDisplayBegin updates the stock in place, so only a hidden
    // view becomes stale, and only if its page has that collection among its links.
    return !IsDisplayed() && _shopPage && std::ranges::count(_shopPage->Links, update.CollectionId, &Shop::ShopPageLink::LinkId) > 0;
  });
  AddStaleListener<Indicators::UnseenIndicatorsUpdated>([this](auto& update) {
    if (IsDisplayed() || !_shopPage) return false;
    const Indicators::ShopTab page{ToRawId(_shopPage->PageId), ToRawId(_shopPage->PageId)};
    // Stale once a link still drawn as new has been seen elsewhere, going by the same pair of page
    // ids that SelectLink reports.
    return std::ranges::any_of(_shopPage->Links, [&](auto& link) {
      return link->HasBadge(ShopBadge::New) && !update.Indicators.IsNewItem(page, link->LinkId);
    });
  });
}

bool UIShopFeatured::HasOpenedFreeBox(const Shop::GachaSpinResult& spin) const {
  using fbs::networking::socket::shop::FreeSpinType;
  // Only a free gacha spin of a box in this page's offers counts; before a page is known nothing
  // can match.
  if (spin.FreeSpinType != FreeSpinType::GachaFreeSpin || !spin.Gacha || !_shopPage) return false;
  return std::ranges::any_of(_shopPage->Offers, [&](auto& offer) { return offer->ContainsGacha(spin.Gacha->Id); });
}

// Asks the servers for nothing: with known null, a displayed view shows skeletons until Fetch
// stores a page.
void UIShopFeatured::SetUp(Shop::ShopPageIdentifier page, Ref<Shop::ShopPage> known) {
  _shopPageId = page;
  _shopPage = std::move(known);
  if (IsDisplayed()) Show();
}

void UIShopFeatured::SetHeader(const Ref<VisualElement>& header) {
  _header = header;
  const bool isLandscape = Screen::IsLandscape();
  auto& place = isLandscape ? *_landscapeHeader : *_portraitHeader;
  // OnDisplayBegin calls this again each time, as the window may have changed shape; a header
  // already in place is left alone.
  if (header->Parent() == &place) return;
  header->RemoveFromHierarchy();
  place.Add(header);
}

void UIShopFeatured::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::ItemCollectionStockUpdate>([this](auto& update) {
    for (auto& list : Lists()) list.Provider().UpdateStock(update.CollectionId, update.TotalCollectionStock);
  });
  ListenWhileDisplayed<Shop::GachaSpun>([this](auto& spun) {
    if (HasOpenedFreeBox(*spun.Result)) Refresh();
  });
  const bool isLandscape = Screen::IsLandscape();
  _pullToRefresh->SetDisplay(!isLandscape);
  _landscape->SetDisplay(isLandscape);
  _landscapeHeader->SetDisplay(isLandscape);
  if (_header) SetHeader(_header);
  Show();
  if (IsStale()) Refresh();
}

void UIShopFeatured::Show() {
  // Takes away the failure cell that ShowFailure may have left on this list.
  Lists().front().Cells->SetEndCell(nullptr);
  if (!_shopPage) return Lists().front().Provider().ShowSkeletons(true);
  for (auto& list : Lists()) {
    list.Provider().Reload(_shopPage);
    if (Screen::IsLandscape()) list.Collection->SetDisplay(list.Cells->CellCount() > 0);
  }
}

// Whether one reads there what it was.
bool UIShopFeatured::ShowFailure(const std::exception_ptr& error) {
  // False sends the error on from Fetch: with a page still to read, or a hidden view, no failure
  // cell is put up.
  if (_shopPage || !IsDisplayed()) return false;
  const auto list = Lists().front();
  list.Provider().ShowSkeletons(false);
  const auto cell = UIFailedCell::Instantiate([this] {
    Show();
    Refresh();
  });
  list.Cells->SetEndCell(cell);
  return cell->Say(error);
}

void UIShopFeatured::Refresh(bool isAwaited) {
  if (!_shopPageId) return;
  if (isAwaited) _pullToRefresh->SetRefreshing(true);
  // A refresh nobody waits for, with a page already there, goes through InBackground; a first load
  // or a pull is awaited directly.
  _loading.Run([this, isUnnoticed = _shopPage && !isAwaited](Newest::Turn turn) -> Task<> {
    if (isUnnoticed) co_await InBackground("UIShopFeatured.Refresh", Fetch(turn));
    else co_await Fetch(turn);
  });
}

Task<> UIShopFeatured::Fetch(Newest::Turn turn) {
  // Bound to the turn's end, so the spinner stops on the early return and the rethrow too.
  const auto end = turn.AtEnd([this] { _pullToRefresh->SetRefreshing(false); });
  Ref<Shop::ShopPage> page;
  std::exception_ptr error;
  try {
    page = co_await Async::Wait(Module::Get<IShopCatalogue>().GetShopPageAsync(*_shopPageId));
  } catch (...) {
    error = std::current_exception();
  }
  if (!page) {
    // No page and no error ends quietly. An error goes to the failure cell if this is still the
    // newest turn and ShowFailure takes it, and is otherwise thrown on to the caller.
    if (!error || (turn.IsNewest() && ShowFailure(error))) co_return;
    std::rethrow_exception(error);
  }
  _shopPage = std::move(page);
  EndLoading();
  if (IsDisplayed()) Show();
}

void UIShopFeatured::Reset() {
  for (auto& list : Lists()) list.Collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  Refresh(true);
}

}  // namespace Vaziza::UI
