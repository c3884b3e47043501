#pragma once
#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "engine/scene/SceneCamera.h"
#include "screens/ClientTest.h"
#include "scripting/WorldScene.h"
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
  void RunTo(const Engine::Node& goal, const std::function<bool()>& isThere) {
    Until(goal.Name(), [&] {
      if (isThere()) return true;
      if (!Me()->IsMoving() && Me()->State() != CharacterState::Jumping) TapPlace(goal.Position() + Vector3{0, 0.6f, 0});
      return false;
    });
  }
  static bool HasArrived() { return Find("again")->ClassListContains("own-button--main"); }
  // The long way from the gate to Hans, past ten lanterns. Whoever runs taps each as soon as they have the last one.
  void RunOverTheRoofs() {
    Enter("roofs");
    Until("the user at the gate", [] { return Me() && Me()->IsOutfitLoaded() && Find("rest"); });
    auto& roofs = WorldRoom::Current()->Client().World().Active()->Root();
    for (auto& lantern : roofs.Find("Lanterns line")->Children()) {
      RunTo(*lantern, [&] { return lantern->Find("On")->IsActive(); });
    }
    RunTo(*roofs.Find("Things/Hans"), &HasArrived);
  }
  void StartInHarbour() {
    StartAtHome();
    Enter("harbour");
    Until("the user in the world", [] { return Me() && Me()->IsOutfitLoaded(); });
  }
};

}  // namespace Vaziza
