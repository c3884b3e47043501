/*
 * Answers requests about rooms, worlds and rented rooms out of JSON kept in memory. The
 * constructor fills the lists first and registers the handlers last, since these capture the
 * object and work on its lists for as long as it serves. A handler usually finds a place or a
 * rental, lays what depends on the moment or the reader over a copy of its JSON, and has that
 * written as a table into the answer. Changes go into the same shared lists, so later answers show
 * them.
 */
#include "loopback/Places.h"

#include "base/Text.h"
#include "loopback/Radio.h"

namespace Vaziza::Loopback {

namespace directory = fbs::room::directory;
namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// Pages are counted in two ways here: some requests send a page number that is multiplied by this,
// while directory sections send the offset itself as text.
constexpr size_t PageSize = 8;
constexpr int RentPrice = 50;  // in gold, for a month

// Whole seconds, as duration_cast drops the fraction. Openings, rentals, ids and reviews all take
// their time from here, so they agree with each other.
int64_t Now() {
  return std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow().time_since_epoch()).count();
}

// What goes on now in a course of events that are that long, and when it ends.
int64_t NextTurn(int64_t seconds) { return (Now() / seconds + 1) * seconds; }

// The result is a snapshot. It is stored in rooms, rentals and reviews when they are made, so what
// the account changes afterwards does not reach those copies.
json ToJson(const Account& account) {
  json outfit = json::array();
  for (auto& piece : account.outfit) {
    outfit.push_back({{"descriptor_id", piece.item}, {"active_palette", piece.color}});
  }
  json user = {{"id", account.id},
               {"username", account.username},
               {"display_name", account.displayName},
               {"outfit", {{"entities", outfit}}},
               {"gender", int(account.gender)},
               {"privilege", int(account.privilege)},
               {"last_active_in", -5}};
  // The client knows one person only: what any record leaves out is gone from everywhere.
  const auto* record = account.record.empty() ? nullptr : flatbuffers::GetRoot<fbs::user::User>(account.record.data());
  // An account without a record gets badge 0, but counts as a subscriber and as over 18, because
  // of the !record in the next two lines. With a record, its own values decide.
  user["badge"] = record ? int(record->badge()) : 0;
  user["is_subscriber"] = !record || record->is_subscriber();
  user["is_age_verified_above_18"] = !record || record->is_age_verified_above_18();
  return user;
}

// Cuts one page out of a list. Both ends are held within the list, so a start past the end gives
// an empty page and hasMore false. With 20 entries, first 16 and size 8, begin is 16 and end is
// min(24, 20) = 20: four entries, and no more to come.
template <class T>
std::vector<T> PageOf(const std::vector<T>& all, size_t first, size_t size, bool& hasMore) {
  const size_t begin = std::min(first, all.size()), end = std::min(begin + size, all.size());
  hasMore = end < all.size();
  return {all.begin() + ptrdiff_t(begin), all.begin() + ptrdiff_t(end)};
}

}  // namespace

// rooms.json has to be read before the others: rentals copy the world of a place through Find, and
// designs are dealt out to the owners of places.
Places::Places(Server& server, const Rooms& rooms, Town town) : _server(server), _town(std::move(town)) {
  // No loader below sees a file as it was stored, for Refresh goes over the parsed entries first.
  // Broken JSON makes parse throw, which ends the construction.
  auto read = [&](std::string_view name) {
    auto entries = json::parse(rooms.Read("town", name));
    JsonTables::Refresh(entries);
    return entries;
  };
  for (auto& entry : read("rooms.json")) {
    // A room without an id or a scene stops everything here: at throws for a missing key, and a
    // null from [] cannot be turned into a string.
    Place place{.id = entry["fbs.room.RoomProfile"]["info"]["address"]["id"],
                .scene = entry.at("scene"),
                .room = entry["fbs.room.RoomProfile"],
                .world = entry["fbs.world.WorldProfile"]};
    // Pictures go by the scene and not by the id. Rooms that AddRoom makes from this one copy
    // these addresses and so look the same.
    const std::string picture = server.Address("/content/rooms/" + place.scene);
    auto& info = place.room["info"];
    if (place.scene != "opening-night") info["address"].erase("code_name");  // the others belong to somebody
    info["media_url"] = picture + "-small.webp";
    info["image_url"] = picture + ".webp";
    // Only a room that names its music gets a station's address; the others keep what the file
    // says.
    if (info.contains("music_disp_name")) {
      info["music_url"] = server.Address(StationPath(std::string(info["music_disp_name"])));
    }
    place.world["info"]["icon_url"] = picture + ".webp";
    place.world["info"]["thumbnail_icon_url"] = picture + "-small.webp";
    // The braces matter: they make an array with one string in it, where the bare string would
    // stay a string.
    place.world["image_urls"] = {picture + ".webp"};
    _places.push_back(std::move(place));
  }
  // What is told of subscriptions is told of rooms that are there.
  const auto* ada = server.FindAccount(&Account::username, "ada");
  // Entries that tell of no owned room are passed over, and value with an empty object lets them
  // get that far without throwing. If no account is called ada, no rental is loaded, since there
  // is nobody to own it.
  for (auto& entry : read("activity.json")) {
    const json activity = entry.value("fbs.user.Activity", json::object()), world = activity.value("world", json::object());
    if (!ada || !world.contains("owned_room")) continue;
    // A rental is a copy of its world's info with owned_room added, so it no longer follows the
    // place it came from. Find throws for a room that is not in rooms.json.
    json& info = _owned.emplace_back(Find(std::string(world["room_address"]["id"])).world["info"]);
    info["owned_room"] = world["owned_room"];
    // update replaces the keys named here and keeps whatever else the file says of the room. The
    // creation date moves along with the clock, 90 days back from the start of the server.
    info["owned_room"].update({{"owner", ToJson(*ada)},
                               {"language", "en"},
                               {"created_at", Now() - 90 * 24 * 3600},
                               {"will_auto_renew", activity["type"] == "OwnedRoomSubscriptionRenewed"}});
  }
  for (size_t i = 0; auto& entry : read("items.json")) {  // each by one of those who have a room
    // Common is looked for in the whole text of the entry, so it counts in whichever field it
    // stands.
    if (entry.value("kind", "") != "clothes" || entry.dump().contains("Common")) continue;
    CompleteAddresses(entry["fbs.item.GameItem"], server);
    // Only clothes that passed the check above move i on, so they go round the places in turn:
    // with 12 places, the thirteenth piece falls to the first place again. One that falls to a
    // place without an owner is dropped.
    const auto& info = _places[i++ % _places.size()].room["info"];
    if (info.contains("owner")) _designs[info["owner"]["id"]].push_back(entry["fbs.item.GameItem"]);
  }
  // The order of the file is kept; reviews written later are put in front of these.
  for (auto& entry : read("posts.json")) {
    if (entry["fbs.feed.Post"].contains("world_review")) _reviews.push_back(entry["fbs.feed.Post"]);
  }
  AnswerDirectory();
  AnswerSearch();
  AnswerRooms();
  AnswerWorlds();
  AnswerOwnedRooms();
}

