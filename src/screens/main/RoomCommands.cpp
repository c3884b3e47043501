/*
 * Takes the user to a room, home or into a channel. RouteToRoom looks up the invite, asks if the
 * inviter has left, and then JoinOnceIdle waits for any join that is under way before it starts
 * its own. The last request wins: it is noted in s_wanted, and a waiting coroutine whose own text
 * differs from it gives up. The way home doesn't touch s_wanted and joins at once.
 */
#include "commands/Places.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/main.h"
#include "rooms/CurrentRoom.h"
#include "rooms/ExperienceInvite.h"
#include "rooms/IRoomContainer.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "social/IExperienceInvites.h"
#include "social/ILocalUser.h"
#include "ui/IGame.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace {

// Null is a normal result and means joining without an invite.
Task<Ref<const ExperienceInvite>> FindInvite(std::string id) {
  if (id.empty()) co_return nullptr;
  if (auto* invites = Module::TryGet<IExperienceInvites>()) co_return co_await invites->GetExperienceInvite(id);
  Log::Warning("UICommandExecutor.RouteToRoom: IExperienceInvites is missing: the room is joined without the invite");
  co_return nullptr;
}

std::string s_wanted;  // the room that was asked for last

// Ends when they are there, turn back, or want to be elsewhere before they are on their way.
Task<> JoinOnceIdle(RouteToRoom room, Ref<const ExperienceInvite> invite, std::string wanted) {
  // Looks up the game each time, as it may be gone after any of the yields.
  const auto isJoining = [] { return IGame::Instance && IGame::Instance->IsJoiningRoom(); };
  while (isJoining() && wanted == s_wanted) co_await Async::Yield();
  // The wait may have ended because of a newer request or a missing game, and then there is
  // nothing left to join.
  if (!IGame::Instance || wanted != s_wanted) co_return;
  if (IsInRoom(*room.Address)) co_return IGame::Instance->ShowWorld();
  bool isWayBack = false;  // after a refusal it leads home
  // Has to listen before JoinRoom, or a loading signal sent during that call would be missed.
  // Loading the wanted room leaves the flag false, loading a different one sets it and ends the
  // wait below. The lambda refers to locals of this coroutine, so the connection must not outlive
  // them.
  const auto listening = Signal::AddListener<Signals::RoomLoading>(
      [&](auto& loading) { isWayBack = !loading.Address->IsSameRoom(*room.Address); });
  IGame::Instance->JoinRoom(room, invite);
  while (isJoining() && !isWayBack) co_await Async::Yield();
}

void OpenSenderNotInRoomPopup(const RoomAddress& address, std::function<void()> join) {
  using Type = UI::UIGenericMenu::ButtonType;
  UI::UIGenericMenu::Open(
      {.Title = Strings::inviter_not_in_room,
       .Icon = UI::UIGenericMenu::IconType::Alert,
       .Content = UI::UILabel::EmojiPrelocalized(Strings::inviter_not_in_room_desc.Format(address.Name)),
       .Buttons = {{.Type = Type::Primary, .Text = Strings::join, .Callback = std::move(join)},
                   {.Type = Type::GrayTransparent, .Text = Strings::cancel}}});
}

}  // namespace

static void JoinRoom(const RouteToRoom& command, UICommandExecutor& executor) {
  // Who taps twice would be taken out of it, and in again.
  const auto wanted = s_wanted = fmt::format("way to {} {}", command.Address->ConcatenatedIds(), command.InviteId);
  // The text serves as the key for RunOnce, so the same room with the same invite is the same
  // request, while another invite to that room is a new one.
  executor.RunOnce(wanted, [room = command, wanted](Ref<AsyncContext>) mutable -> Task<> {
    auto invite = co_await FindInvite(room.InviteId);
    // The address of the invite replaces that of the command. It points into the invite and shares
    // its ownership, so the invite stays alive as long as the address is used.
    if (invite) room.Address = Ref<const RoomAddress>(invite, &invite->Address);
    if (!invite || invite->IsInviterPresent) co_return co_await JoinOnceIdle(room, invite, wanted);
    OpenSenderNotInRoomPopup(*room.Address, [room, invite, wanted] {
      // Another room may have been asked for while the popup was open. Without setting this again,
      // JoinOnceIdle would find a different request and give up at once.
      s_wanted = wanted;
      // The task under RunOnce doesn't wait for the popup, so the join after a tap needs a run of
      // its own.
      Async::Run([room, invite, wanted] { return JoinOnceIdle(room, invite, wanted); });
    });
  });
}

static void JoinHomeRoom(IGame& game, const RouteToHomeRoom& command) {
  auto* user = Module::TryGet<ILocalUser>();
  auto home = user ? user->HomeRoomAddress() : nullptr;
  // Covers both a missing local user and a user without a home address.
  if (!home) return Log::Warning("UICommandExecutor.RouteToHomeRoom: nobody knows the user's home");
  if (IsInRoom(*home)) return game.ShowWorld();  // and whoever visits them stays
  game.JoinRoom({.Address = home, .DeepLinkUrl = command.DeepLinkUrl, .Password = command.Password}, nullptr);
}

COMMANDS(OnGame<RouteToHomeRoom>(JoinHomeRoom), On<RouteToRoom>(JoinRoom),
         On<RouteToJoinRoomChannel>([](auto& command) {
           // Without a channel manager the command has no effect.
           if (auto* channels = Module::TryGet<IRoomChannelManager>()) channels->JoinChannel(command.ChannelId, true, command.Type);
         }),
         On<TakeRoomSnapshot>([](auto& command) {
           if (IRoomContainer::Instance) IRoomContainer::Instance->TakeRoomSnapshot(command.OnClosed);
         }))

}  // namespace Vaziza
