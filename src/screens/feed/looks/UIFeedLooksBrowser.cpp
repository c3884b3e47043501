/*
 * Pages through looks, one per screen, from several sources: the curated feed, another list, an
 * author or a single post. Each factory builds a LooksProvider that loads and filters the posts,
 * and Instantiate joins it to a page and its dwell tracker. The provider is attached to the cells
 * only when the page has a height, because that height is the size of every cell. Showing and
 * hiding the page resumes and pauses the tracker. UIFeedLooks puts one or two such pages side by
 * side as tabs.
 */
#include "screens/feed/looks/UIFeedLooksBrowser.h"

#include "commands/Main.h"
#include "core/Async.h"
#include "core/signals/FeedSignals.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/looks/FeedLooksDwellTracker.h"
#include "screens/feed/looks/UIFeedLookCell.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/FeedManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedLooksBrowser, UINavigationView)
VIEW_CLASS(UIFeedLooks, UINavigationView)

// Each cell is as high as the page.
class LooksProvider final : public PostsDataProvider {
 public:
  using PostsDataProvider::PostsDataProvider;
  explicit LooksProvider(const PostsDataProvider& list) : PostsDataProvider(list) {}
  // This has to be set before the first cell is made, as each look cell gets it at creation.
  Ref<FeedLooksDwellTracker> Tracker;
  std::string FirstPostId;         // the list goes there once it knows it
  bool HasMoreInDiscover = false;  // when it has ended

  // Called after every load and once the cells are attached, since the post may turn up at either
  // time. Clearing the id makes the jump happen once; otherwise each later load would pull the
  // user back.
  void GoToFirst() {
    const int index = IndexOf(FirstPostId);
    if (index < 0 || !Cells()) return;
    FirstPostId.clear();
    if (index > 0) Cells()->ScrollTo(index);
  }

  // The same look stays.
  void SetPageHeight(float height) {
    const float old = std::exchange(_height, height);
    if (old == height || !Cells()) return;
    // The index has to come from the old height, before the sizes change. At offset 1600 with
    // pages of 800 it is 2; if the height becomes 600, the list scrolls to item 2 again, now at
    // 1200. Without an old height there is no position to keep.
    const int index = old > 0 ? int(std::lround(Cells()->Collection()->ScrollView()->Value() / old)) : 0;
    Cells()->InvalidateSizes();
    if (index > 0) Cells()->ScrollTo(index);
  }

 private:
  bool IsListed(const FeedItem& item) const override {
    const auto post = As<UserPost>(item->Post);
    // Posts without a look are dropped, but the EmptyPost that marks the end is kept, because it
    // becomes the closing cell.
    return (post && post->Look) || As<EmptyPost>(item->Post);
  }
  Ref<UIView> AsyncCellForIndex(int index) override {
    if (IsNewPost(index)) return NewPostCell();
    if (As<EmptyPost>(Items()[size_t(index)]->Post)) return UINoMoreLooksCell::Instantiate(HasMoreInDiscover);
    return UIFeedLookCell::Instantiate(Tracker, List.Context);
  }
  void Bind(UIView& cell, int index) override {
    PostsDataProvider::Bind(cell, index);
    // Set at every bind, as a reused cell may still have the height from before a resize.
    cell.Style().SetHeight(_height);
  }
  // The types must match the classes made in AsyncCellForIndex, so that a cell is reused only for
  // its own kind: 0 for a look, 1 for the end, 2 for a new post.
  int TypeForCellAtIndex(int index) override {
    if (IsNewPost(index)) return 2;
    return As<EmptyPost>(Items()[size_t(index)]->Post) ? 1 : 0;
  }
  float EstimatedSizeForIndex(int) override { return _height; }
  int NumberOfSkeletonCells() override { return 0; }
  void OnLoadingFinished(bool isFirst) override {
    PostsDataProvider::OnLoadingFinished(isFirst);
    GoToFirst();
  }