// --- Places as clients see them

void Places::AddRoom(const std::string& scene, const std::string& name, const Account& account) {
  // An unknown scene throws here, before anything is changed. Everything taken from the model is
  // copied before push_back, so the growing list cannot disturb it.
  const auto& model = Find(scene);
  const json owner = ToJson(account);
  // The id is the time in eight hex digits and the number of places in sixteen. At second
  // 1700000000 with 12 places that is 6553f100 followed by 000000000000000c. The number keeps
  // rooms apart that are made within the same second.
  Place place{.id = fmt::format("{:08x}{:016x}", Now(), _places.size()), .scene = scene, .room = model.room, .world = model.world};
  const json address{{"id", place.id}, {"type", "Iso"}, {"display_name", name}};
  // update works on the top level only. What is named here replaces the model's value, and the
  // rest, such as pictures and music, stays. The address is replaced as a whole, so a code_name of
  // the model is not handed down.
  place.room["info"].update({{"name", name}, {"address", address}, {"owner", owner}, {"active_friends", 0}, {"spectator_count", 0},
                             {"top_friends", json::array()}, {"badges", json::array()}, {"category", "Hangout"},
                             {"is_home", true}, {"access_policy", "Everyone"}});
  place.room.update({{"created_at", Now()},
                     {"privileges", json::array({{{"user", owner}, {"is_owner", true}, {"is_designer", true}, {"is_moderator", true}}})}});
  place.world["owner"] = owner;
  // Reviews and rentals copy the world's info and are later matched by this very id. With the
  // model's address left in, they would turn up under the model.
  place.world["info"]["room_address"] = address;
  _places.push_back(place);
  // The town hears of the room last, when Find can already serve it.
  _town.addRoom(place.id, place.scene, account);
}

// Takes an id or a scene name. Several rooms can share a scene, and then the first in the list is
// meant, so a room made later has to be asked for by its id. Callers need not check the result, as
// a miss throws. The reference is into _places and should not be kept once rooms are added or
// removed.
Places::Place& Places::Find(std::string_view id) {
  const auto found =
      std::ranges::find_if(_places, [&](auto& place) { return place.id == id || place.scene == id; });
  if (found == _places.end()) throw Refusal{"There is no such place"};
  return *found;
}

// Works on a copy: the head count is asked of the town each time and has no business in the stored
// room.
json Places::InfoOf(const Place& place) const {
  json info = place.room["info"];
  info["current_count"] = _town.countPeople(place.id);
  return info;
}

// Adds to a copy what depends on the reader. Only the owner may edit or delete, and where a room
// names no owner, that is nobody.
json Places::RoomOf(const Place& place, const Account& reader) const {
  json profile = place.room;
  profile["info"] = InfoOf(place);
  const bool isOwner = profile["info"].contains("owner") && profile["info"]["owner"]["id"] == reader.id;
  profile["can_edit"] = profile["can_delete"] = isOwner;
  profile["banned_users_count"] = place.banned.size();
  return profile;
}

// Not const, because [] on _opinions creates an empty opinion for a reader who has none yet. Such
// an opinion adds nothing to the counts below.
json Places::WorldOf(const Place& place, const Account& reader) {
  json profile = place.world;
  const auto& opinion = _opinions[{reader.id, place.id}];
  auto& info = profile["info"];
  info["active_users"] = _town.countPeople(place.id);
  info["is_favorited"] = opinion.isFavorite;
  // The reader's own vote is added to the stored number: 1 counts as a like, 2 as a dislike, and
  // anything else as neither. With 10 stored and a like, the reader sees 11. The place still holds
  // 10, so asking twice does not count twice.
  info["like_count"] = info.value("like_count", 0) + (opinion.liked == 1);
  info["dislike_count"] = info.value("dislike_count", 0) + (opinion.liked == 2);
  profile["is_following"] = opinion.follows;
  profile["follower_count"] = profile.value("follower_count", 0) + opinion.follows;
  profile["like_status"] = opinion.liked;
  if (!opinion.review.empty()) profile["review_id"] = opinion.review;
  profile["time_spent"] = 600;
  profile["can_instantiate"] = true;
  // Only places with this scene can be rented at a price. GetWorldProfile puts a rental's own
  // price here when it is asked about one.
  profile["owned_room_price"] = place.scene == "lemonade-beach" ? RentPrice : 0;
  profile["owned_room_limit"] = 2;
  profile["owned_room_player_limit"] = 20;
  return profile;
}

// All three writers go the same way: JSON with the live values, then a table under its schema
// name, then Embed into the answer. The name given to Write has to belong to the type given to
// Embed, or the bytes would be read as another table.
flatbuffers::Offset<fbs::room::RoomInfo> Places::WriteInfo(Call& call, const std::string& roomId) {
  return call.Embed<fbs::room::RoomInfo>(_tables.Write("fbs.room.RoomInfo", InfoOf(Find(roomId))));
}
flatbuffers::Offset<fbs::room::RoomProfile> Places::WriteProfile(Call& call, const Place& place) {
  return call.Embed<fbs::room::RoomProfile>(_tables.Write("fbs.room.RoomProfile", RoomOf(place, *call.account)));
}
// Takes the info and not a place, so that it also serves rentals, whose info differs from their
// world's by owned_room.
flatbuffers::Offset<fbs::world::WorldInfo> Places::WriteWorld(Call& call, const json& info) {
  return call.Embed<fbs::world::WorldInfo>(_tables.Write("fbs.world.WorldInfo", info));
}

// --- Directories

flatbuffers::Offset<directory::DirectoryEntry> Places::WriteEntry(Call& call, const Place& place, bool asWorld) {
  const auto id = call.Text(place.id);
  if (asWorld) {
    return directory::CreateDirectoryEntry(call.out, id, WriteWorld(call, WorldOf(place, *call.account)["info"]));
  }
  // A zero offset leaves a field out. So a room's entry has no world, and a world's entry above
  // has no room.
  return directory::CreateDirectoryEntry(call.out, id, 0, WriteInfo(call, place.id));
}

