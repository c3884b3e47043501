/*
 * Keeps the town's rooms and worlds and answers what clients ask about them: profiles, creations,
 * visits, boosts and privileges. The constructor reads the places first, derives rented rooms,
 * designs and crews' rooms from them, and then sets up the answers. Places are kept as JSON; for a
 * reply, a copy gets the present figures and the reader's own view before `_tables` writes it.
 * Visits, boosts and given names pass through the server as deeds, lines of words parted by
 * spaces, whose callbacks change the state, while an owner's edits change the place directly.
 */
#include "loopback/town/Places.h"

#include "base/Json.h"
#include "base/Text.h"
#include "core/ObjectId.h"
#include "loopback/server/Languages.h"
#include "loopback/server/Radio.h"
#include "loopback/town/Person.h"

namespace Vaziza::Loopback {

namespace directory = fbs::room::directory;
namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

Places::Places(Server& server, const Rooms& rooms, Neighbours neighbours)
    : _server(server), _rooms(rooms), _neighbours(std::move(neighbours)) {
  auto read = [&](std::string_view name) {
    auto entries = ParseJson(rooms.Read("town", name));
    JsonTables::Refresh(entries);
    return entries;
  };
  for (auto& entry : read("rooms.json")) {
    Place place{.id = entry["fbs.room.RoomProfile"]["info"]["address"]["id"],
                .scene = entry.at("scene"),
                .room = entry["fbs.room.RoomProfile"],
                .world = entry["fbs.world.WorldProfile"],
                .password = entry.value("password", "")};
    auto& info = place.room["info"];
    if (place.scene != "opening-night") info["address"].erase("code_name");  // the others belong to somebody
    if (info.contains("music_disp_name")) {
      info["music_url"] = server.Address(StationPath(std::string(info["music_disp_name"])));
    }
    ShowPicture(place, place.scene);
    place.isTowns = true;
    _places.push_back(std::move(place));
  }
  // What is told of subscriptions is told of rooms that are there.
  const auto* ada = server.FindAccount(&Account::username, "ada");
  for (auto& entry : read("activity.json")) {
    const json activity = entry.value("fbs.user.Activity", json::object()), world = activity.value("world", json::object());
    if (!ada || !world.contains("owned_room")) continue;
    // Copies the world's info, to which the terms of the subscription are then added. Find refuses
    // an unknown address, so the rooms have to be read before this, and the activities must name
    // places that exist.
    json& info = _owned.emplace_back(Find(std::string(world["room_address"]["id"])).world["info"]);
    info["owned_room"] = world["owned_room"];
    // Counts as created 90 days ago. It renews by itself only where the activity tells of a
    // renewal.
    info["owned_room"].update({{"owner", PersonOf(_server, ada->id)},
                               {"language", "en"},
                               {"created_at", SecondsNow() - 90 * 24 * 3600},
                               {"will_auto_renew", activity["type"] == "OwnedRoomSubscriptionRenewed"}});
  }
  // `i` grows only with items that pass the check, so these go round the places in turn. With
  // three places of which the second has no owner, the first item goes to the first owner, the
  // second is dropped and the third goes to the third owner.
  for (size_t i = 0; auto& entry : read("items.json")) {  // each by one of those who have a room
    if (entry.value("kind", "") != "clothes" || entry.dump().contains("Common")) continue;
    CompleteAddresses(entry["fbs.item.GameItem"], server);
    const auto& info = _places[i++ % _places.size()].room["info"];
    if (info.contains("owner")) _designs[info["owner"]["id"]].push_back(entry["fbs.item.GameItem"]);
  }
  for (auto& entry : read("crews.json")) {
    for (std::string id : entry.value("rooms", json::array())) {
      // Leaves out rooms that the town doesn't have: WriteInfo would refuse them, and the whole
      // list of the crew's rooms with them.
      if (std::ranges::count(_places, id, &Place::id) > 0) _crewRooms[entry["fbs.crew.CrewProfile"]["crew"]["id"]].push_back(id);
    }
  }
  // Those who try the client out may furnish the first room, too, where they come into the town.
  for (auto* name : {"ada", "ben", "cleo", "dora", "rich"}) {
    const auto* account = server.FindAccount(&Account::username, name);
    if (account) _places.front().room["privileges"].push_back({{"user", PersonOf(server, account->id)}, {"is_designer", true}});
  }
  ReadWorlds();
  AnswerDirectory();
  AnswerLists();
  AnswerSearch();
  AnswerCreations();
  AnswerRooms();
  AnswerWorlds();
  AnswerOwnedRooms();
  AnswerBans();
  // The detail is the visitor's id, a space and the place's id. The place moves to the front of
  // those visited, so it is listed once however often they come.
  server.LetHappen(VisitDeed, [this](auto& visit) {
    const auto at = visit.find(' ');
    const auto* visitor = _server.FindAccount(&Account::id, visit.substr(0, at));
    if (!visitor) return;
    auto& visited = VisitedBy(*visitor);
    const auto place = visit.substr(at + 1);
    std::erase(visited, place);
    visited.insert(visited.begin(), place);
    if (auto* found = TryFind(place)) ++found->visits;
    // Closes the stay in the former place first; the next line would otherwise overwrite its
    // beginning, and that time would never be counted.
    EndVisit(visitor->id);
    _inside[visitor->id] = {place, Clock::Current().UtcNow()};
  });
  server.LetHappen(LeaveDeed, [this](auto& visitorId) { EndVisit(visitorId); });
  server.LetHappen(NameDeed, [this](auto& detail) {  // the place, its language and its name
    // For "r7 en Ada’s place" the spaces are at 2 and 5: the place is "r7", the language "en", and
    // all the rest is the name, which may have spaces of its own.
    const auto first = detail.find(' '), second = detail.find(' ', first + 1);
    auto* place = TryFind(detail.substr(0, first));
    if (!place) return;
    auto& info = place->room["info"];
    // A language that the owner has chosen stays, whatever the deed says.
    if (!place->hasChosenLanguage) info["content_language"] = detail.substr(first + 1, second - first - 1);
    // `givenName` changes along with the name, or NameHome would later take the new name for one
    // that the owner chose.
    info["name"] = info["address"]["display_name"] = place->givenName = detail.substr(second + 1);
    if (place->world.contains("info")) place->world["info"]["room_address"] = info["address"];
  });
}

Places::~Places() {
  // The callbacks set in the constructor hold `this`, so they are replaced before the object is
  // gone.
  for (auto deed : {VisitDeed, LeaveDeed, BanDeed, BoostDeed, MonthDeed, NameDeed}) _server.LetHappen(deed, nullptr);
}

// --- Places as clients see them

// Users change, and the client believes what it has heard last of them.
void Places::ShowPicture(Place& place, const std::string& name) const {
  const auto large = _server.Address(fmt::format("/content/rooms/{}.webp", name));
  const auto small = _server.Address(fmt::format("/content/rooms/{}-small.webp", name));
  // Worlds without a room have null here. Writing into that would make an object of it, and
  // WorldOf would then treat the world as a room.
  if (!place.room.is_null()) place.room["info"].update({{"media_url", small}, {"image_url", large}});
  place.world["info"].update({{"thumbnail_icon_url", small}, {"icon_url", large}});
  place.world["image_urls"] = {large};
}

// Keeps the first two letters, so "pt-br" becomes "pt". What isn't among RoomLanguages, an empty
// string included, becomes "en".
static std::string RoomLanguage(const std::string& ofClient) {
  const auto language = ofClient.substr(0, 2);
  return std::ranges::count(RoomLanguages, language) > 0 ? language : "en";
}
static std::string RoomLanguageOf(const Account& account) { return RoomLanguage(account.language); }

// Those who look for several find rooms of each. English alone is no wish: clients begin with the language of the device,
// whatever they speak themselves.
std::string Places::LanguageIn(std::string_view roomId, const Account& reader, const std::string& ofClient) const {
  const auto place = std::ranges::find(_places, roomId, &Place::id);
  const auto found = _languages.find(reader.id);
  if (place == _places.end() || !place->isTowns || found == _languages.end()) return ofClient;
  const auto& wanted = found->second;
  if (std::ranges::all_of(wanted, [](auto& each) { return each == "en"; })) return ofClient;
  // Goes by the place's position: with "en" and "de" wanted, the first room is in "en", the second
  // in "de", the third in "en" again.
  const auto& language = wanted[size_t(place - _places.begin()) % wanted.size()];
  // Returns the client's own wording where the language is the same, so that a region such as the
  // one in "de-AT" isn't lost.
  if (language == RoomLanguage(ofClient)) return ofClient;
  return language == "pt" ? "pt-br" : language;
}

void Places::AddRoom(std::string id, const std::string& scene, const std::string& name, const Account& account) {
  // The first place with this scene serves as the model; new rooms are added behind it. The
  // reference points into the list that grows below, so it mustn't be used after `push_back`.
  const auto& model = Find(scene);
  const json owner = PersonOf(_server, account.id);
  // The first room that somebody owns becomes their home; later ones don't.
  const bool hasHome = std::ranges::any_of(_places, [&](auto& each) {
    return IsOwner(each, account) && each.room["info"].value("is_home", false);
  });
  Place place{.id = std::move(id), .scene = scene, .room = model.room, .world = {}};
  const json address{{"id", place.id}, {"type", "Iso"}, {"display_name", name}};
  // Replaces what belongs to the model's own owner and history. Keys that aren't named here, such
  // as the layout, come over from the model.
  place.room["info"].update({{"name", name}, {"address", address}, {"owner", owner}, {"active_friends", 0}, {"spectator_count", 0},
                             {"top_friends", json::array()}, {"badges", json::array()}, {"category", "Hangout"},
                             {"is_home", !hasHome}, {"access_policy", "Everyone"},
                             {"content_language", RoomLanguageOf(account)}});
  place.room.update({{"created_at", SecondsNow()},
                     {"privileges", json::array({{{"user", owner}, {"is_owner", true}, {"is_designer", true}, {"is_moderator", true}}})}});
  place.room.erase("room_description");
  // Nobody has been there yet.
  place.world = {{"owner", owner},
                 {"last_updated_at", SecondsNow()},
                 {"info", {{"room_address", address}, {"created_at", SecondsNow()}, {"is_version_supported", true}}}};
  // Has to follow the assignment of `world`, which would wipe out the pictures. For the scene
  // "harbour" the large one is "/content/rooms/harbour-new.webp".
  ShowPicture(place, place.scene + "-new");
  _places.push_back(place);
  _neighbours.addRoom(place.id, place.scene, account);
}

std::string Places::NameAfter(const Account& owner) const {
  const auto& name = owner.displayName.empty() ? owner.username : owner.displayName;
  // The phrase is translated with its placeholder still in it and the name set in afterwards, so
  // one entry serves all names: for Ben it gives "Ben’s place" in English. Without a display name,
  // the username is used.
  return Replace(_server.InLanguageOf(owner, "{name}’s place"), "{name}", name);
}
void Places::AddHome(std::string id, const Account& owner) {
  AddRoom(std::move(id), owner.starterRoom, NameAfter(owner), owner);
  // AddRoom has just put the room at the end. Remembering the name it was given lets NameHome tell
  // it from one that the owner chose.
  _places.back().givenName = NameAfter(owner);
}
void Places::NameHome(const Account& owner) {
  const auto name = NameAfter(owner);
  for (auto& place : _places) {
    // Passes over rooms that were never given a name this way and those that have been renamed
    // since. The first one left is the home to rename, and the search ends there even if the name
    // is already right.
    if (place.givenName.empty() || !IsOwner(place, owner) || place.room["info"]["name"] != place.givenName) continue;
    if (place.givenName != name) _server.Happen(NameDeed, fmt::format("{} {} {}", place.id, RoomLanguageOf(owner), name));
    return;
  }
}

// Takes the id as a copy, since DeleteRoomRequest passes the one inside the place. Erasing the
// place would destroy that string while `closeRoom` still needs it.
flatbuffers::Offset<Places::Things> Places::Close(Call& call, std::string id) {
  const auto furniture = _neighbours.takeDown(call, id, "");
  std::erase_if(_owned, [&](auto& info) { return info["owned_room"]["id"] == id; });
  std::erase_if(_places, [&](auto& place) { return place.id == id; });
  // Who has no home any more lives in the next room of theirs.
  Place* home = nullptr;
  for (auto& place : _places) {
    if (!IsOwner(place, *call.account) || FindRented(place.id)) continue;
    // Takes the first room of theirs, unless a later one is already marked as home. Rented rooms
    // don't count.
    if (!home || place.room["info"].value("is_home", false)) home = &place;
  }
  if (home) home->room["info"]["is_home"] = true;
  _neighbours.closeRoom(id);
  return furniture;
}

Places::Place* Places::TryFind(std::string_view id) {
  for (auto* all : {&_places, &_worlds}) {
    // Matches an id or a scene, and looks among the rooms before the worlds. Several rooms may
    // share a scene, and then the first is found. The pointer holds only until the list it points
    // into changes.
    const auto found = std::ranges::find_if(*all, [&](auto& place) { return place.id == id || place.scene == id; });
    if (found != all->end()) return &*found;
  }
  return nullptr;
}
// For requests that can't go on without the place: an unknown one ends in a refusal, where TryFind
// gives null.
Places::Place& Places::Find(std::string_view id) {
  auto* place = TryFind(id);
  return place ? *place : throw Refusal{"There is no such place"};
}

Account* Places::OwnerOf(const json& about) const {
  // The pointer is checked as a whole, so a record without an owner, or with an owner who has no
  // id, gives null like an unknown account.
  const json::json_pointer id("/owner/id");
  return about.contains(id) ? _server.FindAccount(&Account::id, about.at(id).get<std::string>()) : nullptr;
}
bool Places::IsOwner(const Place& place, const Account& account) {
  const json::json_pointer owner("/info/owner/id");
  // Worlds have a null `room`, so nobody owns them here.
  return place.room.contains(owner) && place.room.at(owner) == account.id;
}

std::vector<std::string>& Places::VisitedBy(const Account& account) {
  const auto [entry, isNew] = _visited.try_emplace(account.id);
  // Filled at the first look alone, so a list isn't filled a second time. New accounts begin with
  // none.
  if (isNew && !account.isNew) {
    // Those that the town's files know have been here before.
    for (auto* scene : {"harbour", "saturday-kitchen", "tiger-library", "sound-check", "bath-day"}) {
      if (const auto* place = TryFind(scene)) entry->second.push_back(place->id);
    }
  }
  return entry->second;
}

std::vector<std::string> Places::RoomsVisitedBy(const Account& account, size_t most) {
  std::vector<std::string> rooms;
  for (auto& id : VisitedBy(account)) {
    // The visits may include worlds and rooms that are closed by now, so only ids still among the
    // rooms are given, the latest first and at most `most` of them.
    if (rooms.size() < most && std::ranges::count(_places, id, &Place::id)) rooms.push_back(id);
  }
  return rooms;
}

void Places::NoteVisit(const Account& visitor, const std::string& id) {
  const auto* place = TryFind(id);
  // The former visit ends even if the new place is unknown or the visitor's own. Neither of those
  // counts as a visit.
  NoteEndOfVisit(visitor);
  // Notes the place's id rather than the `id` that was passed, which may have been a scene.
  if (place && !IsOwner(*place, visitor)) _server.Happen(VisitDeed, visitor.id + " " + place->id);
}

void Places::NoteEndOfVisit(const Account& visitor) {
  if (_inside.contains(visitor.id)) _server.Happen(LeaveDeed, visitor.id);
}

void Places::EndVisit(const std::string& visitorId) {
  constexpr int64_t longest = 4 * 3600;  // a server that was killed hasn't seen them leave
  // `extract` takes the visit out, so ending it twice counts it once.
  const auto visit = _inside.extract(visitorId);
  if (!visit) return;
  const auto& [id, since] = visit.mapped();
  const auto stay = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow() - since).count();
  // Adds to earlier stays in the same place. Ten hours count as four, 14400 seconds, and a clock
  // that was set back gives 0 rather than taking time away.
  _stays[{visitorId, id}] += std::clamp<int64_t>(stay, 0, longest);
}

