/*
 * Keeps what players change in the rooms and tells them what they own. Rooms are read but not
 * rewritten: changes lie over them as copied pieces under the room's id, and Find looks at these
 * copies before the room itself. Change and Use write such copies, while PlaceOf, TeleportersIn
 * and Use read through Find. A count of placed pieces per account and item feeds the inventory.
 * Pieces are kept as finished FlatBuffers in strings, so a pointer into one holds as long as its
 * string stays unchanged.
 */
#include "loopback/Belongings.h"

#include <random>

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using fbs::furniture::FurnitureEntity;
using flatbuffers::GetString;

namespace {

constexpr uint32_t OwnedCount = 3;

// A piece without its place is one that was taken away.
std::string Copy(Server& server, const FurnitureEntity& piece, std::optional<std::string> newState = {}) {
  // Writes the piece into a builder of its own, so the result does not depend on the buffer that
  // the piece came from. Fields not named below are not carried over.
  Call copy{server};
  auto& out = copy.out;
  const auto id = copy.Text(GetString(piece.id())), item = copy.Text(GetString(piece.descriptor_id()));
  const auto owner = copy.Text(GetString(piece.owner_id()));
  const auto* place = piece.position();
  // Offset 0 leaves the field out of the new table. A piece that was taken away thus stays
  // recognizable in its copy.
  const auto position = place ? fbs::geometry::CreateVec3(out, place->x(), place->y(), place->z()) : 0;
  const auto* shown = piece.render_state();
  // A new state takes effect only in a piece that has a render state; otherwise the name is
  // written but no table refers to it.
  const auto name = copy.Text(newState.value_or(shown ? GetString(shown->state()) : ""));
  const auto state = shown ? fbs::entity::CreateRenderState(out, name, shown->iso_direction()) : 0;
  const auto* set = piece.modifiers();
  const auto room = set && set->teleport_room_id() ? copy.Text(set->teleport_room_id()->str()) : 0;
  const auto entity = set && set->teleport_entity_id() ? copy.Text(set->teleport_entity_id()->str()) : 0;
  const auto modifiers =
      set ? fbs::furniture::CreateFurnitureModifiers(out, room, entity, set->speed(), set->cadence()) : 0;
  out.Finish(fbs::furniture::CreateFurnitureEntity(out, id, item, 0, position, state, owner, 0, false, 0, modifiers,
                                                   piece.account_bound()));
  // The bytes are copied into the returned string before the builder releases its buffer.
  return {reinterpret_cast<const char*>(out.GetBufferPointer()), out.GetSize()};
}

}  // namespace

// The handlers registered here capture this object, so it has to exist as long as the server may
// call them.
Belongings::Belongings(Server& server, const Rooms& rooms) : _server(server), _rooms(rooms) {
  AnswerInventory();
  AnswerCollections();
}

void Belongings::Change(const Account& account, const Deploy& request) {
  auto& changes = _changes[GetString(request.room_id())];
  for (auto* piece : *request.structures()) {
    const auto id = GetString(piece->id());
    // The count belongs to an account and a kind of item, not to a single piece, and starts at 0.
    // Adding two chairs and taking one away leaves 1. Moving a piece changes nothing, and the
    // count does not go below 0.
    auto& deployed = _deployed[{account.id, GetString(piece->descriptor_id())}];
    if (piece->just_added()) ++deployed;
    else if (!piece->position() && deployed > 0) --deployed;
    // Replaces an earlier copy of the same piece. Pieces taken away are stored too, or Find would
    // bring them back from the room as it was read.
    changes.pieces[id] = Copy(_server, *piece);
  }
  changes.backdrop = request.backdrop() ? Copy(_server, *request.backdrop()) : "";
}

// The room's id leads to the changes, while the other name tells which room to read. The result is
// a copy that the caller owns, or an empty string if neither place knows the piece. A piece that
// was taken away is still found, but without a position.
std::string Belongings::Find(const std::string& roomId, std::string_view room, const std::string& id) {
  const auto& changed = _changes[roomId].pieces;
  if (const auto known = changed.find(id); known != changed.end()) return known->second;
  const auto bytes = _rooms.Read("rooms", room);
  for (auto* piece : *flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture()) {
    if (piece->id()->string_view() == id) return Copy(_server, *piece);
  }
  return "";
}

std::optional<std::pair<float, float>> Belongings::PlaceOf(const std::string& roomId, std::string_view room,
                                                           const std::string& id) {
  const auto bytes = Find(roomId, room, id);
  // Points into the bytes above, which therefore need a name and must last to the end of the
  // function.
  const auto* position = bytes.empty() ? nullptr : flatbuffers::GetRoot<FurnitureEntity>(bytes.data())->position();
  if (!position) return std::nullopt;
  // Moves the corner of a tile to its middle, against the direction of the rows: x 2 and z 5
  // become 2.5 and 4.5.
  return std::pair(position->x() + 0.5f, position->z() - 0.5f);  // rows count from the other end
}