  float _height = 0;
};

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::Instantiate(Ref<LooksProvider> provider, ScreenContext context) {
  auto page = UIView::Instantiate<UIFeedLooksBrowser>();
  // The tracker exists already, as Bind has created it during Instantiate.
  provider->Tracker = page->_tracker;
  provider->List.Context = context;
  page->_provider = std::move(provider);
  return page;
}

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::OfFeed(CuratedFeedType type, ScreenContext context,
                                                   std::vector<Ref<Post>> known, std::string firstPostId) {
  auto provider = std::make_shared<LooksProvider>([=](auto next) mutable -> Task<PostPage> {
    // The first call returns the known posts without asking the servers and says that there is
    // more. The next one continues after the last of them.
    const auto first = std::exchange(known, {});  // once: by then some may have been deleted
    if (!first.empty()) co_return PostPage{first, true, first.back()->Id};
    // Loading from index 0 gets here only if there were no known posts or they are used up, as
    // after a refresh. The list then starts without the old look as its origin.
    if (next.Index == 0) firstPostId.clear();  // it begins anew
    const auto from = firstPostId.empty() ? std::nullopt : std::optional(firstPostId);
    auto page = co_await Module::Get<FeedManager>().GetCuratedPostsAsync(from, next.LastId, type);
    // An empty page is what ends the list, whatever the answer said about more. The added post
    // shows as the closing cell.
    page.HasMore = !page.Posts.empty();
    if (!page.HasMore) page.Posts.push_back(std::make_shared<EmptyPost>("end"));
    co_return page;
  });
  // The lambda above has taken its own copy of the id, so it can be moved here.
  provider->FirstPostId = std::move(firstPostId);
  provider->HasMoreInDiscover = type == CuratedFeedType::Following && HasDiscover();
  return Instantiate(std::move(provider), context);
}

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::OfList(const PostsDataProvider& list, std::string firstPostId) {
  auto provider = std::make_shared<LooksProvider>(list);
  provider->FirstPostId = std::move(firstPostId);
  return Instantiate(std::move(provider), list.List.Context);
}

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::OfAuthor(Ref<UserPost> first) {
  auto provider = std::make_shared<LooksProvider>([=](auto next) -> Task<PostPage> {
    constexpr int mostPages = 10;  // until that look is found
    auto isFirst = [&](auto& post) { return post->Id == first->Id; };
    PostPage all{.HasMore = true};
    // The first load joins pages until the wanted look is among them. If it is on the third, three
    // pages come back as one, with the LastId of the third, so that the next load goes on from
    // there. Later loads have an index above 0 and fetch a single page. After ten pages without a
    // match the list opens at its beginning.
    for (int i = 0; i < mostPages && all.HasMore; ++i) {
      auto page =
          co_await Module::Get<FeedManager>().GetUserPostsAsync(first->Author->Id, next.LastId, PostType::Look, true);
      all.Posts.insert(all.Posts.end(), page.Posts.begin(), page.Posts.end());
      all.HasMore = page.HasMore;
      all.LastId = page.LastId;
      if (next.Index > 0 || std::ranges::any_of(page.Posts, isFirst)) break;
      next.LastId = page.LastId;
    }
    co_return all;
  });
  provider->FirstPostId = first->Id;
  return Instantiate(std::move(provider), ScreenContext::Profile);
}

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::OfPost(Ref<UserPost> look) {
  return Instantiate(std::make_shared<LooksProvider>([=](auto) -> Task<PostPage> { co_return PostPage{{look}}; }),
                     ScreenContext::None);
}

Ref<UIFeedLooksBrowser> UIFeedLooksBrowser::Among(const PostsDataProvider& list, std::string firstPostId) {
  auto provider = std::make_shared<LooksProvider>(list.Onward());
  provider->FirstPostId = std::move(firstPostId);
  return Instantiate(std::move(provider), list.List.Context);
}

void UIFeedLooksBrowser::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_close, [this] { ClosePopupOrNavigateBack(*this); });
  _collection->ScrollView()->IsPagingEnabled = true;
  _collection->ScrollView()->PageSizeTolerance = 0.1f;
  _collection->ScrollView()->IsScrollWheelEnabled = false;
  // The scroll view ignores the wheel, so that each turn of it moves by a whole page, however
  // large its delta is.
  RegisterCallback<Engine::WheelEvent>([this](auto& wheel) { Turn(wheel.delta.y > 0 ? 1 : -1); }).Keep();
  _tracker = std::make_shared<FeedLooksDwellTracker>(_collection.Get(), [this](const DwellStat& stat) {
    // The stat and the context are copied, because the report may still be under way when the
    // tracker changes the stat or the page has gone.
    Async::Run([stat, context = _provider->List.Context]() -> Task<> {
      auto* feed = FeedManager::Instance();
      if (feed) co_await feed->ReportLookImpression(stat, context);  // none if the page closes with the session
    });
  });
}

void UIFeedLooksBrowser::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UINavigationView::OnGeometryChanged(event);
  if (!_provider || Layout().height <= 0) return;
  // The height is stored before the provider is attached; otherwise the first cells would be made
  // with a height of 0.
  _provider->SetPageHeight(Layout().height);
  if (_cells->Provider()) return;
  _cells->SetProvider(_provider);
  // A provider that shares another list may have its posts already, so no load would trigger the
  // jump.
  _provider->GoToFirst();
}

void UIFeedLooksBrowser::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  UpdateTabsAppearance();
  _tracker->Resume();
  ListenWhileDisplayed<Signals::PostNotInterestedSubmitted>([this](auto&) { CloseIfEmpty(); });
  ListenWhileDisplayed<Signals::PostDeleted>([this](auto&) { CloseIfEmpty(); });
  // The listeners above work only while the page is displayed. This catches posts that were
  // removed while it was covered.
  Schedule([this] { CloseIfEmpty(); }).Keep();
}

