/*
 * Keeps what there is in the town, who owns what, and what stands in which room. ReadItems fills
 * the catalogue at the start: items as JSON, their descriptors as finished bytes. Welcome and
 * MoveIn give accounts their first things. Changes to a room are kept apart from its file in
 * _changes, where a piece without a place is one that was taken away; Find looks there first.
 * Change and TakeDown keep the counts of things in use in step with the pieces. The rest writes
 * inventories, items and containers for the clients.
 */
#include "loopback/town/Belongings.h"

#include <ranges>

#include "base/Json.h"
#include "engine/Random.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using fbs::furniture::FurnitureEntity;
using flatbuffers::GetString;

namespace {

// A piece without its place is one that was taken away.
std::string Copy(Server& server, const FurnitureEntity& piece, std::optional<std::string> newState = {},
                 std::optional<std::string> newOwner = {}) {
  // A call of its own gives the copy a buffer of its own. The strings and inner tables are written
  // first, since FlatBuffers can't begin them inside the entity.
  Call copy{server};
  auto& out = copy.out;
  const auto id = copy.Text(GetString(piece.id())), item = copy.Text(GetString(piece.descriptor_id()));
  const auto owner = copy.Text(newOwner.value_or(GetString(piece.owner_id())));
  const auto* place = piece.position();
  // A piece without a place gets offset 0, which leaves the field out; that absence is what marks
  // it as taken away, so it has to survive copying.
  const auto position = place ? fbs::geometry::CreateVec3(out, place->x(), place->y(), place->z()) : 0;
  const auto* shown = piece.render_state();
  // A new state counts only for a piece that has a look: without render_state none is written,
  // whatever was asked for.
  const auto name = copy.Text(newState.value_or(shown ? GetString(shown->state()) : ""));
  const auto state = shown ? fbs::entity::CreateRenderState(out, name, shown->iso_direction()) : 0;
  const auto* set = piece.modifiers();
  const auto room = set && set->teleport_room_id() ? copy.Text(set->teleport_room_id()->str()) : 0;
  const auto entity = set && set->teleport_entity_id() ? copy.Text(set->teleport_entity_id()->str()) : 0;
  const auto modifiers =
      set ? fbs::furniture::CreateFurnitureModifiers(out, room, entity, set->speed(), set->cadence()) : 0;
  out.Finish(fbs::furniture::CreateFurnitureEntity(out, id, item, 0, position, state, owner, 0, false, 0, modifiers,
                                                   piece.account_bound()));
  return BytesOf(copy.out);
}

Goods GoodsOf(const FurnitureEntity& piece) {
  Goods goods(Goods::Type::Furniture, 1, GetString(piece.descriptor_id()));
  goods.isBound = piece.account_bound();
  return goods;
}

// No stack means nothing in use, so callers needn't ask first whether the account has the thing.
int64_t CountInUse(const Account& account, const Goods& goods) {
  const auto stack = account.owns.find(goods.Key());
  return stack == account.owns.end() ? 0 : stack->second.inUse;
}

}  // namespace

Belongings::Belongings(Server& server, const Rooms& rooms) : _server(server), _rooms(rooms) {
  ReadItems();
  AnswerInventory();
  AnswerCollections();
}

// --- What there is

