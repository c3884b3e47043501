/*
 * Turns commands about people into pages, popups and moderation requests. The table at the end
 * binds each command type to its handler, and some handlers send a further command once they have
 * found the user. Those that start from a name or an id load the user first, in a coroutine that
 * holds its own copy of the command. Moderation goes one of two ways, to the server for the
 * current room or straight to a world, and both end in a toast with the same wording.
 */
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Async.h"
#include "items/AskServer.h"
#include "l10n/strings/screens/people.h"
#include "net/NetworkExceptions.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "screens/people/BlockPrompt.h"
#include "screens/people/FollowingPage.h"
#include "screens/people/UIFindFriends.h"
#include "screens/people/UIMiniProfile.h"
#include "screens/people/UserOptions.h"
#include "screens/profile/UIProfile.h"
#include "social/UserFollower.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "ui/IGame.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

using UI::UIGenericMenu;
using UI::UIProfile;

// --- Profiles

static void OpenUserProfile(IGame& game, const RouteToUserProfile& command) {
  // Both conditions are needed: the local user's profile opens as a full screen page like anybody
  // else's unless the command asks for the tab.
  if (command.OpenProfileTab && command.User->IsLocal()) return game.ShowOwnProfile();
  game.OpenInFullScreen({.View = UIProfile::Instantiate(command.User, command.Mode), .Animation = command.Animation});
}

// Unlike OpenUserProfile, this keeps to the navigation stack that is there, and has no special
// case for the local user.
static void PushUserProfile(IGame& game, const PushUserProfileToCurrentNavigationStack& command) {
  game.ClosePopupsAndPushToNavigationStack(UIProfile::Instantiate(command.User, command.Mode));
}

// Both lookups end here. They send a command instead of calling a handler, so a user found by name
// or id opens just as one who was known from the start.
static void OpenFound(const Ref<User>& user, bool isMiniProfile) {
  if (isMiniProfile) ExecuteCommand(OpenMiniProfile{.User = user});
  else ExecuteCommand(RouteToUserProfile{.User = user});
}

static void OpenUserProfileByName(const RouteToUserProfileWithUsername& command, UICommandExecutor& executor) {
  // The key names what is looked up: "@ann" for a name, "user 42" for an id, so the two lookups
  // never share one. The command is captured by value because the reference may be gone when the
  // coroutine resumes.
  executor.RunOnce("@" + command.Username, [command](Ref<AsyncContext>) -> Task<> {
    try {
      OpenFound(co_await ForPage(Module::Get<UserManager>().GetUserByNameAsync(command.Username)), command.MiniProfile);
    } catch (const ServerErrorException&) {  // a name that nobody has: nothing opens
    }
  });
}

static void OpenUserProfileById(const RouteToUserProfileWithId& command, UICommandExecutor& executor) {
  // There is no catch here, unlike in the lookup by name: an id that the server refuses ends the
  // task with that error.
  executor.RunOnce("user " + command.UserId, [command](Ref<AsyncContext>) -> Task<> {
    const auto profile = co_await ForPage(Module::Get<IUserManager>().GetUserProfileAsync(command.UserId));
    OpenFound(profile->UserStatus.User, command.MiniProfile);
  });
}

static void OpenFollowing(IGame& game, const RouteToFollowing&) {
  game.OpenInFullScreen({.View = UI::MakeFollowingPage(User::Local())});
}

// --- Questions

static void AskToBlock(const ConfirmBlockingUser& command) {
  // The command carries only an id but the prompt needs the user, so the profile is loaded before
  // anything is asked.
  Async::Run([id = command.UserId]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(id);
    co_await AskToBlockUser(profile->UserStatus.User);
  });
}

static void AskToFollowSender(const OpenFollowSenderPrompt& command) {
  // The captured reference keeps the sender alive while the question waits for its answer, which
  // can take long as the menu may be queued.
  Async::Run([sender = command.Sender]() -> Task<> {
    const bool follows = co_await UIGenericMenu::Confirm(
        {.Title = Strings::inviter_shared_this_room_with_you.Format(sender->Name),
         .User = sender,
         .Content = Engine::Make<UI::UILabel>(Strings::follow_them_to_keep_in_touch),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::follow},
                     {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::later}}},
        {.CanBeQueued = true});
    if (follows) co_await Module::Get<UserFollower>().Follow(sender);
  });
}

