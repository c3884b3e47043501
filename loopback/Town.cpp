/*
 * Runs a small social world inside a local server: residents read from content files, the places
 * they occupy, and the signed-in accounts that visit. Construction loads people, then places,
 * gives its component parts callbacks into those lists, registers handlers for client messages and
 * starts a thread. A typical handler looks up the caller's place, alters the visitor entry there
 * and sends an event to that place's visitors through Tell. Delayed acts are queued by Later and
 * run by Live, which the thread calls inside the server's Exclusively. Stored z runs opposite to
 * the z that clients use, so depth minus z converts either way.
 */
#include "loopback/Town.h"

#include <ranges>

#include "base/Json.h"
#include "engine/Random.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// A missing name counts as an empty list, so people without such lines simply stay silent. A value
// that is there but is no array of strings makes get throw.
std::vector<std::string> Lines(const json& from, std::string_view name) {
  const auto found = from.find(name);
  return found == from.end() ? std::vector<std::string>() : found->get<std::vector<std::string>>();
}

// The position in the list becomes the enum value, so the order here has to match that of
// IsoDirection: "back-right" gives 2. An unknown or empty name gives 0, the same as "front-right".
fbs::geometry::IsoDirection DirectionOf(const std::string& name) {
  const std::string_view names[] = {"front-right", "front-left", "back-right", "back-left"};
  const auto found = std::ranges::find(names, name);
  return fbs::geometry::IsoDirection(found == std::end(names) ? 0 : found - names);
}

std::string Lower(std::string text) {
  // std::tolower is undefined for negative values, which a plain char may hold for bytes beyond
  // ASCII, hence the cast. In the C locale only A to Z change, so the bytes of other UTF-8 letters
  // pass through as they are.
  for (auto& letter : text) letter = char(std::tolower(static_cast<unsigned char>(letter)));
  return text;
}

}  // namespace

// The order matters. Guests point at elements of _people, so people are read before places, and
// _calls takes a reference to the inbox, so _inbox has to be filled before it. The callbacks
// capture this, which ties the object to its address for as long as those parts exist.
Town::Town(Server& server, std::filesystem::path content)
    : _server(server), _rooms(std::move(content), server.Address("/content/legacy/")) {
  ReadPeople();
  ReadPlaces();
  // Kept before Answer registers the handlers of this class, so that the destructor can put back
  // what was there before.
  _others = server.Answers();
  _records.emplace(server, _rooms, Describe());
  _feed.emplace(server, _rooms);
  _inbox.emplace(server, _rooms, Inbox::Talk{
      .answerOf = [this](const std::string& userId, const std::string& text) -> std::string {
        const auto person = std::ranges::find(_people, userId, &Person::id);
        return person == _people.end() ? "" : AnswerOf(*person, text);
      },
      .later = [this](double seconds, std::function<void()> action) { Later(seconds, std::move(action)); },
      .roomOf = [this](auto& roomId) { return _records->InfoOf(roomId); }});
  _belongings.emplace(server, _rooms);
  _channels.emplace(server);
  _calls.emplace(server, *_inbox, Calls::Town{
      .isResident = [this](auto& userId) { return std::ranges::find(_people, userId, &Person::id) != _people.end(); },
      .findResidents = [this](auto& name) {
        std::vector<std::string> found;
        for (auto& person : _people) {
          // Any part of a display name will do, in either case: "an" finds both "Ann" and "Dana".
          // An empty name finds everybody.
          if (ToLower(person.displayName).contains(ToLower(name))) found.push_back(person.id);
        }
        return found;
      },
      .later = [this](double seconds, std::function<void()> action) { Later(seconds, std::move(action)); }});
  _accounts.emplace(server, _rooms, [this](auto& call, auto& userId) { return _feed->WriteLatestOf(call, userId); });
  Answer();
  // Started last, since Live uses the lists and parts set up above. It sleeps before each step and
  // looks at the stop token between steps, so a stop takes effect after the current sleep and
  // step.
  _life = std::jthread([this](std::stop_token stop) {
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      _server.Exclusively([this] { Live(); });
    }
  });
}

// Nobody calls it any more, from either side.
Town::~Town() {
  // Assigning an empty jthread asks the running one to stop and joins it. This has to come first:
  // afterwards no step of Live can be under way while the handlers are exchanged and the fields
  // are destroyed.
  _life = {};
  _server.RestoreAnswers(std::move(_others));
}

// --- Who and what there is

// Its kind, and what it was born with.
static std::set<std::string> ItemsOf(const std::string& pet) {
  // An empty string means no pet. It must not reach GetRoot, which would read an offset from a
  // buffer that has none.
  if (pet.empty()) return {};
  const auto* entity = flatbuffers::GetRoot<fbs::character::CharacterEntity>(pet.data());
  std::set<std::string> items{entity->descriptor_id()->str()};
  const auto* traits = entity->character_info() ? entity->character_info()->traits() : nullptr;
  if (!traits) return items;
  for (auto* piece : *traits->entities()) items.insert(piece->descriptor_id()->str());
  return items;
}

