#pragma once

namespace Vaziza::VirtualWorld {

class Room2D;

// People's pictures in isometric rooms have as many pixels as are seen of them: four times as many take four times the
// memory, and a hundred people would fill half a gigabyte with them.
void FitPictureQuality(Room2D& room);

}  // namespace Vaziza::VirtualWorld