// Keeps the order it is given. Ids do as well as scenes, since Find takes both, and a single
// unknown name throws, so that the whole answer fails.
Places::Entries Places::WriteEntries(Call& call, std::span<const std::string> scenes, bool asWorlds) {
  Entries entries;
  for (auto& scene : scenes) entries.push_back(WriteEntry(call, Find(scene), asWorlds));
  return entries;
}

flatbuffers::Offset<directory::DirectoryEntry> Places::WriteOpening(Call& call, const Place& place, int64_t starts,
                                                                   int64_t ends, std::string_view caption) {
  // The start belongs to the key, so a reminder holds for one opening and not for the next in the
  // same place. A show that starts at 7200 has the key opening-night-7200, and after the turn
  // another one.
  const std::string id = fmt::format("{}-{}", place.scene, starts);
  // Account id and content id are joined exactly as in the handler of
  // SetContentNotificationRequest; change one, and reminders are no longer found.
  const bool isReminded = _reminders.contains(call.account->id + id);
  const std::string name = place.room["info"]["name"], picture = place.room["info"]["image_url"];
  const auto title = call.Text(name), image = call.Text(picture), text = call.Text(caption), key = call.Text(id);
  const auto info = WriteInfo(call, place.id);
  // The last number goes from 41 to 42 when the reader has a reminder set, so that their own is
  // counted too.
  const auto opening = directory::CreateDirectoryExpiringLocation(call.out, title, starts, ends, image, 0, info, key,
                                                                  isReminded, text, 41 + isReminded);
  // Entry and opening share one written string, which FlatBuffers allows, as both only hold an
  // offset to it.
  return directory::CreateDirectoryEntry(call.out, key, 0, 0, 0, 0, opening);
}

// What comes back are ids, so that rooms with the same scene stay apart. A section that is not in
// the table, such as all, does not limit the category, and a filter other than quiet or busy does
// not limit the number of people. Five people are still quiet, six are busy.
std::vector<std::string> Places::ScenesOf(std::string_view section, std::string_view filter) const {
  const std::map<std::string_view, std::vector<std::string_view>> categories{
      {"hangout", {"Hangout", "Other"}}, {"shows", {"Gallery", "Megaevent", "Building"}}, {"games", {"Games"}},
      {"stories", {"RolePlaying"}}};
  const auto wanted = categories.find(section);
  constexpr int Few = 5;
  std::vector<std::string> scenes;
  for (auto& place : _places) {
    // A place without a category counts as Other and is therefore listed under hangout.
    const std::string category = place.room["info"].value("category", "Other");
    if (wanted != categories.end() && std::ranges::count(wanted->second, category) == 0) continue;
    const int count = _town.countPeople(place.id);
    if ((filter == "quiet" && count > Few) || (filter == "busy" && count <= Few)) continue;
    scenes.push_back(place.id);
  }
  return scenes;
}

