/*
 * Takes the user into rooms, with one join running at a time. Join first puts the questions that
 * have to be answered, in _question; Begin then runs the join itself in _joining: loading screen,
 * saved reconnect info, attempts with retry prompts, and a wait for the world. End is set up
 * before the first of these steps and clears up after them, whatever the result. The listeners
 * keep _wasKicked and _isWorldLoaded, which End and the wait in Begin read. Begin refuses while a
 * join runs, so whoever replaces one has to cancel it first.
 */
#include "screens/main/RoomJoining.h"

#include "core/CrashManager.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/main.h"
#include "net/Session.h"
#include "net/WireRead.h"
#include "rooms/ExperienceInvite.h"
#include "rooms/IRoomDesignerManager.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "rooms/Settings.h"
#include "screens/calls/CallOpener.h"
#include "screens/main/Game.h"
#include "screens/main/RetryPrompts.h"
#include "screens/main/UIErrorPopup.h"
#include "screens/main/UIJoinPasswordPrompt.h"
#include "social/ILocalUser.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Outbox.h"
#include "ui/popups/UIGenericMenu.h"
#include "world/Room.h"

namespace Vaziza::UI {

RoomJoining::RoomJoining(Game& game) : _game(&game) {
  _listening.push_back(Signal::AddListener<Signals::JoinRoomRequest>([this](auto& request) {
    Join({.Address = *request.Address,
          .LoadingInfo = request.LoadingInfo ? std::optional(*request.LoadingInfo) : std::nullopt,
          .ShowLoading = !request.HideLoadingScreen,
          .SuppressInviting = request.SuppressInviting});
  }));
  _listening.push_back(
      Signal::AddListener<ServerMessage<fbs::networking::socket::room::ChangeRoomEvent>>([this](auto& message) {
        auto* address = message.Content->address();
        // There is no choice: the servers have taken the user out of the room already.
        if (!address) return;
        // Begin would log an error and drop the new address if the old join still ran. Begin is
        // called and not Join, so that no question can hold up a move that has already happened.
        if (IsRunning()) Cancel();  // worlds take long to load
        Begin({.Address = RoomAddress::Read(*address)});
      }));
  _listening.push_back(Signal::AddListener<Signals::UserKicked>([this](auto&) { _wasKicked = true; }));
  // Begin waits for this flag. Left true from the previous world, it would end the wait for the
  // next one at once.
  _listening.push_back(Signal::AddListener<Signals::RoomLoading>([this](auto&) { _isWorldLoaded = false; }));
  _listening.push_back(Signal::AddListener<Signals::WorldLoading>([this](auto& signal) {
    const auto& info = signal.LoadingInfo;
    // A running join shows and hides the loading screen itself, in Begin and End. This listener
    // and the next handle worlds that load while no join runs.
    if (!IsRunning()) _game->ShowVirtualWorldLoading(info ? std::optional(*info) : std::nullopt);
  }));
  _listening.push_back(Signal::AddListener<Signals::WorldLoaded>([this](auto&) {
    _isWorldLoaded = true;
    if (!IsRunning()) _game->HideVirtualWorldLoading(true);
  }));
}

// Without a question this goes straight to Begin. Otherwise designer, call and password are asked
// about in this order, and a refusal at any of them returns before Begin, so the user stays in the
// current room.
void RoomJoining::Join(JoinRoomArguments arguments) {
  // AccessPolicy is Everyone unless the caller sets it, so requests by signal and rejoining don't
  // ask here. A password can still come with the answer to a failed attempt in JoinWithRetries.
  const bool asksPassword =
      arguments.AccessPolicy == fbs::room::AccessPolicy::PasswordRequired && arguments.Password.empty();
  const bool asksOthers = !arguments.SuppressInviting && IsInCallWithOthers();
  const auto designer = _game->RoomDesigner();
  if (!asksPassword && !asksOthers && !designer) return Begin(std::move(arguments));
  _question.Run([=, this, arguments = std::move(arguments)]() mutable -> Task<> {
    if (designer && !co_await Module::Get<IRoomDesignerManager>().MayLeaveForAsync(arguments.Address, designer)) co_return;
    if (asksOthers) {
      const auto invited = co_await AskCallToComeAlong(arguments.Address.Name);
      // No value ends the join. A value that is an empty id goes on, and End then sends no invite.
      if (!invited) co_return;
      arguments.InvitedConversationId = *invited;
    }
    if (asksPassword) {
      const auto password = co_await AskJoinPassword();
      if (!password) co_return;
      arguments.Password = *password;
    }
    Begin(std::move(arguments));
  });
}

// At least the name, if that is all there is.
static std::optional<LoadingInfo> DescribeWay(const JoinRoomArguments& arguments) {
  if (arguments.LoadingInfo) return arguments.LoadingInfo;
  const auto home = Module::Get<ILocalUser>().HomeRoomAddress();
  // The user's own home goes by the localized word, whatever name its address carries.
  const std::string name = home && arguments.Address == *home ? Strings::home : arguments.Address.Name;
  return name.empty() ? std::nullopt : std::optional(LoadingInfo{.Name = name});
}

void RoomJoining::Begin(JoinRoomArguments arguments) {
  if (IsRunning()) return Log::Error("Cannot call JoinRoom while another JoinRoom is in progress");
  _context = _joining.Run([this, arguments = std::move(arguments)](Newest::Turn turn) mutable -> Task<> {
    bool success = false;
    // It refers to both variables, so End sees them as they are when the join ends. success stays
    // false unless the last line is reached, so leaving early by an exception counts as a failure.
    const auto end = turn.AtEnd([this, &arguments, &success] { End(arguments, success); });
    const auto way = DescribeWay(arguments);
    if (arguments.ShowLoading) _game->ShowVirtualWorldLoading(way);
    // Saved before the first attempt, so that OfferToRejoin knows this room even if the join
    // doesn't get there.
    Settings::ReconnectInfo.Set(ReconnectInfo::Of(way.value_or(LoadingInfo()), arguments.Address));
    for (int frame = 0; frame < 2; ++frame) co_await Async::Yield();  // which show it
    const auto joined = co_await JoinWithRetries(arguments);
    // Asked for anew each time, since the room may go away while its world loads. The loop then
    // stops, and success becomes false. Rooms that aren't 3D don't wait for WorldLoaded.
    auto room = [] { return Module::Get<ICurrentRoom>().Room(); };
    while (joined && room() && room()->Is3D() && !_isWorldLoaded) co_await Async::Yield();  // worlds take longer
    // Answers to retry prompts may have changed them. If the user went home instead, they name no
    // conversation any more, and End invites nobody.
    if (joined) arguments = *joined;
    success = joined && room();
  });
}

void RoomJoining::End(const JoinRoomArguments& arguments, bool success) {
  // Cleared first, so that IsRunning already says false to whatever the steps below set off.
  _context = nullptr;
  UIErrorPopup::CloseAboutRoom();  // nobody waits for an answer any more
  if (_game->IsDisposed()) return;
  _game->HideVirtualWorldLoading(success);
  if (!success) Signal::Dispatch(Signals::RoomJoinCanceled());
  // A kick is remembered until a join ends and is told then. The exchange clears it, so that the
  // next join doesn't tell of it again.
  if (std::exchange(_wasKicked, false)) UIGenericMenu::Error(Strings::kicked_out_of_room);
  const auto* room = success ? Module::Get<ICurrentRoom>().Room() : nullptr;
  if (room && !arguments.InvitedConversationId.empty()) {
    const auto& address = room->Info()->Address;
    const bool isWorld = address.InstanceId.has_value();
    // Sending goes on after End has returned, so the lambda holds copies and refers neither to the
    // arguments nor to the room. An address with an instance id goes out as WorldId, any other as
    // RoomId.
    Async::Run([conversation = arguments.InvitedConversationId, isWorld, place = address.ConcatenatedIds()]() -> Task<> {
      auto invite = co_await Module::Get<Inbox::IInboxManager>().SendMessageAsync(
          conversation, "", {.Type = Inbox::MessageType::RoomInvite, .RoomId = isWorld ? "" : place,
                             .WorldId = isWorld ? place : ""});
      Signal::Dispatch(Signals::MessagePending{conversation, std::move(invite)});  // the conversation may be open
    });
  }
  if (success && arguments.ExperienceInvite) {
    Signal::Dispatch(Signals::JoinedRoomWithExperienceLink{arguments.ExperienceInvite});
  }
}

void RoomJoining::Cancel() {
  _question.Cancel();
  // Before Begin nothing has been unloaded: whoever cancels just a question keeps the room they
  // are in.
  if (!IsRunning()) return;
  _joining.Cancel();
  Module::Get<ICurrentRoom>().UnloadRoom(false);
}

void RoomJoining::GiveUp() {
  if (IsRunning()) return Cancel();
  // No join runs here whose End would hide the screen, so it is done by hand. Unlike Cancel, this
  // also leaves the room the user is already in.
  _game->HideVirtualWorldLoading(false);
  Module::Get<ICurrentRoom>().UnloadRoom(false);
}

void RoomJoining::OfferToRejoin() {
  const auto last = Settings::ReconnectInfo.Get();
  if (!last || !last->Address) return;
  UIGenericMenu::Open({.Title = Strings::we_saved_you_spot,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Sign = "icon-leave",
                       .Content = Engine::Make<UILabel>(Strings::we_reconnected_but_the_room_went_away),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::rejoin_room,
                                    .Callback = [this, address = *last->Address] { Join({.Address = address}); }},
                                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::no_thanks}}});
}