int64_t Places::CountStay(const Account& visitor, const Place& place) const {
  const auto past = _stays.find({visitor.id, place.id});
  const auto visit = _inside.find(visitor.id);
  int64_t stay = past == _stays.end() ? 0 : past->second;
  // A visit that is still going on is added to those that are over: 600 seconds from before and
  // 120 since entering make 720.
  if (visit != _inside.end() && visit->second.first == place.id) {
    stay += std::max<int64_t>(SecondsSince(visit->second.second), 0);  // the clock may have been set back
  }
  return stay;
}

json Places::InfoOf(const Place& place) const {
  // A copy: the present figures below never reach the stored room, or adding the spectators would
  // pile up with each reply.
  json info = place.room["info"];
  info["current_count"] = _neighbours.countPeople(place.id);
  info["active_friends"] = 0;  // InfoFor knows whose
  info["top_friends"] = json::array();
  info["spectator_count"] = info.value("spectator_count", 0) + _neighbours.countSpectators(place.id);
  info["num_room_boosts"] = BoostsOf(place.id).size();
  // While the room is live, this badge takes the place of all the others.
  if (_neighbours.isLive(place.id)) info["badges"] = json::array({"Live"});
  RefreshPeople(_server, info);
  return info;
}

std::vector<Places::Boost> Places::BoostsOf(const std::string& id) const {
  std::vector<Boost> boosts;
  const auto found = _boosts.find(id);
  if (found == _boosts.end()) return boosts;
  // Boosts that have run out are skipped here and stay in the store until the next boost for the
  // room.
  std::ranges::copy_if(found->second, std::back_inserter(boosts),
                       [](auto& boost) { return boost.endsAt > Clock::Current().UtcNow(); });
  return boosts;
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::iso::RoomBoost>>> Places::WriteBoosts(
    Call& call, const std::string& roomId) const {
  std::vector<flatbuffers::Offset<fbs::room::iso::RoomBoost>> boosts;
  for (auto& [userId, endsAt] : BoostsOf(roomId)) {
    // Rounded up, so that a boost with less than a second left still shows 1 and not 0.
    const auto left = std::chrono::ceil<std::chrono::seconds>(endsAt - Clock::Current().UtcNow());
    boosts.push_back(fbs::room::iso::CreateRoomBoost(call.out, call.Text(userId), uint32_t(left.count()), BoostSeconds));
  }
  return call.out.CreateVector(boosts);
}

void Places::NameFriends(json& info, const std::string& id, const Account& reader) const {
  json friends = json::array();
  for (auto& friendId : reader.follows) {
    const auto* account = _server.FindAccount(&Account::id, friendId);
    // The friend has to be in some room and to let this reader know of it. An empty `room` must be
    // ruled out before the next line, which reads it as a finished buffer.
    if (!account || account->room.empty() || !account->IsFriendOf(reader) || !account->Shows(account->roomPrivacy, &reader)) continue;
    const auto* where = flatbuffers::GetRoot<fbs::room::RoomAddress>(account->room.data());
    if (GetString(where->id()) == id) friends.push_back(PersonOf(_server, friendId));
  }
  // The number is taken before the list is moved away.
  info["active_friends"] = friends.size();
  info["top_friends"] = std::move(friends);
}

json Places::InfoFor(const Account& reader, const Place& place) const {
  json info = InfoOf(place);
  // The town's rooms speak the language this reader looks for until the owner chooses one.
  // RoomLanguage cuts what LanguageIn gives, so "pt-br" is shown as "pt".
  if (place.isTowns && !place.hasChosenLanguage) {
    info["content_language"] = RoomLanguage(LanguageIn(place.id, reader, reader.language));
  }
  NameFriends(info, place.id, reader);
  // Looked up with `find`, so that merely reading a room adds no opinion.
  const auto opinion = _opinions.find({reader.id, place.id});
  info["is_favorited"] = opinion != _opinions.end() && opinion->second.isFavorite;
  return info;
}

json Places::RoomOf(const Place& place, const Account& reader) const {
  json profile = place.room;
  profile["info"] = InfoFor(reader, place);
  // Depends on the reader, so it is set in the copy and not kept with the place.
  profile["can_edit"] = profile["can_delete"] = IsOwner(place, reader);
  profile["banned_users_count"] = BannedFrom(place.id).size();
  RefreshPeople(_server, profile["privileges"]);
  return profile;
}

json Places::WorldOf(const Place& place, const Account& reader) {
  json profile = place.world;
  // Adds an empty opinion if the reader has none yet, which is why this method isn't const.
  const auto& opinion = _opinions[{reader.id, place.id}];
  auto& info = profile["info"];
  if (!place.room.is_null()) {  // its owner may have changed it
    info["room_address"]["display_name"] = place.room["info"]["name"];
    profile["description"] = place.room.value("room_description", "");
  } else {  // worlds speak as the house does
    profile["description"] = _server.InLanguageOf(reader, profile.value("description", ""));
  }
  // Visits noted here come on top of those in the files.
  profile["total_visits"] = profile.value("total_visits", 0) + place.visits;
  info["active_users"] = _neighbours.countPeople(place.id);
  info["num_boosts"] = BoostsOf(place.id).size();
  info["is_favorited"] = opinion.isFavorite;
  // Adds to the figure from the files: 120 likes there and 2 opinions here make 122. The table is
  // part of the copy, so nothing piles up from reply to reply.
  const auto grow = [&](json& table, const char* count, auto isOne) {  // by all users who think so
    const auto isOfPlace = [&](auto& entry) { return entry.first.second == place.id && isOne(entry.second); };
    table[count] = table.value(count, 0) + std::ranges::count_if(_opinions, isOfPlace);
  };
  // In `liked`, 1 counts as a like and 2 as a dislike; other values count as neither.
  grow(info, "like_count", [](auto& each) { return each.liked == 1; });
  grow(info, "dislike_count", [](auto& each) { return each.liked == 2; });
  grow(profile, "follower_count", [](auto& each) { return each.follows; });
  profile["is_following"] = opinion.follows;
  profile["like_status"] = opinion.liked;
  if (!opinion.review.empty()) profile["review_id"] = opinion.review;
  profile["time_spent"] = CountStay(reader, place);
  profile["can_instantiate"] = true;
  profile["owned_room_price"] = RentOf(place);
  profile["owned_room_limit"] = MostRented;
  profile["owned_room_player_limit"] = MostInside;
  NameFriends(info, place.id, reader);
  // The same key means two things: in the info it is the number of friends, in the profile the
  // friends themselves. NameFriends must have run before.
  profile["active_friends"] = info["top_friends"];
  RefreshPeople(_server, profile);
  return profile;
}

flatbuffers::Offset<fbs::room::RoomInfo> Places::WriteInfo(Call& call, const std::string& roomId) {
  return call.Embed<fbs::room::RoomInfo>(_tables.Write("fbs.room.RoomInfo", InfoFor(*call.account, Find(roomId))));
}
flatbuffers::Offset<fbs::room::RoomProfile> Places::WriteProfile(Call& call, const Place& place) {
  return call.Embed<fbs::room::RoomProfile>(_tables.Write("fbs.room.RoomProfile", RoomOf(place, *call.account)));
}
json Places::AsNow(json info, const Account& reader) {
  // Only rented rooms carry `owned_room`; for others the info stays as it came. For those that do,
  // the people inside are counted by the rented room's id.
  if (!info.contains("owned_room")) return info;
  auto& rented = info["owned_room"];
  const std::string id = rented["id"];
  info["active_users"] = _neighbours.countPeople(id);
  rented["is_favorited"] = _opinions[{reader.id, id}].isFavorite;
  RefreshPeople(_server, rented);
  return info;
}
flatbuffers::Offset<fbs::world::WorldInfo> Places::WriteWorld(Call& call, const json& info) {
  return call.Embed<fbs::world::WorldInfo>(_tables.Write("fbs.world.WorldInfo", AsNow(info, *call.account)));
}

// --- What users have made

void Places::AnswerCreations() {
  auto roomsOf = [this](Call& call, const std::string& userId) {
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    for (auto& place : _places) {
      const auto& info = place.room["info"];
      const bool isRented = std::ranges::any_of(_owned, [&](auto& each) { return each["owned_room"]["id"] == place.id; });
      // Rented rooms are left out, since `rentedBy` lists them. The check for an owner comes
      // before the read, as reading a missing key of a const value isn't allowed.
      if (!isRented && info.contains("owner") && info["owner"]["id"] == userId) rooms.push_back(WriteInfo(call, place.id));
    }
    return rooms;
  };
  auto designsOf = [this](Call& call, const flatbuffers::String* userId, size_t first, size_t size, bool& hasMore) {
    auto& designer = call.Find(userId);
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> designs;
    // Each item is a copy, so the pin, which belongs to the designer's account, isn't stored with
    // the design.
    for (auto item : PageOf(_designs[designer.id], first, size, hasMore)) {
      item["is_pinned"] = std::ranges::count(designer.pins[user::ObjectPinType::DesignedItem],
                                            item["id"].get<std::string>()) > 0;
      designs.push_back(call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item)));
    }
    return call.out.CreateVector(designs);
  };
  auto rentedBy = [this](Call& call, const std::string& userId, size_t first, size_t size, bool& hasMore) {
    std::vector<json> rented;
    for (auto& info : _owned) {
      if (info["owned_room"]["owner"]["id"] == userId) rented.push_back(info);
    }
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto& info : PageOf(rented, first, size, hasMore)) worlds.push_back(WriteWorld(call, info));
    return call.out.CreateVector(worlds);
  };
  _server.Answer([=, this](Call& call, const user::GetUserCreationsRequest& request) {
    constexpr size_t Few = 6;
    const std::string id = GetString(request.user_id());
    const auto rooms = roomsOf(call, id);
    const auto made = user::CreateUserRooms(call.out, call.out.CreateVector(rooms));
    bool hasMore = false;
    const auto designs = designsOf(call, request.user_id(), 0, Few, hasMore);
    // Has to be written before `rentedBy` below sets `hasMore` anew for its own list.
    const auto items = user::CreateUserDesignedItems(call.out, designs, hasMore);
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto& place : _places) {
      const json world = WorldOf(place, *call.account);
      // AddRoom writes addresses without a `code_name`, so the rooms that users make appear under
      // rooms and not here as well.
      const bool isOfTown = world["info"]["room_address"].contains("code_name");  // what users make are rooms alone
      if (isOfTown && world["owner"]["id"] == id) worlds.push_back(WriteWorld(call, world["info"]));
    }
    const auto built = user::CreateUserWorlds(call.out, call.out.CreateVector(worlds));
    const auto rented = rentedBy(call, id, 0, Few, hasMore);
    return user::CreateGetUserCreationsResponse(call.out, items, made, built,
                                                user::CreateUserOwnedRooms(call.out, rented, hasMore));
  });
  _server.Answer([=](Call& call, const user::GetCreatedItemsRequest& request) {
    bool hasMore = false;
    // Pages count from 0, so page 2 begins at twice PageSize.
    const auto items = designsOf(call, request.user_id(), request.page() * PageSize, PageSize, hasMore);
    return user::CreateGetCreatedItemsResponse(call.out, items, hasMore);
  });
  _server.Answer([=](Call& call, const iso::GetUserRoomsRequest& request) {
    bool hasMore = false;
    const auto worlds = rentedBy(call, GetString(request.user_id()), request.page() * PageSize, PageSize, hasMore);
    return iso::CreateGetUserRoomsResponse(call.out, worlds, hasMore);
  });
  _server.Answer([=, this](Call& call, const iso::GetRoomListRequest& request) {
    auto rooms = roomsOf(call, GetString(request.user_id()));
    if (request.crew_id()) {
      for (auto& id : _crewRooms[request.crew_id()->str()]) rooms.push_back(WriteInfo(call, id));
    }
    // The first page holds everything, the crew's rooms included. Later pages are empty, with a
    // count of 0, so a client that asks on gets no room twice.
    const int count = request.page() == 0 ? int(rooms.size()) : 0;
    if (request.page() > 0) rooms.clear();
    return iso::CreateGetRoomListResponse(call.out, call.out.CreateVector(rooms), count, false);
  });
  _server.Answer([](Call& call, const iso::GetCrewRoomsRequestV2&) {  // all of them are rooms of the older kind
    return iso::CreateGetCrewRoomsResponseV2(call.out);
  });
}

