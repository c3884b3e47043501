#pragma once
#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "screens/ClientTest.h"
#include "world3d/WorldRoom.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

// The whole client in a world of the town, as a user comes there.
struct Visits : ClientTest {
  void Enter(std::string world) {
    ScheduleCommand(RouteToWorldProfile{.WorldId = std::move(world)});
    Tap("_enterWorld");
  }
  static Character* Me() {
    const auto* room = WorldRoom::Current();
    const auto player = room ? room->Client().LocalPlayer() : nullptr;
    return player ? player->Character() : nullptr;
  }
  void UntilHome() {
    Until("home", [] {
      const auto* room = VirtualWorld::Room::Current();
      return room && room->IsLoaded() && !room->Is3D() && Find("_roomInfoButton");
    });
  }
};

}  // namespace Vaziza