void Places::AnswerDirectory() {
  // The placement decides which sections are built. One that no case names still gets a proper
  // answer, with no sections in it.
  _server.Answer([this](Call& call, const room::GetDirectoryRequest& request) {
    using enum directory::DirectorySectionType;
    std::vector<flatbuffers::Offset<directory::DirectorySection>> sections;
    auto add = [&](directory::DirectorySectionType type, std::string_view id, std::string_view title,
                   const Entries& entries, std::string_view next = {}) {
      // Only the section called all offers filters. Their ids come back in
      // GetDirectorySectionRequest and go to ScenesOf, which knows quiet and busy; all_default
      // matches neither and so lets everything through.
      const auto filters =
          id == "all"
              ? std::vector{directory::CreateDirectoryFilter(call.out, call.Text("all_default"), call.Text("All")),
                            directory::CreateDirectoryFilter(call.out, call.Text("quiet"), call.Text("Quiet")),
                            directory::CreateDirectoryFilter(call.out, call.Text("busy"), call.Text("Busy"))}
              : std::vector<flatbuffers::Offset<directory::DirectoryFilter>>();
      // The vector and the texts have to be finished before the section is, for FlatBuffers cannot
      // write them while a table is open. Without a next page the offset stays 0, and the field is
      // left out.
      const auto all = call.out.CreateVector(entries);
      const auto key = call.Text(id), name = call.Text(title), page = next.empty() ? 0 : call.Text(next);
      sections.push_back(directory::CreateDirectorySection(call.out, type, key, name, 0, all, page, false,
                                                           call.out.CreateVector(filters)));
    };
    std::vector<flatbuffers::Offset<directory::DirectorySectionFilter>> filters;

    switch (request.placement()) {
      case room::RoomDirectoryPlacement::Travel: {
        constexpr int64_t Minute = 60, Hour = 3600;
        // Each is the end of the turn that runs now. At second 10000 the show gives (10000 / 7200
        // + 1) * 7200 = 14400, the fire 10800 and the concert 21600.
        const int64_t show = NextTurn(2 * Hour), fire = NextTurn(30 * Minute), concert = NextTurn(6 * Hour);
        // The first two have begun already and the concert is still to come. In the example above,
        // the show runs from 7200 to 14400, the beach from 9000 to 14400 and the concert from
        // 21600 to 25200.
        add(Carousel, "open", "",
            {WriteOpening(call, Find("opening-night"), show - 2 * Hour, show, "One more time, louder"),
             WriteOpening(call, Find("lemonade-beach"), fire - 30 * Minute, fire + Hour,
                          "The tide is out, the lemons are in"),
             WriteOpening(call, Find("house-concert"), concert, concert + Hour, "The piano purrs")});
        const std::vector<std::string> now{"corner-cafe", "housewarming", "roof-at-dusk", "vinyl-evening",
                                           "marshmallow-night"};
        add(List, "now", "", WriteEntries(call, now));
        const std::vector<std::string> known{"saturday-kitchen", "tiger-library", "sound-check", "bath-day"};
        add(Compact, "known", "Where you have been", WriteEntries(call, known));
        const std::vector<std::string> worlds{"lemonade-beach", "lemon-garden", "arcade-midnight", "opening-night",
                                              "house-concert"};
        add(HorizontalPages, "worlds", "Worth a journey", WriteEntries(call, worlds, true));
        auto& garden = Find("lemon-garden");
        const std::string picture = garden.room["info"]["image_url"];
        const auto party = directory::CreateDirectoryBannerEntry(call.out, 0, WriteInfo(call, garden.id));
        // The time is narrowed to 32 bits here, which holds seconds until early 2038.
        const auto banner = directory::CreateDirectoryBanner(
            call.out, directory::DirectoryBannerType::Header, call.Text(picture), 0, call.Text("Sven’s garden party"),
            call.Text("Bring a chair"), 0, int32_t(show), 0, call.out.CreateVector(std::vector{party}));
        add(List, "party", "", {directory::CreateDirectoryEntry(call.out, call.Text("party"), 0, 0, banner)});
        const auto everywhere = ScenesOf("all", "");
        auto all = WriteEntries(call, std::span(everywhere).first(PageSize));
        // A room without an address, which no builder would write: clients leave it out, and it alone.
        const auto name = call.Text("Nowhere"), id = call.Text("nowhere");
        // Both strings are written before the table is started, as none may be written while it is
        // open. Only the name is added, so the address is truly absent and not merely empty.
        const auto table = call.out.StartTable();
        call.out.AddOffset(fbs::room::RoomInfo::VT_NAME, name);
        const flatbuffers::Offset<fbs::room::RoomInfo> nowhere(call.out.EndTable(table));
        all.push_back(directory::CreateDirectoryEntry(call.out, id, 0, nowhere));
        // The next page starts at offset 8. The entry for Nowhere does not count, as it is no
        // place in the list that ScenesOf gives.
        add(List, "all", "All rooms", all, fmt::to_string(PageSize));
        for (auto [id, name] : {std::pair("hangout", "Hangout"), std::pair("shows", "Shows"),
                                std::pair("games", "Games"), std::pair("stories", "Stories")}) {
          filters.push_back(directory::CreateDirectorySectionFilter(call.out, call.Text(id), call.Text(name)));
        }
        break;
      }
      case room::RoomDirectoryPlacement::StarterRooms: {
        const std::vector<std::string> first{"housewarming", "corner-cafe"};
        add(List, "first", "", WriteEntries(call, first));
        break;
      }
      case room::RoomDirectoryPlacement::OwnedRooms:
      case room::RoomDirectoryPlacement::WorldTop: {
        Entries rented;
        for (auto& info : _owned) {
          if (info["room_address"]["id"] != GetString(request.placement_id())) continue;
          // The key is the rental's id and not the place's, since one place can be rented many
          // times.
          rented.push_back(directory::CreateDirectoryEntry(
              call.out, call.Text(info["owned_room"]["id"].get<std::string>()), WriteWorld(call, info)));
        }
        // A place that nobody has rented gets no section at all, instead of an empty one.
        if (!rented.empty()) add(List, "rented", "", rented);
        break;
      }
      case room::RoomDirectoryPlacement::WorldBottom: {
        std::vector<std::string> others;
        for (auto& place : _places) {
          // The first four in the order of the list, without the place that is being looked at.
          if (place.id != GetString(request.placement_id()) && others.size() < 4) others.push_back(place.id);
        }
        add(Compact, "others", "More places", WriteEntries(call, others, true));
        break;
      }
      default: break;
    }
    const auto all = call.out.CreateVector(sections);
    return room::CreateGetDirectoryResponse(call.out, all, call.out.CreateVector(filters));
  });

  _server.Answer([this](Call& call, const room::GetDirectorySectionRequest& request) {
    const std::string section = GetString(request.section_id());
    // This section is about rentals and not places, so it is answered before ScenesOf, which would
    // take the unknown name for all rooms. The rentals come in one piece, without a token for
    // more.
    if (section == "my_owned_room_subscriptions") {
      Entries rented;
      for (auto& info : _owned) {
        if (info["owned_room"]["owner"]["id"] != call.account->id) continue;
        rented.push_back(directory::CreateDirectoryEntry(
            call.out, call.Text(info["owned_room"]["id"].get<std::string>()), WriteWorld(call, info)));
      }
      return room::CreateGetDirectorySectionResponse(call.out, call.out.CreateVector(rented));
    }
    // Only the first filter counts. Without any, the text is empty, and ScenesOf limits nothing.
    const std::string filter = request.filters() && request.filters()->size() ? request.filters()->Get(0)->str() : "";
    // The page id is an offset from an earlier answer. With 20 rooms the tokens are 8 and then 16,
    // and the answer for 16 brings the last four and no token. Where Parse yields no number, the
    // list starts at the front.
    const size_t first = Parse<size_t>(GetString(request.page_id())).value_or(0);
    bool hasMore = false;
    const auto scenes = PageOf(ScenesOf(section, filter), first, PageSize, hasMore);
    const auto entries = call.out.CreateVector(WriteEntries(call, scenes));
    const auto next = hasMore ? call.Text(fmt::to_string(first + PageSize)) : 0;
    return room::CreateGetDirectorySectionResponse(call.out, entries, next);
  });

  _server.Answer([this](Call& call, const iso::GetRoomDirectoryRequestV4& request) {
    // PageOf demands the flag, but this answer does not carry it. The page is a number here, so
    // page 2 starts at 16.
    bool hasMore = false;
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    for (auto& id : PageOf(ScenesOf("all", ""), request.page() * PageSize, PageSize, hasMore)) {
      rooms.push_back(WriteInfo(call, id));
    }
    return iso::CreateGetRoomDirectoryResponseV4(call.out, call.out.CreateVector(rooms));
  });
  _server.Answer([this](Call& call, const world::GetFeaturedWorldsRequest& request) {
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto scene : {"lemonade-beach", "lemon-garden", "opening-night"}) {
      // All three fit on page 0, so later pages are empty.
      if (request.page() == 0) worlds.push_back(WriteWorld(call, WorldOf(Find(scene), *call.account)["info"]));
    }
    return world::CreateGetFeaturedWorldsResponse(call.out, call.out.CreateVector(worlds));
  });

  _server.Answer([this](Call& call, const user::SetContentNotificationRequest& request) {
    // The set holds account id and content id as one text. Switching a reminder on twice, or off
    // when there is none, changes nothing.
    const std::string key = call.account->id + GetString(request.content_id());
    if (request.enabled()) _reminders.insert(key);
    else _reminders.erase(key);
    return user::CreateSetContentNotificationResponse(call.out);
  });
}

