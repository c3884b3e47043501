/*
 * Builds and opens the sheet of actions for a user, and carries out those that other screens
 * share. ShowUserOptionsMenu loads the profile, MakeSheet gathers the buttons from
 * ModerationButtons and SafetyOptions, and the result opens as room actions or as a popup. The
 * buttons run long after these functions have returned, so they capture what they need by value.
 */
#include "screens/people/UserOptions.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShareEvents.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "l10n/strings/screens/people.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/people/BlockPrompt.h"
#include "screens/room/RoomPopups.h"
#include "social/IUserManager.h"
#include "social/Moderation.h"
#include "social/UserFollower.h"
#include "social/UserProfile.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

using UI::UIActionSheet;
using VirtualWorld::Room;
using Type = UIActionSheet::ButtonType;
using std::chrono::seconds;

namespace {

// The largest 32-bit count of seconds, about 68 years. AskHowLong also compares with it to pick
// the lock icon.
constexpr seconds Forever{std::numeric_limits<int32_t>::max()};

// Rooms and worlds have the same actions, each in its own part of the schema.
enum class Action { Kick, Ban, Mute };

// What a moderation button needs once it is pressed, copied into each of them. The origin is weak,
// so an open sheet does not keep that element alive.
struct Moderator {
  Ref<User> user;
  Engine::Handle<Room> room;
  bool isOwned;  // or a world
  Weak<Engine::VisualElement> origin;

  void Do(Action action, seconds duration) const {
    if (isOwned) {
      // Both casts go by number, so Kick, Ban and Mute (0, 1, 2) must keep the order of both
      // schema enums. Adding or moving an action here means checking each of them.
      ScheduleCommand(ModerateOwnedRoom{room, user, fbs::game::WorldModerationAction(action), duration});
    } else {
      using RoomAction = fbs::networking::socket::room::iso::RoomModerationAction;
      ScheduleCommand(ModerateUserWithAction{user, RoomAction(action), duration});
    }
  }
  // Opens a second sheet in which each choice carries out the action with its own duration. The
  // choices hold a copy of this Moderator, since the one that opened the sheet may be gone by the
  // time of the press.
  void AskHowLong(Action action, std::string title) const {
    auto choice = [&](std::string text, seconds duration) {
      return UIActionSheet::Button{.Icon = duration == Forever ? "icon-lock" : "icon-clock",
                                   .Title = std::move(text),
                                   .Type = Type::Destructive,
                                   .Action = [self = *this, action, duration] { self.Do(action, duration); }};
    };
    std::vector<UIActionSheet::Button> choices;
    // Mutes are short, 300, 900 or 3600 seconds; what is left is a ban, for 3600 or 86400 seconds
    // or for good. A kick does not come here, as it has no duration.
    if (action == Action::Mute) {
      choices = {choice(Strings::amount_of_minutes.FormatPlural(5), seconds(300)),
                 choice(Strings::amount_of_minutes.FormatPlural(15), seconds(900)),
                 choice(Strings::one_hour, seconds(3600))};
    } else {
      choices = {choice(Strings::one_hour, seconds(3600)), choice(Strings::one_day, seconds(86400)),
                 choice(Strings::forever, Forever)};
    }
    UI::OpenRoomActions(
        {.Categories = {{std::move(choices)}},
         .CustomView = UI::UIActionSheetPerson::Instantiate(user, title, user->ShownName())},
        origin.lock());
  }
};

// Offers just those actions the local user may take, so the result can be empty.
std::vector<UIActionSheet::Button> ModerationButtons(const ShowUserOptions& options, bool isWorld) {
  std::vector<UIActionSheet::Button> buttons;
  auto* room = options.Room.Get();
  const auto& local = User::Local();
  // Worlds count as owned whether or not they have an owned room id; other rooms need one. This
  // decides both whose permissions are asked and which command is sent.
  const bool isOwned = isWorld || (room && !room->OwnedRoomId().empty());
  const Moderator moderator{options.User, options.Room, isOwned, options.Origin};
  const auto* player = isOwned ? TryGetPlayer(*local) : nullptr;
  // In owned rooms each action has its own permission, and without a player for the local user
  // none is granted. Elsewhere the permission is ignored and CanModerate gives one answer for all
  // three, so either all the buttons appear or none.
  auto may = [&](fbs::game::WorldPermission permission) {
    return isOwned ? player && player->HasPermission(permission) : CanModerate(*local, room);
  };
  auto add = [&](Action action, fbs::game::WorldPermission permission, std::string_view icon, std::string title) {
    if (!may(permission)) return;
    // Copies the moderator and the title, as this runs when the button is pressed.
    auto act = [=] {
      if (action == Action::Kick) moderator.Do(action, seconds(0));
      else moderator.AskHowLong(action, title);
    };
    // The arrow announces the second sheet, which a kick does not have.
    buttons.push_back({.Icon = std::string(icon), .Title = title, .Action = act, .HasArrow = action != Action::Kick});
  };
  using enum fbs::game::WorldPermission;
  add(Action::Ban, BanUser, "icon-remove", Strings::ban_from_room);
  add(Action::Kick, KickUser, "icon-leave", Strings::kick_from_room);
  add(Action::Mute, MuteUser, "icon-voice-muted", isOwned ? Strings::mute_from_chat : Strings::mute_in_room);
  return buttons;
}

// A room that is neither a world nor owned is reported at once with its own info. For the others
// the world profile has to be fetched first, because their report carries the world's info.
void ReportVoice(const Ref<User>& user, const Room& room) {
  const auto ownedRoomId = room.OwnedRoomId().empty() ? std::nullopt : std::optional(room.OwnedRoomId());
  if (!room.Info()->Address.IsWorld() && !ownedRoomId) {
    ExecuteCommand(ReportRoomUserVoice{user, room.Info()});
    return;
  }
  // Takes copies of the ids and not the room, which may be gone before the profile arrives.
  Async::Run([user, id = room.Id(), ownedRoomId]() -> Task<> {
    const auto world = co_await WorldDirectoryManager::GetWorldProfileAsync(id, ownedRoomId);
    ExecuteCommand(ReportWorldUserVoice{user, world->Info});
  });
}

// The first category holds moderation and sharing, the second what concerns safety and voice. For
// somebody without moderation rights the first is just the share button.
UIActionSheet::Configuration MakeSheet(const ShowUserOptions& options, const UserProfile& profile, bool isWorld) {
  const auto& user = options.User;
  const auto person = UI::UIActionSheetPerson::Instantiate(user);
  // Outside rooms the button is on a page on which they stand themselves.
  if (!options.Room && options.Origin.lock()) person->AddToClassList("action-sheet-person--named");
  std::vector<UIActionSheet::Button> others;
  const bool isBlocked = profile.UserStatus.IsBlocked;
  const UIActionSheet::Button share{
      .Icon = "icon-share", .Title = Strings::share_profile, .Action = [user] { ShareProfile(*user); }};
  // Leaves before the rest, so nobody is offered to report, silence or block themselves.
  if (user->IsLocal()) return {.Categories = {{{share}}}, .CustomView = person};
  if (User::Local()->HasModPrivilege()) {
    others.push_back(
        {.Icon = "icon-moderate", .Title = Strings::admin_moderate, .Type = Type::Destructive, .Action = [user] {
           ExecuteCommand(Moderate{.User = user});
         }});
  }
  auto* channels = Module::TryGet<IRoomChannelManager>();
  if (channels && channels->CanSilenceUser(user->Id)) {
    // Read once, so that title, icon and action agree: a button that says mute always mutes, even
    // if the state changes while the sheet is open.
    const bool isSilenced = user->IsSilenced;
    if (auto* room = options.Room.Get(); room && room->Info()) {
      others.push_back({.Icon = "icon-report",
                        .Title = Strings::report_voice,
                        .Type = Type::Destructive,
                        .Action = [user, room = options.Room] {
                          // The room is checked again, as it may have closed since the sheet was
                          // made.
                          if (room) ReportVoice(user, *room);
                        }});
    }
    others.push_back({.Icon = isSilenced ? "icon-voice" : "icon-voice-muted",
                      .Title = isSilenced ? Strings::unmute_voice : Strings::mute_voice,
                      .Type = Type::Destructive,
                      .Action = [=] { channels->SilenceUser(user, !isSilenced); }});
  }
  std::ranges::move(SafetyOptions(user, isBlocked), std::back_inserter(others));
  auto first = ModerationButtons(options, isWorld);
  first.push_back(share);
  return {.Categories = {{std::move(first)}, {std::move(others)}}, .CustomView = person};
}

}  // namespace

