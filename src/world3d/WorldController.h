#pragma once
#include "world/RoomController.h"

namespace fbs::networking::socket::room {
struct RoomBoostedEvent;
}

namespace Vaziza {

class WorldRoom;

// What the screens tell a world. Chat and emotes go to the world itself, and its own server says who is there.
class WorldController final : public VirtualWorld::RoomController {
 public:
  explicit WorldController(WorldRoom& room);

  void SendChat(const Ref<User>&, const Ref<User>&, std::string) override {}
  void SendLeaveRoomRequest() override {}
  void OnShowWorld() override;
  void OnHideWorld() override;

 private:
  void OnRoomBoosted(const fbs::networking::socket::room::RoomBoostedEvent& event);
  WorldRoom& _room;
  Connection _listening;
};

}  // namespace Vaziza
