/*
 * Provides the tabs below a profile and makes the page for each when it is asked for. The first
 * Show settles which tabs there are in _pages, and titles, views and the active tab are all looked
 * up there by index. Later calls keep the tabs and only bring the active page up to date.
 * OnChanged tells the owner when the page changes or the posts have loaded.
 */
#include "screens/profile/UIProfilePages.h"

#include "core/Log.h"
#include "l10n/strings/screens/profile.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/profile/UIProfileCreations.h"
#include "screens/profile/UIProfilePosts.h"
#include "social/UserProfile.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfilePages, UIView)

void UIProfilePages::Bind() {
  _tabPageView
      ->RegisterCallback<PageChanged>([this](PageChanged& event) {
        // Such an event can also come up from a page view inside one of the pages, and that is no
        // change of tab.
        if (event.Target() != _tabPageView.Get()) return;
        // A negative index means that no page is active. There is no tab to log then, but the
        // owner is still told.
        if (event.NewPage >= 0) Log::Info("Profile.Tab.{}", NameOf(ActiveTabPage()));
        if (OnChanged) OnChanged();
      })
      .Keep();
  _tabPageView->RegisterCallback<PageReset>([this](auto&) { Reset(); }).Keep();
}

void UIProfilePages::Reset() {
  const auto page = std::dynamic_pointer_cast<UIView>(_tabPageView->Page());
  if (page) page->Reset();
}

// The first call builds the tabs and therefore needs a profile. After that, an awaited one resets
// the active page whatever it is, while any other only renews posts or looks and leaves the rest
// as they are.
void UIProfilePages::Show(Ref<const UserProfile> profile, bool isAwaited) {
  _profile = std::move(profile);
  if (!_pages.empty()) {
    const auto posts = std::dynamic_pointer_cast<UIProfilePosts>(_tabPageView->Page());
    if (isAwaited) Reset();
    else if (posts) posts->Renew();
    return;
  }
  _pages = {ProfileTabPage::Posts, ProfileTabPage::Looks, ProfileTabPage::Creations, ProfileTabPage::Showcases};
  const auto& user = *_profile->UserStatus.User;
  // The wishlist comes last, so the other tabs have the same index with or without it: there are
  // four or five, and creations are always at 2.
  if (!_profile->HideWishlist || user.IsLocal()) _pages.push_back(ProfileTabPage::Wishlist);
  // Must be set before pages are added, since their views and titles come from this provider.
  _tabPageView->SetProvider(this);
  _tabPageView->PerformUpdates([this] { _tabPageView->AddPages(int(_pages.size())); });
}

UIProfilePages::ProfileTabPage UIProfilePages::ActiveTabPage() const {
  // An index of -1 becomes the largest size_t, fails the comparison and so gives posts, like any
  // index before the tabs exist.
  const auto index = size_t(_tabPageView->PageIndex());
  return index < _pages.size() ? _pages[index] : ProfileTabPage::Posts;
}

Ref<UIScrollView> UIProfilePages::ScrollView() const {
  const auto page = _tabPageView->Page();
  const bool hasStrips = ActiveTabPage() == ProfileTabPage::Creations;  // which are lists, too, but lie in what scrolls
  // The outer scroll view comes first in the tree, before the strips inside it, and the first
  // match is what this returns.
  if (page && hasStrips) return page->Q<UIScrollView>();
  const auto list = page ? page->Q<UICollection>() : nullptr;
  return list ? list->ScrollView() : nullptr;
}

Ref<UIView> UIProfilePages::ViewForPage(int pageIndex) {
  const auto page = _pages.at(size_t(pageIndex));
  if (page == ProfileTabPage::Creations) return UIProfileCreations::Instantiate(_profile->UserStatus.User);
  if (page == ProfileTabPage::Showcases) return UIItemGrid::Showcase(_profile->UserStatus.User);
  if (page == ProfileTabPage::Wishlist) return UIItemGrid::Wishlist(_profile->UserStatus.User);
  if (page == ProfileTabPage::Looks) return UIProfilePosts::Instantiate(_profile, ProfilePostsMode::Looks);
  auto posts = UIProfilePosts::Instantiate(_profile, ProfilePostsMode::Posts);
  posts->OnLoaded = [this] {
    if (OnChanged) OnChanged();
  };
  // Kept weakly, so that HasPosts can ask this page while another is active without keeping it
  // alive.
  _posts = posts;
  return posts;
}

bool UIProfilePages::HasPosts() const {
  const auto posts = std::static_pointer_cast<UIProfilePosts>(_posts.lock());
  // False also while the page of posts has not been made or no longer exists.
  return posts && posts->HasPosts();
}

std::string UIProfilePages::TabTitleForPage(int pageIndex) {
  switch (_pages.at(size_t(pageIndex))) {
    case ProfileTabPage::Posts: return Strings::posts;
    case ProfileTabPage::Looks: return Strings::looks;
    case ProfileTabPage::Creations: return Strings::creations;
    case ProfileTabPage::Showcases: return Strings::showcase;
    case ProfileTabPage::Wishlist: return Strings::wishlist;
  }
  // Every kind returns above. With no default case, a compiler can warn about a new kind that
  // lacks a title.
  throw Error("A profile has no such page");
}

void UIProfilePages::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnChanged = nullptr;
}

}  // namespace Vaziza::UI