// The block button asks for the opposite of isBlocked: with true it reads as unblock and passes
// false to ToggleUserBlock.
std::vector<UIActionSheet::Button> SafetyOptions(const Ref<User>& user, bool isBlocked) {
  return {{.Icon = "icon-report",
           .Title = Strings::report_user,
           .Type = Type::Destructive,
           .Action = [user] { ExecuteCommand(ReportUser{user}); }},
          {.Icon = "icon-block",
           .Title = isBlocked ? Strings::unblock_user : Strings::block_user,
           .Type = Type::Destructive,
           .Action = [=] { ToggleUserBlock(user, !isBlocked); }}};
}

void ShowUserOptionsMenu(const ShowUserOptions& options) {
  const auto origin = options.Origin.lock();
  if (origin) origin->SetEnabled(false);
  // The origin is disabled while the profile loads, so a second press cannot open a second sheet.
  // The connection enables it again when the last copy of this closure goes, and so also if the
  // request fails.
  Async::Run([options, enabling = std::make_shared<Connection>([origin] {
                         if (origin) origin->SetEnabled(true);
                       })]() -> Task<> {
    const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(options.User->Id);
    // Looked up after the wait, since the user may have left the room meanwhile; the sheet then
    // opens as an ordinary popup.
    auto* room = options.Room.Get();
    const bool isWorld = room && room->Info() && room->Info()->Address.IsWorld();
    auto sheet = MakeSheet(options, *profile, isWorld);
    if (room) co_return UI::OpenRoomActions(sheet, options.Origin.lock());
    ExecuteCommand(OpenActionSheetPopup{
        .Configuration = std::move(sheet), .Parent = options.ParentView, .Origin = options.Origin});
  });
}

void ShareProfile(const User& user, const Rect& origin) {
  Signal::Dispatch(Signals::ShareText{.Text = DeepLinkBuilder::BuildUserProfileLinkByUsername(user.Name),
                                      .SourceRect = origin,
                                      .ContentType = ShareContentType::UserProfile});
  // Counts that sharing was offered; whether the user went through with it is not known here.
  Analytics::Log(Analytics::SharedProfile());
}

void ToggleUserBlock(Ref<User> user, bool block) {
  Async::Run([=]() -> Task<> {
    // Only blocking goes through a prompt; unblocking is sent directly.
    if (block) co_await AskToBlockUser(user);
    else co_await Module::Get<UserFollower>().BlockUserAsync(user->Id, false);
  });
}

}  // namespace Vaziza
