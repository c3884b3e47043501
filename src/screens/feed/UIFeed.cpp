/*
 * Puts the timeline and, where there is one, the discover page behind tabs, with ways to search
 * and to write a post. The tab view asks for a page by index, and ViewForPage builds it and keeps
 * it in a member. Refresh and Reset act on the page that is selected. The indices are the values
 * of FeedTab, so a tab can be cast to its page.
 */
#include "screens/feed/UIFeed.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "l10n/strings/screens/feed.h"
#include "screens/feed/UIDiscover.h"
#include "screens/feed/UITimeline.h"
#include "screens/feed/posts/PostActions.h"
#include "social/User.h"
#include "ui/pages/ITabsUpdater.h"
#include "ui/pages/PageEvents.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeed, UINavigationView)

void UIFeed::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  NavigationItem().OnSwipeBack = [] {};  // there is nowhere to go back to
  BindPress(*_search, [] { ScheduleCommand(ShowUniversalSearch{}); });
  BindPress(*_writePostButton, [] { ScheduleCommand(RouteToCreatePost{.BeginsWithText = true}); });  // looks like a field
  BindPress(*_createPostButton, [] { ScheduleCommand(RouteToCreatePost{}); });
  const bool hasDiscover = HasDiscover();
  EnableInClassList("feed__no-tabs", !hasDiscover);
  _tabPageView->SetProvider(this);
  // With one page only index 0, the timeline, exists, so no discover page is built.
  _tabPageView->PerformUpdates([&] { _tabPageView->AddPages(hasDiscover ? 2 : 1); });
}

void UIFeed::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (User::Local()) _self->Load(User::Local());
  ITabsUpdater::UpdateTabsAppearance();  // the post bar lies on them
}

void UIFeed::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  ITabsUpdater::UpdateTabsAppearance();
}

void UIFeed::OpenTab(FeedTab tab) { _tabPageView->SetPage(int(tab)); }

void UIFeed::Refresh() {
  // _discover is null until the tab view has asked for page 1, hence the check on it.
  if (_tabPageView->PageIndex() == int(FeedTab::Timeline)) _timeline->Refresh();
  else if (_discover) _discover->Refresh();
}

void UIFeed::Reset() {
  // The stack goes first: both pages ignore Reset while they are not displayed, as they may be
  // when another page lies over them.
  if (auto* pages = NavigationController()) pages->Reset();
  if (const auto page = _tabPageView->Page()) page->Reset();
}

Ref<UIView> UIFeed::ViewForPage(int index) {
  if (index == int(FeedTab::Discover)) {
    _discover = Instantiate<UIDiscover>();
    // The callback belongs to the view itself. Capturing the Ref instead of the plain pointer
    // would make the view keep itself alive.
    _discover->RegisterCallback<PageReset>([page = _discover.get()](auto&) { page->Reset(); }).Keep();
    return _discover;
  }
  _timeline = Instantiate<UITimeline>();
  _timeline->OnDiscover = [this] { OpenTab(FeedTab::Discover); };
  _timeline->RegisterCallback<PageReset>([page = _timeline.get()](auto&) { page->Reset(); }).Keep();
  return _timeline;
}

std::string UIFeed::TabTitleForPage(int index) {
  return index == int(FeedTab::Timeline) ? Strings::people_followed : Strings::discover;
}

}  // namespace Vaziza::UI