// Joins two files by key: people.json says who somebody is and what they wear, talk.json what they
// say. Once ReadPlaces has run, guests hold pointers into _people and Pick counts by the addresses
// of the lists of lines, so the list must stay as it is from then on.
void Town::ReadPeople() {
  const auto talk = json::parse(_rooms.Read("town", "talk.json"));
  _remarks = talk.at("remarks");
  JsonTables tables;
  for (auto& entry : json::parse(_rooms.Read("town", "people.json"))) {
    if (!entry.contains("fbs.user.Profile")) continue;
    const auto& user = entry["fbs.user.Profile"]["user_status"]["user"];
    Person person{.key = entry.at("key"), .id = user.at("id"), .username = user.at("username"),
                  .displayName = user.value("display_name", "")};
    // Somebody without an outfit is left out altogether, not just undressed. ReadPlaces then finds
    // no such person and skips them as a guest too.
    if (!user.contains("outfit")) continue;
    for (auto& piece : user["outfit"]["entities"]) {
      person.outfit.push_back({piece.at("descriptor_id"), int8_t(piece.value("active_palette", 0))});
    }
    // The pet is stored as a finished buffer of its own, which ItemsOf can read and Write can
    // embed in a message without the JSON.
    if (user.contains("pet")) person.pet = tables.Write("fbs.character.CharacterEntity", user["pet"]);
    for (auto& speaker : talk.at("people")) {
      if (speaker.at("key") != person.key) continue;
      person.greets = Lines(speaker, "greets");
      person.alone = Lines(speaker, "alone");
      person.answers = speaker.at("answers").get<decltype(person.answers)>();
    }
    _people.push_back(std::move(person));
  }
  // Those who try the client out are dressed, too: like somebody here, but in colours of their own.
  struct Double {
    const char *name, *model;
    int8_t hair, top;
  };
  for (auto& [name, look, hair, top] : {Double{"ada", "juno", 9, 4}, {"ben", "pablo", 4, 3}, {"cleo", "priya", 11, 2}}) {
    auto* account = _server.FindAccount(&Account::username, name);
    const auto model = std::ranges::find(_people, look, &Person::key);
    // An account that already wears something is left alone, so only undressed ones get an outfit.
    // A missing account or model is passed over without an error.
    if (!account || !account->outfit.empty() || model == _people.end()) continue;
    account->outfit = model->outfit;
    for (auto& piece : account->outfit) {
      // The slot is what precedes the first dash, so an id that starts with "top-" gives "top". An
      // id without a dash is taken whole, because find then returns npos. Brows and lashes take
      // the hair colour so that they match.
      const std::string slot = piece.item.substr(0, piece.item.find('-'));
      if (slot == "hair" || slot == "brows" || slot == "lashes") piece.color = hair;
      if (slot == "top" || slot == "dress") piece.color = top;
    }
  }
}

// Each place is put together from its entry in rooms.json, the drawn scene, the layout that the
// scene names and the stored room buffer. The first entry has a special part: it becomes
// _places.front(), the home to which people are sent and which everybody may design, so the file
// needs at least one entry.
void Town::ReadPlaces() {
  for (auto& entry : json::parse(_rooms.Read("town", "rooms.json"))) {
    const std::string scene = entry.at("scene");
    const auto& info = entry.at("fbs.room.RoomProfile").at("info");
    Place place{.key = scene, .id = info.at("address").at("id"), .name = info.at("name"),
                .ownerId = info.contains("owner") ? info["owner"].value("id", "") : "", .picture = info.value("media_url", "")};
    place.door = {.ownerId = place.ownerId, .access = info.value("access_policy", "Everyone"),
                  .password = entry.value("password", ""), .places = info.value("max_count", 0)};
    const auto drawn = json::parse(_rooms.Read("scenes", scene + ".json"));
    const auto plan = json::parse(_rooms.Read("layouts", drawn.at("layout").get<std::string>() + ".json")).at("plan");
    place.depth = int(plan.size());
    // Rows may differ in length and the longest one decides: 12 rows of 8 to 10 characters give a
    // depth of 12 and a width of 10.
    for (auto& row : plan) place.width = std::max(place.width, int(row.get<std::string>().size()));
    const auto bytes = _rooms.Read("rooms", scene);
    // This points into bytes, which therefore has to live until the guests below are seated.
    const auto* furniture = flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture();
    for (auto& who : drawn.value("people", json::array())) {
      const auto person = std::ranges::find(_people, who.value("person", ""), &Person::key);
      if (person == _people.end()) continue;
      Guest guest{.person = &*person, .animation = who.value("play", ""), .direction = DirectionOf(who.value("looks", ""))};
      // The half puts the guest in the middle of the tile: tile [3, 2] becomes x 3.5 and z 2.5. In
      // a place 10 deep, Write later sends that z as 7.5.
      if (who.contains("tile")) guest.x = who["tile"][0].get<double>() + 0.5, guest.z = who["tile"][1].get<double>() + 0.5;
      const std::string seat = who.value("on", "");
      // The scene names a seat by the kind of item, while clients need the id of the piece itself.
      // The first piece of that kind is taken, and "seat" picks the anchor on it. A seated guest
      // loses the animation. If no piece matches, the guest stays standing with the tile and
      // animation read above.
      for (auto* piece : *furniture) {
        if (seat.empty() || piece->descriptor_id()->string_view() != seat) continue;
        guest.seat = piece->id()->str();
        guest.anchor = who.value("seat", 0);
        guest.animation.clear();
        break;
      }
      place.guests.push_back(std::move(guest));
    }
    _places.push_back(std::move(place));
  }
}

// Tries, in order, a closed room, a known place by id, key or owner, and then the caller-named
// owner's unbuilt starter room. An owner with none of these leads to the first place, while a
// request that names no owner and matches nothing is refused.
Town::Place& Town::FindPlace(const room::ConnectRoomRequest& request) {
  const auto id = GetString(request.room_id()), name = GetString(request.codename()), owner = GetString(request.owner_id());
  if (EnterClosedRoom(request)) return _places.front();
  for (auto& place : _places) {
    // An empty owner must not be compared, as places without an owner store an empty ownerId and
    // would all match.
    if (place.id == id || place.key == id || place.key == name || (!owner.empty() && place.ownerId == owner)) return place;
  }
  auto* newcomer = _server.FindAccount(&Account::id, owner);
  if (newcomer && !newcomer->starterRoom.empty()) {
    const auto& name = newcomer->displayName.empty() ? newcomer->username : newcomer->displayName;
    // The exchange empties starterRoom, so the room is built once and later requests find it by
    // its owner. The return below relies on AddRoom having appended the new place through the
    // addRoom callback from Describe.
    _records->AddRoom(std::exchange(newcomer->starterRoom, {}), fmt::format("{}’s place", name), *newcomer);
    return _places.back();
  }
  if (!owner.empty()) return _places.front();
  throw Refusal{"ERR_WORLD_NOT_FOUND"};
}

