#pragma once
#include "core/OpenModule.h"
#include "items/Spending.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/IRoomFactory.h"
#include "rooms/LoadingInfo.h"

namespace Vaziza {

class AsyncContext;
class IAssetManager;
class IDownloadManager;

// The one room in which the user is, and the ways in and out.
class RoomManager final : public OpenModuleOf<RoomManager, ICurrentRoom> {
 public:
  // Joins and loads a room. Whoever is in one has to leave it first. Ends with a RoomJoinException, or as cancelled when
  // the room is unloaded meanwhile.
  Task<VirtualWorld::Room*> JoinRoomAsync(RoomEntry entry, std::optional<LoadingInfo> info = {}, bool showLoading = true);
  void UnloadRoom(bool sessionEnded) override;  // and whatever leads into one

  // For tokens of the user: more people find it. Gives the time for which it is boosted now.
  Task<std::chrono::seconds> BoostRoomAsync(RoomAddress address, uint32_t amount);

  Task<bool> CheckRoomPresenceAsync();  // whether the servers still have the user in this room
  void ReturnIfGone();  // if they don't, nobody here hears the user, nor the user them: enters it again

  VirtualWorld::Room* Room() const override { return _room.Get(); }
  bool IsRoomLoaded() const override { return _isLoaded; }
  std::optional<std::string> CodeName() const override { return _codeName; }
  bool IsLoading() const { return _loading && !_loading->IsCompleted() && !_loading->IsCancelled(); }
  void RegisterFactory(fbs::room::RoomType type, IRoomFactory& factory) { _factories[type] = &factory; }

  void Unload() override { UnloadRoom(false); }

 private:
  Task<> LoadRoom(RoomEntry entry);
  void DispatchCounts();

  INJECT(IAssetManager, _assets);
  INJECT(IDownloadManager, _downloads);
  Spending _spending;
  std::map<fbs::room::RoomType, IRoomFactory*> _factories;
  Engine::Handle<VirtualWorld::Room> _room;
  std::optional<std::string> _codeName;
  Ref<AsyncContext> _loading;
  IRoomFactory* _factory = nullptr;  // of the room where the user is, or is going
  std::vector<Connection> _listening;  // to the room's comings and goings
  bool _isLoaded = false, _isCounting = false;
};

}  // namespace Vaziza
