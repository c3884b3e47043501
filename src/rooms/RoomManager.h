#pragma once
#include "rooms/ICurrentRoom.h"
#include "rooms/IRoomFactory.h"
#include "rooms/LoadingInfo.h"

namespace Vaziza {

class AsyncContext;
class IAssetManager;
class IDownloadManager;

// The one room in which the user is, and the ways in and out.
class RoomManager final : public ModuleOf<RoomManager, ICurrentRoom> {
 public:
  // Joins and loads a room. Whoever is in one has to leave it first. Ends with a RoomJoinException, or as cancelled when
  // the room is unloaded meanwhile.
  Task<VirtualWorld::Room*> JoinRoomAsync(RoomEntry entry, std::optional<LoadingInfo> info = {}, bool showLoading = true);
  void UnloadRoom(bool sessionEnded) override;  // and whatever leads into one
  Task<bool> CheckRoomPresenceAsync();          // whether the servers still have the user there

  VirtualWorld::Room* Room() const override { return _room.Get(); }
  bool IsRoomLoaded() const override { return _isLoaded; }
  void RegisterFactory(fbs::room::RoomType type, IRoomFactory& factory) { _factories[type] = &factory; }

  void Unload() override { UnloadRoom(false); }

 private:
  Task<> LoadRoom(IRoomFactory& factory, RoomEntry entry);
  void Listen();
  void DispatchCounts();

  INJECT(IAssetManager, _assets);
  INJECT(IDownloadManager, _downloads);
  std::map<fbs::room::RoomType, IRoomFactory*> _factories;
  Engine::Handle<VirtualWorld::Room> _room;
  Ref<AsyncContext> _loading;
  std::vector<Connection> _listening;  // to the room's comings and goings
  bool _isLoaded = false;
};

}  // namespace Vaziza