void Belongings::ReadItems() {
  auto read = [&](const char* file) {
    auto all = ParseJson(_rooms.Read("town", file));
    JsonTables::Refresh(all);
    CompleteAddresses(all, _server);
    return all;
  };
  auto add = [&](nlohmann::json& entry) {
    // The item is moved into the catalogue at the end, so everything that is read from it has to
    // come before. An id that comes twice keeps the later entry.
    auto& item = entry["fbs.item.GameItem"];
    const std::string id = item["id"];
    if (item.contains("descriptor")) {
      // Stored as finished bytes, as these are copied into every inventory that is sent.
      _descriptors[id] = _tables.Write("fbs.item.GameItemDescriptor",
                                       {{"descriptor_type", item["descriptor_type"]}, {"descriptor", item["descriptor"]}});
    }
    if (entry.value("kind", "") == "pet clothes") _petClothes.insert(id);
    if (entry.contains("fbs.container.ContainerDetails")) _contents[id] = std::move(entry["fbs.container.ContainerDetails"]);
    _items[id] = std::move(item);
  };
  for (auto& background : ReadBackgrounds(_rooms, _server)) {
    _descriptors[background["id"]] = _tables.Write(
        "fbs.item.GameItemDescriptor", {{"descriptor_type", "profileBackground_ProfileBackground"}, {"descriptor", background}});
  }
  // The rooms' own pieces get their descriptors from the room files. This runs before the lists
  // below are added, so an entry there with the same id and a descriptor replaces the one from
  // here.
  for (auto& name : _rooms.Names("items")) {
    Call call{_server};
    call.out.Finish(_rooms.WriteItem(call.out, name));
    _descriptors[name] = BytesOf(call.out);
  }
  auto items = read("items.json"), closet = read("closet.json"), luck = read("luck.json"), shop = read("shop.json"),
       cash = read("cash.json"), events = read("events.json");
  for (auto* entries : {&items, &closet["sets"], &luck["containers"]}) {
    for (auto& entry : *entries) add(entry);
  }
  for (auto& entry : shop["currencies"]) {
    // The currency serves twice: its fields are renamed to make an item, and it goes along whole
    // as the item's descriptor.
    const auto& currency = entry["fbs.item.CustomCurrencyDescriptor"];
    nlohmann::json item{{"fbs.item.GameItem",
                         {{"id", currency["id"]}, {"type", "CustomCurrency"}, {"text", currency["name"]},
                          {"image_url", currency["thumbnail_url"]}, {"descriptor_type", "item_CustomCurrencyDescriptor"},
                          {"descriptor", currency}}}};
    add(item);
  }
  // Rules run in their order, so a later one overrides an earlier one for the same thing. They
  // reach what is in the catalogue by now; the collectibles and gold bars that are added below
  // keep the prices they come with.
  for (auto& rule : closet["recycling"]) {  // what the shop gives back, for one thing or for all as rare
    for (auto& item : _items | std::views::values) {
      const nlohmann::json::json_pointer shopAttributes("/descriptor_metadata/shop_attributes");
      if (!item.contains(shopAttributes)) continue;
      auto& attributes = item[shopAttributes];
      // A rule with an id means that one thing; a rule without one means all things of its rarity.
      const bool isMeant = rule.contains("id") ? rule["id"] == item["id"] : rule["rarity"] == attributes.value("rarity", "");
      if (!isMeant) continue;
      // A rule without a cost says that the shop takes the thing back for nothing, so its price
      // goes.
      if (rule.contains("fbs.item.CurrencyCost")) attributes["sell_price"] = rule["fbs.item.CurrencyCost"];
      else attributes.erase("sell_price");
    }
  }
  for (auto& entry : events["events"]) {
    for (auto& thing : entry["fbs.events.Event"].value("collectibles", nlohmann::json::array())) {
      nlohmann::json item{{"fbs.item.GameItem",
                           {{"id", thing["id"]}, {"type", "Collectible"}, {"text", thing["name"]},
                            {"sub_text", thing["subtitle"]}, {"image_url", thing["image_url"]},
                            {"descriptor_type", "event_Collectible"}, {"descriptor", thing}}}};
      add(item);
    }
  }
  for (auto& entry : cash["gold_bars"]) {  // worth what stands on them
    nlohmann::json item{{"fbs.item.GameItem", entry["fbs.shop.CashShopItem"]["item"]}};
    // Has to come before add, which moves the item away and would leave nothing to make the goods
    // from.
    _odd.push_back(Goods(item["fbs.item.GameItem"]).Times(entry["owned"]));
    add(item);
  }
  for (auto& entry : shop["wallets"]) _wallets[entry["account"]] = entry["fbs.user.Wallet"];
  // Runs once the catalogue is complete. Only things with a descriptor go into the two starting
  // sets: common furniture and clothes once each in _common; in _many three of each piece of
  // furniture and one each of clothes and backgrounds, however rare.
  for (auto& item : _items | std::views::values) {
    const Goods goods(item);
    const auto rarity = RarityNameOf(item);
    const bool isFurniture = goods.type == Goods::Type::Furniture, isClothing = goods.type == Goods::Type::Clothing;
    if (!_descriptors.contains(goods.id)) continue;
    if (rarity == "Common" && (isFurniture || isClothing)) _common.push_back(goods);
    if (isFurniture) _many.push_back(goods.Times(3));
    else if (isClothing || goods.type == Goods::Type::ProfileBackground) _many.push_back(goods);
  }
  for (auto& entry : closet["belongings"]) {
    auto& item = entry["fbs.item.GameItem"];
    // The pet is completed in place first, because the goods made below take their facts from this
    // item.
    if (item.contains("pet_info")) DressPet(item["pet_info"]);
    _odd.emplace_back(item);
  }
}

// Fills in what a pet's entry may leave out and derives what it wears: each thing in its inventory
// that is marked as equipped is listed again under "equipped". That list is made anew, so whatever
// stood there is replaced.
void Belongings::DressPet(nlohmann::json& info) {
  if (!info.contains("default_name")) info["default_name"] = info.value("name", "");
  if (!info.contains("inventory")) info["inventory"] = nlohmann::json::array();
  auto worn = nlohmann::json::array();
  for (auto& own : info["inventory"]) {
    if (!own.contains("active_palette")) own["active_palette"] = -1;  // the colour that it comes in
    if (!own.value("equipped", false)) continue;
    auto& piece = worn.emplace_back(nlohmann::json{{"descriptor_id", own["descriptor_id"]}});
    // Copies just the fields that are there, so that a missing one stays missing and isn't told as
    // null.
    for (auto* field : {"active_palette", "account_bound", "metadata"}) {
      if (own.contains(field)) piece[field] = own[field];
    }
  }
  info["equipped"] = {{"entities", worn}};
}

// Refuses unknown ids, so callers may use the reference without a check.
const nlohmann::json& Belongings::ItemOf(const std::string& id) const {
  const auto found = _items.find(id);
  if (found == _items.end()) throw Refusal{"There is no such thing"};
  return found->second;
}