std::vector<std::string> Belongings::TeleportersIn(const std::string& roomId, std::string_view room) {
  // Gathers ids from the room and from its changes. The set keeps a piece that occurs in both from
  // being listed twice, and gives a fixed order.
  std::set<std::string> ids;
  const auto bytes = _rooms.Read("rooms", room);
  for (auto* piece : *flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture()) ids.insert(piece->id()->str());
  for (auto& [id, piece] : _changes[roomId].pieces) ids.insert(id);
  std::vector<std::string> found;
  for (auto& id : ids) {
    // Takes the present version of the piece, which may differ from the one in the room.
    auto piece = Find(roomId, room, id);
    const auto* entity = flatbuffers::GetRoot<FurnitureEntity>(piece.data());
    const auto item = _rooms.Read("items", entity->descriptor_id()->string_view());
    const auto* action = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                             ->descriptor_as_furniture_FurnitureDescriptor()->action();
    bool leadsAway = false;
    // Without an action, or without a list in it, the loop does not run and the piece is no
    // teleporter.
    for (unsigned i = 0; action && action->vw() && i < action->vw()->size(); ++i) {
      leadsAway |= fbs::furniture::FurnitureVWAction(action->vw()->Get(i)) == fbs::furniture::FurnitureVWAction::UseTeleport;
    }
    // Pieces that were taken away are still among the ids, so the position has to be checked here.
    if (entity->position() && leadsAway) {
      found.push_back(std::move(piece));
    }
  }
  return found;
}

// Has three outcomes: an empty effect if the piece is unknown or has nothing to switch, a
// destination for teleporters, or a new state, which is also stored for the room.
Belongings::Effect Belongings::Use(const std::string& roomId, std::string_view room,
                                   const fbs::networking::socket::room::iso::FurnitureUseRequest& request) {
  using enum fbs::furniture::FurnitureVWAction;
  const auto id = GetString(request.furniture_id());
  const auto bytes = Find(roomId, room, id);
  if (bytes.empty()) return {};
  const auto& piece = *flatbuffers::GetRoot<FurnitureEntity>(bytes.data());
  if (!piece.render_state()) return {};
  if (request.action() == UseTeleport) {
    Effect::Destination destination;
    // A piece without modifiers gives a destination with empty ids. Teleporting stores no change,
    // so it returns before the states are looked at.
    if (auto* set = piece.modifiers()) destination = {GetString(set->teleport_room_id()), GetString(set->teleport_entity_id())};
    return {.destination = std::move(destination)};
  }
  const auto item = _rooms.Read("items", piece.descriptor_id()->string_view());
  const auto& states = *flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                            ->descriptor_as_furniture_FurnitureDescriptor()->states();
  // Switching needs a state to go to and one to come back to; the code below reads the first two
  // without a further check.
  if (states.size() < 2) return {};
  // The second one is what a piece does; colours come after it. Dice have a state for each side.
  const auto before = GetString(piece.render_state()->state());
  Effect effect{.newState = states[1]->key()->str()};
  if (request.action() == RollDice) {
    // The remainder is 0 to 5, so the roll is 1 to 6, and the number itself serves as the name of
    // the state.
    effect.roll = uint8_t(1 + std::random_device()() % 6);
    effect.newState = std::to_string(effect.roll);
  } else if (effect.newState == before) {
    effect.newState = states[0]->key()->str();
  }
  // The piece lies in the local bytes and not in the stored copy, so replacing that copy does not
  // pull the data away while it is read.
  _changes[roomId].pieces[id] = Copy(_server, piece, effect.newState);
  return effect;
}