// --- Rooms

namespace {

using Subcategories = std::vector<std::pair<const char*, const char*>>;

const std::vector<std::pair<directory::DirectoryRoomCategory, Subcategories>>& Categories() {
  using enum directory::DirectoryRoomCategory;
  static const std::vector<std::pair<directory::DirectoryRoomCategory, Subcategories>> all{
      {Chat, {{"hangout", "Hangout"}, {"music", "Music"}, {"stories", "Stories"}}},
      {Games, {{"board-games", "Board games"}, {"hide-and-seek", "Hide and seek"}, {"quiz", "Quiz night"}}},
      {Trade, {{"market", "Flea market"}}},
      {Other, {{"study", "Study together"}}}};
  return all;
}

void SetCategory(json& room, const std::string& subcategory) {
  // The key is kept even if no category has it; `directory_category` and `category` then stay as
  // they were.
  room["info"]["subcategory_key"] = subcategory;
  for (auto& [category, subcategories] : Categories()) {
    const bool isMeant = std::ranges::any_of(subcategories, [&](auto& each) { return each.first == subcategory; });
    if (!isMeant) continue;
    room["directory_category"] = EnumNameDirectoryRoomCategory(category);
    const bool isGame = category == directory::DirectoryRoomCategory::Games;
    // "quiz" is listed under "Games", "stories" under "RolePlaying", and the others, such as
    // "music" or "market", under "Hangout".
    room["info"]["category"] = isGame ? "Games" : subcategory == "stories" ? "RolePlaying" : "Hangout";  // where it is listed
  }
}

}  // namespace