// Something that the catalogue doesn't know counts as being for everybody, as does a thing whose
// rarity is "None".
bool Belongings::IsForEverybody(const std::string& id) const {
  const auto found = _items.find(id);
  return found == _items.end() || RarityNameOf(found->second) == "None";
}

// --- What everybody has

void Belongings::Welcome(Account& account) {
  // Begins from nothing: calling this again takes away all that the account has gained since, and
  // its history with it.
  account.owns.clear();
  account.entries.clear();
  const bool livesHere = !account.record.empty();  // they never run out of anything
  // Residents share the wallet "rich", others have one by their username, and whoever has none
  // gets "else". That last one has to be in the shop's file, or at() throws.
  const auto named = _wallets.find(livesHere ? "rich" : account.username);
  auto& wallet = named == _wallets.end() ? _wallets.at("else") : named->second;
  using enum Goods::Type;
  Deal start;
  for (auto& [name, type] : std::initializer_list<std::pair<const char*, Goods::Type>>{
           {"gold", Gold}, {"bubbles", Bubbles}, {"grab_tokens", Grab}, {"promo_tokens", PromoTokens},
           {"room_boost_tokens", RoomBoostTokens}, {"room_voice_tokens", RoomVoiceTokens}}) {
    // A currency that the wallet doesn't name is given as 0.
    start.gets.emplace_back(type, wallet.value(name, int64_t()));
  }
  for (auto& other : wallet.value("custom_currencies", nlohmann::json::array())) {
    start.gets.emplace_back(CustomCurrency, other["amount"], other["id"]);
  }
  // Those whom the town knows have come to own a few of each thing, all others the common ones.
  const bool isOld = account.username == "ada" || account.username == "ben" || account.username == "rich";
  if (!livesHere) std::ranges::copy(isOld ? _many : _common, std::back_inserter(start.gets));
  for (auto& piece : account.outfit) {  // and what they came in
    // The search also sees what this loop has added, so a piece that is worn twice, or is in the
    // starting set already, isn't given again.
    const bool isThere = std::ranges::find(start.gets, piece.item, &Goods::id) != start.gets.end();
    if (!livesHere && !isThere) start.gets.emplace_back(Clothing, 1, piece.item);
  }
  if (account.username == "ada") std::ranges::copy(_odd, std::back_inserter(start.gets));
  // All of it goes through one deal, so it is booked under one reason and not piece by piece.
  Exchange(account, "began with it", start);
  for (auto& stack : account.owns | std::views::values) {  // those who were here before anything happened have had it long
    if (!account.isNew) stack.since = JsonTables::Beginning();
  }
}

// Makes the furniture of a room's file the owner's. Each piece is copied into the room's changes
// under their id, and the same things are added to what they own and to what they have in use, so
// that ownership and the room agree.
void Belongings::MoveIn(Account& owner, const std::string& roomId, std::string_view room) {
  const auto bytes = _rooms.Read("rooms", room);
  Deal deal;
  std::map<std::string, Goods> used;
  for (auto* piece : *flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture()) {
    const auto& goods = deal.gets.emplace_back(GoodsOf(*piece));
    // Counts the pieces by kind. The entry begins at 0 and grows by one for each piece, so two
    // equal chairs end as one entry of 2.
    ++used.try_emplace(goods.Key(), goods.Times(0)).first->second.amount;
    _changes[roomId].pieces[piece->id()->str()] = Copy(_server, *piece, {}, owner.id);
  }
  Exchange(owner, "moved in", deal);
  // Adds to what is in use already: 2 elsewhere and 3 in this room make 5. It follows the
  // exchange, by which the account comes to own them.
  for (auto& goods : used | std::views::values) SetInUse(owner, goods, CountInUse(owner, goods) + goods.amount);
}

void Belongings::TellOwner(const Account& owner) {
  namespace notification = fbs::networking::socket::notification;
  _server.PushTo(owner, [](Call& call) {  // their clients look anew then
    return notification::CreateInventoryChangeEventV2(call.out, Source::TradeCancelled, 0, true);
  });
}

