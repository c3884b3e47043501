#pragma once
#include "base/Connection.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {
class User;
}

// What lies over the lower part of a room that is held upright, and concerns somebody in it.
namespace Vaziza::UI {

// As long as it is open, the room moves up, so that what was in its middle is seen above the sheet.
[[nodiscard]] Connection LiftRoomAbove(Engine::VisualElement& sheet);
[[nodiscard]] Connection LightTileOf(const User& user);  // if they are in the room

}  // namespace Vaziza::UI