void Places::AnswerSearch() {
  // Upper and lower case are made equal on both sides, and the text may stand in the name or in
  // the description. An empty text is found in everything, so it gives all places.
  auto find = [this](std::string_view text) {
    // Pointers into _places, good only for the answer at hand, as adding or deleting rooms can
    // move the places.
    std::vector<const Place*> found;
    for (auto& place : _places) {
      const std::string name = place.room["info"]["name"], about = place.room.value("room_description", "");
      if (ToLower(name + " " + about).find(ToLower(text)) != std::string::npos) found.push_back(&place);
    }
    return found;
  };
  // The newer search knows no rooms yet, the older one all of them.
  _server.Answer(
      [](Call& call, const iso::SearchRoomsRequestV3&) { return iso::CreateSearchRoomsResponseV3(call.out); });
  // find is a local of this method, so the handler takes a copy. A reference would dangle as soon
  // as AnswerSearch returns, long before the first search.
  _server.Answer([this, find](Call& call, const iso::SearchRoomsRequestV2& request) {
    constexpr size_t Recent = 5;
    const std::string text(Trim(GetString(request.text())));
    call.ObeyWord(text);
    bool hasMore = false;
    // An empty text asks for the short list: five places from the front, and on page 0 only. They
    // go into the second field of the answer, while real hits go into the first.
    const auto found = PageOf(find(text), size_t(request.page()) * PageSize, text.empty() ? Recent : PageSize, hasMore);
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    for (auto* place : found) {
      if (!text.empty() || request.page() == 0) rooms.push_back(WriteInfo(call, place->id));
    }
    const auto all = call.out.CreateVector(rooms);
    return text.empty() ? iso::CreateSearchRoomsResponseV2(call.out, 0, all)
                        : iso::CreateSearchRoomsResponseV2(call.out, all);
  });
  _server.Answer([this, find](Call& call, const world::SearchWorldsRequest& request) {
    const std::string text(Trim(GetString(request.text())));
    bool hasMore = false;
    const auto found = PageOf(find(text), size_t(request.page()) * PageSize, PageSize, hasMore);
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto* place : found) worlds.push_back(WriteWorld(call, WorldOf(*place, *call.account)["info"]));
    const auto all = call.out.CreateVector(worlds);
    // Hits go into the first field. Without a text, the same list goes into the last field
    // instead, with the tags beside it, and more pages are not announced.
    if (!text.empty()) return world::CreateSearchWorldsResponse(call.out, all, 0, hasMore);
    const std::vector tags{call.Text("lamp"), call.Text("lemon"), call.Text("piano"), call.Text("cake")};
    return world::CreateSearchWorldsResponse(call.out, 0, call.out.CreateVector(tags), false, all);
  });
  _server.Answer([this](Call& call, const world::GetWorldsRequest& request) {  // of somebody: "user_id:..."
    // user_id:7 gives the owner 7. Without a colon, find returns npos, npos + 1 wraps round to 0,
    // and substr gives the whole section back. Owner and section are then equal, which below means
    // that nobody was named and every world is wanted.
    const std::string section = GetString(request.section_id()), owner = section.substr(section.find(':') + 1);
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto& place : _places) {
      const json world = WorldOf(place, *call.account);
      const bool isWanted = owner == section || world["owner"]["id"] == owner;
      if (isWanted && request.page() == 0) worlds.push_back(WriteWorld(call, world["info"]));
    }
    return world::CreateGetWorldsResponse(call.out, call.out.CreateVector(worlds));
  });
}

// --- Rooms