// Works in steps so that a refusal leaves the pieces and counts as they were: first all items are
// checked, then the moves are counted, then it is checked that the owners have enough, and only
// then is anything stored. Calls that can refuse belong before the first SetInUse.
void Belongings::Change(Account& account, const Deploy& request, bool isOwner) {
  const auto roomId = GetString(request.room_id());
  // The binary search below needs these names sorted.
  const auto known = _rooms.Names("items");
  const auto refuseUnknown = [&](const FurnitureEntity& piece) {  // a room that holds one lets nobody in
    if (!std::ranges::binary_search(known, GetString(piece.descriptor_id()))) throw Refusal{"There is no such thing"};
  };
  for (auto* piece : *request.structures()) refuseUnknown(*piece);
  if (isOwner && request.backdrop()) refuseUnknown(*request.backdrop());
  auto& changes = _changes[roomId];
  // Who puts something up needs to have it, and who had it gets it back.
  struct Move {
    Account* owner;
    Goods goods;
    int64_t count = 0;
  };
  // Moves are gathered by owner and kind, so that what goes up and what comes down cancel out.
  // Putting up two chairs and taking down one equal chair counts as +1, so one spare chair is
  // enough.
  std::map<std::string, Move> moves;
  std::map<std::string, std::string> pieces;
  for (auto* piece : *request.structures()) {
    const auto id = GetString(piece->id());
    const auto stored = changes.pieces.find(id);
    const auto* before = stored == changes.pieces.end() ? nullptr : flatbuffers::GetRoot<FurnitureEntity>(stored->second.data());
    // What is stored decides. A piece that isn't stored yet comes from the room's own file, and
    // was there unless the client says that it has just added it.
    const bool wasThere = before ? before->position() != nullptr : !piece->just_added();
    const bool isThere = piece->position() != nullptr;
    // Otherwise a move sent by somebody who hadn't yet seen the piece go would bring it back.
    if (before && !wasThere && isThere && !piece->just_added()) continue;  // moved by one, taken away by another
    const auto hadBefore = before ? GetString(before->owner_id()) : "";  // or the town, whose pieces may come back, too
    // A piece that stands there keeps its owner, whoever moves it. One that is put up belongs to
    // whoever does so, unless it was stored without an owner: then it stays the town's.
    const auto ownerId = wasThere || (before && hadBefore.empty()) ? hadBefore : account.id;
    // Only coming and going changes the counts; a piece that was moved or turned is stored anew
    // but costs nothing.
    if (wasThere != isThere) {
      auto* owner = _server.FindAccount(&Account::id, ownerId);
      // What comes down is judged by the stored piece if there is one, so that it goes back to the
      // kind it was taken from.
      const auto goods = GoodsOf(before && wasThere ? *before : *piece);
      // The town's pieces have no account behind them, so nothing is counted for those.
      if (owner) moves.try_emplace(ownerId + goods.Key(), owner, goods).first->second.count += isThere ? 1 : -1;
    }
    pieces[id] = Copy(_server, *piece, {}, ownerId);
  }
  for (auto& move : moves | std::views::values) {
    // Asks only for what is put up on balance: nobody needs to have a spare to take something
    // down.
    if (move.count > 0 && !Has(*move.owner, {move.goods.Times(move.count)})) throw Refusal{"You don't have that"};
  }
  for (auto& [owner, goods, count] : moves | std::views::values) {
    SetInUse(*owner, goods, CountInUse(*owner, goods) + count);
    // The caller knows already what they did; other owners hear of it if their count has changed.
    if (owner != &account && count != 0) TellOwner(*owner);
  }
  for (auto& [id, piece] : pieces) changes.pieces[id] = std::move(piece);
  // An owner's request without a backdrop clears it, while a guest's request leaves it alone.
  if (isOwner) changes.backdrop = request.backdrop() ? Copy(_server, *request.backdrop()) : "";
}

// Takes down the pieces of one owner, or those of all owners if ownerId is empty. It goes through
// the stored changes, and the town's own pieces stay, since no account is found for them. The
// caller gets back the ids of all that went, and the goods that were their own.
Belongings::TakenDown Belongings::TakeDown(const Account& account, const std::string& roomId,
                                           const std::string& ownerId) {
  TakenDown taken;
  // A set, so that an owner with ten pieces here is told once.
  std::set<const Account*> others;
  for (auto& [id, bytes] : _changes[roomId].pieces) {
    const auto& piece = *flatbuffers::GetRoot<FurnitureEntity>(bytes.data());
    const auto whose = GetString(piece.owner_id());
    auto* owner = _server.FindAccount(&Account::id, whose);
    if (!piece.position() || !owner || (!ownerId.empty() && whose != ownerId)) continue;
    // The piece is read straight from bytes, so everything that is needed of it has to be taken
    // before bytes is overwritten at the end of the loop.
    const auto goods = GoodsOf(piece);
    SetInUse(*owner, goods, CountInUse(*owner, goods) - 1);
    if (owner == &account) taken.returned.push_back(goods);
    else others.insert(owner);
    taken.pieces.push_back(id);
    // What remains keeps id, kind and owner but has no place. It can't just be erased: Find would
    // then fall back to the room's file, and a piece from there would stand in the room again.
    Call gone{_server};
    const auto itsId = gone.Text(id), item = gone.Text(GetString(piece.descriptor_id())), to = gone.Text(whose);
    gone.out.Finish(fbs::furniture::CreateFurnitureEntity(gone.out, itsId, item, 0, 0, 0, to));
    bytes = BytesOf(gone.out);
  }
  for (auto* owner : others) TellOwner(*owner);
  return taken;
}

// The stored change wins over the room's file, also if it says that the piece was taken away.
// Callers therefore have to check for a place; an empty string means that the room has never had
// such a piece.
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
  const auto* position = bytes.empty() ? nullptr : flatbuffers::GetRoot<FurnitureEntity>(bytes.data())->position();
  if (!position) return std::nullopt;
  // Gives the middle of the piece's first cell: a piece at x 3, z 5 is at 3.5, 4.5.
  return std::pair(position->x() + 0.5f, position->z() - 0.5f);  // rows count from the other end
}