// All looks that it had have been deleted, or the user wants none of them.
void UIFeedLooksBrowser::CloseIfEmpty() {
  // IsKnown keeps the page open while the first posts are still loading. A feed that has reached
  // its end still holds the closing item, so it does not count as empty.
  if (IsDisplayed() && _cells->Provider() && _provider->IsKnown() && _provider->Items().empty()) {
    ClosePopupOrNavigateBack(*this);
  }
}

void UIFeedLooksBrowser::Turn(int pages) {
  auto& view = *_collection->ScrollView();
  const float height = Layout().height;
  // Wheel events arrive in bursts; ignoring those that come during the movement makes a burst turn
  // one page.
  if (view.IsScrolling() || height <= 0) return;
  // Rounding starts from the nearest page. At offset 810 with a height of 800, one page on is (1 +
  // 1) * 800 = 1600, not 1610.
  view.ScrollToOffset((std::round(view.Value() / height) + float(pages)) * height, 0.4f);
}

void UIFeedLooksBrowser::OnDisplayEnd() {
  // This commits the stretch of viewing that ends as the page is hidden.
  _tracker->Pause();
  UINavigationView::OnDisplayEnd();
  UpdateTabsAppearance();
}

void UIFeedLooksBrowser::Reset() {
  _collection->ScrollToBeginning();
  if (_provider && _cells->Provider()) _provider->Refresh(true);
}

// --- Side by side

Ref<UIFeedLooks> UIFeedLooks::Instantiate(fbs::feed::ScreenContext context, LooksTab tab, std::vector<Ref<Post>> known,
                                          std::string firstPostId) {
  auto page = UIView::Instantiate<UIFeedLooks>();
  // These fields have to be set before the pages are added, since ViewForPage reads them.
  page->_context = context;
  page->_known = std::move(known);
  page->_firstPostId = std::move(firstPostId);
  const bool hasDiscover = HasDiscover();
  // Without Discover there is just the page at index 0, so the tab asked for is replaced by
  // Following. The values of LooksTab serve as page indices.
  page->_firstTab = hasDiscover ? tab : LooksTab::Following;
  page->_tabs->SetVisible(hasDiscover);
  page->EnableInClassList("looks--tabs", hasDiscover);
  page->_tabPageView->IsSettingPageDeferred = true;
  page->_tabPageView->SetProvider(page.get());
  page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(hasDiscover ? 2 : 1); });
  page->_tabPageView->SetPage(int(page->_firstTab), false);
  return page;
}

void UIFeedLooks::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_following, [this] { SelectTab(LooksTab::Following); });
  BindPress(*_discover, [this] { SelectTab(LooksTab::Discover); });
  _tabPageView->RegisterCallback<PageChanged>([this](auto&) {
    _following->SetCheckedPseudoState(_tabPageView->PageIndex() == 0);
    _discover->SetCheckedPseudoState(_tabPageView->PageIndex() == 1);
  }).Keep();
}

void UIFeedLooks::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  UpdateTabsAppearance();
}

void UIFeedLooks::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  UpdateTabsAppearance();
}

Ref<UIView> UIFeedLooks::ViewForPage(int index) {
  using Type = fbs::networking::socket::feed::CuratedFeedType;
  const bool isDiscover = index == int(LooksTab::Discover);
  const auto type = isDiscover ? Type::Discover : Type::Following;
  // The known posts belong to the tab that opens; the other one starts with what the servers
  // choose.
  const auto browser = index == int(_firstTab) ? UIFeedLooksBrowser::OfFeed(type, _context, _known, _firstPostId)
                                               : UIFeedLooksBrowser::OfFeed(type, _context);
  browser->HideBackButton();
  // The callback belongs to the browser itself, so it holds a plain pointer; a Ref would keep the
  // browser alive through its own callback.
  if (isDiscover) browser->RegisterCallback<PageReset>([page = browser.get()](auto&) { page->Reset(); }).Keep();
  return browser;
}

void OpenLook(const Ref<UserPost>& look, fbs::feed::ScreenContext context) {
  Ref<UIView> page;
  // From a profile the page holds the looks of that author. Elsewhere the pressed look is the only
  // known post: it is shown at once, and its id is then sent along when more are fetched.
  if (context == fbs::feed::ScreenContext::Profile && look->Author) page = UIFeedLooksBrowser::OfAuthor(look);
  else page = UIFeedLooks::Instantiate(context, UIFeedLooks::LooksTab::Following, {look}, look->Id);
  ScheduleCommand(PushToCurrentNavigationStack{page});
}

}  // namespace Vaziza::UI