void Places::AnswerRooms() {
  const auto usePictures = [this](json& info, auto& request) {
    auto use = [&](const char* picture, const flatbuffers::String* key) {
      // The request gives the key of an uploaded file. If it is missing or empty, the present
      // picture stays.
      if (key && key->size() > 0) info[picture] = _server.Address("/uploads/" + key->str());
    };
    use("media_url", request.thumbnail_file_key());
    use("image_url", request.image_file_key());
  };
  _server.Watch([this](Call& call, const room::BoostRoomRequest& request) {
    const auto id = GetString(request.instance_id() ? request.instance_id() : request.room_id());
    // The boost itself is added by the deed below, from the room, the user and the amount in this
    // order.
    _server.Happen(BoostDeed, fmt::format("{} {} {}", id, call.account->id, request.boost_amount()));
  });
  _server.LetHappen(BoostDeed, [this](auto& detail) {
    const auto words = Split(detail, ' ');
    const std::string id(words.at(0));
    const Boost boost{std::string(words.at(1)), Clock::Current().UtcNow() + std::chrono::seconds(BoostSeconds)};
    // Stores the boosts without those that have run out, so the list doesn't grow for good.
    auto& boosts = _boosts[id] = BoostsOf(id);
    // "r7 u1 3" adds three boosts of u1 to r7, all ending at the same time. An amount that can't
    // be read counts as 1.
    boosts.insert(boosts.end(), Parse<size_t>(words.at(2)).value_or(1), boost);
  });
  _server.Answer([this](Call& call, const room::GetRoomProfileRequest& request) {
    const std::string id = GetString(request.room_id());
    // Without an id, the code name is looked up, which TryFind compares with ids and scenes alike.
    return room::CreateGetRoomProfileResponse(
        call.out, WriteProfile(call, Find(id.empty() ? GetString(request.code_name()) : id)));
  });
  _server.Answer([=, this](Call& call, const room::CreateRoomRequest& request) {
    const std::string layout = GetString(request.layout_name());
    auto model =
        std::ranges::find_if(_places, [&](auto& place) { return place.room.value("layout_name", "") == layout; });
    // A layout that no room has gets the first room as its model.
    if (model == _places.end()) model = _places.begin();
    // The scene is passed as a copy, because AddRoom adds to the list that `model` points into.
    // After the call `model` may no longer be valid, so the new room is taken from the end.
    AddRoom(ObjectId::GenerateNewId().ToString(), std::string(model->scene), GetString(request.name()), *call.account);
    auto& place = _places.back();
    if (request.crew_id()) _crewRooms[request.crew_id()->str()].push_back(place.id);
    // What the request says overrides what AddRoom set or took over from the model.
    place.room["info"].update(
        {{"max_count", request.max_count()}, {"access_policy", EnumNameAccessPolicy(request.access_policy())},
         {"content_language", GetString(request.content_language())}, {"requires_18_plus", request.requires_18_plus()}});
    SetCategory(place.room, GetString(request.subcategory()));
    usePictures(place.room["info"], request);
    place.room.update({{"room_description", GetString(request.room_description())}, {"layout_name", layout},
                       {"allows_spectating", request.allows_spectating()}});
    return room::CreateCreateRoomResponse(call.out, call.Embed<fbs::room::RoomAddress>(_tables.Write("fbs.room.RoomAddress", place.room["info"]["address"])));
  });
  _server.Answer([=, this](Call& call, const room::UpdateRoomProfileRequest& request) {
    auto& place = Find(GetString(request.room_id()));
    auto& info = place.room["info"];
    if (!IsOwner(place, *call.account)) throw Refusal{"This is somebody else’s room"};
    call.ObeyWord(GetString(request.name()));
    for (auto& other : _places) {  // one has one home
      // Takes the mark from all of their rooms, this one included; the update below then sets it
      // here. If the request doesn't make this room the home, the others are left alone.
      if (request.is_home() && IsOwner(other, *call.account)) other.room["info"]["is_home"] = false;
    }
    // Has to be compared before the update overwrites the old language. Once set, the mark stays,
    // and InfoFor then shows this language to all readers.
    place.hasChosenLanguage |= info.value("content_language", "") != GetString(request.content_language());
    info.update({{"name", GetString(request.name())}, {"max_count", request.max_count()},
                 {"access_policy", EnumNameAccessPolicy(request.access_policy())}, {"content_language", GetString(request.content_language())},
                 {"is_home", request.is_home()}, {"requires_18_plus", request.requires_18_plus()},
                 {"music_disp_name", GetString(request.music_disp_name())}, {"music_url", GetString(request.music_url())}});
    SetCategory(place.room, GetString(request.directory_subcategory()));
    usePictures(info, request);
    info["address"]["display_name"] = info["name"];
    place.room["room_description"] = GetString(request.room_description());
    place.room["allows_spectating"] = request.allows_spectating();
    // The record of a rented room has its own copy of title, size and access, which would
    // otherwise go stale. Policies other than the two below leave the access as it was.
    if (auto* rented = FindRented(place.id)) {
      (*rented)["owned_room"].update({{"title", info["name"]}, {"max_users", info["max_count"]},
                                      {"requires_18_plus", info["requires_18_plus"]}});
      if (info["access_policy"] == "Everyone") (*rented)["owned_room"]["access"] = {{"all", true}};
      if (info["access_policy"] == "CrewOnly") (*rented)["owned_room"]["access"] = {{"crew", true}};
    }
    // Comes last, when the room and its rented record both hold the new values.
    _neighbours.tellChange(place.id);
    return room::CreateUpdateRoomProfileResponse(call.out, WriteProfile(call, place));
  });
  _server.Answer([this](Call& call, const room::DeleteRoomRequest& request) {
    const auto& place = Find(GetString(request.room_id()));
    if (!IsOwner(place, *call.account)) throw Refusal{"This is somebody else’s room"};
    return room::CreateDeleteRoomResponse(call.out, Close(call, place.id));
  });
  _server.Answer([this](Call& call, const iso::PickupFurnitureRequest& request) {
    const auto whose = GetString(request.user_id());
    const auto& place = Find(GetString(request.instance_id() ? request.instance_id() : request.room_id()));
    // People may take back their own things anywhere, but those of others only in a room of their
    // own. An empty user id matches nobody, so it takes the owner as well.
    if (whose != call.account->id && !IsOwner(place, *call.account)) throw Refusal{"This is somebody else’s room"};
    return iso::CreatePickupFurnitureResponse(call.out, _neighbours.takeDown(call, place.id, whose));
  });
  _server.Answer([this](Call& call, const iso::ChangeRoomPrivilegeRequest& request) {
    auto& place = Find(GetString(request.room_id()));
    if (!IsOwner(place, *call.account)) throw Refusal{"This is somebody else’s room"};
    auto& privileges = place.room["privileges"];
    const auto& member = call.Find(request.user_id());
    json others = json::array();
    for (auto& each : privileges) {
      // The member's old entry is dropped and a new one added below if any role is left. Asking
      // for neither role thus removes them, and nobody is listed twice.
      if (each["user"]["id"] != member.id) others.push_back(each);
    }
    if (request.is_designer() || request.is_moderator()) {
      others.push_back(
          {{"user", PersonOf(_server, member.id)}, {"is_designer", request.is_designer()}, {"is_moderator", request.is_moderator()}});
    }
    privileges = others;
    // The moderators are worked out once, as the lambda is made, after the new privileges are in
    // place.
    _server.Push([&, moderators = PeopleWith(Task::Moderate, place.id)](Call& told) {
      told.roomId = place.id;
      return iso::CreateRoomModeratorsUpdatedEvent(told.out, told.Text(place.id), told.out.CreateVectorOfStrings(moderators));
    });
    _neighbours.tellChange(place.id);
    return iso::CreateChangeRoomPrivilegeResponse(call.out);
  });
  _server.Answer([](Call& call, const iso::GetRoomDirectoryCategoriesRequest&) {
    std::vector<flatbuffers::Offset<iso::CategorySubcategoryMapping>> mappings;
    for (auto& [category, subcategories] : Categories()) {
      std::vector<flatbuffers::Offset<directory::DirectoryRoomSubcategory>> names;
      for (auto& [key, name] : subcategories) {
        // The client sends the key back as the subcategory of a room, where SetCategory looks it
        // up; the name is for showing. These tables have to be finished before the mapping that
        // holds them, since FlatBuffers can't nest tables that are still being built.
        names.push_back(directory::CreateDirectoryRoomSubcategory(call.out, call.Text(key), call.Text(name)));
      }
      mappings.push_back(iso::CreateCategorySubcategoryMapping(call.out, category, call.out.CreateVector(names)));
    }
    return iso::CreateGetRoomDirectoryCategoriesResponse(call.out, call.out.CreateVector(mappings));
  });
}

}  // namespace Vaziza::Loopback
