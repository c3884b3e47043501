/*
 * Answers requests for lists of rooms and worlds: the directory with its sections, the pages that
 * continue one section, flat lists and the search. The three Answer methods register lambdas with
 * _server; a lambda picks ids or places, often through ScenesOf, and has them written as
 * FlatBuffers into the builder of its Call. Strings, vectors and entries must be finished there
 * before the table that holds them. The languages a reader asked for and their reminders stay in
 * _languages and _reminders between requests, so one request shapes what later answers show.
 */
#include "loopback/town/Places.h"

#include "base/SearchText.h"
#include "base/Text.h"

namespace Vaziza::Loopback {

namespace directory = fbs::room::directory;
namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;
using nlohmann::json;

// An entry holds either the world as this account sees it or the room's info, never both; the 0
// leaves the world's field out.
flatbuffers::Offset<directory::DirectoryEntry> Places::WriteEntry(Call& call, const Place& place, bool asWorld) {
  const auto id = call.Text(place.id);
  if (asWorld) {
    return directory::CreateDirectoryEntry(call.out, id, WriteWorld(call, WorldOf(place, *call.account)["info"]));
  }
  return directory::CreateDirectoryEntry(call.out, id, 0, WriteInfo(call, place.id));
}

// Find takes the name of a scene as well as an id, so callers may pass either. The entries keep
// the order of the names, duplicates included.
Places::Entries Places::WriteEntries(Call& call, std::span<const std::string> scenes, bool asWorlds) {
  Entries entries;
  for (auto& scene : scenes) entries.push_back(WriteEntry(call, Find(scene), asWorlds));
  return entries;
}

flatbuffers::Offset<directory::DirectoryEntry> Places::WriteOpening(Call& call, const Place& place, int64_t starts,
                                                                   int64_t ends, std::string_view caption) {
  // The start is part of the key, so a reminder belongs to one showing and not to the next: a show
  // in opening-night that starts at 7200 is opening-night-7200. The reminder is looked up under
  // account id and key joined, just as the answer to SetContentNotificationRequest stores it.
  const std::string id = fmt::format("{}-{}", place.scene, starts);
  const bool isReminded = _reminders.contains(call.account->id + id);
  const std::string name = place.room["info"]["name"], picture = place.room["info"]["image_url"];
  const auto title = call.Text(name), image = call.Text(picture), text = call.Text(caption), key = call.Text(id);
  const auto info = WriteInfo(call, place.id);
  // The last number counts the reader in: 41 without a reminder, 42 with one.
  const auto opening = directory::CreateDirectoryExpiringLocation(call.out, title, starts, ends, image, 0, info, key,
                                                                  isReminded, text, 41 + isReminded);
  return directory::CreateDirectoryEntry(call.out, key, 0, 0, 0, 0, opening);
}

// Gives the ids, not the scenes, of the places that pass three tests: language, category and how
// many people are inside. A section that isn't in the table, such as all, takes places of every
// category, and a filter other than quiet or busy leaves out nothing. The order is that of
// _places, on which the pages cut from this list depend.
std::vector<std::string> Places::ScenesOf(const Account& reader, std::string_view section, std::string_view filter) const {
  const std::map<std::string_view, std::vector<std::string_view>> categories{
      {"hangout", {"Hangout", "Other"}}, {"shows", {"Gallery", "Megaevent", "Building"}}, {"games", {"Games"}},
      {"stories", {"RolePlaying"}}};
  const auto wanted = categories.find(section);
  constexpr int Few = 5;
  const auto languages = _languages.find(reader.id);
  // Without chosen languages everything is wanted. A place with isTowns set and no chosen language
  // passes whatever the reader asked for, and owners see their own rooms in any language. A room
  // that names no language counts as en.
  const auto isWanted = [&](const Place& place) {
    if (languages == _languages.end() || languages->second.empty() || (place.isTowns && !place.hasChosenLanguage)) return true;
    return IsOwner(place, reader) || std::ranges::count(languages->second, place.room["info"].value("content_language", "en")) > 0;
  };
  std::vector<std::string> scenes;
  for (auto& place : _places) {
    if (!isWanted(place)) continue;
    const std::string category = place.room["info"].value("category", "Other");
    if (wanted != categories.end() && std::ranges::count(wanted->second, category) == 0) continue;
    // Five people are still quiet and the sixth makes a place busy, so a place falls under exactly
    // one of the two filters.
    const int count = _neighbours.countPeople(place.id);
    if ((filter == "quiet" && count > Few) || (filter == "busy" && count <= Few)) continue;
    scenes.push_back(place.id);
  }
  return scenes;
}

// The parts of a directory, in their order.
class Places::Sections {
 public:
  using Type = directory::DirectorySectionType;

