#include "rooms/RoomAddress.h"

#include "net/WireBuilder.h"

namespace Vaziza {

RoomAddress RoomAddress::Read(const fbs::room::RoomAddress& address, std::string destinationId) {
  auto id = flatbuffers::GetString(address.id());
  auto* codeName = address.code_name();  // an empty one is one, too
  return {.Value = codeName ? codeName->str() : id,
          .Type = codeName ? RoomAddressType::CodeName : RoomAddressType::RoomId,
          .RoomType = address.type(),
          .Name = flatbuffers::GetString(address.display_name()),
          .InstanceId = flatbuffers::GetString(address.instance_id()),
          .DestinationId = std::move(destinationId),
          .RawRoomId = id};
}

flatbuffers::Offset<fbs::room::RoomAddress> RoomAddress::Serialize(WireBuilder& builder) const {
  auto text = [&](const std::string& value, bool isWritten = true) {
    return isWritten && !value.empty() ? builder.Text(value) : flatbuffers::Offset<flatbuffers::String>();
  };
  auto id = text(Value, Type == RoomAddressType::RoomId);
  auto codeName = IsCodeName() ? builder.Text(Value) : flatbuffers::Offset<flatbuffers::String>();
  auto name = text(Name);
  auto instance = text(InstanceId, IsWorld());
  return fbs::room::CreateRoomAddress(builder, id, RoomType, codeName, name, instance);
}

RoomAddress RoomAddress::ToIdAddress() const {
  auto address = *this;
  address.Type = RoomAddressType::RoomId;
  address.Value = RawRoomId;
  return address;
}

bool RoomAddress::IsSameRoom(const RoomAddress& other) const {
  auto id = [](const RoomAddress& room) -> auto& { return room.IsCodeName() ? room.RawRoomId : room.Value; };
  return RoomType == other.RoomType && id(*this) == id(other);
}

}  // namespace Vaziza