void Belongings::AnswerInventory() {
  _server.Answer([this](Call& call, const fbs::networking::socket::shop::backdrop::GetAvailableBackdropsRequest&) {
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> free;
    for (auto& name : _rooms.Names("items")) {
      if (!name.starts_with("backdrop-")) continue;
      const auto id = call.Text(name);
      // This pointer into the unfinished buffer is valid until something more is written, because
      // the buffer may then move.
      const auto* written = flatbuffers::GetTemporaryPointer(call.out, _rooms.WriteItem(call.out, name));
      const auto* table = static_cast<const uint8_t*>(written->descriptor());
      // FlatBuffers fills its buffer from the back, and an offset is the distance from the end.
      // With 200 bytes written and the table 40 bytes after the current start, the offset is 160.
      // The item can thus refer to the descriptor already written instead of storing it twice.
      const flatbuffers::Offset<void> descriptor(call.out.GetSize() -
                                                 flatbuffers::uoffset_t(table - call.out.GetCurrentBufferPointer()));
      fbs::item::GameItemBuilder item(call.out);
      item.add_id(id);
      item.add_type(fbs::item::GameItemType::Furniture);
      item.add_amount(1);
      item.add_descriptor_type(fbs::item::GameItemDescriptorType::furniture_FurnitureDescriptor);
      item.add_descriptor(descriptor);
      free.push_back(item.Finish());
    }
    return fbs::networking::socket::shop::backdrop::CreateGetAvailableBackdropsResponse(call.out, 0, 0,
                                                                                        call.out.CreateVector(free));
  });
  _server.Answer([this](Call& call, const user::GetInventoryRequest& request) {
    // Collections are kept as records, so this answer is made from JSON and embedded. It contains
    // nothing of the inventory below.
    if (request.type() == user::InventoryRequestType::InventoryCollections) {
      nlohmann::json all = nlohmann::json::array();
      for (auto& each : _collections[call.account->id]) all.push_back(each.Record());
      return call.Embed<user::GetInventoryResponse>(
          _tables.Write("fbs.networking.socket.user.GetInventoryResponse", {{"inventory_collections", all}}));
    }
    const auto &marked = _marked[call.account->id], &hidden = _hidden[call.account->id];
    const auto& worn = call.account->outfit;
    std::vector<flatbuffers::Offset<fbs::furniture::FurnitureItem>> furniture;
    std::vector<flatbuffers::Offset<fbs::emote::EmoteItem>> emotes;
    std::vector<flatbuffers::Offset<fbs::clothing::ClothingItem>> clothes;
    std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> descriptors;
    for (auto& name : _rooms.Names("items")) {
      const auto bytes = _rooms.Read("items", name);
      const auto* descriptor = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(bytes.data());
      const auto id = call.Text(name);
      if (auto* piece = descriptor->descriptor_as_furniture_FurnitureDescriptor()) {
        // Backdrops are left out here; the handler above lists them.
        if (piece->type() == fbs::furniture::FurnitureType::Backdrop) continue;
        // Uses find, so that merely looking at the inventory adds no entries to the counts.
        const auto found = _deployed.find({call.account->id, name});
        const uint32_t deployed = found == _deployed.end() ? 0 : found->second;
        // Owned pieces grow with the placed ones, so three remain free however many are used: with
        // 2 placed, 5 are owned.
        furniture.push_back(fbs::furniture::CreateFurnitureItem(call.out, id, OwnedCount + deployed, deployed, 0,
                                                                marked.contains(name), 0, 0, false, 0,
                                                                hidden.contains(name)));
      } else if (descriptor->descriptor_as_emote_EmoteDescriptor()) {
        emotes.push_back(fbs::emote::CreateEmoteItem(call.out, id, 1, 0, marked.contains(name), 0, false, 0,
                                                     hidden.contains(name)));
      } else if (descriptor->descriptor_as_clothing_ClothingDescriptor()) {
        fbs::clothing::ClothingItemBuilder piece(call.out);
        piece.add_descriptor_id(id);
        piece.add_owned_amount(1);
        // The comparison turns the count into 1 or 0, so a piece counts as worn once even if it
        // occurs several times in the outfit.
        piece.add_worn_amount(std::ranges::count(worn, name, &Worn::item) > 0);
        piece.add_starred(marked.contains(name));
        piece.add_hidden(hidden.contains(name));
        clothes.push_back(piece.Finish());
      } else {
        // Skips the descriptor as well, which is written for the items listed above.
        continue;
      }
      descriptors.push_back(_rooms.WriteItem(call.out, name));
    }
    std::vector<flatbuffers::Offset<fbs::profileBackground::ProfileBackgroundItem>> backgrounds;
    for (auto& background : ReadBackgrounds(_rooms, _server)) {
      const auto id = call.Text(background["id"].get<std::string>());
      backgrounds.push_back(fbs::profileBackground::CreateProfileBackgroundItem(call.out, id, 0, 1));
      // Backgrounds come as JSON and not as items among the content, so their descriptors are made
      // here and join the same list.
      const nlohmann::json descriptor{{"descriptor_type", "profileBackground_ProfileBackground"},
                                      {"descriptor", background}};
      descriptors.push_back(
          call.Embed<fbs::item::GameItemDescriptor>(_tables.Write("fbs.item.GameItemDescriptor", descriptor)));
    }
    // What the kiosk takes; nobody has any, but everybody knows it.
    const auto* picture = "addressables://GrabToken";
    // Goes into the descriptors alone; no amount of it is listed anywhere in the answer.
    const nlohmann::json lemons{{"descriptor_type", "item_CustomCurrencyDescriptor"},
                                {"descriptor",
                                 {{"id", "lemons"},
                                  {"name", "Lemons"},
                                  {"thumbnail_url", picture},
                                  {"regular_url", picture},
                                  {"rarity", "Common"}}}};
    descriptors.push_back(
        call.Embed<fbs::item::GameItemDescriptor>(_tables.Write("fbs.item.GameItemDescriptor", lemons)));
    // The vectors must be finished before the builder below opens its table, as FlatBuffers does
    // not allow one to be written inside it.
    const auto pictures = call.out.CreateVector(backgrounds);
    const auto pieces = call.out.CreateVector(furniture);
    const auto movements = call.out.CreateVector(emotes);
    const auto wardrobe = call.out.CreateVector(clothes);
    const auto known = call.out.CreateVector(descriptors);
    user::GetInventoryResponseBuilder response(call.out);
    response.add_clothing(wardrobe);
    response.add_furniture(pieces);
    response.add_emotes(movements);
    response.add_profile_backgrounds(pictures);
    response.add_descriptors(known);
    return response.Finish();
  });
}

}  // namespace Vaziza::Loopback
