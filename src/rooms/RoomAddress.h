#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

class WireBuilder;

enum class RoomAddressType { UserId, RoomId, CodeName };
ENUM_NAMES(RoomAddressType, UserId, RoomId, CodeName)

// Names a room, or one instance of a world.
struct RoomAddress {
  using Text = std::optional<std::string>;

  std::string Value;  // the id of the owner or room, or the code name
  RoomAddressType Type = RoomAddressType::RoomId;
  fbs::room::RoomType RoomType = fbs::room::RoomType::Iso;
  std::string Name{};
  Text InstanceId{};     // of a world
  Text DestinationId{};  // where in the room the user arrives
  Text RawRoomId{};      // as the server knows it, also where a code name is the address

  static RoomAddress Read(const fbs::room::RoomAddress& address, Text destinationId = {});
  // Of a two-dimensional room.
  static RoomAddress OfRoom(std::string id) { return {.Value = id, .RawRoomId = id}; }
  static RoomAddress OfCodeName(std::string name) {
    return {.Value = std::move(name), .Type = RoomAddressType::CodeName};
  }
  static RoomAddress OfHome(std::string ownerId) {
    return {.Value = std::move(ownerId), .Type = RoomAddressType::UserId};
  }
  flatbuffers::Offset<fbs::room::RoomAddress> Serialize(WireBuilder& builder) const;

  bool IsCodeName() const { return Type == RoomAddressType::CodeName; }
  bool IsUserId() const { return Type == RoomAddressType::UserId; }
  bool IsWorld() const {
    return RoomType == fbs::room::RoomType::ThreeD || RoomType == fbs::room::RoomType::ThreeDPrivate;
  }

  RoomAddress ToIdAddress() const;        // the same room, by the id that the server gave
  RoomAddress WithoutInstanceId() const;  // any instance of that world
  std::string ConcatenatedIds() const { return InstanceId ? Value + ":" + *InstanceId : Value; }
  std::string ToString() const { return fmt::format("{} ({}:{})", Name, NameOf(Type), Value); }

  bool IsSameRoom(const RoomAddress& other) const;  // however it is addressed
  bool IsSameRoomInstance(const RoomAddress& other) const {
    return IsSameRoom(other) && InstanceId == other.InstanceId;
  }
  friend bool operator==(const RoomAddress& a, const RoomAddress& b) {  // whatever instance or kind of room
    return std::tie(a.Value, a.Type, a.Name, a.DestinationId, a.RawRoomId) ==
           std::tie(b.Value, b.Type, b.Name, b.DestinationId, b.RawRoomId);
  }
};

}  // namespace Vaziza