  // Keeps a reference to the call, so it may not outlive the request.
  explicit Sections(Call& call) : _call(call) {}
  // Writes the section at once and keeps its offset for Write. The entries must come from the same
  // call, as an offset means nothing in another builder. With an empty next the page id is left
  // out, so the section names no further page.
  void Add(Type type, std::string_view id, std::string_view title, const Entries& entries, std::string_view next = {}) {
    std::vector<flatbuffers::Offset<directory::DirectoryFilter>> filters;
    if (id == "all") {
      // These keys come back as the filter of a GetDirectorySectionRequest and reach ScenesOf,
      // which knows quiet and busy; all_default matches neither and so narrows nothing.
      for (auto [key, name] : {std::pair("all_default", "All"), std::pair("quiet", "Quiet"),
                               std::pair("busy", "Busy")}) {
        filters.push_back(directory::CreateDirectoryFilter(_call.out, _call.Text(key), _call.Text(name)));
      }
    }
    const auto all = _call.out.CreateVector(entries);
    const auto key = _call.Text(id), name = _call.Text(title), page = next.empty() ? 0 : _call.Text(next);
    _sections.push_back(directory::CreateDirectorySection(_call.out, type, key, name, 0, all, page, false,
                                                          _call.out.CreateVector(filters)));
  }
  // To be called after the last Add, as the vector holds just the sections added so far.
  auto Write() const { return _call.out.CreateVector(_sections); }