Task<std::optional<JoinRoomArguments>> RoomJoining::JoinWithRetries(JoinRoomArguments arguments) {
  const auto* user = Module::TryGet<ILocalUser>();
  std::exception_ptr failure;
  // The first round has no failure and tries at once. If it fails, the next round asks with
  // attempt 1, then 2, and so on. The loop gives up without a room when the session is gone or
  // home itself doesn't open.
  for (int attempt = 0; Module::Get<ISession>().IsConnected(); ++attempt) {
    if (failure) {
      const auto answer = co_await WaitForRetry(attempt, failure, true, !arguments.Password.empty());
      const auto home = user ? user->HomeRoomAddress() : nullptr;
      if (answer.GoesHome && (!home || arguments.Address == *home)) break;  // home itself is closed
      // Replaces everything but ShowLoading: password, invites and deep link belonged to the other
      // room.
      if (answer.GoesHome) arguments = {.Address = *home, .ShowLoading = arguments.ShowLoading};
      if (answer.ToNewServer) arguments.Address = arguments.Address.WithoutInstanceId();
      // The override counts for one attempt and has to come with each answer, while a password
      // stays until another is given.
      arguments.AdminOverride = answer.AdminOverride;
      if (!answer.Password.empty()) arguments.Password = answer.Password;
    }
    failure = co_await Attempt(arguments);
    Async::ThrowIfCancelled();  // it may have failed because the session has ended
    if (!failure) co_return arguments;
  }
  co_return std::nullopt;
}