void Places::AnswerRooms() {
  _server.Answer([this](Call& call, const room::GetRoomProfileRequest& request) {
    // The id goes before the code name, which counts only when the id is empty. Find compares
    // either with ids and scenes, so a code name has to be one of those to be found.
    const std::string id = GetString(request.room_id());
    return room::CreateGetRoomProfileResponse(
        call.out, WriteProfile(call, Find(id.empty() ? GetString(request.code_name()) : id)));
  });
  auto roomsOf = [this](Call& call, const std::string& userId) {
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    for (auto& place : _places) {
      const auto& info = place.room["info"];
      // info is const, and [] on const JSON may only be asked for a key that exists, hence
      // contains first. Rooms without an owner are left out this way.
      if (info.contains("owner") && info["owner"]["id"] == userId) rooms.push_back(WriteInfo(call, place.id));
    }
    return rooms;
  };
  auto designsOf = [this](Call& call, const flatbuffers::String* userId, size_t first, size_t size, bool& hasMore) {
    auto& designer = call.Find(userId);
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> designs;
    // PageOf hands out copies, so is_pinned is worked out anew from the designer's pins and is not
    // stored with the design. For somebody who has designed nothing, [] makes an empty list.
    for (auto item : PageOf(_designs[designer.id], first, size, hasMore)) {
      item["is_pinned"] = std::ranges::count(designer.pins[user::ObjectPinType::DesignedItem],
                                            item["id"].get<std::string>()) > 0;
      designs.push_back(call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item)));
    }
    return call.out.CreateVector(designs);
  };
  auto rentedBy = [this](Call& call, const std::string& userId, size_t first, size_t size, bool& hasMore) {
    // Picked out before paging, so that the offset and hasMore count this user's rentals and not
    // everybody's.
    std::vector<json> rented;
    for (auto& info : _owned) {
      if (info["owned_room"]["owner"]["id"] == userId) rented.push_back(info);
    }
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto& info : PageOf(rented, first, size, hasMore)) worlds.push_back(WriteWorld(call, info));
    return call.out.CreateVector(worlds);
  };
  _server.Answer([=, this](Call& call, const user::GetUserCreationsRequest& request) {
    // Designs and rentals stop at six and tell whether there are more; rooms and worlds come in
    // full.
    constexpr size_t Few = 6;
    const std::string id = GetString(request.user_id());
    const auto rooms = roomsOf(call, id);
    const auto made = user::CreateUserRooms(call.out, call.out.CreateVector(rooms));
    bool hasMore = false;
    const auto designs = designsOf(call, request.user_id(), 0, Few, hasMore);
    // hasMore has to be used here, because rentedBy below writes the same variable for the
    // rentals.
    const auto items = user::CreateUserDesignedItems(call.out, designs, hasMore);
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto& place : _places) {
      const json world = WorldOf(place, *call.account);
      if (world["owner"]["id"] == id) worlds.push_back(WriteWorld(call, world["info"]));
    }
    const auto built = user::CreateUserWorlds(call.out, call.out.CreateVector(worlds));
    const auto rented = rentedBy(call, id, 0, Few, hasMore);
    return user::CreateGetUserCreationsResponse(call.out, items, made, built,
                                                user::CreateUserOwnedRooms(call.out, rented, hasMore));
  });
  _server.Answer([=](Call& call, const user::GetCreatedItemsRequest& request) {
    bool hasMore = false;
    const auto items = designsOf(call, request.user_id(), request.page() * PageSize, PageSize, hasMore);
    return user::CreateGetCreatedItemsResponse(call.out, items, hasMore);
  });
  // Gives the rentals of a user, as worlds. The rooms that somebody owns come from
  // GetRoomListRequest.
  _server.Answer([=](Call& call, const iso::GetUserRoomsRequest& request) {
    bool hasMore = false;
    const auto worlds = rentedBy(call, GetString(request.user_id()), request.page() * PageSize, PageSize, hasMore);
    return iso::CreateGetUserRoomsResponse(call.out, worlds, hasMore);
  });
  _server.Answer([roomsOf](Call& call, const iso::GetRoomListRequest& request) {
    auto rooms = roomsOf(call, GetString(request.user_id()));
    // Page 0 holds all the rooms and their number; any later page is empty and says 0.
    const int count = request.page() == 0 ? int(rooms.size()) : 0;
    if (request.page() > 0) rooms.clear();
    return iso::CreateGetRoomListResponse(call.out, call.out.CreateVector(rooms), count, false);
  });
  _server.Answer([this](Call& call, const room::CreateRoomRequest& request) {
    const std::string layout = GetString(request.layout_name());
    auto model =
        std::ranges::find_if(_places, [&](auto& place) { return place.room.value("layout_name", "") == layout; });
    // A layout that no place has still gives a room, made after the first place in the list.
    if (model == _places.end()) model = _places.begin();
    // The scene is copied because AddRoom grows the list that model points into, and model is not
    // used after this. AddRoom starts from the first place with that scene, puts the new one at
    // the back, and the request is laid over it there.
    AddRoom(std::string(model->scene), GetString(request.name()), *call.account);
    auto& place = _places.back();
    place.room["info"].update(
        {{"max_count", request.max_count()}, {"access_policy", int(request.access_policy())},
         {"content_language", GetString(request.content_language())}, {"subcategory_key", GetString(request.subcategory())},
         {"requires_18_plus", request.requires_18_plus()}});
    // The layout is kept as it was asked for, even if another place had to stand in as the model.
    // The next request for it then finds this room.
    place.room.update({{"room_description", GetString(request.room_description())}, {"layout_name", layout},
                       {"allows_spectating", request.allows_spectating()}});
    return room::CreateCreateRoomResponse(call.out, call.Embed<fbs::room::RoomAddress>(_tables.Write("fbs.room.RoomAddress", place.room["info"]["address"])));
  });
  _server.Answer([this](Call& call, const room::UpdateRoomProfileRequest& request) {
    auto& place = Find(GetString(request.room_id()));
    auto& info = place.room["info"];
    // Checked before anything is changed, so a refused request leaves the room as it was. A room
    // without an owner is refused to everybody.
    if (!info.contains("owner") || info["owner"]["id"] != call.account->id) throw Refusal{"This is somebody else’s room"};
    call.ObeyWord(GetString(request.name()));
    // These are taken as they come. GetString turns a missing text into an empty one, so a client
    // has to send the old values too if it wants to keep them.
    info.update({{"name", GetString(request.name())}, {"max_count", request.max_count()},
                 {"access_policy", int(request.access_policy())}, {"content_language", GetString(request.content_language())},
                 {"subcategory_key", GetString(request.directory_subcategory())}, {"is_home", request.is_home()},
                 {"requires_18_plus", request.requires_18_plus()},
                 {"music_disp_name", GetString(request.music_disp_name())}, {"music_url", GetString(request.music_url())}});
    auto change = [&](const char* picture, const flatbuffers::String* key) {
      // Pictures are different: without a key for an upload, the old address stays.
      if (key && key->size() > 0) info[picture] = _server.Address("/uploads/" + key->str());
    };
    change("media_url", request.thumbnail_file_key());
    change("image_url", request.image_file_key());
    // The address holds the name a second time, and both have to agree.
    info["address"]["display_name"] = info["name"];
    place.room["room_description"] = GetString(request.room_description());
    place.room["allows_spectating"] = request.allows_spectating();
    // Told after the last change, so that a profile fetched because of it is already the new one.
    _town.tellChange(place.id);
    return room::CreateUpdateRoomProfileResponse(call.out, WriteProfile(call, place));
  });
  _server.Answer([this](Call& call, const room::DeleteRoomRequest& request) {
    // A copy of the id, since the place is gone after erase_if and the town still has to be told
    // which room to close. The request may have named a scene, which Find turns into the id.
    const std::string id = Find(GetString(request.room_id())).id;
    std::erase_if(_places, [&](auto& place) { return place.id == id; });
    _town.closeRoom(id);
    return room::CreateDeleteRoomResponse(call.out);
  });
  _server.Answer(
      [](Call& call, const iso::PickupFurnitureRequest&) { return iso::CreatePickupFurnitureResponse(call.out); });
  _server.Answer([this](Call& call, const iso::ChangeRoomPrivilegeRequest& request) {
    auto& privileges = Find(GetString(request.room_id())).room["privileges"];
    const auto& member = call.Find(request.user_id());
    // The list is built anew without the member, who is added again only if a role is left. So a
    // repeated request does not list them twice, and one with both flags off removes them.
    json others = json::array();
    for (auto& each : privileges) {
      if (each["user"]["id"] != member.id) others.push_back(each);
    }
    if (request.is_designer() || request.is_moderator()) {
      others.push_back(
          {{"user", ToJson(member)}, {"is_designer", request.is_designer()}, {"is_moderator", request.is_moderator()}});
    }
    privileges = others;
    return iso::CreateChangeRoomPrivilegeResponse(call.out);
  });
  _server.Answer([this](Call& call, const iso::ModerateRoomRequest& request) {
    auto& banned = Find(GetString(request.room_id())).banned;
    // Only Ban and Unban touch the list. The request goes to the town whatever its action is,
    // after the list has been brought up to date.
    if (request.action() == iso::RoomModerationAction::Unban) banned.erase(GetString(request.user_id()));
    if (request.action() == iso::RoomModerationAction::Ban) banned.insert(GetString(request.user_id()));
    _town.moderate(request);
    return iso::CreateModerateRoomResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::GetBannedUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto& id : Find(GetString(request.room_id())).banned) {
      auto* account = _server.FindAccount(&Account::id, id);
      // Ids without an account are passed over, so fewer people may be listed than
      // banned_users_count says.
      if (account && request.page() == 0) users.push_back(call.User(*account));
    }
    return room::CreateGetBannedUsersResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([](Call& call, const iso::GetRoomDirectoryCategoriesRequest&) {
    using enum directory::DirectoryRoomCategory;
    std::vector<flatbuffers::Offset<iso::CategorySubcategoryMapping>> mappings;
    const std::pair<directory::DirectoryRoomCategory, std::vector<std::pair<const char*, const char*>>> all[] = {
        {Chat, {{"hangout", "Hangout"}, {"music", "Music"}, {"stories", "Stories"}}},
        {Games, {{"board-games", "Board games"}, {"hide-and-seek", "Hide and seek"}, {"quiz", "Quiz night"}}},
        {Trade, {{"market", "Flea market"}}},
        {Other, {{"study", "Study together"}}}};
    // Written from the inside out, first the texts, then the subcategories, then the mapping,
    // because FlatBuffers cannot begin a table within another.
    for (auto& [category, subcategories] : all) {
      std::vector<flatbuffers::Offset<directory::DirectoryRoomSubcategory>> names;
      for (auto& [key, name] : subcategories) {
        names.push_back(directory::CreateDirectoryRoomSubcategory(call.out, call.Text(key), call.Text(name)));
      }
      mappings.push_back(iso::CreateCategorySubcategoryMapping(call.out, category, call.out.CreateVector(names)));
    }
    return iso::CreateGetRoomDirectoryCategoriesResponse(call.out, call.out.CreateVector(mappings));
  });
}