 private:
  Call& _call;
  std::vector<flatbuffers::Offset<directory::DirectorySection>> _sections;
};

// What is in _worlds comes first, then five places of the town that are written as worlds too.
// ReadWorlds has to run before the loop that goes through _worlds.
void Places::AddWorlds(Call& call, Sections& sections) {
  ReadWorlds();
  std::vector<std::string> worlds;
  for (auto& place : _worlds) worlds.push_back(place.id);
  for (auto* scene : {"lemonade-beach", "lemon-garden", "arcade-midnight", "opening-night", "house-concert"}) {
    worlds.emplace_back(scene);
  }
  sections.Add(directory::DirectorySectionType::HorizontalPages, "worlds", "Worth a journey", WriteEntries(call, worlds, true));
}

// The order of the Add calls is the order in which the sections are sent. The known places are the
// one section that is left out when it is empty.
void Places::AddTravel(Call& call, Sections& sections) {
  using enum directory::DirectorySectionType;
  constexpr int64_t Minute = 60, Hour = 3600;
  // When what goes on now ends, in a course of events that are that long.
  const auto nextTurn = [](int64_t seconds) { return (SecondsNow() / seconds + 1) * seconds; };
  const int64_t show = nextTurn(2 * Hour), fire = nextTurn(30 * Minute);
  const int64_t concert = JsonTables::NextHour(21, SecondsNow() - Hour);  // or it has begun
  // Show and fire are ends, so the starts are counted back from them. The beach stays open for an
  // hour after its half hour: with fire at 5400 it runs from 3600 to 9000. A start doesn't move
  // during its turn, which keeps the key and so the reminder stable.
  sections.Add(Carousel, "open", "",
               {WriteOpening(call, Find("opening-night"), show - 2 * Hour, show, "One more time, louder"),
                WriteOpening(call, Find("lemonade-beach"), fire - 30 * Minute, fire + Hour,
                             "The tide is out, the lemons are in"),
                WriteOpening(call, Find("house-concert"), concert, concert + Hour, "The piano purrs")});
  std::vector<std::string> now;
  for (auto* scene : {"corner-cafe", "housewarming", "roof-at-dusk", "vinyl-evening", "marshmallow-night"}) {
    // Find turns the names into ids, because the loop below erases by id; with bare names a place
    // could appear twice.
    now.push_back(Find(scene).id);
  }
  for (auto& place : _places) {  // these are to be found
    if (BoostsOf(place.id).empty() && !_neighbours.isLive(place.id)) continue;
    // Places that are boosted or live go to the front, each before the last: if A and then B of
    // _places qualify, the list begins with B, A. Erasing first avoids a duplicate when the place
    // was one of the five above.
    std::erase(now, place.id);
    now.insert(now.begin(), place.id);
  }
  sections.Add(List, "now", "", WriteEntries(call, now));
  constexpr size_t Recent = 4;
  Entries known;
  for (auto& id : VisitedBy(*call.account)) {
    // Places that are gone don't use up one of the four, so later ones in the list move up. A
    // place whose room is null is a world and has to be written as one.
    const auto* place = known.size() < Recent ? TryFind(id) : nullptr;  // the room may be gone
    if (place) known.push_back(WriteEntry(call, *place, place->room.is_null()));
  }
  if (!known.empty()) sections.Add(Compact, "known", "Where you have been", known);
  AddWorlds(call, sections);
  auto& garden = Find("lemon-garden");
  const std::string picture = garden.room["info"]["image_url"];
  const auto party = directory::CreateDirectoryBannerEntry(call.out, 0, WriteInfo(call, garden.id));
  const auto banner = directory::CreateDirectoryBanner(
      call.out, directory::DirectoryBannerType::Header, call.Text(picture), 0, call.Text("Sven’s garden party"),
      call.Text("Bring a chair"), 0, int32_t(show), 0, call.out.CreateVector(std::vector{party}));
  sections.Add(List, "party", "", {directory::CreateDirectoryEntry(call.out, call.Text("party"), 0, 0, banner)});
  const auto everywhere = ScenesOf(*call.account, "all", "");
  const auto all = WriteEntries(call, std::span(everywhere).first(PageSize));
  // The next page begins at PageSize, written as text: it comes back as page_id, and AnswerLists
  // parses it as the index to go on from.
  sections.Add(List, "all", "All rooms", all, fmt::to_string(PageSize));
}

// Rooms are furnished like their world.
Places::Entries Places::WriteRented(Call& call, const std::function<bool(const json& info)>& isWanted) {
  Entries rented;
  for (auto& info : _owned) {
    if (!isWanted(info)) continue;
    // The key is the id of the rented room and not of its world, as several rooms may be rented in
    // one world.
    rented.push_back(directory::CreateDirectoryEntry(call.out, call.Text(info["owned_room"]["id"].get<std::string>()),
                                                     WriteWorld(call, info)));
  }
  return rented;
}

void Places::AnswerDirectory() {
  _server.Answer([this](Call& call, const room::GetDirectoryRequest& request) {
    using enum directory::DirectorySectionType;
    Sections sections(call);
    std::vector<flatbuffers::Offset<directory::DirectorySectionFilter>> filters;
    const std::string here = GetString(request.placement_id());
    // A missing list leaves the earlier choice alone, while an empty one clears it and so brings
    // back all languages. This stands before the switch, because AddTravel calls ScenesOf, which
    // reads the choice.
    if (const auto* wanted = request.content_languages()) {
      auto& languages = _languages[call.account->id];
      languages.clear();
      for (auto* language : *wanted) languages.push_back(language->str());
    }
    switch (request.placement()) {
      case room::RoomDirectoryPlacement::Travel:
        AddTravel(call, sections);
        for (auto [id, name] : {std::pair("hangout", "Hangout"), std::pair("shows", "Shows"),
                                std::pair("games", "Games"), std::pair("stories", "Stories")}) {
          filters.push_back(directory::CreateDirectorySectionFilter(call.out, call.Text(id), call.Text(name)));
        }
        break;
      case room::RoomDirectoryPlacement::StarterRooms: {
        const std::vector<std::string> first{"housewarming", "corner-cafe", "roof-at-dusk",
                                             "vinyl-evening", "lemon-garden", "marshmallow-night"};
        sections.Add(List, "first", "", WriteEntries(call, first));
        AddWorlds(call, sections);
        break;
      }
      case room::RoomDirectoryPlacement::OwnedRooms:
      case room::RoomDirectoryPlacement::WorldTop: {
        // Compared by scene and not by id, since a furnished rented room has a place of its own
        // beside the one it is modelled on. The list holds the rooms rented in that scene, whoever
        // owns them, except expired ones.
        const std::string scene = Find(here).scene;
        const auto rented = WriteRented(call, [&](auto& info) {
          const bool isExpired = info["owned_room"].value("is_expired", false);
          return !isExpired && Find(info["room_address"]["id"].template get<std::string>()).scene == scene;
        });
        const auto* title = request.placement() == room::RoomDirectoryPlacement::WorldTop ? "All rooms" : "";
        if (!rented.empty()) sections.Add(List, "rented", title, rented);
        break;
      }
      case room::RoomDirectoryPlacement::WorldBottom: {
        std::vector<std::string> others;
        for (auto& place : _places) {
          // The place the reader is in is left out without taking up one of the four.
          if (place.id != here && others.size() < 4) others.push_back(place.id);
        }
        sections.Add(Compact, "others", "More places", WriteEntries(call, others, true));
        break;
      }
      // Any other placement gets an answer without sections or filters, not a refusal.
      default: break;
    }
    const auto all = sections.Write();
    return room::CreateGetDirectoryResponse(call.out, all, call.out.CreateVector(filters));
  });
  _server.Answer([this](Call& call, const user::SetContentNotificationRequest& request) {
    // The content id is the key that WriteOpening gave its entry. Both methods must join it to the
    // account id in the same way, or isReminded would never be true.
    const std::string key = call.account->id + GetString(request.content_id());
    if (request.enabled()) _reminders.insert(key);
    else _reminders.erase(key);
    return user::CreateSetContentNotificationResponse(call.out);
  });
}

// What a section goes on with, and the older directories, which are one list each.
void Places::AnswerLists() {
  _server.Answer([this](Call& call, const room::GetDirectorySectionRequest& request) {
    const std::string section = GetString(request.section_id());
    if (section == "my_owned_room_subscriptions") {
      // Unlike the lists in AnswerDirectory this one keeps expired rooms, so owners still find
      // them and can renew.
      const auto isOwn = [&](auto& info) { return info["owned_room"]["owner"]["id"] == call.account->id; };
      return room::CreateGetDirectorySectionResponse(call.out, call.out.CreateVector(WriteRented(call, isOwn)));
    }
    const std::string filter = request.filters() && request.filters()->size() ? request.filters()->Get(0)->str() : "";
    // A page_id that is missing or no number starts at the beginning. Otherwise it is the index of
    // the first place, not the number of a page.
    const size_t first = Parse<size_t>(GetString(request.page_id())).value_or(0);
    bool hasMore = false;
    const auto scenes = PageOf(ScenesOf(*call.account, section, filter), first, PageSize, hasMore);
    const std::map<std::string_view, std::vector<std::string>> worlds{{"hangout", {"harbour"}}, {"games", {"roofs"}}};
    // The world leads the first page and stands outside the count, so that page may hold one entry
    // more than PageSize and the next index isn't shifted.
    const auto known = first == 0 ? worlds.find(section) : worlds.end();
    auto places = known != worlds.end() ? WriteEntries(call, known->second, true) : Entries();
    for (auto& room : WriteEntries(call, scenes)) places.push_back(room);
    const auto entries = call.out.CreateVector(places);
    const auto next = hasMore ? call.Text(fmt::to_string(first + PageSize)) : 0;
    return room::CreateGetDirectorySectionResponse(call.out, entries, next);
  });
  _server.Answer([this](Call& call, const iso::GetRoomDirectoryRequestV4& request) {
    bool hasMore = false;
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    // Here the client counts pages and not places, hence the factor. The languages chosen in
    // AnswerDirectory apply to this list too.
    for (auto& id : PageOf(ScenesOf(*call.account, "all", ""), request.page() * PageSize, PageSize, hasMore)) {
      rooms.push_back(WriteInfo(call, id));
    }
    return iso::CreateGetRoomDirectoryResponseV4(call.out, call.out.CreateVector(rooms));
  });
  _server.Answer([this](Call& call, const world::GetFeaturedWorldsRequest& request) {
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto scene : {"harbour", "roofs", "lemonade-beach", "lemon-garden", "opening-night"}) {
      // The whole list is on page 0; later pages are empty, so a client that keeps turning comes
      // to an end.
      if (request.page() == 0) worlds.push_back(WriteWorld(call, WorldOf(Find(scene), *call.account)["info"]));
    }
    return world::CreateGetFeaturedWorldsResponse(call.out, call.out.CreateVector(worlds));
  });
}

