#pragma once

namespace Vaziza {

class WorldRoom;

namespace UI {

// From now on the interface of the world's scripts stands where it belongs: over the place, above the chat, or on a wall
// in the place. The user hears in one line if a script had to be stopped.
void ShowViewsOf(WorldRoom& room);

}  // namespace UI

}  // namespace Vaziza
