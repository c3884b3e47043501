/*
 * Writes the answer to somebody who enters a room, from buffers that were prepared on disk. Read
 * fetches a file and keeps it, Embedded copies its bytes into the message, and new tables then
 * point at parts of that copy. Connect collects the ids of all items that the room, its guests and
 * its changes need, and writes their descriptors last. With no guests, the stored room goes out as
 * it is.
 */
#include "loopback/server/Rooms.h"

#include <ranges>

#include "core/Constants.h"
#include "loopback/server/ContentVersion.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

using namespace fbs::furniture;
using fbs::item::GameItemDescriptorType;

// A builder grows from its end to its front and counts offsets from the end, so after the copy
// GetSize is the offset of the buffer's first byte. If 60 bytes go into an empty builder, PreAlign
// adds 4, _end is 64, and a part at byte 24 has the offset 40. The padding keeps values of up to 8
// bytes aligned as they were. No table may be open in the builder meanwhile.
Embedded::Embedded(flatbuffers::FlatBufferBuilder& out, std::string_view buffer) : _buffer(buffer) {
  constexpr size_t alignment = 8;
  out.PreAlign(buffer.size(), alignment);
  out.PushBytes(reinterpret_cast<const uint8_t*>(buffer.data()), buffer.size());
  _end = out.GetSize();
}

// The reference stays good after the lock is gone: a map doesn't move its entries, and one that
// has been filled is not written again. A missing file leaves an empty entry, so the next call
// looks on the disk again before it throws.
const std::string& Rooms::Read(std::string_view kind, std::string_view name) const {
  std::lock_guard guard(_lock);
  auto& bytes = _files[fmt::format("{}/{}", kind, name)];
  if (bytes.empty()) bytes = ReadFile(_folder / kind / name);
  if (bytes.empty()) throw Error(fmt::format("there is no '{}' among the {}", name, kind));
  return bytes;
}

std::vector<std::string> Rooms::Names(std::string_view kind) const {
  std::vector<std::string> names;
  for (auto& file : std::filesystem::directory_iterator(_folder / kind)) names.push_back(file.path().filename());
  // A directory is listed in no particular order.
  std::ranges::sort(names);
  return names;
}

flatbuffers::Offset<fbs::item::GameItemDescriptor> Rooms::WriteItem(flatbuffers::FlatBufferBuilder& out,
                                                                    const std::string& id) const {
  const auto bytes = Read("items", id);
  const auto* stored = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(bytes.data());
  const auto* furniture = stored->descriptor_as_furniture_FurnitureDescriptor();
  const auto* backdrop = furniture ? furniture->modifier_as_FurnitureDescriptorModifierBackdrop() : nullptr;
  // Whatever isn't a backdrop goes out as stored. A backdrop is written anew with the fields below
  // alone, so another field of it that clients should get has to be added here.
  if (!backdrop) return Embedded(out, bytes).Part(stored);
  // Its pictures have addresses, and only the server knows its own.
  const auto file = backdrop->portrait_url()->str();
  // The address ends with a slash, so the file's name can follow at once.
  const auto picture = out.CreateString(_address + file + VersionOf(Pictures() / "legacy" / file));
  const auto modifier = CreateFurnitureDescriptorModifierBackdrop(out, 0, picture, picture);
  const auto written = out.CreateString(id), name = out.CreateString(furniture->name());
  FurnitureDescriptorBuilder table(out);
  table.add_id(written);
  table.add_name(name);
  table.add_type(FurnitureType::Backdrop);
  table.add_thumbnail_url(picture);
  table.add_modifier_type(AnyFurnitureDescriptorModifier::FurnitureDescriptorModifierBackdrop);
  table.add_modifier(modifier.Union());
  return fbs::item::CreateGameItemDescriptor(out, GameItemDescriptorType::furniture_FurnitureDescriptor,
                                             table.Finish().Union());
}

std::set<std::string> Rooms::ItemsOf(const fbs::room::iso::Room& room) const {
  std::set<std::string> ids;
  for (auto* entity : *room.furniture()) ids.insert(entity->descriptor_id()->str());
  if (room.backdrop()) ids.insert(room.backdrop()->descriptor_id()->str());
  // Goes through a copy, so what is added here isn't visited itself. If a cannon throws pies, the
  // pies join the set, but what a pie might throw is not looked for.
  for (auto& id : std::set(ids)) {  // and what they throw
    const auto item = Read("items", id);
    const auto* furniture = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                                ->descriptor_as_furniture_FurnitureDescriptor();
    if (furniture && furniture->child_descriptor_id()) ids.insert(furniture->child_descriptor_id()->str());
  }
  return ids;
}