// Gives null for somebody who is nowhere, which callers have to check. An account is meant to be
// in one place at a time, which the connect handler ensures by calling Leave before it enters
// anybody.
Town::Place* Town::PlaceOf(const Account& account) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) { return place.visitors.contains(account.id); });
  return found == _places.end() ? nullptr : &*found;
}

// The callbacks through which the records act on places without seeing the list itself. They look
// places up by id on each call instead of keeping pointers.
Places::Town Town::Describe() {
  return {.countPeople =
              [this](const std::string& id) {
                const auto place = std::ranges::find(_places, id, &Place::id);
                return place == _places.end() ? 0 : int(place->guests.size() + place->visitors.size());
              },
          .addRoom =
              [this](const std::string& id, const std::string& scene, const Account& owner) {
                // The new room is a copy of the first place with that key and so keeps its key and
                // size, from which the stored furniture is found. The scene must be the key of a
                // known place, as the result of the search is used unchecked. Residents and
                // visitors stay behind in the model.
                auto place = *std::ranges::find(_places, scene, &Place::key);
                place.id = id;
                place.ownerId = owner.id;
                place.door = {.ownerId = owner.id};  // not that of the room which it is furnished like
                place.guests.clear();
                place.visitors.clear();
                _places.push_back(std::move(place));
              },
          .closeRoom =
              [this](const std::string& id) {
                const auto place = std::ranges::find(_places, id, &Place::id);
                if (place == _places.end()) return;
                // Visitors are only told to go to the first place. Their entries here go when
                // their clients connect there, since connecting begins with Leave.
                Tell(*place, [this](Call& call) {
                  const auto home = call.Text(_places.front().id);
                  return room::CreateChangeRoomEvent(
                      call.out, fbs::room::CreateRoomAddress(call.out, home, fbs::room::RoomType::Iso));
                });
              },
          .tellChange =
              [this](const std::string& id) {
                const auto place = std::ranges::find(_places, id, &Place::id);
                if (place != _places.end()) Tell(*place, [&](Call& other) { return WriteChange(other, *place); });
              },
          .moderate = [this](auto& request) { Moderate(request); }};
}

// The second test compares addresses, so place has to be the element of _places itself; a copy of
// the first place would fail it.
bool Town::CanDesign(const Place& place, const Account& account) const {
  return place.ownerId == account.id || &place == &_places.front();  // where everybody is at home who has no other
}

// Only visitors are told, as residents have no client. The writer runs once for each recipient
// with that recipient's own Call, so it must create its strings and tables in the Call it is given
// and not reuse offsets from another one. It must not add or remove visitors either, because the
// loop is walking through them.
template <class F>
void Town::Tell(const Place& place, F write, const Account* except) {
  for (auto& id : place.visitors | std::views::keys) {
    if (!except || id != except->id) TellOne(place, id, write);
  }
}
// Does nothing for an id that is no visitor of this place. That lets callers pass the id of a
// resident, as a whisper does, without checking first.
template <class F>
void Town::TellOne(const Place& place, const std::string& visitorId, F write) {
  auto* account = place.visitors.contains(visitorId) ? _server.FindAccount(&Account::id, visitorId) : nullptr;
  if (!account) return;
  _server.PushTo(*account, [&](Call& call) {
    call.roomId = place.id;
    return write(call);
  });
}

// --- Rooms and people as clients see them

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Guest& guest) {
  const auto& person = *guest.person;
  // All strings and inner tables are made before the AvatarBuilder starts, because FlatBuffers
  // cannot build one table while another is open.
  const auto id = call.Text(person.id), name = call.Text(person.username), idle = call.Text(guest.animation);
  const auto outfit = call.Outfit(person.outfit);
  const auto state = fbs::entity::CreateRenderState(call.out, call.Text("default"), guest.direction);
  const bool sits = !guest.seat.empty();
  const auto pet = person.pet.empty() ? 0 : call.Embed<fbs::character::CharacterEntity>(person.pet);
  // A seated guest is placed by piece and anchor, and x and z are ignored. For a standing one z is
  // turned round: 1.5 in a place 10 deep is sent as 8.5. The position type set below must follow
  // the same choice.
  const auto position = sits ? fbs::geometry::CreateAnchorPosition(call.out, call.Text(guest.seat), uint8_t(guest.anchor)).Union()
                             : fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z)).Union();
  fbs::avatar::AvatarBuilder avatar(call.out);
  avatar.add_user_id(id);
  avatar.add_username(name);
  avatar.add_position_type(sits ? fbs::avatar::AnyAvatarPosition::geometry_AnchorPosition
                                : fbs::avatar::AnyAvatarPosition::geometry_Vec3);
  avatar.add_position(position);
  avatar.add_render_state(state);
  avatar.add_outfit(outfit);
  avatar.add_idle_state(idle);
  avatar.add_pet(pet);
  return avatar.Finish();
}

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Account& visitor) {
  // Visitors are stored without a person, so one is made up from the account for the length of
  // this call. It is attached to a copy of the guest, since the stored entry would be left
  // pointing at a local. The person has no pet, so a visitor is written without one. The account
  // must be a visitor here, or at throws.
  const Person person{.id = visitor.id, .username = visitor.username, .outfit = visitor.outfit};
  Guest guest = place.visitors.at(visitor.id);
  guest.person = &person;
  return Write(call, place, guest);
}

