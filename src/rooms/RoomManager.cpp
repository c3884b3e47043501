/*
 * Takes the user into a room and out again, one room at a time. JoinRoomAsync picks the factory
 * for the kind of room, runs LoadRoom as a separate task and announces the room once it is there;
 * UnloadRoom undoes this at whatever stage it finds. The two share _loading, which tells a join
 * whether it is still the newest, and _room, which listeners may cause to vanish at any
 * announcement or wait, so it is checked again afterwards. Boosting and the presence check ask the
 * server.
 */
#include "rooms/RoomManager.h"

#include "avatar/CharacterManager.h"
#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/Tween.h"
#include "items/AskServer.h"
#include "net/InBackground.h"
#include "net/Session.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/Settings.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"
#include "world/RoomController.h"

namespace Vaziza {

MODULE_CLASS(RoomManager)

namespace room = fbs::networking::socket::room;

namespace {

void UpdateReconnectInfo(const RoomInfo& info) {
  auto known = Settings::ReconnectInfo.Get().value_or(ReconnectInfo());
  known.UpdateWith(info);
  Settings::ReconnectInfo.Set(known);
}

}  // namespace

Task<VirtualWorld::Room*> RoomManager::JoinRoomAsync(RoomEntry entry, std::optional<LoadingInfo> info, bool showLoading) {
  if (_room) throw Error("Already in a room, use UnloadRoomAsync to unload room first");
  const auto factory = _factories.find(entry.Address.RoomType);
  if (factory == _factories.end()) {
    throw Error(fmt::format("RoomType.{} has no factory", fbs::room::EnumNameRoomType(entry.Address.RoomType)));
  }
  Log::Info("Room.Joining: {}", entry.Address.ToString());
  _downloads->ResetTracking();
  // Switched off again when the join succeeds or in UnloadRoom. A join that another has replaced
  // must leave it alone, as it now serves the newer one.
  AsyncTaskManager::ToggleHighConcurrency(true);
  Signal::Dispatch(Signals::RoomLoading{std::make_shared<RoomAddress>(entry.Address),
                                        info ? std::make_shared<LoadingInfo>(*info) : nullptr, showLoading});
  _factory = factory->second;
  _listening = _factory->FollowPeople([this] {
    if (std::exchange(_isCounting, true)) return;  // a thousand may come in one frame
    Async::Run([this]() -> Task<> {
      // Cleared before counting, so that somebody who comes in during the dispatch causes another
      // count.
      _isCounting = false;
      DispatchCounts();
      co_return;
    });
  });
  // It may go on for a moment after this join has ended.
  const auto outcome = std::make_shared<std::exception_ptr>();
  // The task stores its error in outcome instead of throwing it, and _loading lets UnloadRoom
  // cancel it from outside.
  const auto loading = _loading = Async::Run([this, outcome, entry]() -> Task<> {
    try {
      co_await LoadRoom(entry);
    } catch (...) {
      *outcome = std::current_exception();
    }
  });
  std::exception_ptr failure;
  try {
    co_await AsyncContext::Wait(loading);
    failure = *outcome;
  } catch (...) {
    // The wait itself can fail, for instance when the caller is cancelled, while the load still
    // runs.
    failure = std::current_exception();
  }
  // Whoever began to load another one meanwhile has cleaned up already.
  const bool isNewest = _loading == loading;
  if (isNewest && failure) UnloadRoom(false);  // which also ends a load whose caller has gone
  if (!isNewest || ErrorAs<OperationCancelled>(failure)) throw AsyncCancelException();
  if (failure) throw RoomJoinException(entry.Address, failure);

  // Cleared before the announcements, so that a listener who unloads the room does not have
  // UnloadRoom cancel a finished load.
  _loading = nullptr;
  AsyncTaskManager::ToggleHighConcurrency(false);
  _isLoaded = true;
  _room->MarkLoaded();
  if (auto* session = Session::Instance()) {
    session->SetLoadedRoom(_room->InstanceId(), _room->Info()->Address.InstanceId);
  }
  Signal::Announce(Signals::RoomLoaded{_room.Get()});  // who fails must not keep the others from the room's life
  DispatchCounts();
  // What happened there while it was loading comes now.
  if (auto* session = Session::Instance()) session->ResumeRoomEvents();
  // A listener or a resumed event may have unloaded the room by now, and it may also go during
  // this wait.
  if (_room) co_await _room->HandlePostRoomJoinAsync();
  if (!_room) throw AsyncCancelException();
  co_return _room.Get();
}

Task<> RoomManager::LoadRoom(RoomEntry entry) {
  const double start = Clock::Current().Seconds();
  const auto loaded = co_await _factory->InstantiateRoom(entry);
  // The room is not in _room yet, so UnloadRoom could not have disposed of it; that has to happen
  // here.
  if (AsyncContext::Current().IsCancelled()) {
    if (loaded) loaded->Dispose();
    throw AsyncCancelException();
  }
  if (!loaded) throw Error("RoomFactory returned null room");
  _room = loaded;
  _codeName = entry.Address.IsCodeName() ? std::optional(entry.Address.Value) : std::nullopt;
  const auto& address = _room->Info()->Address;
  if (auto* session = Session::Instance(); session && !_room->Is3D()) {  // or the servers think that the user has gone
    session->SetPlace({address.RawRoomId, address.InstanceId, User::Local() && User::Local()->IsSpectator});
  }
  UpdateReconnectInfo(*_room->Info());
  Log::Info("Room.Loaded: '{} ({})'  Time={:.0f}ms  Avatars={}  TotalBytesDownloaded={}", _room->Info()->Name,
            _room->InstanceId(), (Clock::Current().Seconds() - start) * 1000, _room->Players().size(),
            _downloads->TrackedBytes());
}

void RoomManager::UnloadRoom(bool sessionEnded) {
  if (_loading) {
    // Only for a factory still at work. Once _room is set, disposing of the room below takes its
    // place.
    if (IsLoading() && !_room) Guarded([&] { _factory->GiveUp(); });
    AsyncContext::Cancel(_loading);
    AsyncTaskManager::ToggleHighConcurrency(false);
    // A join that ends early does not reach its own call of this, and the events would stay held
    // back.
    if (auto* session = Session::Instance()) session->ResumeRoomEvents();
  }
  _listening.clear();
  if (!_room) {
    if (auto* channels = Module::TryGet<IRoomChannelManager>()) channels->Disconnect();
    return;
  }
  Log::Info("Room.Unloading: {} ({})", _room->Info()->Name, _room->InstanceId());
  Signal::Announce(Signals::RoomUnloading{_room.Get()});
  // A listener may have unloaded the room itself, and then that inner call has done all the rest.
  if (!_room) return;
  // Has to go out before Dispose, while the room still has its controller. Guarded, so that a
  // failure does not stop the cleaning up.
  if (auto* controller = _room->Controller()) Guarded([&] { controller->SendLeaveRoomRequest(); });
  if (auto* session = Session::Instance()) {
    session->SetLoadedRoom(std::nullopt);
    session->SetPlace({});
  }
  _room->Dispose();
  _room = nullptr;
  _isLoaded = false;
  _assets->DisposeCache();
  if (auto* characters = CharacterManager::Instance()) characters->UseAvatarWorldHighRenderQuality = false;
  // Comes last, so that listeners find no room here and may join the next one.
  Signal::Announce(Signals::RoomUnloaded{sessionEnded});
}

Task<std::chrono::seconds> RoomManager::BoostRoomAsync(RoomAddress address, uint32_t amount) {
  // Room "7" with an amount of 2 gives "boost 7 2".
  const auto key = fmt::format("boost {} {}", address.Value, amount);
  return _spending.Once(key, [address, amount]() -> Task<std::chrono::seconds> {
    WireBuilder builder;
    const auto id = builder.Text(address.Value);
    const auto instance = address.InstanceId ? builder.Text(*address.InstanceId) : 0;
    const auto request =
        room::CreateBoostRoomRequest(builder, id, room::BoostRoomRequestCost::RoomBoostToken, amount, instance);
    const auto answer = co_await AskServer<room::BoostRoomResponse>(std::move(builder), request);
    co_return std::chrono::seconds(answer->boost_ends_in());
  });
}

Task<bool> RoomManager::CheckRoomPresenceAsync() {
  if (!_room) co_return false;
  // A copy, because the room may be unloaded before the answer comes.
  const auto here = _room->Info()->Address;
  WireBuilder builder;
  const auto request = room::CreateGetConnectedRoomRequest(builder);
  const auto answer = co_await AskServer<room::GetConnectedRoomResponse>(std::move(builder), request);
  // No address in the answer means that the user is in no room. Another instance of the same room
  // still counts as present, since IsSameRoom ignores instances.
  co_return answer->address() && here.IsSameRoom(RoomAddress::Read(*answer->address()));
}

void RoomManager::ReturnIfGone() {
  // _isLoaded is only true while there is a room, so it has to be tested before _room is used.
  if (!_isLoaded || _room->Is3D() || !Module::Get<ISession>().IsConnected()) return;
  Async::Run([this, room = _room]() -> Task<> {
    // Stays false if the question fails, so a lost answer does not make the user join again.
    bool isGone = false;
    auto check = [&]() -> Task<> { isGone = !co_await CheckRoomPresenceAsync(); };
    co_await InBackground("RoomManager.ReturnIfGone", check());
    // The user may have left or changed rooms while the server was asked, and must not be pulled
    // back.
    if (!isGone || !room || room != _room) co_return;
    Log::Warning("Room.Gone: {}", room->InstanceId());
    Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(room->Info()->Address),
                                              .SuppressInviting = true});
  });
}

void RoomManager::DispatchCounts() {
  if (!_room) return;
  const auto players = _room->Players();
  // Five players of whom two are NPCs count as three people.
  const auto people = std::ranges::count_if(players, [](auto* player) { return !player->IsNPC(); });
  Signal::Dispatch(Signals::RoomCountsChanged{int(people), _room->Info()->MaxCount, _room->Info()->SpectatorCount});
}

}  // namespace Vaziza