// A piece without a sign costs nothing but an offset. With a sign, the entity and its modifiers
// are written anew, because a finished table can't take another field, while their texts and inner
// tables still point into the stored copy.
flatbuffers::Offset<FurnitureEntity> Rooms::WritePiece(flatbuffers::FlatBufferBuilder& out, const Embedded& stored,
                                                       const FurnitureEntity& piece, const Signs& signs) {
  const auto found = signs.find(piece.id()->str());
  if (found == signs.end()) return stored.Part(&piece);
  const auto& sign = found->second;
  // A text can't be written while a table is open, so this comes before the builder. stored.Part
  // only calculates and may be called in between.
  const auto grabId = out.CreateString(sign.grabId);
  const auto* set = piece.modifiers();
  FurnitureModifiersBuilder modifiers(out);
  if (set) {
    modifiers.add_teleport_room_id(stored.Part(set->teleport_room_id()));
    modifiers.add_teleport_entity_id(stored.Part(set->teleport_entity_id()));
    modifiers.add_speed(set->speed());
    modifiers.add_cadence(set->cadence());
  }
  modifiers.add_user_grab_id(grabId);
  const auto modified = modifiers.Finish();
  const auto content = fbs::room::indicator::CreateUserGrabIndicator(out, sign.canClaim, sign.canSpin, sign.isEnabled);
  const auto indicator = fbs::room::indicator::CreateIndicator(
      out, fbs::room::indicator::AnyIndicatorContent::UserGrabIndicator, content.Union());
  FurnitureEntityBuilder entity(out);
  entity.add_id(stored.Part(piece.id()));
  entity.add_descriptor_id(stored.Part(piece.descriptor_id()));
  entity.add_position(stored.Part(piece.position()));
  entity.add_render_state(stored.Part(piece.render_state()));
  entity.add_owner_id(stored.Part(piece.owner_id()));
  entity.add_indicator(indicator);
  entity.add_modifiers(modified);
  entity.add_account_bound(piece.account_bound());
  return entity.Finish();
}

// The offsets in guests have to come from this same builder, as an offset means nothing in
// another.
flatbuffers::Offset<fbs::networking::socket::room::iso::ConnectRoomResponse> Rooms::Connect(
    flatbuffers::FlatBufferBuilder& out, std::string_view name, const Guests& guests, const Changes& changes) const {
  const auto bytes = Read("rooms", name);
  const auto* stored = flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data());
  auto ids = ItemsOf(*stored);
  ids.insert(guests.items.begin(), guests.items.end());
  // Adds the piece's descriptor to ids, so all calls have to come before the items are written
  // below.
  auto embed = [&](const std::string& piece) {
    const auto* entity = flatbuffers::GetRoot<FurnitureEntity>(piece.data());
    ids.insert(entity->descriptor_id()->str());
    return WritePiece(out, Embedded(out, piece), *entity, guests.signs);
  };
  const Embedded parts(out, bytes);
  std::vector<flatbuffers::Offset<FurnitureEntity>> furniture;
  for (auto* piece : *stored->furniture()) {
    // A changed piece replaces the stored one with its id. If chair "c1" is among the changes, the
    // art's "c1" is left out here, and the loop below adds the new one, unless it has no position
    // and so is gone.
    if (!changes.pieces.contains(piece->id()->str())) furniture.push_back(WritePiece(out, parts, *piece, guests.signs));
  }
  for (auto& piece : changes.pieces | std::views::values) {
    if (flatbuffers::GetRoot<FurnitureEntity>(piece.data())->position()) furniture.push_back(embed(piece));
  }
  auto backdrop = parts.Part(stored->backdrop());
  // No value keeps the art's backdrop, an empty one removes it, and any other replaces it.
  if (changes.backdrop) backdrop = changes.backdrop->empty() ? 0 : embed(*changes.backdrop);
  std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
  for (auto& id : ids) {
    if (!id.starts_with(Constants::LocalBodySizeIdPrefix)) items.push_back(WriteItem(out, id));  // clients bring those
  }
  const auto pieces = out.CreateVector(furniture);
  const auto others = out.CreateVector(guests.others);
  const auto moderators = out.CreateVectorOfStrings(guests.moderators);
  // From here to Finish only offsets may be added, which is why the vectors are made above.
  fbs::room::iso::RoomBuilder room(out);
  room.add_info(guests.info);
  room.add_layout_name(parts.Part(stored->layout_name()));
  room.add_furniture(pieces);
  room.add_backdrop(backdrop);
  room.add_local_avatar(guests.self);
  room.add_remote_avatars(others);
  room.add_can_design(guests.canDesign);
  room.add_can_moderate(guests.canModerate);
  room.add_is_friends_with_owner(guests.areOwnersFriends);
  room.add_channels(guests.channels);
  room.add_room_boosts(guests.boosts);
  const auto written = room.Finish();
  return fbs::networking::socket::room::iso::CreateConnectRoomResponse(out, written, guests.isSpectating, moderators, out.CreateVector(items));
}

// The room's table is used whole, so signs and changes have no place here; only the items are
// added beside it.
flatbuffers::Offset<fbs::networking::socket::room::iso::ConnectRoomResponse> Rooms::Connect(
    flatbuffers::FlatBufferBuilder& out, std::string_view name) const {
  const auto bytes = Read("rooms", name);
  const auto* stored = flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data());
  std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
  for (auto& id : ItemsOf(*stored)) items.push_back(WriteItem(out, id));
  const auto room = Embedded(out, bytes).Part(stored);
  return fbs::networking::socket::room::iso::CreateConnectRoomResponse(out, room, false, 0, out.CreateVector(items));
}

}  // namespace Vaziza::Loopback
