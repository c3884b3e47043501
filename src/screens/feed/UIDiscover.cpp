/*
 * Shows a grid of posts to explore below the outfit of the day. The provider of the grid is made
 * in Bind but handed to the cells by the first Refresh, so cells without a provider mean that
 * nothing was asked for yet. Display, a new session and Reset lead to Refresh, which asks for both
 * the posts and the outfit.
 */
#include "screens/feed/UIDiscover.h"

#include "commands/Items.h"
#include "commands/People.h"
#include "core/Constants.h"
#include "core/signals/AppSignals.h"
#include "items/OutfitOfTheDayManager.h"
#include "screens/feed/posts/PostGridProvider.h"
#include "social/feed/FeedManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDiscover, UIView)

void UIDiscover::Bind() {
  // Stays hidden until LoadOutfitOfTheDay has set _ootdInfo, which the handlers below read at the
  // press.
  _ootdContent->SetDisplay(false);
  BindPress(*_submitLook,
            [this] { ScheduleCommand(OpenClosetForOOTD{.Info = _ootdInfo, .Origin = _submitLook->Share()}); });
  BindPress(*_viewLooks, [this] { ScheduleCommand(RouteToHashtag{_ootdInfo->Hashtag}); });
  _provider = std::make_shared<PostGridProvider>(
      [](auto next) { return Module::Get<FeedManager>().GetFeedExplorePostsAsync(next.LastId); },
      fbs::feed::ScreenContext::Discover);
  _provider->IsOfLooks = true;
  _pullToRefresh->RefreshWith(_provider);
  _session = Signal::AddListener<Signals::SessionBegin>([this](auto&) {  // without one, loading failed
    // Before the first load this is left to OnDisplayBegin. Afterwards, a reader in the middle of
    // the grid keeps the place.
    if (_cells->Provider() && !_provider->IsBeingRead(*_collection)) Refresh();
  });
}

void UIDiscover::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Later displays keep what is there. If the manager is not loaded yet, no provider is set, and
  // the next display tries again.
  if (FeedManager::IsLoaded() && !_cells->Provider()) Refresh();
}

void UIDiscover::Refresh(bool isAwaited) {
  if (_cells->Provider()) _provider->Refresh(isAwaited);
  else _cells->SetProvider(_provider);
  LoadWhileThere(*this, "UIDiscover.LoadOutfitOfTheDay", [this] { return LoadOutfitOfTheDay(); });
}

Task<> UIDiscover::LoadOutfitOfTheDay() {
  constexpr auto daily = OutfitOfTheDayManager::Type::Daily;
  auto* manager = OutfitOfTheDayManager::Instance();
  // Without a manager or an active outfit the block stays as it was: hidden, or with what an
  // earlier load put there.
  if (!manager || !co_await manager->IsActiveAsync(daily)) co_return;
  const auto info = co_await manager->GetInfoAsync(daily);
  if (IsDisposed()) co_return;
  _ootdInfo = info;
  _ootdTitle->SetDisplay(!info->Title.empty());
  _ootdTitle->SetEmojiPrelocalizedText(info->Title);
  _ootdCaption->SetDisplay(!info->Caption.empty());
  _ootdCaption->SetEmojiPrelocalizedText(info->Caption);
  _ootd->Load(info->BannerUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  _ootdContent->SetDisplay(true);
  _collection->Rebuild(false);
}

void UIDiscover::Reset() {
  // A page that is not on display neither scrolls nor loads.
  if (!IsDisplayed()) return;
  _collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  Refresh(true);
}

}  // namespace Vaziza::UI
