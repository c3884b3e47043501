/*
 * Answers commands about places by opening pages, slideups, banners and review screens. Commands
 * that carry only ids go through the executor's RunOnce and fetch the world profile there before
 * anything opens; an invite skips the page and leads straight in. Handlers that already have their
 * object schedule or open a screen directly, and OpenWorldPage and OpenRoomInfo also serve the
 * fetching handlers as plain functions. The table at the end ties each command type to its
 * handler.
 */
#include "commands/Main.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/places.h"
#include "notify/Banner.h"
#include "notify/INotificationManager.h"
#include "rooms/LoadingInfo.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/places/room/UIRoomInfoSlideup.h"
#include "screens/places/search/UIUniversalSearch.h"
#include "screens/places/world/UISubmitWorldReview.h"
#include "screens/places/world/UIWorldProfile.h"
#include "social/feed/Post.h"

namespace Vaziza {

using namespace UI;

namespace {

// Whoever was invited goes there at once.
void Accept(const WorldProfile& world, const std::string& inviteId, const std::string& password) {
  // The address is copied as it stands now, with an instance id that the caller may have put in
  // before.
  ScheduleCommand(RouteToRoom{.Address = std::make_shared<RoomAddress>(world.Info->Address),
                              .LoadingInfo = std::make_shared<LoadingInfo>(LoadingInfo::Of(world)),
                              .InviteId = inviteId,
                              .Password = password});
}

}  // namespace

static void OpenWorldPage(const OpenWorldProfile& command) {
  ScheduleCommand(OpenFullscreen{.View = UIWorldProfile::Instantiate(command.WorldInfo, command.Password),
                                 .HideBackground = false,
                                 .PreventContainerHiding = true,
                                 .NavControllerStyle = PopupNavControllerStyle::None});
}

static void OpenRoomInfo(const OpenRoomInfoSlideup& command) {
  const auto world = std::dynamic_pointer_cast<const WorldInfo>(command.Location);
  // A world without an owned room has a full page instead of a slideup. A plain room fails the
  // cast and gets the slideup, as does an owned room.
  if (world && !world->OwnedRoom) return OpenWorldPage({std::const_pointer_cast<WorldInfo>(world)});
  ScheduleCommand(UIRoomInfoSlideup::Instantiate(command.Location)->OpenCommand());
}

static void OpenWorldProfileById(const RouteToWorldProfile& command, UICommandExecutor& executor) {
  // The key tells requests apart: the same link tapped twice gives the same text, while another
  // instance or invite of that world gives a different one. The password is not part of it.
  const auto wanted = fmt::format("world {} {} {}", command.WorldId, command.InstanceId, command.InviteId);
  executor.RunOnce(wanted, [command](Ref<AsyncContext>) -> Task<> {
    const auto world = co_await ForPage(WorldDirectoryManager::GetWorldProfileAsync(command.WorldId));
    // Must come before both ways on, since Accept copies the address and the page gets this same
    // Info.
    if (!command.InstanceId.empty()) world->Info->InjectInstanceId(command.InstanceId);
    if (!command.InviteId.empty()) Accept(*world, command.InviteId, command.Password);
    else OpenWorldPage({world->Info, command.Password});
  });
}

static void OpenOwnedRoomInfo(const RouteToRoomInfoSlideUp& command, UICommandExecutor& executor) {
  const auto wanted = fmt::format("room {} {}", command.OwnedRoomId, command.InviteId);
  executor.RunOnce(wanted, [command](Ref<AsyncContext>) -> Task<> {
    const auto world = co_await ForPage(WorldDirectoryManager::GetWorldProfileAsync(command.WorldId, command.OwnedRoomId));
    // The invite counts first, even if the owned room has gone.
    if (!command.InviteId.empty()) Accept(*world, command.InviteId, {});
    else if (world->Info->OwnedRoom) OpenRoomInfo({world->Info});
    else OpenWorldPage({world->Info});  // the room that the link means has gone
  });
}

static void OpenWorldReview(const RouteToRateWorldCallToAction& command, UICommandExecutor& executor) {
  executor.RunOnce("review " + command.WorldId, [command](Ref<AsyncContext>) -> Task<> {
    const auto world = co_await ForPage(WorldDirectoryManager::GetWorldProfileAsync(command.WorldId));
    UISubmitWorldReview::Open(world->Info, world->LikeStatus, world->ReviewId);
  });
}

static void OpenReviewEditor(const EditReview& command) {
  const auto& post = *command.Post;
  // A post without a review starts from None, and one without a world opens nothing.
  const auto status = post.WorldReview ? post.WorldReview->LikeStatus : LikeStatus::None;
  if (post.World) UISubmitWorldReview::Open(post.World, status, post.Id);
}

static void AskForWorldReview(const ShowWorldReviewBanner& command) {
  auto banner = std::make_shared<Banner>();
  banner->Message = Strings::how_was_your_experience;
  banner->Duration = 30;
  banner->MakesWay = true;
  banner->Parts[Banner::Position::Left] = {.ImageUrl = command.World->LocationThumbnailUrl()};
  // The banner owns this function, so the function holds the banner weakly; a strong reference
  // would make a cycle and the banner would not be freed. If the banner has gone when a status is
  // chosen, the review still opens and only Dismiss is left out.
  banner->OwnParts[Banner::Position::Right] = [world = command.World, weak = std::weak_ptr(banner)] {
    return UIWorldReviewBannerControls::Instantiate([world, weak](LikeStatus status) {
      UISubmitWorldReview::Open(world, status);
      if (const auto self = weak.lock()) self->Dismiss();
    });
  };
  Notify(std::move(banner));
}

static void OpenUniversalSearch(const ShowUniversalSearch&) {
  ScheduleCommand(OpenModal{.View = UIView::Instantiate<UIUniversalSearch>(), .CreateNavController = true});
}

COMMANDS(On<RouteToWorldProfile>(OpenWorldProfileById), On<OpenWorldProfile>(OpenWorldPage),
         On<RouteToRoomInfoSlideUp>(OpenOwnedRoomInfo), On<OpenRoomInfoSlideup>(OpenRoomInfo),
         On<RouteToRateWorldCallToAction>(OpenWorldReview), On<EditReview>(OpenReviewEditor),
         On<ShowWorldReviewBanner>(AskForWorldReview), On<ShowUniversalSearch>(OpenUniversalSearch))

}  // namespace Vaziza