flatbuffers::Offset<room::iso::RoomChangedEventV2> Town::WriteChange(Call& call, const Place& place,
                                                                     const Belongings::Deploy* request) {
  // With a request, the pieces it names are sent; without one, just the room's info and its
  // backdrop. The pieces come from the stored changes and not from the request, so
  // Belongings::Change must have run before, or pieces.at throws.
  const auto& changes = _belongings->ChangesOf(place.id);
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> furniture;
  std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
  if (request) {
    for (auto* piece : *request->structures()) {
      furniture.push_back(call.Embed<fbs::furniture::FurnitureEntity>(changes.pieces.at(piece->id()->str())));
      items.push_back(_rooms.WriteItem(call.out, piece->descriptor_id()->str()));
    }
  }
  // What is not sent is gone.
  const auto stored = _rooms.Read("rooms", place.key);
  const auto* backdrop = flatbuffers::GetRoot<fbs::room::iso::Room>(stored.data())->backdrop();
  // Three cases: no value means the backdrop the room was stored with, an empty string means that
  // it was taken away, and anything else is the buffer of its replacement.
  if (changes.backdrop) {
    backdrop = changes.backdrop->empty() ? nullptr
                                         : flatbuffers::GetRoot<fbs::furniture::FurnitureEntity>(changes.backdrop->data());
  }
  flatbuffers::Offset<fbs::furniture::FurnitureEntity> behind;
  if (backdrop) {
    items.push_back(_rooms.WriteItem(call.out, backdrop->descriptor_id()->str()));
    // The buffer handed over has to be the one that backdrop points into, hence the same choice as
    // above.
    behind = Embedded(call.out, changes.backdrop ? *changes.backdrop : stored).Part(backdrop);
  }
  const auto info = _records->WriteInfo(call, place.id);
  const auto changed = call.out.CreateVector(furniture);
  const auto descriptors = call.out.CreateVector(items);
  return room::iso::CreateRoomChangedEventV2(call.out, changed, info, CanDesign(place, *call.account), false, descriptors,
                                             behind);
}

static flatbuffers::Offset<room::SetIndicatorEvent> ShowStatus(Call& call, const std::string& placeId, const std::string& userId,
                                                               fbs::room::indicator::UserStatusType status) {
  const auto shown = fbs::room::indicator::CreateUserStatusIndicator(call.out, status);
  const auto indicator = fbs::room::indicator::CreateIndicator(
      call.out, fbs::room::indicator::AnyIndicatorContent::UserStatusIndicator, shown.Union());
  return room::CreateSetIndicatorEvent(call.out, indicator, call.Text(userId), call.Text(placeId));
}

// Whoever comes in stands at the front, near the middle, a step away from the others.
Town::Guest Town::FindFreeTile(const Place& place) {
  std::vector<Guest> others(place.guests);
  std::ranges::copy(place.visitors | std::views::values, std::back_inserter(others));
  // Those who sit take up no floor, and their x and z may not say where they are seen.
  std::erase_if(others, [](auto& other) { return !other.seat.empty(); });
  constexpr double step = 1.5;
  std::pair<double, Guest> best(std::numeric_limits<double>::lowest(), {});
  // The distance to the nearest person counts up to 1.5, less a tenth for each tile away from the
  // middle. In an empty place 10 wide, 4.5 and 5.5 both score 1.45 and the first stays. With
  // somebody at 4.5, its neighbour 5.5 scores 1 - 0.05 = 0.95, but 6.5 scores 1.5 - 0.15 = 1.35
  // and wins.
  for (double x = 0.5; x < place.width; ++x) {
    Guest guest{.x = x, .z = step};
    double room = step;
    for (auto& other : others) room = std::min(room, std::hypot(other.x - x, other.z - guest.z));
    const double worth = room - 0.1 * std::abs(x - place.width / 2.0);
    if (worth > best.first) best = {worth, guest};
  }
  return best.second;
}

// --- What clients ask for and do

