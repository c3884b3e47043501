#pragma once

namespace Vaziza {

struct RoomAddress;

// Rooms in which something goes on that concerns all who are there.
class IEventRooms {
 public:
  virtual ~IEventRooms() = default;
  virtual bool IsEventRoom(const RoomAddress& address) const = 0;
  virtual Task<> FetchEventRoomDataAsync(std::string roomId) = 0;
};

}  // namespace Vaziza