// Joins the ids of the room's file with those of the changes, each once. Pieces that were taken
// away are among them, too.
std::set<std::string> Belongings::PiecesIn(const std::string& roomId, std::string_view room) {
  std::set<std::string> ids;
  const auto bytes = _rooms.Read("rooms", room);
  for (auto* piece : *flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture()) ids.insert(piece->id()->str());
  for (auto& [id, piece] : _changes[roomId].pieces) ids.insert(id);
  return ids;
}

// Finds what one can't walk through: for each piece that stands there, the size of its present
// state as seen from its present side, laid on the floor as a box.
std::vector<Bounds> Belongings::ObstaclesIn(const std::string& roomId, std::string_view room) {
  using fbs::geometry::IsoDirection;
  constexpr float head = 1.5f;  // one can stand below what is higher
  std::vector<Bounds> obstacles;
  for (auto& id : PiecesIn(roomId, room)) {
    const auto bytes = Find(roomId, room, id);
    const auto* piece = bytes.empty() ? nullptr : flatbuffers::GetRoot<FurnitureEntity>(bytes.data());
    const auto* position = piece ? piece->position() : nullptr;
    const auto* look = piece ? piece->render_state() : nullptr;
    // Passes over pieces that were taken away, that have no look, or that hang above head height.
    if (!position || !look || position->y() > head) continue;
    const auto item = _rooms.Read("items", piece->descriptor_id()->string_view());
    const auto* furniture = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                                ->descriptor_as_furniture_FurnitureDescriptor();
    // Carpets and the like can be walked on, and what isn't drawn in the furniture layer isn't in
    // the way either.
    if (furniture->walkable() || furniture->render_layer() != fbs::room::iso::RenderLayer::Furniture || !furniture->states()) continue;
    for (auto* state : *furniture->states()) {
      if (GetString(state->key()) != GetString(look->state())) continue;
      const auto* all = state->value();
      // A direction that isn't one of the three named here is taken as front right. A side without
      // a picture gives no size, and so no obstacle.
      const auto* angle = look->iso_direction() == IsoDirection::FrontLeft   ? all->front_left()
                          : look->iso_direction() == IsoDirection::BackRight ? all->back_right()
                          : look->iso_direction() == IsoDirection::BackLeft  ? all->back_left()
                                                                             : all->front_right();
      const auto* size = angle ? angle->max_bounds() : nullptr;
      if (!size) continue;
      // The box grows towards higher x and lower z, as in PlaceOf: a piece at x 2, z 5 that is 2
      // wide and 1 deep covers x 2 to 4 and z 4 to 5. The sign of the stored size doesn't matter.
      const float width = std::abs(size->x()), depth = std::abs(size->z());
      obstacles.push_back(Bounds::FromMinMax({position->x(), 0, position->z() - depth}, {position->x() + width, 0, position->z()}));
    }
  }
  return obstacles;
}

// Returns the pieces themselves as bytes, not their ids, so the caller can read where each one
// leads.
std::vector<std::string> Belongings::TeleportersIn(const std::string& roomId, std::string_view room) {
  std::vector<std::string> found;
  for (auto& id : PiecesIn(roomId, room)) {
    auto piece = Find(roomId, room, id);
    const auto* entity = flatbuffers::GetRoot<FurnitureEntity>(piece.data());
    const auto item = _rooms.Read("items", entity->descriptor_id()->string_view());
    const auto* action = flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                             ->descriptor_as_furniture_FurnitureDescriptor()->action();
    bool leadsAway = false;
    // One teleport among a piece's actions is enough, whatever else it can do; a piece without
    // actions never counts.
    for (unsigned i = 0; action && action->vw() && i < action->vw()->size(); ++i) {
      leadsAway |= fbs::furniture::FurnitureVWAction(action->vw()->Get(i)) == fbs::furniture::FurnitureVWAction::UseTeleport;
    }
    // The place is read before the bytes are moved away, since entity points into them.
    if (entity->position() && leadsAway) {
      found.push_back(std::move(piece));
    }
  }
  return found;
}

// Carries out what a click on a piece does. An empty effect means that nothing happened: the piece
// is unknown, has no look, or has fewer than two states. A teleport only tells where it leads and
// stores nothing; the others change the stored state.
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
    // A teleport that isn't linked yet still returns a destination, with both ids empty.
    if (auto* set = piece.modifiers()) destination = {GetString(set->teleport_room_id()), GetString(set->teleport_entity_id())};
    return {.destination = std::move(destination)};
  }
  const auto item = _rooms.Read("items", piece.descriptor_id()->string_view());
  const auto& states = *flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(item.data())
                            ->descriptor_as_furniture_FurnitureDescriptor()->states();
  if (states.size() < 2) return {};
  // The second one is what a piece does; colours come after it. Dice have a state for each side.
  const auto before = GetString(piece.render_state()->state());
  // Switches between the first two states: with "off" and "on", "off" becomes "on" and "on"
  // becomes "off". From any later one, such as a colour, it goes to "on".
  Effect effect{.newState = states[1]->key()->str()};
  if (request.action() == RollDice) {
    // The state is named after the number on top: an index of 3 is a roll of 4 and the state "4".
    effect.roll = uint8_t(1 + Engine::RandomIndex(6));
    effect.newState = std::to_string(effect.roll);
  } else if (effect.newState == before) {
    effect.newState = states[0]->key()->str();
  }
  // Find has returned a copy, so piece stays readable while the stored one is replaced. A piece
  // from the room's file enters the changes here for the first time.
  _changes[roomId].pieces[id] = Copy(_server, piece, effect.newState);
  return effect;
}