// Gives the reason if it failed.
Task<std::exception_ptr> RoomJoining::Attempt(JoinRoomArguments arguments) {
  auto& rooms = *RoomManager::Instance();
  VirtualWorld::Room* room = nullptr;
  std::exception_ptr failure;
  try {
    // Each attempt leaves the current room first, so after a failure the user is outside and not
    // back in the old room.
    rooms.UnloadRoom(false);
    const auto& invite = arguments.ExperienceInvite;
    room = co_await rooms.JoinRoomAsync({.Address = arguments.Address,
                                         .DeepLink = arguments.DeepLinkUrl,
                                         .InviteId = invite ? invite->InviteId : "",
                                         .Password = arguments.Password,
                                         .IsAdminOverride = arguments.AdminOverride},
                                        arguments.LoadingInfo);
  } catch (const OperationCancelled&) {
    // Passed on so that a cancel ends the whole join. The last handler would turn it into a
    // failure to be retried.
    throw;
  } catch (const RoomJoinException&) {
    failure = std::current_exception();
  } catch (...) {
    // Other errors are wrapped together with the address, so that callers get a RoomJoinException
    // for every failure.
    failure = std::make_exception_ptr(RoomJoinException(arguments.Address, std::current_exception()));
  }
  if (failure) {
    if (ShouldLogJoinFailure(failure)) Log::Exception(failure);
    co_return failure;
  }
  Log::Info("Room.Joined: {}", arguments.Address.ToString());
  CrashManager::SetMetaData("last_joined_room_id", arguments.Address.Value);
  Signal::Announce(Signals::RoomJoined{room});
  co_return nullptr;
}

}  // namespace Vaziza::UI