void Town::Answer() {
  _server.Answer([this](Call& call, const room::ConnectRoomRequest& request) {
    // Leaving comes first, so that somebody who connects again to the same room is neither counted
    // against its limit nor in the way when a tile is sought.
    Leave(*call.account);
    auto& place = FindPlace(request);
    place.door.LetIn(*call.account, request, int(place.guests.size() + place.visitors.size()));
    // The right side is evaluated before the entry is created, so the newcomer is not yet among
    // the others that FindFreeTile keeps away from.
    auto& visitor = place.visitors[call.account->id] = FindFreeTile(place);
    // Somebody who comes through a teleporter stands at that piece instead. Its position is in
    // client coordinates, so z is turned round for storing.
    if (auto gate = _belongings->PlaceOf(place.id, place.key, GetString(request.destination_id()))) {
      visitor.x = gate->first;
      visitor.z = place.depth - gate->second;
    }
    call.roomId = place.id;
    const auto address = JsonTables().Write(
        "fbs.room.RoomAddress", {{"id", place.id}, {"type", "Iso"}, {"code_name", place.key}, {"display_name", place.name}});
    Rooms::Guests guests;
    for (auto& guest : place.guests) {
      // Those who are at home in several rooms are where one meets them.
      if (auto* resident = _server.FindAccount(&Account::id, guest.person->id); resident && !resident->room.empty()) {
        resident->room = address;
      }
      guests.others.push_back(Write(call, place, guest));
      for (auto& piece : guest.person->outfit) guests.items.insert(piece.item);
      guests.items.merge(ItemsOf(guest.person->pet));
    }
    for (auto& [id, where] : place.visitors) {
      auto* other = _server.FindAccount(&Account::id, id);
      if (!other) continue;
      for (auto& piece : other->outfit) guests.items.insert(piece.item);
      // The caller's outfit belongs to the items, but the avatar does not belong to the others, as
      // it goes into guests.self.
      if (other != call.account) guests.others.push_back(Write(call, place, *other));
    }
    guests.self = Write(call, place, *call.account);
    guests.info = _records->WriteInfo(call, place.id);
    guests.channels = _channels->Enter(call, place.id);
    Tell(place, [&](Call& other) { return room::CreateAvatarJoinedEvent(other.out, Write(other, place, *call.account)); },
         call.account);
    // Whether there are guests is asked when the three seconds are over, since the last one may
    // have left by then.
    Later(3, [this, &place] {
      if (!place.guests.empty()) Say(place, place.guests.front().person->id, Pick(place.guests.front().person->greets));
    });
    guests.canDesign = CanDesign(place, *call.account);
    return _rooms.Connect(call.out, place.key, guests, _belongings->ChangesOf(place.id));
  });
  _server.Answer([this](Call& call, const room::iso::DeployRoomStructuresRequest& request) {
    const auto place = std::ranges::find(_places, GetString(request.room_id()), &Place::id);
    if (place == _places.end() || !CanDesign(*place, *call.account)) throw Refusal{"This room is not yours to furnish"};
    // Must come before Tell, because WriteChange reads the pieces back from the stored changes.
    _belongings->Change(*call.account, request);
    Tell(*place, [&](Call& other) { return WriteChange(other, *place, &request); });
    return room::iso::CreateDeployRoomStructuresResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::iso::GetRoomTeleportsRequest& request) {
    const auto place = std::ranges::find(_places, GetString(request.room_id()), &Place::id);
    std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> teleporters;
    // An unknown room gives an empty list and not a refusal.
    if (place != _places.end()) {
      for (auto& piece : _belongings->TeleportersIn(place->id, place->key)) {
        teleporters.push_back(call.Embed<fbs::furniture::FurnitureEntity>(piece));
      }
    }
    return room::iso::CreateGetRoomTeleportsResponse(call.out, call.out.CreateVector(teleporters));
  });
  _server.HearWith<room::LeaveCurrentRoomEvent, Services::ToRoom>([this](Call& call, const room::LeaveCurrentRoomEvent&) {
    Leave(*call.account);
  });
  _server.Answer([this](Call& call, const room::GetConnectedRoomRequest&) {
    auto* place = PlaceOf(*call.account);
    return room::CreateGetConnectedRoomResponse(
        call.out, place ? fbs::room::CreateRoomAddress(call.out, call.Text(place->id)) : 0);
  });
  _server.Answer([this](Call& call, const room::CreateExperienceInviteRequest& request) {
    const auto& to = *request.address();
    // The address is rebuilt in a buffer of its own, so that the invite does not depend on the
    // request and can be embedded in later answers. Fields that were not sent stay out.
    flatbuffers::FlatBufferBuilder kept;
    auto copy = [&](const flatbuffers::String* text) { return text ? kept.CreateString(text) : 0; };
    const auto id = copy(to.id()), codeName = copy(to.code_name()), name = copy(to.display_name()),
               instance = copy(to.instance_id());
    kept.Finish(fbs::room::CreateRoomAddress(kept, id, to.type(), codeName, name, instance));
    _invites.push_back({call.account->id, GetString(to.id()),
                        std::string(reinterpret_cast<const char*>(kept.GetBufferPointer()), kept.GetSize())});
    // The id is the position in _invites counted from 1, so invites must not be removed or
    // reordered.
    return room::CreateCreateExperienceInviteResponse(call.out, call.Text(std::to_string(_invites.size())));
  });
  _server.Answer([this](Call& call, const room::GetExperienceInviteRequest& request) {
    // Back from counting at 1: "1" becomes index 0. For "0" or text that is no number, atoi gives
    // 0 and the subtraction wraps round to the largest size_t, which the next line turns into an
    // empty answer.
    const auto number = size_t(std::atoi(request.invite_id()->c_str())) - 1;
    if (number >= _invites.size()) return room::CreateGetExperienceInviteResponse(call.out);
    const auto& [inviterId, roomId, address] = _invites[number];
    auto& inviter = *_server.FindAccount(&Account::id, inviterId);
    const auto* place = PlaceOf(inviter);
    const auto status = call.Status(inviter);
    // The flag says whether the inviter is still in the room that the invite leads to.
    const auto invite = fbs::room::CreateExperienceInvite(
        call.out, call.Text(GetString(request.invite_id())), status, place && place->id == roomId,
        call.Embed<fbs::room::RoomAddress>(address));
    return room::CreateGetExperienceInviteResponse(call.out, invite);
  });
  _server.Answer([this](Call& call, const room::iso::FloorHitRequest& request) {
    auto* place = PlaceOf(*call.account);
    if (place && request.locations()->size() > 0) {
      const auto* to = request.locations()->Get(0);
      // The whole entry is replaced, so walking also ends sitting and any idle animation. Only the
      // first location counts. With a depth of 10, a client z of 8 is stored as 2, while the
      // others get the client's own numbers.
      place->visitors[call.account->id] = {.x = to->x(), .z = place->depth - to->z(), .direction = request.face_direction()};
      Tell(*place, [&](Call& other) {
        return room::iso::CreateFloorHitEvent(other.out, other.Text(call.account->id),
                                              fbs::geometry::CreateVec3(other.out, to->x(), to->y(), to->z()),
                                              request.face_direction());
      }, call.account);
    }
    return room::iso::CreateFloorHitResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::iso::AnchorHitRequest& request) {
    auto* place = PlaceOf(*call.account);
    const auto id = GetString(request.entity_id());
    if (!place) return room::iso::CreateAnchorHitResponse(call.out);
    auto& visitor = place->visitors[call.account->id];
    // A seat is taken when both piece and anchor match, so several can share one sofa. The
    // caller's own entry is left out, so that hitting one's own seat again succeeds. An answer
    // without an id means that the seat was not given.
    auto sits = [&](const Guest& guest) {
      return &guest != &visitor && guest.seat == id && guest.anchor == request.anchor_ix();
    };
    if (std::ranges::any_of(place->guests, sits) || std::ranges::any_of(place->visitors | std::views::values, sits)) {
      return room::iso::CreateAnchorHitResponse(call.out);
    }
    visitor.seat = id;
    visitor.anchor = request.anchor_ix();
    Tell(*place, [&](Call& other) {
      return room::iso::CreateAnchorHitEvent(other.out, other.Text(call.account->id), other.Text(id), request.anchor_ix());
    }, call.account);
    return room::iso::CreateAnchorHitResponse(call.out, call.Text(id), request.anchor_ix());
  });
  _server.Answer([this](Call& call, const room::iso::FurnitureUseRequest& request) {
    auto* place = PlaceOf(*call.account);
    // Without a place the effect is a default one. The branches below use place unchecked and
    // count on such an effect having no roll, state or destination.
    const auto effect = place ? _belongings->Use(place->id, place->key, request) : Belongings::Effect();
    auto tell = [&](room::iso::AnyFurnitureUseContent type, auto write) {
      // Unlike a step or an emote, this goes to the caller as well, who learns the outcome of the
      // roll or the teleport from it.
      Tell(*place, [&](Call& other) {
        const auto content = write(other);
        return room::iso::CreateFurnitureUseEventV2(other.out, other.Text(call.account->id),
                                                    other.Text(GetString(request.furniture_id())), request.instant(), type,
                                                    content.Union());
      });
    };
    using enum room::iso::AnyFurnitureUseContent;
    if (effect.roll) {
      tell(FurnitureUseRollDice, [&](Call& other) { return room::iso::CreateFurnitureUseRollDice(other.out, effect.roll); });
    } else if (!effect.newState.empty()) {
      tell(FurnitureUseChangeAppearance, [&](Call& other) {
        return room::iso::CreateFurnitureUseChangeAppearance(other.out, other.Text(effect.newState));
      });
    } else if (effect.destination) {
      const auto& [roomId, piece] = *effect.destination;
      auto there = std::ranges::find(_places, roomId, &Place::id);
      if (there == _places.end()) {  // one without a destination leads to the next room
        // Searched again by id because an iterator is needed to step on. After the last place
        // comes the first: of three places, the third leads to the first.
        there = std::next(std::ranges::find(_places, place->id, &Place::id));
        if (there == _places.end()) there = _places.begin();
      }
      const auto gate = _belongings->PlaceOf(there->id, there->key, piece);
      const auto tile = FindFreeTile(*there);
      // Both sources are in client coordinates here: the gate already is, and the free tile's z is
      // turned round.
      const auto [x, z] = gate.value_or(std::pair(float(tile.x), float(there->depth - tile.z)));
      // Within the same place nobody connects again, so the stored position is changed here. For
      // another room the connect handler sets it.
      if (&*there == place) {
        auto& visitor = place->visitors[call.account->id];
        visitor.x = x;
        visitor.z = place->depth - z;
      }
      tell(FurnitureUseTeleport, [&](Call& other) {
        return room::iso::CreateFurnitureUseTeleport(other.out, other.Text(there->id),
                                                     fbs::geometry::CreateVec3(other.out, x, 0, z), other.Text(piece));
      });
    }
    return room::iso::CreateFurnitureUseResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::iso::GetSpectatorListRequest& request) {
    const auto place = std::ranges::find(_places, GetString(request.room_id()), &Place::id);
    // The number of spectators comes from the room's info, and residents who are not guests there
    // stand in for them, in the order of _people. A count of 3 with five such residents lists the
    // first three; with two, both.
    const int count = _records->InfoOf(GetString(request.room_id())).value("spectator_count", 0);
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto& person : _people) {
      const auto* account = _server.FindAccount(&Account::id, person.id);
      const bool isThere = place != _places.end() && std::ranges::any_of(place->guests, [&](auto& guest) {
        return guest.person == &person;
      });
      if (account && !isThere && int(users.size()) < count) users.push_back(call.User(*account));
    }
    return room::iso::CreateGetSpectatorListResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([this](Call& call, const room::SetIdleAnimationRequest& request) {
    if (auto* place = PlaceOf(*call.account)) {
      place->visitors[call.account->id].animation = GetString(request.animation());
      Tell(*place, [&](Call& other) {
        return room::CreateIdleAnimationChangedEvent(other.out, other.Text(call.account->id), other.Text(GetString(request.animation())));
      }, call.account);
    }
    return room::CreateSetIdleAnimationResponse(call.out);
  });
  _server.Hear([this](Call& call, const room::VWChatEvent& event) {
    auto* place = PlaceOf(*call.account);
    if (!place) return;
    // For somebody who was not muted, this creates a default entry, which lies in the past. What a
    // muted person says is dropped without an answer.
    if (place->mutedUntil[call.account->id] > Clock::Current().UtcNow()) return;
    const auto text = GetString(event.message()), whisper = GetString(event.whisper_target_id());
    auto write = [&](Call& other) {
      const auto message = other.Text(text), here = other.Text(place->id), from = other.Text(call.account->id);
      const auto to = whisper.empty() ? 0 : other.Text(whisper);
      return room::CreateVWChatEvent(other.out, message, here, from, false, {}, to);
    };
    if (whisper.empty()) {
      Tell(*place, write);
      Reply(*place, text);
    } else {
      // The whisperer sees the message too. If it is meant for a resident, TellOne skips that id,
      // and Reply lets the resident answer.
      for (auto& id : {call.account->id, whisper}) TellOne(*place, id, write);
      Reply(*place, text, call.account->id, whisper);
    }
  });
  _server.Hear([this](Call& call, const room::SetIndicatorEvent& event) {
    auto* place = PlaceOf(*call.account);
    const auto* status = event.indicator() ? event.indicator()->content_as_UserStatusIndicator() : nullptr;
    if (!place) return;
    Tell(*place, [&](Call& other) {
      return ShowStatus(other, place->id, call.account->id, status ? status->type() : fbs::room::indicator::UserStatusType::Unknown);
    }, call.account);
  });
  _server.Hear([this](Call& call, const room::AvatarEmoteEvent& event) {
    auto* place = PlaceOf(*call.account);
    if (!place) return;
    Tell(*place, [&, emote = GetString(event.emote_id())](Call& other) {
      const auto id = other.Text(call.account->id), name = other.Text(emote);
      return room::CreateAvatarEmoteEvent(other.out, id, other.Text(place->id), id, name, name);
    }, call.account);
  });
}

void Town::Leave(const Account& account) {
  auto* place = PlaceOf(account);
  if (!place) return;
  // Erased before Tell, so the one who leaves is not told. Calling this for somebody who is
  // nowhere does nothing, so it can be repeated.
  place->visitors.erase(account.id);
  _channels->Leave(account.id);
  Tell(*place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(account.id)); });
}