void Belongings::AnswerInventory() {
  _server.Answer([this](Call& call, const fbs::networking::socket::shop::backdrop::GetAvailableBackdropsRequest&) {
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> free, forMembers;
    for (auto& name : _rooms.Names("items")) {
      if (!name.starts_with("backdrop-")) continue;
      const auto id = call.Text(name);
      // WriteItem gives a whole item, of which just the descriptor is wanted. The pointer holds
      // until the buffer grows, so the id is written before it, and the descriptor's offset is
      // worked out before anything else is written.
      const auto* written = flatbuffers::GetTemporaryPointer(call.out, _rooms.WriteItem(call.out, name));
      const auto* table = static_cast<const uint8_t*>(written->descriptor());
      // FlatBuffers fills its buffer from the back and counts offsets from the end. In a buffer of
      // 200 bytes, a table that lies 40 past the current start has the offset 160.
      const flatbuffers::Offset<void> descriptor(call.out.GetSize() -
                                                 flatbuffers::uoffset_t(table - call.out.GetCurrentBufferPointer()));
      fbs::item::GameItemBuilder item(call.out);
      item.add_id(id);
      item.add_type(fbs::item::GameItemType::Furniture);
      item.add_amount(1);
      item.add_descriptor_type(fbs::item::GameItemDescriptorType::furniture_FurnitureDescriptor);
      item.add_descriptor(descriptor);
      (name.starts_with("backdrop-hall") ? forMembers : free).push_back(item.Finish());
    }
    const auto all = call.out.CreateVector(free), more = call.out.CreateVector(forMembers);
    // The hall backdrops go into one of two fields: for members among what they can use, for
    // others into the last one.
    const bool isMember = IsMember(*call.account);
    return fbs::networking::socket::shop::backdrop::CreateGetAvailableBackdropsResponse(call.out, 0, isMember ? more : 0,
                                                                                        all, isMember ? 0 : more);
  });
  _server.Answer([this](Call& call, const user::GetInventoryRequest& request) {
    if (request.type() == user::InventoryRequestType::InventoryCollections) {
      const auto& id = call.account->id;
      nlohmann::json all{{{"id", "Favorites"}, {"type", "Favourites"}, {"num_of_items", _marked[id].size()}},
                         {{"id", "Hidden"}, {"type", "Hidden"}, {"num_of_items", _hidden[id].size()}}};
      // The id is also the English name, from which the one in the account's language is made.
      for (auto& each : all) each["name"] = _server.InLanguageOf(*call.account, each["id"].get<std::string>());
      // The account's own collections come after the two that everybody has.
      for (auto& each : CollectionsOf(*call.account)) all.push_back(each.Record());
      return call.Embed<user::GetInventoryResponse>(
          _tables.Write("fbs.networking.socket.user.GetInventoryResponse", {{"inventory_collections", all}}));
    }
    return WriteInventory(call, request.type());
  });
}

