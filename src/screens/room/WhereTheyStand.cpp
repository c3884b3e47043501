#include "screens/room/WhereTheyStand.h"

#include "app/UIApplication.h"
#include "engine/ui/Panel.h"
#include "l10n/RightToLeft.h"
#include "rooms/CurrentRoom.h"
#include "world2d/Room2D.h"
#include "world2d/TapIndicator.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

using VirtualWorld::Room;
using VirtualWorld::TapIndicator;

namespace {

std::map<const Engine::VisualElement*, Vector2>& Covers() {
  static std::map<const Engine::VisualElement*, Vector2> covers;
  return covers;
}

void Update() {
  Vector2 most;
  for (auto& [sheet, covered] : Covers()) most = {std::max(most.x, covered.x), std::max(most.y, covered.y)};
  if (Localization::RightToLeft::IsEnabled()) most.x = -most.x;
  if (auto* room = Room::Current()) room->LeaveFree(most);
}

// Of the screen: sheets come from below, and in wide windows they stand at the end of the line.
Vector2 PartCoveredBy(const Engine::VisualElement& sheet) {
  const auto panel = sheet.GetPanel();
  const Vector2 all = panel ? panel->VisualTree()->Layout().Size() : Vector2(), size = sheet.Layout().Size();
  if (!(all.x > 0 && all.y > 0 && size.x > 0)) return {};
  return UIApplication::IsLandscape() ? Vector2{size.x / all.x, 0} : Vector2{0, size.y / all.y};
}

}  // namespace

Connection MakeRoomFor(Engine::VisualElement& sheet) {
  auto measure = [&sheet] {
    const Vector2 part = PartCoveredBy(sheet);
    if (std::exchange(Covers()[&sheet], part) != part) Update();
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