void Town::Moderate(const room::iso::ModerateRoomRequest& request) {
  using enum room::iso::RoomModerationAction;
  const auto place = std::ranges::find(_places, GetString(request.room_id()), &Place::id);
  const auto userId = GetString(request.user_id());
  auto* account = _server.FindAccount(&Account::id, userId);
  if (place == _places.end() || !account) return;
  if (request.action() == Unban) return void(place->door.banned.erase(userId));
  if (request.action() == Mute) {
    place->mutedUntil[userId] = Clock::Current().UtcNow() + std::chrono::seconds(request.action_length());
    return;
  }
  // A ban goes on to the next line and also puts the person out, as does any action not handled
  // above. Only visitors can be sent away; residents stay.
  if (request.action() == Ban) place->door.banned.insert(userId);
  if (place->visitors.contains(userId)) SendAway(*account);
}

// Leave has to come last: TellOne reaches only current visitors, so after it neither the farewell
// nor the way home would arrive.
void Town::SendAway(const Account& account) {
  auto* place = PlaceOf(account);
  if (!place) return;
  TellOne(*place, account.id, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(account.id)); });
  const auto& home = _places.front();
  const auto address = JsonTables().Write(
      "fbs.room.RoomAddress", {{"id", home.id}, {"type", "Iso"}, {"code_name", home.key}, {"display_name", home.name}});
  TellOne(*place, account.id, [&](Call& call) {
    return room::CreateChangeRoomEvent(call.out, call.Embed<fbs::room::RoomAddress>(address));
  });
  Leave(account);
}