// Goes once through all that the account owns and sorts it into a list for each type. Each entry
// is written to the buffer at once and its offset kept; the lists are written at the end, when no
// table is open.
flatbuffers::Offset<user::GetInventoryResponse> Belongings::WriteInventory(Call& call,
                                                                           user::InventoryRequestType wanted) {
  const auto& account = *call.account;
  const auto &marked = _marked[account.id], &hidden = _hidden[account.id];
  auto& out = call.out;
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureItem>> furniture;
  std::vector<flatbuffers::Offset<fbs::emote::EmoteItem>> emotes;
  std::vector<flatbuffers::Offset<fbs::clothing::ClothingItem>> clothes, accessories;
  std::vector<flatbuffers::Offset<fbs::character::CharacterItem>> pets;
  std::vector<flatbuffers::Offset<fbs::container::ContainerItem>> containers;
  std::vector<flatbuffers::Offset<fbs::profileBackground::ProfileBackgroundItem>> backgrounds;
  std::vector<flatbuffers::Offset<fbs::set::SetItem>> sets;
  for (auto& [goods, inUse, since] : account.owns | std::views::values) {
    // Money isn't shown among the things, so it has no list here.
    if (goods.IsMoney()) continue;
    // What is bound and what is not are told in fields of their own.
    const auto all = uint32_t(std::min<int64_t>(goods.amount, INT32_MAX)), used = uint32_t(inUse);
    // A stack is bound or loose as a whole, so one of the two numbers is always 0: five bound
    // chairs are told as 0 loose and 5 bound.
    const uint32_t loose = goods.isBound ? 0 : all, bound = goods.isBound ? all : 0;
    const auto key = goods.Key();
    const bool isMarked = marked.contains(key), isHidden = hidden.contains(key);
    const auto id = call.Text(goods.id);
    const auto metadata =
        goods.about.contains("metadata")
            ? call.Embed<fbs::item::ItemMetadata>(_tables.Write("fbs.item.ItemMetadata", goods.about["metadata"]))
            : 0;
    switch (goods.type) {
      using enum Goods::Type;
      case Furniture:
        furniture.push_back(fbs::furniture::CreateFurnitureItem(out, id, loose, goods.isBound ? 0 : used, since, isMarked,
                                                                bound, goods.isBound ? used : 0, isMarked, metadata, isHidden));
        break;
      case Emote:
        emotes.push_back(fbs::emote::CreateEmoteItem(out, id, loose, since, isMarked, bound, isMarked, metadata, isHidden));
        break;
      case Clothing: {
        // The same piece can come from different sets, so it counts as worn only if the item and
        // the set both match.
        const nlohmann::json::json_pointer setId("/metadata/set_metadata/set_id");
        const std::string set = goods.about.is_null() ? "" : goods.about.value(setId, "");
        const auto worn = std::ranges::find_if(account.outfit, [&](auto& each) { return each.item == goods.id && each.set == set; });
        const bool isWorn = worn != account.outfit.end();
        const auto before = account.hasWorn.find(goods.id);
        // Shows the colour and style it is worn in, else those it was last worn in, else none.
        // That last -1 is sent as 255, since the field has one byte.
        const Worn last = isWorn ? *worn : before != account.hasWorn.end() ? before->second : Worn{.color = -1};  // nobody has chosen one
        fbs::clothing::ClothingItemBuilder piece(out);
        piece.add_descriptor_id(id);
        piece.add_owned_amount(loose);
        piece.add_account_bound_amount(bound);
        piece.add_worn_amount(isWorn && !goods.isBound);
        piece.add_account_bound_worn_amount(isWorn && goods.isBound);
        piece.add_active_palette(uint8_t(last.color));
        piece.add_selected_style(last.style);
        piece.add_starred(isMarked);
        piece.add_account_bound_starred(isMarked);
        piece.add_hidden(isHidden);
        piece.add_metadata(metadata);
        piece.add_acquired_at(since);
        piece.add_account_bound_acquired_at(since);
        (_petClothes.contains(goods.id) ? accessories : clothes).push_back(piece.Finish());
        break;
      }
      case Pet: {
        // Written before the pet's builder opens, as it is a table of its own.
        const auto info = call.Embed<fbs::character::CharacterInfo>(
            _tables.Write("fbs.character.CharacterInfo", call.ToldOfPet(goods)));
        fbs::character::CharacterItemBuilder pet(out);
        pet.add_descriptor_id(id);
        pet.add_character_info(info);
        pet.add_owned_amount(loose);
        pet.add_account_bound_amount(bound);
        pet.add_equipped(used > 0 && !goods.isBound);
        pet.add_account_bound_equipped(used > 0 && goods.isBound);
        pet.add_starred(isMarked);
        pet.add_hidden(isHidden);
        pet.add_metadata(metadata);
        pet.add_acquired_at(since);
        pets.push_back(pet.Finish());
        break;
      }
      case Container: {
        // ItemOf refuses an unknown id, so a container that the catalogue lacks makes the whole
        // request fail.
        const auto what = call.Embed<fbs::container::Container>(
            _tables.Write("fbs.container.Container", ItemOf(goods.id).at("descriptor")));
        containers.push_back(fbs::container::CreateContainerItem(out, what, metadata, loose, bound, isMarked, isMarked, id,
                                                                 isHidden));
        break;
      }
      case ProfileBackground:
        backgrounds.push_back(fbs::profileBackground::CreateProfileBackgroundItem(out, id, metadata, loose, false, bound,
                                                                                  false, isMarked, isMarked, isHidden));
        break;
      case Set: sets.push_back(fbs::set::CreateSetItem(out, id, metadata, loose, bound, isMarked, isMarked)); break;
      default: break;
    }
  }
  // Everybody knows what there is in the town, whoever has it.
  std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> descriptors;
  for (auto& bytes : _descriptors | std::views::values) {
    descriptors.push_back(call.Embed<fbs::item::GameItemDescriptor>(bytes));
  }
  using enum user::InventoryRequestType;
  // Lists that weren't asked for are emptied but still written, so the client finds each field
  // there. The descriptors aren't filtered and go along with every type.
  auto write = [&](user::InventoryRequestType type, auto& items) {
    if (wanted != All && wanted != type) items.clear();
    return out.CreateVector(items);
  };
  const auto writtenClothes = write(Clothes, clothes);
  const auto writtenFurniture = write(Furniture, furniture);
  const auto writtenEmotes = write(Emotes, emotes);
  const auto writtenPets = write(Pets, pets);
  const auto writtenBackgrounds = write(ProfileBackgrounds, backgrounds);
  const auto writtenAccessories = write(Accessories, accessories);
  const auto writtenContainers = write(Containers, containers);
  const auto writtenSets = write(Sets, sets);
  return user::CreateGetInventoryResponse(out, writtenClothes, writtenFurniture, writtenEmotes, writtenPets,
                                          writtenBackgrounds, writtenAccessories, writtenContainers,
                                          out.CreateVector(descriptors), writtenSets);
}

