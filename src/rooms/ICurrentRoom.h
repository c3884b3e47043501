#pragma once

namespace Vaziza {

struct RoomAddress;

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
  virtual std::optional<std::string> CodeName() const { return std::nullopt; }  // by which the user came there, if any
};

// Whether the user is there, or watches it. An address that names no instance of a world means any of them.
bool IsCurrentRoom(const RoomAddress& address);

}  // namespace Vaziza