// --- Orders

void Town::LetSomebodyCome() {
  for (auto& place : _places) {
    // The first resident who is not yet a guest here, compared by address in _people. The same
    // person may be a guest in several places at once.
    const auto newcomer = std::ranges::find_if(_people, [&](auto& person) {
      return std::ranges::find(place.guests, &person, &Guest::person) == place.guests.end();
    });
    if (place.visitors.empty() || newcomer == _people.end()) continue;
    auto guest = FindFreeTile(place);
    guest.person = &*newcomer;
    place.guests.push_back(guest);
    Tell(place, [&](Call& call) {
      // Those present got the items of the people who were there when they connected, so the
      // newcomer's are sent along with the avatar.
      std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
      for (auto& piece : newcomer->outfit) items.push_back(_rooms.WriteItem(call.out, piece.item));
      const auto avatar = Write(call, place, guest);
      return room::CreateAvatarJoinedEvent(call.out, avatar, call.out.CreateVector(items));
    });
  }
}

void Town::LetSomebodyLeave() {
  for (auto& place : _places) {
    if (place.visitors.empty() || place.guests.empty()) continue;
    // Copied before the guest is removed, as the event needs it afterwards. The last guest goes
    // first, so this undoes the latest arrival.
    const auto id = place.guests.back().person->id;
    place.guests.pop_back();
    Tell(place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(id)); });
  }
}

void Town::Ring(const Account& account) {
  const auto conversationId = LastReadBy(account);
  if (conversationId.empty()) throw Error("nobody has read a conversation yet");
  _calls->Ring(account, conversationId);
}

void Town::GiveSomething() {
  for (auto* account : _server.SignedIn()) _inbox->Give(*account);
}

std::string Town::RoomOf(const Account& account) {
  const auto* place = PlaceOf(account);
  return place ? place->id : "";
}

std::string Town::NeighbourOf(const Account& account) {
  const auto* place = PlaceOf(account);
  return place && !place->guests.empty() ? place->guests.front().person->id : "";
}

// Reads the file afresh on each call and returns a copy, so callers may change what they get. An
// unknown id throws.
json Town::ItemOf(const std::string& id) const {
  for (auto& entry : json::parse(_rooms.Read("town", "items.json"))) {
    auto& item = entry["fbs.item.GameItem"];
    if (item["id"] != id) continue;
    CompleteAddresses(item, _server);
    return item;
  }
  throw Error(fmt::format("there is no item '{}'", id));
}