// --- Worlds

void Places::AnswerWorlds() {
  _server.Answer([this](Call& call, const world::GetWorldProfileRequest& request) {
    json profile = WorldOf(Find(GetString(request.id())), *call.account);
    // For a rental, its info and its price take the place of the world's, while likes, follows and
    // all the rest stay those of the world. An unknown rental is refused.
    if (const std::string id = GetString(request.owned_room_id()); !id.empty()) {
      profile["info"] = FindOwned(id);
      profile["owned_room_price"] = profile["info"]["owned_room"]["monthly_host_price"];
    }
    return world::CreateGetWorldProfileResponse(
        call.out, call.Embed<fbs::world::WorldProfile>(_tables.Write("fbs.world.WorldProfile", profile)));
  });
  _server.Answer([this](Call& call, const world::GetFollowedWorldsRequestV2& request) {
    std::vector<flatbuffers::Offset<fbs::world::WorldProfile>> followed;
    for (auto& place : _places) {
      // find and not [], so that asking about somebody leaves no empty opinion behind.
      const auto opinion = _opinions.find({GetString(request.user_id()), place.id});
      if (request.page() > 0 || opinion == _opinions.end() || !opinion->second.follows) continue;
      // The worlds are those the named user follows, but the likes and favourites in them are the
      // reader's own.
      followed.push_back(call.Embed<fbs::world::WorldProfile>(
          _tables.Write("fbs.world.WorldProfile", WorldOf(place, *call.account))));
    }
    return world::CreateGetFollowedWorldsResponseV2(call.out, call.out.CreateVector(followed));
  });
  _server.Answer([this](Call& call, const world::FollowWorldRequest& request) {
    // The id has to be the place's own, as WorldOf looks opinions up by that. Under a scene name,
    // the follow would be stored but not shown.
    _opinions[{call.account->id, GetString(request.id())}].follows = request.follow();
    return world::CreateFollowWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::LikeWorldRequest& request) {
    // The new status replaces the old one. Going from 1 to 2 therefore takes the like away and
    // adds a dislike the next time WorldOf counts.
    _opinions[{call.account->id, GetString(request.id())}].liked = int(request.status());
    return world::CreateLikeWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const user::SetObjectFavoriteRequest& request) {
    const std::string id = GetString(request.object_id());
    const bool isFavorite = !request.unfavorite();
    // For a world the mark belongs to the account, for a room or a rental it goes into its own
    // JSON. Whatever is neither World nor Room is looked up as a rental.
    if (request.object_type() == user::ObjectFavoriteType::World) {
      _opinions[{call.account->id, id}].isFavorite = isFavorite;
    }
    else if (request.object_type() == user::ObjectFavoriteType::Room)
      Find(id).room["info"]["is_favorited"] = isFavorite;
    else FindOwned(id)["owned_room"]["is_favorited"] = isFavorite;
    return user::CreateSetObjectFavoriteResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::ReviewWorldRequest& request) {
    const std::string id = GetString(request.id());
    auto& opinion = _opinions[{call.account->id, id}];
    // Built like the ids in AddRoom, with the number of reviews at the end. An opinion remembers
    // one review, so a second one replaces it there, while both stay in _reviews.
    opinion.review = fmt::format("{:08x}{:016x}", Now(), _reviews.size());
    // Put in front, so that the newest is listed first. The like is copied as it stands now, and a
    // later change of mind does not alter the review.
    _reviews.insert(_reviews.begin(),
                    json{{"id", opinion.review}, {"type", "Text"}, {"author", {{"user", ToJson(*call.account)}}},
                         {"language", "en"}, {"text", GetString(request.content())}, {"world", Find(id).world["info"]},
                         {"world_review", {{"like_status", opinion.liked}, {"play_time", 600}}}});
    return world::CreateReviewWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::EditWorldReviewRequest& request) {
    for (auto& post : _reviews) {
      if (post["id"] == GetString(request.review_id())) post["text"] = GetString(request.content());
    }
    return world::CreateEditWorldReviewResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::GetWorldReviewsRequest& request) {
    std::vector<flatbuffers::Offset<fbs::feed::Post>> posts;
    for (auto& post : _reviews) {
      if (post["world"]["room_address"]["id"] == GetString(request.id())) {
        posts.push_back(call.Embed<fbs::feed::Post>(_tables.Write("fbs.feed.Post", post)));
      }
    }
    bool hasMore = false;
    // The client chooses the size. Page 2 of size 5 starts at 10, and hasMore is true if there are
    // more than 15 reviews.
    const auto page = PageOf(posts, size_t(request.page() * request.page_size()), size_t(request.page_size()), hasMore);
    return world::CreateGetWorldReviewsResponse(call.out, call.out.CreateVector(page), hasMore);
  });
  _server.Answer([](Call& call, const world::GetWorldReleaseNotesRequest& request) {
    constexpr int Versions = 33, Week = 7 * 24 * 3600;
    // Notes are made up on the spot, the newest first. Page 1 of size 10 runs from 10 to 19, which
    // are versions 1.23 down to 1.14. On page 3, end is cut to 33, so it gives 1.3 to 1.1 and says
    // that this was all.
    const int first = request.page() * request.page_size(), end = std::min(Versions, first + request.page_size());
    std::vector<flatbuffers::Offset<fbs::world::WorldReleaseNotes>> notes;
    for (int i = first; i < end; ++i) {
      const auto version = call.Text(fmt::format("1.{}", Versions - i));
      // The long text comes for 0, 3, 6 and so on, so that long and short notes are mixed.
      const auto text = call.Text(i % 3 ? "The door no longer sticks."
                                        : "A lamp was added. A lamp was removed. The cat has moved to the sofa, and "
                                          "the sofa has moved to the window, where the light is better. Nobody minds.");
      notes.push_back(fbs::world::CreateWorldReleaseNotes(call.out, Now() - Week * (i + 1), version, text));
    }
    return world::CreateGetWorldReleaseNotesResponse(call.out, call.out.CreateVector(notes), end < Versions);
  });
  _server.Answer([this](Call& call, const world::GetWorldFollowersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> users;
    // The people come from the world's own JSON and not from the opinions, and a world that names
    // none gives an empty list.
    for (auto& friendHere : Find(GetString(request.id())).world.value("active_friends", json::array())) {
      const auto account = call.Embed<fbs::user::User>(_tables.Write("fbs.user.User", friendHere));
      if (request.page() == 0) users.push_back(fbs::user::CreateUserStatus(call.out, account));
    }
    return world::CreateGetWorldFollowersResponse(call.out, call.out.CreateVector(users));
  });
}

