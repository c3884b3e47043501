/*
 * Converts room addresses to and from the server's message format, and compares them whether they
 * hold an id or a code name. Reading keeps the id beside a code name, because ToIdAddress and
 * IsSameRoom need it to get from one form to the other.
 */
#include "rooms/RoomAddress.h"

#include "net/WireRead.h"

namespace Vaziza {

RoomAddress RoomAddress::Read(const fbs::room::RoomAddress& address, Text destinationId) {
  const auto id = OptionalText(address.id()), codeName = OptionalText(address.code_name());  // an empty one is one, too
  auto instanceId = OptionalText(address.instance_id());
  // A code name goes before an id, even if it is empty. With neither, this is a room id with an
  // empty value.
  return {.Value = codeName.value_or(id.value_or("")),
          .Type = codeName ? RoomAddressType::CodeName : RoomAddressType::RoomId,
          .RoomType = address.type(),
          .Name = flatbuffers::GetString(address.display_name()),
          .InstanceId = instanceId && instanceId->empty() ? std::nullopt : std::move(instanceId),
          .DestinationId = std::move(destinationId),
          .RawRoomId = id};
}

flatbuffers::Offset<fbs::room::RoomAddress> RoomAddress::Serialize(WireBuilder& builder) const {
  auto unlessEmpty = [](const std::string& text) { return text.empty() ? Text() : text; };
  const auto id = builder.Text(Type == RoomAddressType::RoomId ? unlessEmpty(Value) : std::nullopt);
  // Sent even when empty, since Read tells a code name by its presence and not by its content.
  const auto codeName = builder.Text(IsCodeName() ? Text(Value) : std::nullopt);
  const auto name = builder.Text(unlessEmpty(Name));
  const auto instance = builder.Text(IsWorld() ? InstanceId : std::nullopt);
  return fbs::room::CreateRoomAddress(builder, id, RoomType, codeName, name, instance);
}

RoomAddress RoomAddress::ToIdAddress() const {
  auto address = *this;
  if (!RawRoomId) return address;
  address.Type = RoomAddressType::RoomId;
  address.Value = *RawRoomId;
  return address;
}

RoomAddress RoomAddress::WithoutInstanceId() const {
  auto address = *this;
  address.InstanceId.reset();
  return address;
}

bool RoomAddress::IsSameRoom(const RoomAddress& other) const {
  // A code name whose raw id is "7" is thus the same room as the plain id "7", if the kind of room
  // agrees too.
  auto id = [](const RoomAddress& room) { return room.IsCodeName() ? room.RawRoomId.value_or("") : room.Value; };
  return RoomType == other.RoomType && id(*this) == id(other);
}

}  // namespace Vaziza