// --- Things in answers, and those that come by themselves

flatbuffers::Offset<fbs::item::GameItem> Belongings::Write(Call& call, const Goods& goods) {
  // Lays what is special about these goods over the catalogue's entry. The descriptor is left out,
  // because it is added below from bytes that are ready; goods that the catalogue doesn't know are
  // told by their type alone.
  const auto tell = [&] {
    const auto known = _items.find(goods.id);
    auto about = known == _items.end() ? nlohmann::json{{"type", EnumNameGameItemType(goods.type)}} : known->second;
    about.update(goods.about);
    if (about.contains("pet_info")) about["pet_info"] = call.ToldOfPet(goods);
    about.erase("descriptor_type");
    about.erase("descriptor");
    return _tables.Write("fbs.item.GameItem", about);
  };
  std::string special;
  if (!goods.about.empty()) special = tell();
  // Goods with nothing special about them are written once and then reused by their key. The
  // amount isn't taken from there but set below, so 1 and 500 of a thing share the same bytes.
  auto& common = _told[goods.Key()];
  if (goods.about.empty() && common.empty()) common = tell();
  const auto& bytes = goods.about.empty() ? common : special;
  const auto* told = flatbuffers::GetRoot<fbs::item::GameItem>(bytes.data());
  const Embedded stored(call.out, bytes);
  const auto found = _descriptors.find(goods.id);
  const auto* descriptor =
      found == _descriptors.end() ? nullptr : flatbuffers::GetRoot<fbs::item::GameItemDescriptor>(found->second.data());
  flatbuffers::Offset<flatbuffers::Table> what;
  if (descriptor) {
    // Copied into the buffer before the item's builder opens.
    what = Embedded(call.out, found->second).Part(static_cast<const flatbuffers::Table*>(descriptor->descriptor()));
  }
  fbs::item::GameItemBuilder item(call.out);
  item.add_id(stored.Part(told->id()));
  item.add_type(goods.type);
  // The field has 32 bits, so larger amounts stop at its limits. Negative ones are kept, since
  // Bring tells losses that way.
  item.add_amount(int32_t(std::clamp<int64_t>(goods.amount, INT32_MIN, INT32_MAX)));
  item.add_text(stored.Part(told->text()));
  item.add_sub_text(stored.Part(told->sub_text()));
  item.add_image_url(stored.Part(told->image_url()));
  item.add_account_bound(goods.isBound);
  item.add_metadata(stored.Part(told->metadata()));
  item.add_pet_info(stored.Part(told->pet_info()));
  item.add_descriptor_metadata(stored.Part(told->descriptor_metadata()));
  if (descriptor) {
    item.add_descriptor_type(descriptor->descriptor_type());
    item.add_descriptor(what.Union());
  }
  return item.Finish();
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Belongings::Write(
    Call& call, const std::vector<Goods>& goods) {
  std::vector<flatbuffers::Offset<fbs::item::GameItem>> items;
  // Each item has to be finished before the vector begins, so the offsets are gathered first.
  for (auto& each : goods) items.push_back(Write(call, each));
  return call.out.CreateVector(items);
}

// Gives 0 for anything that isn't a container or whose contents aren't known. The caller's own
// stack is added if they have one; otherwise only the contents are told.
flatbuffers::Offset<fbs::container::ContainerDetails> Belongings::WriteContents(Call& call, const Goods& goods) {
  const auto found = _contents.find(goods.id);
  if (goods.type != Goods::Type::Container || found == _contents.end()) return 0;
  const auto bytes = _tables.Write("fbs.container.ContainerDetails", found->second);
  const auto contents =
      Embedded(call.out, bytes).Part(flatbuffers::GetRoot<fbs::container::ContainerDetails>(bytes.data())->container_items());
  const auto stack = call.account->owns.find(goods.Key());
  if (stack == call.account->owns.end()) return fbs::container::CreateContainerDetails(call.out, contents);
  const auto count = uint32_t(stack->second.goods.amount);
  const auto what = call.Embed<fbs::container::Container>(
      _tables.Write("fbs.container.Container", ItemOf(goods.id).at("descriptor")));
  // As in the inventory, the count goes into the loose or the bound field, and the other is 0.
  const auto owned = fbs::container::CreateContainerItem(call.out, what, 0, goods.isBound ? 0 : count, goods.isBound ? count : 0,
                                                         false, false, call.Text(goods.id));
  return fbs::container::CreateContainerDetails(call.out, contents, owned);
}

// Makes the exchange first and then tells the client of it. What Exchange returns is told with its
// sign turned, so 3 becomes -3, and what the deal gives follows as it is.
void Belongings::Bring(Account& account, std::string_view reason, const Deal& deal, Source source) {
  auto changes = Exchange(account, reason, deal);
  for (auto& goods : changes) goods.amount = -goods.amount;
  std::ranges::copy(deal.gets, std::back_inserter(changes));
  namespace notification = fbs::networking::socket::notification;
  _server.PushTo(account, [&](Call& call) {
    return notification::CreateInventoryChangeEventV2(call.out, source, Write(call, changes), true);
  });
}

}  // namespace Vaziza::Loopback