// --- What people say and do

void Town::Say(Place& place, const std::string& userId, const std::string& text, const std::string& whisperTo) {
  // Pick gives an empty line when there is nothing to say, so callers can pass its result on
  // unchecked.
  if (text.empty()) return;
  auto write = [&](Call& call) {
    const auto message = call.Text(text), here = call.Text(place.id), from = call.Text(userId);
    return room::CreateVWChatEvent(call.out, message, here, from, false, {}, whisperTo.empty() ? 0 : call.Text(whisperTo));
  };
  if (whisperTo.empty()) Tell(place, write);
  else TellOne(place, whisperTo, write);
}

// Never the same line twice running.
const std::string& Town::Pick(const std::vector<std::string>& lines) {
  static const std::string nothing;
  // The counter belongs to the address of the list, so each person's greetings, musings and
  // answers advance separately: three lines come as 0, 1, 2, 0. A copy of a list would start again
  // from the first line.
  return lines.empty() ? nothing : lines[_told[&lines]++ % lines.size()];
}

const std::string& Town::AnswerOf(const Person& person, const std::string& text) {
  static const std::vector<std::string> none;
  const std::string lower = Lower(text);
  // Used when no remark matches: "Where?" counts as "ask" and "Fine" as "else". Otherwise the
  // first remark with a word found anywhere in the text decides, so their order in talk.json
  // matters. Only the text is lowered, so the words there have to be in lower case.
  std::string sort = lower.contains('?') ? "ask" : "else";
  for (auto& remark : _remarks) {
    const auto words = remark.at("words").get<std::vector<std::string>>();
    if (std::ranges::any_of(words, [&](auto& word) { return lower.contains(word); })) {
      sort = remark.at("sort");
      break;
    }
  }
  const auto answers = person.answers.find(sort);
  // Both choices are constant lists of one type, so Pick gets the stored list itself. A temporary
  // copy would break its counting and leave the returned reference dangling.
  return Pick(answers == person.answers.end() ? none : answers->second);
}

void Town::Reply(Place& place, const std::string& text, const std::string& whisperedBy, const std::string& to) {
  if (place.guests.empty()) return;
  const std::string lower = Lower(text);
  // A whisper is answered by the resident it was sent to or by nobody. Said aloud, the first guest
  // whose name occurs in the text answers, and if nobody is named, one picked at random.
  auto addressed = std::ranges::find_if(place.guests, [&](auto& guest) {
    return to.empty() ? lower.contains(Lower(guest.person->displayName)) : guest.person->id == to;
  });
  if (addressed == place.guests.end() && !to.empty()) return;
  if (addressed == place.guests.end()) addressed = place.guests.begin() + Engine::RandomIndex(place.guests.size());
  // The plans below keep the person and not the guest, because guests come and go before they run.
  const auto& person = *addressed->person;
  const auto& answer = AnswerOf(person, text);
  if (answer.empty()) return;
  auto typing = [this, &place, &person](bool begins) {
    using fbs::room::indicator::UserStatusType;
    Tell(place, [&](Call& call) {
      return ShowStatus(call, place.id, person.id, begins ? UserStatusType::Typing : UserStatusType::Unknown);
    });
  };
  Later(0.8, [=] { typing(true); });
  // The line is copied now, while typing and place are used later. A whispered remark gets a
  // whispered answer, since whisperedBy is passed on; it is empty for open talk.
  Later(2.5, [=, this, &place, &person, line = answer] {
    typing(false);
    Say(place, person.id, line, whisperedBy);
  });
}

// Nothing runs here, not even with 0 seconds. Live picks the plan up at its first step after the
// time has come, so 0.8 seconds can become about 1.0.
void Town::Later(double seconds, std::function<void()> action) {
  _plans.push_back({Clock::Current().Seconds() + seconds, std::move(action)});
}

void Town::Live() {
  const double now = Clock::Current().Seconds();
  std::vector<Plan> due;
  // Due plans are moved out before any of them runs, because an action may call Later and so add
  // to _plans, which must not happen during erase_if. They run in the order in which they were
  // added, not by their times.
  std::erase_if(_plans, [&](auto& plan) {
    if (plan.at > now) return false;
    due.push_back(std::move(plan));
    return true;
  });
  for (auto& plan : due) Guarded(plan.action);
  for (auto& place : _places) {
    constexpr int stepsBetween = 40;  // some eight seconds
    // One chance in 40 at each step of 200 milliseconds comes to once in 8 seconds on average,
    // separately for each place. Nothing stirs where nobody is visiting.
    if (!place.visitors.empty() && !place.guests.empty() && Engine::RandomIndex(stepsBetween) == 0) Stir(place);
  }
}

void Town::Stir(Place& place) {
  auto& guest = place.guests[size_t(Engine::RandomIndex(place.guests.size()))];
  // Half the time the guest says something. Otherwise one who stands without an animation walks to
  // a random spot, while those who sit or are busy stay as they are.
  if (Engine::RandomIndex(2)) return Say(place, guest.person->id, Pick(guest.person->alone));
  if (!guest.seat.empty() || !guest.animation.empty()) return;
  // Half a tile is kept free at each edge: in a place 10 wide, x lies between 0.5 and 9.5.
  guest.x = Engine::RandomBetween(0.5f, float(place.width) - 0.5f);
  guest.z = Engine::RandomBetween(0.5f, float(place.depth) - 0.5f);
  Tell(place, [&](Call& call) {
    return room::iso::CreateFloorHitEvent(call.out, call.Text(guest.person->id),
                                          fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z)),
                                          fbs::geometry::IsoDirection(Engine::RandomIndex(2)));
  });
}

}  // namespace Vaziza::Loopback