void Places::AnswerSearch() {
  // What somebody says of a place may have been read in another language than it was written in.
  auto tells = [this](const Call& call, const std::string& name, const std::string& about, std::string_view text) {
    // Without an interpretation just the original words are searched. Name, description and
    // interpretation are joined into one text, and both sides go through ToSearchText, so they are
    // compared in the same form.
    const auto read = _server.Interpret(about, call.language).value_or("");
    return ToSearchText(fmt::format("{} {} {}", name, about, read)).contains(ToSearchText(text));
  };
  // Gives pointers into _places, to be used up within one answer and not kept. The answers below
  // hold copies of find and tells, as they run after AnswerSearch has returned.
  auto find = [this, tells](const Call& call, std::string_view text) {
    std::vector<const Place*> found;
    for (auto& place : _places) {
      const std::string name = place.room["info"]["name"], about = place.room.value("room_description", "");
      if (tells(call, name, about, text)) found.push_back(&place);
    }
    return found;
  };
  // The newer search knows no rooms yet, the older one all of them.
  _server.Answer(
      [](Call& call, const iso::SearchRoomsRequestV3&) { return iso::CreateSearchRoomsResponseV3(call.out); });
  _server.Answer([this, find](Call& call, const iso::SearchRoomsRequestV2& request) {
    constexpr size_t Recent = 5;
    const std::string text(Trim(GetString(request.text())));
    call.ObeyWord(text);
    std::vector<flatbuffers::Offset<fbs::room::RoomInfo>> rooms;
    if (text.empty()) {
      // Without a text the answer is up to five visited rooms, on the first page alone. They go
      // into the second vector of the response, while what a search finds goes into the first.
      if (request.page() == 0) {
        for (auto& id : RoomsVisitedBy(*call.account, Recent)) rooms.push_back(WriteInfo(call, id));
      }
      return iso::CreateSearchRoomsResponseV2(call.out, 0, call.out.CreateVector(rooms));
    }
    bool hasMore = false;
    // The page is widened before the multiplication, so that a high number doesn't overflow a
    // narrower type.
    for (auto* place : PageOf(find(call, text), size_t(request.page()) * PageSize, PageSize, hasMore)) {
      rooms.push_back(WriteInfo(call, place->id));
    }
    return iso::CreateSearchRoomsResponseV2(call.out, call.out.CreateVector(rooms));
  });
  _server.Answer([this, find, tells](Call& call, const world::SearchWorldsRequest& request) {
    const std::string text(Trim(GetString(request.text())));
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    if (text.empty()) {
      for (auto& id : VisitedBy(*call.account)) {
        const auto* place = request.page() == 0 && worlds.size() < PageSize ? TryFind(id) : nullptr;
        if (place) worlds.push_back(WriteWorld(call, WorldOf(*place, *call.account)["info"]));
      }
      std::vector<flatbuffers::Offset<flatbuffers::String>> tags;
      for (auto* english : {"lamp", "lemon", "piano", "cake", "tea"}) {
        // A word is suggested if a search for it would find something. It is put into the reader's
        // language first and then sought with the same find that serves real searches; a word
        // without an interpretation stays English.
        const auto word = _server.Interpret(english, call.language).value_or(english);
        if (!find(call, word).empty()) tags.push_back(call.Text(word));  // what is told of them may bend the word
      }
      const auto suggested = call.out.CreateVector(tags);
      return world::CreateSearchWorldsResponse(call.out, 0, suggested, false, call.out.CreateVector(worlds));
    }
    bool hasMore = false;
    const auto found = PageOf(find(call, text), size_t(request.page()) * PageSize, PageSize, hasMore);
    // Worlds stand outside the paging: those that match are put before the places of page 0, which
    // may therefore exceed PageSize, and later pages skip them. What hasMore says is about the
    // places alone.
    for (auto& place : _worlds) {
      const json world = WorldOf(place, *call.account);
      const std::string name = world["info"]["room_address"]["display_name"], about = place.world.value("description", "");
      if (request.page() > 0 || !tells(call, name, about, text)) continue;
      worlds.push_back(WriteWorld(call, world["info"]));
    }
    for (auto* place : found) worlds.push_back(WriteWorld(call, WorldOf(*place, *call.account)["info"]));
    return world::CreateSearchWorldsResponse(call.out, call.out.CreateVector(worlds), 0, hasMore);
  });
  _server.Answer([this](Call& call, const world::GetWorldsRequest& request) {  // of somebody: "user_id:..."
    // Without a colon find gives npos, and npos + 1 wraps to 0, so owner equals the whole section
    // and the list isn't narrowed. With user_id:ab12 owner is ab12, and just the worlds whose
    // owner has that id stay.
    const std::string section = GetString(request.section_id()), owner = section.substr(section.find(':') + 1);
    std::vector<flatbuffers::Offset<fbs::world::WorldInfo>> worlds;
    for (auto* all : {&_worlds, &_places}) {
      for (auto& place : *all) {
        const json world = WorldOf(place, *call.account);
        const bool isWanted = owner == section || (world.contains("owner") && world["owner"]["id"] == owner);
        if (isWanted && request.page() == 0) worlds.push_back(WriteWorld(call, world["info"]));
      }
    }
    return world::CreateGetWorldsResponse(call.out, call.out.CreateVector(worlds));
  });
}

}  // namespace Vaziza::Loopback
