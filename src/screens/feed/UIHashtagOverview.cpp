/*
 * Shows the posts with a hashtag in two tabs, or as a single list of looks. Each tab holds a
 * UIHashtagPosts, whose provider fetches page by page. The top posts arrive with the first page of
 * the recent ones and then get a provider of their own. While displayed, the page ties the drawer
 * to the list that is visible, and does so anew when the tab changes.
 */
#include "screens/feed/UIHashtagOverview.h"

#include "l10n/strings/screens/feed.h"
#include "screens/feed/posts/PostGridProvider.h"
#include "social/feed/FeedManager.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHashtagOverview, UINavigationView)
VIEW_CLASS(UIHashtagPosts, UIView)

Ref<UIHashtagOverview> UIHashtagOverview::Instantiate(std::string hashtag) {
  auto page = UIView::Instantiate<UIHashtagOverview>();
  page->_hashtag = std::move(hashtag);
  page->_title->SetText(Strings::hashtag_name, page->_hashtag);
  // Outfits of the day are looks.
  const bool isOnlyLooks = ToLowerAscii(page->_hashtag).starts_with("ootd");
  // The start of the name decides, in upper or lower case: OOTDSummer becomes ootdsummer and has
  // looks only, while myootd gets both tabs.
  page->_tabPageView->SetDisplay(!isOnlyLooks);
  page->_singleTabContainer->SetDisplay(isOnlyLooks);
  if (isOnlyLooks) {
    page->_singleTabContainer->Add(UIHashtagPosts::Instantiate(page->_hashtag, true));
  } else {
    page->_tabPageView->SetProvider(page.get());
    // ViewForPage reads _hashtag, so the pages are added after it was set.
    page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(2); });
  }
  return page;
}

void UIHashtagOverview::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_back, [this] { ClosePopupOrNavigateBack(*this); });
  _tabPageView->RegisterCallback<PageChanged>([this] { FollowPage(); }).Keep();
}

void UIHashtagOverview::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  FollowPage();
}

void UIHashtagOverview::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  // The drawer must not stay tied to a list that is no longer displayed.
  _drawerUse.Close();
}

// Its list takes the sheet along.
void UIHashtagOverview::FollowPage() {
  // A change of page while hidden takes no hold of the drawer. OnDisplayBegin makes up for it.
  if (!IsDisplayed()) return;
  // Instantiate shows just one of the two, and that tells where the list is.
  const Ref<VisualElement> page = _tabPageView->IsDisplayed() ? _tabPageView->Page() : _singleTabContainer.Get();
  const auto list = page ? page->Q<UICollection>() : nullptr;
  // The old tie ends before the next one begins, and also when the page has no list.
  _drawerUse.Close();
  if (list) _drawerUse = UseDrawer(*this, {.ScrollView = list->ScrollView()});
}

Ref<UIView> UIHashtagOverview::ViewForPage(int index) { return UIHashtagPosts::Instantiate(_hashtag, index == 1); }
std::string UIHashtagOverview::TabTitleForPage(int index) { return index == 1 ? Strings::looks : Strings::all; }

Ref<UIHashtagPosts> UIHashtagPosts::Instantiate(std::string hashtag, bool looksOnly) {
  auto view = UIView::Instantiate<UIHashtagPosts>();
  static constexpr auto context = fbs::feed::ScreenContext::Hashtags;
  // The view leads to the provider and the provider to this function, so a Ref to the view would
  // keep them all alive in a circle. The hashtag is held by value, as the function may be called
  // when the view has gone.
  auto fetch = [hashtag = std::move(hashtag), looksOnly,
                weak = Weak<VisualElement>(view->Share())](auto next) -> Task<PostPage> {
    auto posts = co_await Module::Get<FeedManager>().GetTaggedPostsAsync(
        hashtag, next.Index, looksOnly ? std::optional(PostType::Look) : std::nullopt);
    const auto self = std::static_pointer_cast<UIHashtagPosts>(weak.lock());
    // Later pages leave the top posts alone. If a new first page has none, those from before stay
    // as well.
    if (next.Index == 0 && !looksOnly && !posts.TopPosts.empty() && self && !self->IsDisposed()) {
      // These posts are already loaded, so the function hands out its copy without asking the
      // manager again.
      self->_topPosts->SetProvider(std::make_shared<PostGridProvider>(
          [top = posts.TopPosts](auto) -> Task<PostPage> { co_return PostPage{top}; }, context));
    }
    co_return posts.RecentPosts;
  };
  auto recent = std::make_shared<PostGridProvider>(std::move(fetch), context);
  recent->IsOfLooks = looksOnly;
  (looksOnly ? view->_looks : view->_recentPosts)->SetProvider(recent);
  return view;
}

}  // namespace Vaziza::UI
