/*
 * Shows looks in which an item is worn, in two places. UISimilarLooks loads one page of top looks
 * and stays hidden if there are none; its button opens UIBrowseSimilarLooks, whose two tabs each
 * hold a UISimilarLooksList that can load further pages. Both fill their cells through a
 * PostGridProvider with IsOfLooks set, so that a press opens looks and not ordinary posts.
 */
#include "screens/feed/looks/UISimilarLooks.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/feed/looks.h"
#include "screens/feed/posts/PostGridProvider.h"
#include "social/feed/FeedManager.h"
#include "ui/LoadWhileThere.h"

namespace Vaziza::UI {

VIEW_CLASS(UISimilarLooks, UIView)
VIEW_CLASS(UIBrowseSimilarLooks, UINavigationView)
VIEW_CLASS(UISimilarLooksList, UIView)

namespace {

constexpr auto Context = fbs::feed::ScreenContext::SimilarLooks;
using Mode = FeedManager::ItemPostsMode;

}  // namespace

void UISimilarLooks::Bind() {
  SetDisplay(false);
  BindPress(*_seeAllButton,
            [this] { ScheduleCommand(OpenFullscreen{.View = UIBrowseSimilarLooks::Instantiate(_item)}); });
}

void UISimilarLooks::Show(Ref<const GameItem> item) {
  _item = std::move(item);
  SetDisplay(false);
  LoadWhileThere(*this, "UISimilarLooks.Load", [this]() -> Task<> {
    const auto page = co_await Module::Get<FeedManager>().GetLooksWithItemAsync(_item, Mode::Top, {});
    // The view may have been disposed of during the await, so this is asked before its elements
    // are touched.
    if (IsDisposed() || page.Posts.empty()) co_return;
    SetDisplay(true);
    // The posts are here already: the provider gets this same page whatever it asks for, without
    // another request.
    auto provider = std::make_shared<PostGridProvider>(
        [posts = page.Posts](auto) -> Task<PostPage> { co_return PostPage{posts}; }, Context);
    provider->IsOfLooks = true;
    _cells->SetProvider(provider);
  });
}

Ref<UIBrowseSimilarLooks> UIBrowseSimilarLooks::Instantiate(Ref<const GameItem> item) {
  auto page = UIView::Instantiate<UIBrowseSimilarLooks>();
  page->NavigationItem().SetTitle(Strings::wear_it_like_this);
  page->_item = std::move(item);
  page->_tabPageView->SetProvider(page.get());
  // Comes last, as ViewForPage needs _item and the tabs need their provider.
  page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(2); });
  return page;
}

Ref<UIView> UIBrowseSimilarLooks::ViewForPage(int index) {
  auto list = UIView::Instantiate<UISimilarLooksList>();
  list->Show(_item, index == 0 ? Mode::Top : Mode::Recent);
  return list;
}

std::string UIBrowseSimilarLooks::TabTitleForPage(int index) {
  return index == 0 ? Strings::most_popular : Strings::recent;
}

void UISimilarLooksList::Show(Ref<const GameItem> item, Mode mode) {
  // Each further page is asked for by the last id of the one before.
  auto provider = std::make_shared<PostGridProvider>(
      [=](auto next) { return Module::Get<FeedManager>().GetLooksWithItemAsync(item, mode, next.LastId); }, Context);
  provider->IsOfLooks = true;
  _cells->SetProvider(provider);
}

}  // namespace Vaziza::UI