// --- Moderation

using fbs::networking::socket::room::iso::RoomModerationAction;

// Works for both moderation commands, as each has User, Duration and Action. To be called after
// the action has been sent, since the texts speak of it as done.
template <class Command>
static std::string WhatHasHappened(const Command& command) {
  using enum RoomModerationAction;
  const auto name = command.User->Name;
  const auto time = LocalizedValue::TimeSpan(command.Duration);
  // A duration whose count reaches 2147483647 stands for no end; a count of 3600 is shown as a
  // time. Only a ban has a text for "forever", a mute always names its time.
  const bool isForever = command.Duration.count() >= std::numeric_limits<int32_t>::max();
  switch (RoomModerationAction(command.Action)) {  // worlds count them alike
    case Kick: return Strings::user_has_been_kicked_from_the_room.Format(name);
    case Ban:
      return isForever ? Strings::user_has_been_banned_from_the_room_forever.Format(name)
                       : Strings::user_has_been_banned_from_the_room_for_time.Format(name, time);
    case Mute: return Strings::user_has_been_muted_from_chat_for_time.Format(name, time);
    // Whatever is not a kick, a ban or a mute is told as an unban, so a new action needs its own
    // case above.
    default: return Strings::user_has_been_unbanned_from_the_room.Format(name);
  }
}

static void ModerateInCurrentRoom(const ModerateUserWithAction& command) {
  // The room is read once, before the coroutine starts, and only its id goes along: the user may
  // have left by the time the request is built.
  auto* room = VirtualWorld::Room::Current();
  if (!room) return;
  Async::Run([command, roomId = room->Id()]() -> Task<> {
    namespace iso = fbs::networking::socket::room::iso;
    WireBuilder builder;
    // In a FlatBuffer the strings must be finished before the table that refers to them is begun,
    // so both are written before the request is created.
    const auto where = builder.Text(roomId), who = builder.Text(command.User->Id);
    auto request =
        iso::CreateModerateRoomRequest(builder, where, who, command.Action, int32_t(command.Duration.count()));
    co_await AskServer<iso::ModerateRoomResponse>(std::move(builder), request);
    // Told only after the server's answer has arrived; if the wait ends with an exception, no
    // toast claims a success.
    Notify(Toast::Alert(WhatHasHappened(command)));
  });
}

static void ModerateInWorld(const ModerateOwnedRoom& command) {
  auto* world = dynamic_cast<WorldRoom*>(command.Room.Get());
  // Rooms of another kind are left alone, and without a toast, as nothing has been done.
  if (!world) return;
  world->ModerateWorld(*command.User, command.Action, int(command.Duration.count()));
  Notify(Toast::Alert(WhatHasHappened(command)));
}

// OnGame hands the game to the handler along with the command, while On gives the command, and the
// executor to those that take it. A handler that is not listed here is not reached by its command.
COMMANDS(OnGame<RouteToUserProfile>(OpenUserProfile), On<RouteToUserProfileWithUsername>(OpenUserProfileByName),
         On<RouteToUserProfileWithId>(OpenUserProfileById),
         OnGame<PushUserProfileToCurrentNavigationStack>(PushUserProfile),
         On<OpenMiniProfile>([](auto& command) { return UI::UIMiniProfile::Open(command); }),
         On<ShowUserOptions>(ShowUserOptionsMenu), OnGame<RouteToFollowing>(OpenFollowing),
         On<RouteToFindFriends>(
             [](auto&) { ScheduleCommand(OpenFullscreen{.View = UI::UIFindFriends::Instantiate()}); }),
         On<ConfirmBlockingUser>(AskToBlock), On<OpenFollowSenderPrompt>(AskToFollowSender),
         On<ModerateUserWithAction>(ModerateInCurrentRoom), On<ModerateOwnedRoom>(ModerateInWorld))

}  // namespace Vaziza
