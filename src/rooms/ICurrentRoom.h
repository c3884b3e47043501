#pragma once

namespace Vaziza {

namespace VirtualWorld {
class Room;
}

// The room in which the user is.
class ICurrentRoom {
 public:
  virtual ~ICurrentRoom() = default;
  virtual VirtualWorld::Room* Room() const = 0;  // may be none
  virtual bool IsRoomLoaded() const = 0;
  virtual void UnloadRoom(bool sessionEnded) = 0;
};

}  // namespace Vaziza
