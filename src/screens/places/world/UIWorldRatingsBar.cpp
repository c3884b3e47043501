/*
 * Shows how a world is rated and turns presses on the two thumbs into a like or a review.
 * BindWorld stores the profile and fills the view from it; Rate then decides from that stored
 * profile. Somebody who hasn't been in the world for long enough is offered a visit, a first like
 * is sent directly, and the rest goes to the review screen. After a like, the bar shows an updated
 * copy and a signal tells other views about it.
 */
#include "screens/places/world/UIWorldRatingsBar.h"

#include "l10n/strings/screens/places/world.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/world/UISubmitWorldReview.h"
#include "ui/popups/UIGenericMenu.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldRatingsBar, UIView)

bool CanReview(const WorldProfile& world) {
  constexpr std::chrono::minutes Enough(5);
  if (world.TimeSpent >= Enough) return true;
  // The present visit is measured by itself and not added to TimeSpent: 3 minutes there and 4 in
  // the room are not enough, 5 in either are. Each pointer and LoadedAt are tested before use, as
  // there may be no room or it may not have loaded yet.
  const auto* room = VirtualWorld::Room::Current();
  return room && room->Info() && room->Info()->Address.IsSameRoom(world.Info->Address) && room->LoadedAt() &&
         Clock::Current().UtcNow() - *room->LoadedAt() >= Enough;
}

void UIWorldRatingsBar::Bind() {
  BindPress(*_like, [this] { Rate(LikeStatus::Liked); });
  BindPress(*_dislike, [this] { Rate(LikeStatus::Disliked); });
}

void UIWorldRatingsBar::BindWorld(Ref<const WorldProfile> world) {
  // The world must not be null, since the lines below read it at once.
  _world = std::move(world);
  _like->SetCheckedPseudoState(_world->LikeStatus == LikeStatus::Liked);
  _dislike->SetCheckedPseudoState(_world->LikeStatus == LikeStatus::Disliked);
  _likes->SetPluralText(Strings::num_likes, _world->Info->LikesCount);
  _ratings->SetPluralText(Strings::num_ratings, _world->Info->TotalVotes());
}

// A first like counts at once. All else is said in the review.
void UIWorldRatingsBar::Rate(LikeStatus status) {
  if (!_world) return;
  if (!CanReview(*_world)) return AskToVisit();
  if (status == LikeStatus::Liked && _world->LikeStatus == LikeStatus::None) {
    RunAsync([this](Ref<AsyncContext>) { return Like(); }, {.modal = false});
  } else {
    UISubmitWorldReview::Open(_world->Info, _world->LikeStatus, _world->ReviewId);
  }
}

Task<> UIWorldRatingsBar::Like() {
  // The bar can be bound to another profile while the request runs. Id, review and new status
  // therefore come from this copy, taken before the wait.
  auto rated = _world->Copy();
  auto openReview = [this, rated] {
    if (IsDisplayed()) UISubmitWorldReview::Open(rated->Info, LikeStatus::Liked, rated->ReviewId);
  };
  try {
    co_await Module::Get<WorldDirectoryManager>().LikeWorldAsync(rated->Info->Id, LikeStatus::Liked);
  } catch (const OperationCancelled&) {
    // A cancelled like opens no review. Other failures do, and are thrown on as well, so that the
    // caller still learns of them.
    throw;
  } catch (...) {
    openReview();  // which sends the like once more
    throw;
  }
  rated->LikeStatus = LikeStatus::Liked;
  ++rated->Info->LikesCount;
  // UIWorldReviews answers this by loading the profile and its list again; the copy bound below
  // shows the new like without waiting for that.
  Signal::Dispatch(Signals::WorldRatingUpdate{rated->Info->Id});
  if (IsDisplayed()) BindWorld(rated);
  openReview();
}

void UIWorldRatingsBar::AskToVisit() {
  using enum UIGenericMenu::ButtonType;
  // The callback holds its own Ref to the world, so binding the bar anew doesn't change where an
  // open menu leads.
  auto visit = [world = _world] { DirectoryHelper::EnterWorld(*world, world->Info->Address); };
  UIGenericMenu::Open({.Title = Strings::cant_rate_world,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::you_must_visit_world),
                       .Buttons = {{.Type = Primary25, .Text = Strings::visit_world, .Callback = std::move(visit)},
                                   {.Type = GrayTransparent, .Text = Strings::nevermind}}});
}

}  // namespace Vaziza::UI
