/*
 * Shows the user's saved things in two tabs, a wishlist and a grid of saved looks. The outer view
 * supplies pages and titles to its tab view on request. The looks page loads when displayed while
 * stale, creating its provider the first time and refreshing it afterwards.
 */
#include "screens/shop/UISavedItems.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "l10n/strings/screens/shop.h"
#include "net/Envelope.h"
#include "screens/feed/UIFeed.h"
#include "screens/feed/posts/PostGridProvider.h"
#include "screens/shop/UIWishlist.h"
#include "social/feed/FeedManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UISavedItems, UINavigationView)
VIEW_CLASS(UISavedLooks, UIView)

Ref<UISavedItems> UISavedItems::Instantiate(SavedMode mode, SavedTab tab) {
  auto page = UIView::Instantiate<UISavedItems>();
  page->_mode = mode;
  // The provider goes in before the pages are added, since the tab view asks it for views and
  // titles. The starting tab comes last, when both pages exist.
  page->_tabPageView->SetProvider(page.get());
  page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(2); });
  page->_tabPageView->SetPage(int(tab), false);
  return page;
}

void UISavedItems::Bind() {
  NavigationItem().SetTitle(Strings::saved);
  _tabPageView->PageView().IsSettingPageDeferred = true;
}

Ref<UIView> UISavedItems::ViewForPage(int index) {
  // The wishlist is given true in Default mode and false in Shop mode.
  if (index == int(SavedTab::Items)) return UIWishlist::Instantiate(_mode == SavedMode::Default);
  return UIView::Instantiate<UISavedLooks>();
}
std::string UISavedItems::TabTitleForPage(int index) {
  return index == int(SavedTab::Items) ? Strings::items : Strings::looks;
}

namespace {

class SavedLooksProvider final : public PostGridProvider {
 public:
  using PostGridProvider::PostGridProvider;
  std::function<void()> OnDiscoverLooks;

 private:
  Ref<UIView> EmptyCell() override {
    auto empty = UIEmptyState::Instantiate(Strings::looks_you_saved_will_show_up_here);
    // OnDiscoverLooks is read when the button is pressed, so it must have been set by then;
    // calling an empty std::function throws.
    empty->AddButton(Strings::discover_looks, [this] { OnDiscoverLooks(); });
    return empty;
  }
};

}  // namespace

void UISavedLooks::Bind() {
  AddStaleListener<ServerMessage<fbs::networking::socket::feed::SavePostResponse>>();
}

void UISavedLooks::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Displaying the page again without a change keeps the present list and sends no request.
  if (!IsStale()) return;
  EndLoading();
  // The cast holds because this method is where the provider is set, and it sets no other kind.
  // Another provider type here would break it.
  if (_cells->Provider()) return static_cast<SavedLooksProvider&>(*_cells->Provider()).Refresh();
  // Each further page is asked for by the last id of the one before.
  auto provider = std::make_shared<SavedLooksProvider>(
      [](auto next) { return Module::Get<FeedManager>().GetSavedPostsAsync(next.LastId); },
      fbs::feed::ScreenContext::None);
  provider->IsOfLooks = true;
  provider->OnDiscoverLooks = [this] { DiscoverLooks(); };
  _cells->SetProvider(provider);
}

void UISavedLooks::DiscoverLooks() {
  ScheduleCommand(RouteToFeed{FeedTab::Discover});
}

}  // namespace Vaziza::UI
