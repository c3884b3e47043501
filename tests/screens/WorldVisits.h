#pragma once
#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "engine/scene/SceneCamera.h"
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
  void TapPlace(Vector3 place) {  // that the user sees
    const auto seen = WorldRoom::Current()->Camera()->Now().WorldToViewport(place);
    const auto size = Screen::Root()->WorldBound();
    Tap(Vector2{seen.x * size.width, (1 - seen.y) * size.height});
  }
  void UntilHome() {
    Until("home", [] {
      const auto* room = VirtualWorld::Room::Current();
      return room && room->IsLoaded() && !room->Is3D() && Find("_roomInfoButton");
    });
  }
};

}  // namespace Vaziza
