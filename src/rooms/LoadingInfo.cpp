/*
 * Gathers what is shown while a room or world loads, and keeps a ReconnectInfo from which the same
 * can be shown later. UpdateWith fills that from a room, ToJsonText and ReadJsonText turn it into
 * text and back, and LoadingInfo() makes it showable again. Both text functions must agree on the
 * keys and on the numbers of the enums, or text written earlier is misread.
 */
#include "rooms/LoadingInfo.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldProfile.h"
#include "social/User.h"

namespace Vaziza {

LoadingInfo LoadingInfo::Of(const RoomInfo& room) {
  return {.Id = room.Id,
          .ImageUrl = room.ImageUrl,
          .IconUrl = room.LocationThumbnailUrl(),
          .Name = room.Name,
          .OwnerName = room.OwnerName()};
}

LoadingInfo LoadingInfo::Of(const WorldProfile& world) {
  const auto& info = *world.Info;
  // The owner of the room within the world comes first, but only with a name; otherwise it is the
  // world's owner, who may be null and is checked below.
  const auto& owner = info.OwnedRoom && info.OwnedRoom->Owner && !info.OwnedRoom->Owner->Name.empty()
                          ? info.OwnedRoom->Owner
                          : world.Owner;
  return {.Id = info.Id,
          .ImageUrl = world.ImageUrls.empty() ? "" : world.ImageUrls.front(),
          .IconUrl = info.LocationThumbnailUrl(),
          .Name = info.Name,
          .OwnerName = owner ? owner->ShownName() : "",
          .ShowBetaWarning = true,
          .IsCancellable = true};
}

// Empty texts don't wipe what is already known, so a room without a picture keeps the earlier one.
// The address is replaced in any case.
void ReconnectInfo::UpdateWith(const RoomInfo& room) {
  if (auto url = room.LocationThumbnailUrl(); !url.empty()) ThumbnailUrl = std::move(url);
  if (!room.ImageUrl.empty()) ImageUrl = room.ImageUrl;
  if (!room.Name.empty()) RoomName = room.Name;
  Address = room.Address;
}

std::optional<LoadingInfo> ReconnectInfo::LoadingInfo() const {
  // A thumbnail and an address are the minimum; the name and the large image may be empty.
  if (ThumbnailUrl.empty() || !Address) return std::nullopt;
  return Vaziza::LoadingInfo{.Id = Address->Value, .ImageUrl = ImageUrl, .IconUrl = ThumbnailUrl, .Name = RoomName};
}

std::string ToJsonText(const ReconnectInfo& info) {
  // Null keeps "none" apart from an empty text, which comes back as an empty text.
  auto textOrNull = [](const RoomAddress::Text& text) { return text ? Json(*text) : Json(); };
  // Stays null without an address, which ReadJsonText recognises by its not being an object.
  Json address;
  if (info.Address) {
    address = {{"Value", info.Address->Value},
               {"Type", int(info.Address->Type)},
               {"RoomType", int(info.Address->RoomType)},
               {"Name", info.Address->Name},
               {"InstanceId", textOrNull(info.Address->InstanceId)},
               {"DestinationId", textOrNull(info.Address->DestinationId)},
               {"RawRoomId", textOrNull(info.Address->RawRoomId)}};
  }
  return WriteJson({{"ThumbnailUrl", info.ThumbnailUrl},
                    {"Address", address},
                    {"RoomName", info.RoomName},
                    {"ImageUrl", info.ImageUrl}});
}

void ReadJsonText(std::string_view text, ReconnectInfo& info) {
  const auto json = ParseJson(text);
  info.ThumbnailUrl = GetValue<std::string>(json, "ThumbnailUrl");
  info.RoomName = GetValue<std::string>(json, "RoomName");
  info.ImageUrl = GetValue<std::string>(json, "ImageUrl");
  const auto& address = Member(json, "Address");
  // The three texts are already overwritten here, while Address keeps what it held before.
  if (!address.is_object()) return;
  auto textOrNone = [&](std::string_view name) {
    const auto& member = Member(address, name);
    return member.is_string() ? RoomAddress::Text(member.get<std::string>()) : std::nullopt;
  };
  info.Address = RoomAddress{.Value = GetValue<std::string>(address, "Value"),
                             .Type = RoomAddressType(GetValue<int32_t>(address, "Type")),
                             .RoomType = fbs::room::RoomType(GetValue<int32_t>(address, "RoomType")),
                             .Name = GetValue<std::string>(address, "Name"),
                             .InstanceId = textOrNone("InstanceId"),
                             .DestinationId = textOrNone("DestinationId"),
                             .RawRoomId = textOrNone("RawRoomId")};
}

}  // namespace Vaziza
