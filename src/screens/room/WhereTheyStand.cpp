#include "screens/room/WhereTheyStand.h"

#include "app/UIApplication.h"
#include "engine/ui/Panel.h"
#include "rooms/CurrentRoom.h"
#include "world2d/Room2D.h"
#include "world2d/TapIndicator.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

using VirtualWorld::Room;
using VirtualWorld::TapIndicator;

namespace {

std::map<const Engine::VisualElement*, float>& Covers() {
  static std::map<const Engine::VisualElement*, float> covers;
  return covers;
}

void Update() {
  float part = 0;
  for (auto& [sheet, covered] : Covers()) part = std::max(part, covered);
  if (auto* room = Room::Current()) room->ShowAbove(part);
}

}  // namespace

Connection LiftRoomAbove(Engine::VisualElement& sheet) {
  auto measure = [&sheet] {
    const auto panel = sheet.GetPanel();
    const float height = panel ? panel->VisualTree()->Layout().height : 0;
    const float part = height > 0 && !UIApplication::IsLandscape() ? sheet.Layout().height / height : 0;
    if (!(part >= 0) || Covers()[&sheet] == part) return;
    Covers()[&sheet] = part;
    Update();
  };
  auto measuring = std::make_shared<Connection>(
      sheet.RegisterCallback<Engine::GeometryChangedEvent>([measure](auto&) { measure(); }));
  measure();
  return Connection([measuring, key = &sheet] {
    measuring->Close();
    Covers().erase(key);
    Update();
  });
}

Connection LightTileOf(const User& user) {
  auto* avatar = TryGetAvatar(user);
  auto* room = dynamic_cast<VirtualWorld::Room2D*>(Room::Current());
  if (!avatar || !room) return {};
  auto& light = TapIndicator::Instantiate(*room);
  light.Follow(*avatar);
  return Connection([light = Engine::Handle(&light)] {
    if (light) light->Owner().Destroy();
  });
}

}  // namespace Vaziza::UI
