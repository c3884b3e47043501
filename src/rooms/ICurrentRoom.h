#pragma once

namespace Vaziza {

// The room in which the user is.
class ICurrentRoom {
 public:
  virtual ~ICurrentRoom() = default;
  virtual bool IsRoomLoaded() const = 0;
  virtual void UnloadRoom(bool sessionEnded) = 0;
};

}  // namespace Vaziza
