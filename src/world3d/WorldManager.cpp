/*
 * Opens rooms of the two 3D types and makes links to them. LoadAsync registers this as their
 * factory; InstantiateRoom then connects, makes the WorldRoom, loads its world and returns a
 * handle to it. SentUserTo, which MaySendUserOn sets, is compared with the place at the start and
 * cleared once the world is there or the joining is cancelled.
 */
#include "world3d/WorldManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShareEvents.h"
#include "commands/DeepLinkBuilder.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/RoomSignals.h"
#include "net/Session.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "rooms/Settings.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "social/IExperienceInvites.h"
#include "world3d/ConnectWorld.h"
#include "world3d/WorldCache.h"
#include "world3d/WorldLinks.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

MODULE_CLASS(WorldManager)

Task<> WorldManager::LoadAsync(Ref<AsyncContext>) {
  for (auto type : {fbs::room::RoomType::ThreeD, fbs::room::RoomType::ThreeDPrivate}) {
    if (auto* rooms = RoomManager::Instance()) rooms->RegisterFactory(type, *this);
  }
  ListenWhileLoaded<Signals::RoomJoinCanceled>([this](auto&) { SentUserTo.reset(); });
  co_return;
}

Task<Engine::Handle<VirtualWorld::Room>> WorldManager::InstantiateRoom(RoomEntry entry) {
  // Asked before the first wait, since SentUserTo may change meanwhile and entry is moved away
  // below. If SentUserTo is empty, no address equals it.
  const bool isSent = entry.Address.Value == SentUserTo;  // and didn't choose this one
  // Another device of theirs may go elsewhere meanwhile. They follow it once the world is there.
  if (auto* session = Session::Instance()) session->ExpectRoomEvents();
  const auto place = co_await ConnectWorld(std::move(entry));
  // A handle, not a reference: the room may go while its world loads, which is why it is tested
  // after the wait and in the catch block.
  const Engine::Handle room(&WorldRoom::Instantiate(place));
  room->OnCountsChanged = [this] { _countsChanged.Send(); };
  try {
    // Keeps the world waiting after it has loaded, until the room's OnUpdate calls GoOn.
    room->Client().Hold();
    co_await room->Client().LoadAsync(place.ManifestUrl, place.RealmUrl);
  } catch (...) {
    // A world that is too large would be so again, so the way back to it is forgotten. Other
    // errors leave it.
    if (ErrorAs<WorldTooLargeException>(std::current_exception())) Settings::ReconnectInfo.Set(std::nullopt);
    if (room) room->Dispose();
    throw;
  }
  // Loading ended without an error but the room has gone, so for the caller this counts as
  // cancelled.
  if (!room) throw AsyncCancelException();
  room->Client().World().Part<UserTouches>().areNeededToLeave = isSent;
  SentUserTo.reset();
  // Runs on another thread, so that going through the folder doesn't hold up the entry.
  Async::RunInThread([folder = Module::Get<IFileManager>().GetFullPath("cache:///worlds")]() -> Task<> {
    WorldCache::Trim(folder);
    co_return;
  });
  // Without an instance from the server the channels get null, and the user doesn't count as a
  // friend of the owner.
  if (auto* channels = Module::TryGet<IRoomChannelManager>()) {
    const auto* instance = place.Instance.get();
    channels->UpdateChannels(instance ? instance->channels() : nullptr, place.Address.Value,
                             place.Address.InstanceId.value_or(""), instance && instance->is_friends_with_owner());
  }
  if (auto* session = Session::Instance()) session->PauseRoomEvents();
  co_return room;
}

std::vector<Connection> WorldManager::FollowPeople(std::function<void()> onCountChanged) {
  std::vector<Connection> listening;
  listening.push_back(_countsChanged.Add(std::move(onCountChanged)));
  return listening;
}

std::string WorldManager::GetWorldLink(const std::string& worldId, const std::string& ownedRoomId,
                                       const std::string& inviteId) {
  const auto* room = VirtualWorld::Room::Current();
  // The instance goes into the link only if the user is in that very world; a link to another
  // world gets an empty one.
  const auto instance = room && room->Id() == worldId ? room->Info()->Address.InstanceId : std::nullopt;
  return DeepLinkBuilder::BuildWorldLink(worldId, instance.value_or(""), ownedRoomId, inviteId);
}

Task<> WorldManager::ShareWorld(Ref<const WorldInfo> world, Rect source) {
  const auto* room = VirtualWorld::Room::Current();
  const auto address = room && room->Id() == world->Id ? room->Info()->Address : world->Address;
  const auto invite = co_await Module::Get<IExperienceInvites>().CreateExperienceInvite(address);
  const auto link = GetWorldLink(world->Id, world->OwnedRoom ? world->OwnedRoom->Id : "", invite);
  Signal::Dispatch(Signals::ShareText{link, source, ShareContentType::World});
  Analytics::Log(Analytics::SharedRoom{"3D"});
}

}  // namespace Vaziza