// --- Rooms that are rented by the month

json& Places::FindOwned(const std::string& id) {
  // Only the rental's own id counts here, not its place or scene. Callers change the rental
  // through the reference, which should not be kept once _owned grows or shrinks.
  const auto found = std::ranges::find_if(_owned, [&](auto& info) { return info["owned_room"]["id"] == id; });
  if (found == _owned.end()) throw Refusal{"There is no such room"};
  return *found;
}

void Places::AnswerOwnedRooms() {
  constexpr int64_t Month = 30 * 24 * 3600;
  auto accessOf = [](const fbs::world::OwnedRoomAccess& access) {
    return json{{"all", access.all()},
                {"friends", access.friends()},
                {"followers", access.followers()},
                {"crew", access.crew()}};
  };
  _server.Answer([this, accessOf](Call& call, const world::CreateOwnedRoomRequest& request) {
    const auto& place = Find(GetString(request.world_id()));
    // A copy, so the rental brings along the looks of its world and also the room_address, by
    // which the directory lists it under that place.
    json info = place.world["info"];
    info["owned_room"] = {{"id", fmt::format("{:08x}{:016x}", Now(), _owned.size())},
                          {"title", GetString(request.title())},
                          {"language", GetString(request.language())},
                          {"max_users", request.max_users()},
                          {"access", accessOf(*request.access())},
                          {"owner", ToJson(*call.account)},
                          {"created_at", Now()},
                          {"expires_at", Now() + Month},
                          {"will_auto_renew", true},
                          {"description", GetString(request.description())},
                          {"monthly_host_price", request.price()},
                          {"requires_18_plus", request.requires_18_plus()}};
    // The copied numbers and friends are those of the world; a new rental begins with nobody in
    // it.
    info["active_users"] = 0;
    info["active_friends"] = 0;
    info["top_friends"] = json::array();
    _owned.push_back(info);
    return world::CreateCreateOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this, accessOf](Call& call, const world::UpdateOwnedRoomRequest& request) {
    auto& info = FindOwned(GetString(request.owned_room_id()));
    auto& owned = info["owned_room"];
    // An absent text, list or table is a null pointer in FlatBuffers, and then the old value
    // stays. max_users is a plain number, so 0 has to mean unchanged. requires_18_plus is taken
    // over each time.
    if (request.title()) owned["title"] = request.title()->str();
    if (request.language()) owned["language"] = request.language()->str();
    if (request.description()) owned["description"] = request.description()->str();
    if (request.subcategory_key()) owned["subcategory_key"] = request.subcategory_key()->str();
    if (request.access()) owned["access"] = accessOf(*request.access());
    if (request.max_users() > 0) owned["max_users"] = request.max_users();
    owned["requires_18_plus"] = request.requires_18_plus();
    if (request.moderator_ids()) {
      // A list that is sent replaces the old one entirely, so an empty one leaves the room without
      // moderators.
      owned["moderators"] = json::array();
      for (auto* id : *request.moderator_ids()) owned["moderators"].push_back(ToJson(call.Find(id)));
    }
    return world::CreateUpdateOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::RenewOwnedRoomRequest& request) {
    auto& info = FindOwned(GetString(request.owned_room_id()));
    auto& owned = info["owned_room"];
    // The client sends the price it has seen, and nothing is renewed if the stored one differs.
    if (request.price() != owned["monthly_host_price"]) throw Refusal{"The price is another now"};
    // Counted from the end of the rental or from now, whichever is later. With ten days left there
    // are forty afterwards; if it ran out five days ago, there are thirty from today.
    owned["expires_at"] = std::max(owned["expires_at"].get<int64_t>(), Now()) + Month;
    owned["will_auto_renew"] = true;
    return world::CreateRenewOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::CancelOwnedRoomRequest& request) {
    auto& info = FindOwned(GetString(request.owned_room_id()));
    // Only the renewal stops. The rental stays in the list, and its expires_at is not touched.
    info["owned_room"]["will_auto_renew"] = false;
    return world::CreateCancelOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::DeleteOwnedRoomRequest& request) {
    // Unlike the others this does not go through FindOwned, so an unknown id removes nothing and
    // is not refused.
    std::erase_if(_owned, [&](auto& info) { return info["owned_room"]["id"] == GetString(request.owned_room_id()); });
    return world::CreateDeleteOwnedRoomResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::BanUserRequest& request) {
    // This is the same list that ModerateRoomRequest fills, so bans made here also count in the
    // room's profile.
    Find(GetString(request.world_id())).banned.insert(GetString(request.user_id()));
    return world::CreateBanUserResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::UnbanUserRequest& request) {
    Find(GetString(request.world_id())).banned.erase(GetString(request.user_id()));
    return world::CreateUnbanUserResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::GetBannedUsersRequest& request) {
    std::vector<flatbuffers::Offset<world::BannedUser>> users;
    for (auto& id : Find(GetString(request.world_id())).banned) {
      if (auto* account = _server.FindAccount(&Account::id, id)) {
        users.push_back(world::CreateBannedUser(call.out, call.User(*account)));
      }
    }
    return world::CreateGetBannedUsersResponse(call.out, call.out.CreateVector(users));
  });
}

}  // namespace Vaziza::Loopback
