/*
 * Builds the town out of stored people, rooms and worlds, and joins the parts that serve it, such
 * as the inbox, the shop and the crews. These parts do not know each other: each gets callbacks
 * that lead back through Town to whichever part has the answer. A thread then calls Live through
 * the server several times a second. The rest finds places and homes for visitors, writes rooms
 * and avatars for clients, and moves people aside when furniture changes. Positions are kept with
 * z counted from the opposite edge to that of the furniture, hence the many subtractions from the
 * depth.
 */
#include "loopback/town/Town.h"

#include "base/Json.h"
#include "core/ObjectId.h"
#include "loopback/town/Doors.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// A missing name gives an empty list, so people without certain lines need no entry for them.
std::vector<std::string> ReadLines(const json& from, std::string_view name) {
  const auto found = from.find(name);
  return found == from.end() ? std::vector<std::string>() : found->get<std::vector<std::string>>();
}

fbs::geometry::IsoDirection DirectionOf(const std::string& name) {
  const std::string_view names[] = {"front-right", "front-left", "back-right", "back-left"};
  const auto found = std::ranges::find(names, name);
  // The position in the list is the value, so "back-left" becomes 3. Unknown and empty names
  // become 0, the same as "front-right".
  return fbs::geometry::IsoDirection(found == std::end(names) ? 0 : found - names);
}

}  // namespace

Town::Town(Server& server, std::filesystem::path content)
    : _server(server), _rooms(std::move(content), server.Address("/content/legacy/")) {
  server.KnowLanguages(_rooms.Pictures() / "server/languages");
  // People come before places, because the guests of a place are looked up in _people and point to
  // its entries.
  ReadPeople();
  ReadPlaces();
  // Kept before the parts below add their own answers, so that the destructor can put the former
  // ones back.
  _others = server.Answers();
  const auto later = [this](double seconds, std::function<void()> action) { Later(seconds, std::move(action)); };
  // Many callbacks here reach for parts that are made further down. They must not be called before
  // those exist, unless they check for it as countPeople does with _worlds.
  _records.emplace(server, _rooms, Describe());
  _feed.emplace(server, _rooms, Feed::Neighbours{
      .hearPost = [this](auto& author, auto& postId) { Admire(author, postId); },
      .hearComment = [this](auto& by, auto& authorId, auto& postId, auto& text) {
        AnswerComment(by, authorId, postId, text);
      }});
  _inbox.emplace(server, _rooms, Inbox::Talk{
      .answerOf = [this](auto& userId, auto& text, auto& said) { return AnswerOf(userId, text, said); },
      .answerInvitation = [this](auto& userId, auto& roomId) { return AnswerInvitation(userId, roomId); },
      .later = later,
      .roomOf = [this](auto& id) { return _records->InfoOf(id); },
      .worldOf = [this](auto& id) { return _records->InfoOfWorld(id); },
      .newsOf = [this](auto& account) {
        return Inbox::Talk::News{_gifts->CountUnopened(account), _market->CountUnpaid(account), _shop->FindNew(account)};
      },
      .isInvitedToCrew = [this](auto& account, auto& crewId) { return _crews->IsInvited(account, crewId); }});
  _belongings.emplace(server, _rooms);
  _channels.emplace(server);
  _calls.emplace(server, *_inbox, Calls::Neighbours{
      .isResident = [this](auto& userId) { return std::ranges::find(_people, userId, &Person::id) != _people.end(); },
      .findPeople = [this](auto& who, auto& name) { return _accounts->FindByName(who, name); },
      .greeting = GreetingInCall,
      .later = later});
  _accounts.emplace(server, _rooms, People::Neighbours{
      .postsOf = [this](auto& call, auto& userId) { return _feed->WriteLatestOf(call, userId); },
      .postNow = [this](auto& reader, auto& postId) { return _feed->NowOf(reader, postId); },
      .partnersOf = [this](auto& account) { return _inbox->PartnersOf(account); },
      .isMember = [this](auto& account) { return _shop->IsMember(account); },
      .soldBy = [this](auto& account) { return _market->UnpaidOf(account); },
      .earnedBy = [this](auto& account) { return _machines->EarningsOf(account); }});
  _closet.emplace(server, _rooms, *_belongings);
  // A change of clothes shows in every world crowd first. The event for rooms follows if the
  // account stands in one, and goes to the others there.
  _closet->OnDressed = [this](const Call& call) {
    const auto& account = *call.account;
    for (auto& crowd : _worlds->All()) crowd->ShowLook(account);
    const auto* place = PlaceOf(account);
    if (!place) return;
    TellOthers(call, *place, [&](Call& other) {
      return room::CreateAvatarChangedEvent(other.out, other.Text(account.id), other.Outfit(account.outfit), other.PetOf(account));
    });
  };
  _shop.emplace(server, _rooms, *_belongings, Shop::Neighbours{
      .ownerOf = [this](auto& roomId) {
        const auto* place = FindPlace(roomId);
        return place ? place->ownerId : "";
      },
      .beginPass = [this](auto& account, auto& product) { return _seasons->BeginPass(account, product); },
      .noteTip = [this](auto& from, auto& to, auto tip) { _inbox->NoteTip(from.id, to.id, std::move(tip)); }});
  // Set after the shop exists, since the shop itself needs the belongings to be built. The two
  // depend on each other, and this callback closes the circle.
  _belongings->IsMember = [this](auto& account) { return _shop->IsMember(account); };
  _seasons.emplace(server, _rooms, *_belongings);
  _gifts.emplace(server, _rooms, *_belongings, [this](auto& from, auto& to) {
    _inbox->NoteGift(from.id, to.id);
    Thank(from, to);
  });
  Crews::Neighbours crews{.hearTeam = [this](auto& team) { _inbox->KeepCrew(team.crew, team.members); }, .later = later, .people = {}};
  for (auto& person : _people) crews.people.push_back(person.id);
  _crews.emplace(server, _rooms, std::move(crews));
  server.KnowCrews([this](auto& account) {
    const auto team = _crews->TeamOf(account);
    // Null stands for an account without a team.
    return team ? team->crew : json();
  });
  _events.emplace(server, _rooms, *_belongings, *_crews);
  _events->OnRemark = [this](const Account& to, const std::string& by, const std::string& text) {
    auto* place = PlaceOf(to);
    if (!place) return;
    // The remark comes two seconds later, and only then is it checked whether the speaker is still
    // a guest of the place and whether the same text is among the last 40 things said. Checking at
    // once would miss what happens in between.
    Later(2, [=, this] {
      const bool isNews = std::ranges::count(_said | std::views::reverse | std::views::take(40), text) == 0;
      if (place->FindGuest(by) && isNews) Say(*place, by, text);
    });
  };
  _events->OnChange = [this](auto& hosts) { MakeWayForEvent(hosts); };
  _market.emplace(server, _rooms, *_belongings, later);
  _trades.emplace(server, _rooms, *_belongings, *_inbox, later);
  _machines.emplace(server, _rooms, *_belongings, DescribeToMachines());
  _worlds.emplace(server, _rooms.Pictures(), WorldCrowd::Talk{
      .answerOf = [this](auto& userId, auto& text, auto& said) { return AnswerOf(userId, text, said); },
      .later = later,
      .hearVerdict = [this](auto& place, auto& verdict) {
        const auto* account = _server.FindAccount(&Account::id, verdict.userId);
        // A verdict with no positive length lasts forever.
        const int seconds = verdict.seconds > 0 ? verdict.seconds : Places::Forever;
        // A ban is recorded by user id and needs no account here. Any other action is told to the
        // account as a mute until the given time, and is dropped if there is no such account.
        if (verdict.action == fbs::game::WorldModerationAction::Ban) _records->Ban(verdict.userId, place, seconds);
        else if (account) TellMuted(*account, Clock::Current().UtcNow() + std::chrono::seconds(seconds));
      }}, &*_channels);
  _worlds->NameOf = [this](auto& world) { return _records->NameOfWorld(world); };
  _worlds->LetIn = [this](auto& call, auto& world, auto& instance, auto& entry) {
    auto rented = _records->LetIntoWorld(call, world, instance, entry);
    // People gather for a visitor only when LetIntoWorld gave nothing back, so rented instances do
    // not draw the residents in.
    if (!rented) GatherIn(world, *call.account);
    return rented;
  };
  _worlds->HearEntry = [this](auto& call, auto& instance, auto& address) {
    // Leaving goes first, while the account still belongs to its former place. The address and the
    // screen of the new one are written after it.
    if (PlaceSeenBy(*call.account)) Leave(*call.account);  // where another device of theirs still is
    call.account->room = address;                          // also while it still loads
    _screens[call.account->id][call.session] = {instance, Clock::Current().UtcNow()};
    LetComeAlong(call, address);
  };
  // Needs both the people and the world crowds, so it cannot move up to the other reading.
  SettleWorlds();
  GoAbout();
  server.WelcomeEach([this](Account& account) { Welcome(account); });
  Answer();
  LetGoodsCome();
  WatchDeeds();
  // Started last, because Live may use everything made above. It waits 200 milliseconds between
  // rounds, so there are at most five a second, each run through Exclusively.
  _life = std::jthread([this](std::stop_token stop) {
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      _server.Exclusively([this] { Live(); });
    }
  });
}

// Nobody calls it any more, from either side.
Town::~Town() {
  // Assigning an empty thread asks the old one to stop and waits for it to end. Were this not
  // first, Live could still run while the callbacks and members go away.
  _life = {};
  // These callbacks hold this Town, so the server, which outlives it, has to let go of them.
  _server.HearWhoIsGone(nullptr);
  _server.KnowCrews(nullptr);
  _server.LetHappen(GoodsDeed, nullptr);
  _server.WelcomeEach(nullptr);
  _server.RestoreAnswers(std::move(_others));
}

// --- Who and what there is

std::vector<Worn> Town::ReadOutfit(const json& outfit) {
  std::vector<Worn> worn;
  for (auto& piece : outfit.at("entities")) {
    // A piece without a palette gets colour 0, but one without a descriptor throws.
    worn.push_back({piece.at("descriptor_id"), int8_t(piece.value("active_palette", 0))});
  }
  return worn;
}

void Town::ReadPeople() {
  const auto talk = ParseJson(_rooms.Read("town", "talk.json"));
  _remarks = talk.at("remarks");
  _together = talk.at("together");
  _petsDo = talk.at("pets");
  _greetedBy = ReadLines(talk, "greeted_by");
  _leftBy = ReadLines(talk, "left_by");
  JsonTables tables;
  for (auto& entry : ParseJson(_rooms.Read("town", "people.json"))) {
    if (!entry.contains("fbs.user.Profile")) continue;
    const auto& user = entry["fbs.user.Profile"]["user_status"]["user"];
    Person person{.key = entry.at("key"), .id = user.at("id"), .username = user.at("username"),
                  .displayName = user.value("display_name", "")};
    // Entries without an outfit are left out of the town altogether, even if talk.json has lines
    // for them.
    if (!user.contains("outfit")) continue;
    person.outfit = ReadOutfit(user["outfit"]);
    if (user.contains("pet")) person.pet = tables.Write("fbs.character.CharacterEntity", user["pet"]);
    for (auto& speaker : talk.at("people")) {
      // Lines are matched by key. Somebody without a match stays in the town with no greetings,
      // answers or plan for the day.
      if (speaker.at("key") != person.key) continue;
      person.greets = ReadLines(speaker, "greets");
      person.goodbyes = ReadLines(speaker, "goodbyes");
      person.alone = ReadLines(speaker, "alone");
      person.likesTo = speaker.value("likes_to", "");
      for (auto& stay : speaker.at("day")) person.day.emplace_back(stay.at("from_hour"), stay.value("room", ""));
      person.answers = speaker.at("answers").get<decltype(person.answers)>();
    }
    _people.push_back(std::move(person));
  }
  // The cat lives with somebody else each day.
  const auto weekday = std::chrono::weekday(std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow()));
  std::map<std::string, std::string> pets;
  for (auto& person : _people) {
    if (person.pet.empty()) continue;
    const auto* pet = flatbuffers::GetRoot<fbs::character::CharacterEntity>(person.pet.data());
    // Every pet is first taken from its stored owner and kept by its kind, leaving all owners
    // without one until the loop below hands them out. The kind is copied as the key, since the
    // bytes it is read from move away.
    pets[pet->descriptor_id()->str()] = std::exchange(person.pet, {});
  }
  for (auto& pet : _petsDo) {
    const auto& with = pet.at("with");
    // ISO weekdays run from 1 for Monday, so the list starts on Monday and repeats within the
    // week. With three names, Thursday gives (4 - 1) % 3 = 0, the first again, and Sunday gives 6
    // % 3 = 0 as well.
    const auto owner = std::ranges::find(_people, with[(weekday.iso_encoding() - 1) % with.size()].get<std::string>(), &Person::id);
    const std::string kind = pet.at("pet");
    if (owner == _people.end()) continue;
    if (!pets.contains(kind)) {
      // A kind that no resident came with is made up here. The end of its stack id is the length
      // of the kind in four hex digits, so a kind of 11 letters ends in 000b.
      pets[kind] = tables.Write("fbs.character.CharacterEntity",
                                {{"descriptor_id", kind}, {"behavior_type", "FollowOwnerBehavior"}, {"behavior", json::object()},
                                 {"character_info", {{"stack_id", "63b0cd00000000000000" + fmt::format("{:04x}", kind.size())},
                                                     {"name", pet.at("name")}, {"default_name", pet.at("name")},
                                                     {"traits", {{"entities", {{{"descriptor_id", kind + "-nametag-plain"}}}}}}}}});
    }
    // Whoever got a pet earlier in this loop keeps it, and a second one for the same day is not
    // given.
    if (owner->pet.empty()) owner->pet = pets[kind];
  }
  // Those who try the client out have the face of somebody here, the clothes of somebody else, and colours of their own.
  struct Mixture {
    const char *name, *face, *clothes;
    int8_t hair, top;
  };
  static const std::set<std::string_view> face{"body", "freckles", "eyes", "brows", "lashes", "nose", "mouth", "beard", "blush"};
  for (auto& [name, faceOf, clothesOf, hair, top] :
       {Mixture{"ada", "juno", "sam", 1, 1}, {"ben", "pablo", "theo", 4, 3}, {"cleo", "priya", "clara", 11, 2},
        {"dora", "freya", "zoe", 3, 4}, {"rich", "olga", "grace", 6, 5}}) {
    auto* account = _server.FindAccount(&Account::username, name);
    // An account that already wears something is left alone, so a chosen outfit is not
    // overwritten.
    if (!account || !account->outfit.empty()) continue;
    for (auto& person : _people) {
      // A copy, because it is recoloured and moved away while the resident keeps the original.
      for (auto piece : person.outfit) {
        const auto slot = piece.item.substr(0, piece.item.find('-'));
        // The slot is the name up to the first dash, or all of it without one. For ada, a piece in
        // the slot "eyes" is taken from juno, and one in "top" from sam. Hair is not in the set of
        // the face, so it comes with the clothes, though its colour is shared with brows, lashes
        // and beard.
        if (person.key != (face.contains(slot) ? faceOf : clothesOf)) continue;
        if (slot == "hair" || slot == "brows" || slot == "lashes" || slot == "beard") piece.color = hair;
        if (slot == "top" || slot == "dress") piece.color = top;
        account->outfit.push_back(std::move(piece));
      }
    }
  }
}

void Town::ReadPlaces() {
  for (auto& entry : ParseJson(_rooms.Read("town", "rooms.json"))) {
    const std::string scene = entry.at("scene");
    const auto& info = entry.at("fbs.room.RoomProfile").at("info");
    Place place{.key = scene, .id = info.at("address").at("id"),
                .ownerId = info.contains("owner") ? info["owner"].value("id", "") : "", .picture = info.value("media_url", "")};
    const auto drawn = ParseJson(_rooms.Read("scenes", scene + ".json"));
    const auto plan = ParseJson(_rooms.Read("layouts", drawn.at("layout").get<std::string>() + ".json")).at("plan");
    // The plan has one string for each row: the number of rows is the depth and the longest row
    // the width, so shorter rows do not narrow the room.
    place.depth = int(plan.size());
    for (auto& row : plan) place.width = std::max(place.width, int(row.get<std::string>().size()));
    const auto bytes = _rooms.Read("rooms", scene);
    const auto* furniture = flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture();
    for (auto& who : drawn.value("people", json::array())) {
      const auto person = std::ranges::find(_people, who.value("person", ""), &Person::key);
      if (person == _people.end()) continue;
      Guest guest{.person = &*person, .animation = who.value("play", ""), .direction = DirectionOf(who.value("looks", ""))};
      // Half a tile is added to stand in the middle, so tile 3, 4 becomes 3.5, 4.5.
      if (who.contains("tile")) guest.x = who["tile"][0].get<double>() + 0.5, guest.z = who["tile"][1].get<double>() + 0.5;
      const std::string seat = who.value("on", "");
      for (auto* piece : *furniture) {
        if (seat.empty() || piece->descriptor_id()->string_view() != seat) continue;
        // Furniture counts z from the other side. In a room 10 deep, a piece at x 2 and z 3 has
        // its middle at 2.5 and 10 - 3 + 0.5 = 7.5, which can then be compared with the tile
        // above.
        const double x = piece->position()->x() + 0.5, z = place.depth - piece->position()->z() + 0.5;
        if (who.contains("tile") && (guest.x != x || guest.z != z)) continue;  // another one of the same kind
        // The first fitting piece wins. With a tile given it has to be the one on that tile,
        // without one any of the kind will do. If none fits, the guest stays unseated where the
        // tile put them.
        guest.seat = piece->id()->str();
        guest.anchor = who.value("seat", 0);
        guest.x = x;
        guest.z = z;
        guest.animation.clear();
        break;
      }
      place.usual.push_back(std::move(guest));
    }
    place.spots = place.usual;
    _places.push_back(std::move(place));
  }
}

// Some have moved to where there are three dimensions.
void Town::SettleWorlds() {
  for (auto& entry : ParseJson(_rooms.Read("town", "worlds.json"))) {
    const auto crowd = _worlds->Find(entry.at("world"));
    // Worlds that are not found are skipped along with their people, so the file may name some
    // that are absent.
    if (!crowd) continue;
    const auto spotOf = [](const json& spot) {
      const auto& at = spot.at("at");
      return WorldCrowd::Spot{spot.at("scene"), at[0], at[1], at[2], spot.value("turn", 0.0f)};
    };
    crowd->Begin(spotOf(entry.at("spawn")));
    for (auto& who : entry.at("people")) {
      const auto person = std::ranges::find(_people, who.at("person").get<std::string>(), &Person::key);
      if (person == _people.end()) continue;
      crowd->Settle(person->id, spotOf(who));
      _stages[entry["world"]].usual.push_back(&*person);
    }
  }
  // Everybody begins where they usually are. The two lists are separate, so people can change
  // while usual stays as the reference.
  for (auto& stage : _stages | std::views::values) stage.people = stage.usual;
}

void Town::FillWorld(const std::string& world, int count) {
  const auto crowd = _worlds->Find(world);
  // The stage is forgotten first, so the people who usually belong to this world are no longer
  // tied to it.
  _stages.erase(world);
  for (auto& person : std::views::reverse(_people)) {  // the first ones are there, or elsewhere
    // Without a crowd the number counts as reached and the loop returns at once, which keeps the
    // null crowd from being used below. Otherwise the count is asked anew in each round, so it
    // follows what Settle really added.
    const int others = crowd ? crowd->Count() : count;
    if (others >= count) return;
    // Rows of five, centred on x: with 7 there already, the next stands at 7 % 5 - 2 = 0 in row 7
    // / 5 = 1.
    crowd->Settle(person.id, {.x = float(others % 5) - 2, .z = float(others / 5)});
  }
}

Town::Place* Town::HomeOf(const std::string& userId, const std::string& exceptId) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) {
    // A room whose info does not say whether it is a home counts as one. Passing exceptId lets a
    // caller look for another home than the one being left.
    return place.ownerId == userId && place.id != exceptId && _records->InfoOf(place.id).value("is_home", true);
  });
  return found == _places.end() ? nullptr : &*found;
}

Town::Place& Town::RefugeOf(const Account& account, const Place* from) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) {
    return &place != from && _records->IsOpenTo(account, place.id);
  });
  // If no other place is open, the first one is the answer, even if it is closed to the account or
  // is the one they come from. The list must therefore never be empty.
  return found == _places.end() ? _places.front() : *found;
}

Town::Place* Town::FindPlace(const std::string& id) {
  const auto found = std::ranges::find(_places, id, &Place::id);
  return found == _places.end() ? nullptr : &*found;
}

Town::Place& Town::PlaceFor(const Account& visitor, const room::ConnectRoomRequest& request) {
  const auto id = GetString(request.room_id()), name = GetString(request.codename()), owner = GetString(request.owner_id());
  // A closed room is dealt with before the search by id, which would otherwise return a place for
  // it directly.
  if (EnterClosedRoom(request)) return _places.front();
  for (auto& place : _places) {
    // Both the room id and the codename may hold either the id of a place or the name of its
    // scene. Since places are searched in order, a scene name finds the earliest place with that
    // scene, not a home copied from it later.
    if (place.id == id || place.id == name || place.key == id || place.key == name) return place;
  }
  if (owner.empty()) throw Refusal{"ERR_WORLD_NOT_FOUND"};
  auto* home = HomeOf(owner);
  // Asking for somebody who has no home here leads to an open place instead of a refusal.
  if (!home) return RefugeOf(visitor);
  // Who tries the client out comes into the town where the others are, and begins at home from the next time on.
  auto& first = _places.front();
  // This holds for people asking for their own home who are not new, have not yet visited the
  // first place and may enter it. Once the visit is recorded, the same request leads home.
  const bool comesToTown = owner == visitor.id && !visitor.isNew && !_records->HasVisited(visitor, first.id) &&
                           _records->IsOpenTo(visitor, first.id);
  return comesToTown ? first : *home;
}

// Whoever signs up has something to wear and a room to live in.
void Town::Welcome(Account& account) {
  _belongings->Welcome(account);
  _accounts->Add(account);
  _crews->Welcome(account);
  const int64_t now = SecondsNow();
  // Only an id made within the last few seconds counts as a sign-up: at second 100, one from 96
  // still gets the letter and one from 95 does not. Later welcomes of the same account therefore
  // do not write again.
  if (account.isNew && ObjectId::FromText(account.id).A() + 5 > now) WriteToNewcomer(account);
  if (account.starterRoom.empty()) return;
  const auto& id = account.id;
  // The last two blocks of eight in the user id change places, so aaaaaaaabbbbbbbbcccccccc becomes
  // aaaaaaaaccccccccbbbbbbbb. The same account thus gets the same room id each time, without it
  // having to be stored.
  _records->AddHome(id.substr(0, 8) + id.substr(16) + id.substr(8, 8), account);
  // Takes the last place to be the new home, so it relies on AddHome having just appended it
  // through addRoom in Describe.
  _belongings->MoveIn(account, _places.back().id, _places.back().key);
}

Town::Place* Town::PlaceOf(const Account& account) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) { return place.visitors.contains(account.id); });
  return found == _places.end() ? nullptr : &*found;
}

Town::Place* Town::PlaceSeenBy(const Account& account) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) { return place.Has(account.id); });
  return found == _places.end() ? nullptr : &*found;
}

void Town::Empty(const std::string& placeId) {
  const auto* place = FindPlace(placeId);
  // An id that is no room is taken for a world.
  if (!place) return _worlds->Close(placeId);
  Tell(*place, [&](Call& call) {
    // The place being emptied is excluded, or its owner would be sent straight back into it. Those
    // without another home go to the first place. The visitors are only told to move here, and are
    // not removed from the list.
    const auto* home = HomeOf(call.account->id, placeId);
    const auto id = call.Text(home ? home->id : _places.front().id);
    const auto address = fbs::room::CreateRoomAddress(call.out, id, fbs::room::RoomType::Iso);
    return room::CreateChangeRoomEvent(call.out, address);
  });
}

Places::Neighbours Town::Describe() {
  return {.countPeople =
              [this](const std::string& id) {
                if (const auto* place = FindPlace(id)) return CountThere(*place);
                // Worlds are made long after the records that hold this callback, so until then
                // nobody is counted there.
                return _worlds ? _worlds->CountPeople(id) : 0;
              },
          .countSpectators =
              [this](const std::string& id) {
                const auto* place = FindPlace(id);
                return place ? int(std::ranges::count(place->spectators | std::views::values, true)) : 0;
              },
          .isLive = [this](auto& id) { return _channels && _channels->IsLive(id); },
          .addRoom =
              [this](const std::string& id, const std::string& scene, const Account& owner) {
                // A new room starts as a copy of the first place with the same scene, keeping its
                // size and spots but none of its people. The scene has to be one that is already
                // loaded, as the result of the search is used unchecked.
                auto place = *std::ranges::find(_places, scene, &Place::key);
                place.id = id;
                place.ownerId = owner.id;
                place.guests.clear();
                place.usual.clear();
                place.visitors.clear();
                place.spectators.clear();
                _places.push_back(std::move(place));
              },
          .empty = [this](const std::string& id) { Empty(id); },
          .closeRoom =
              [this](const std::string& id) {
                // Visitors are told to go before the lists are cleared, since Empty reaches them
                // through the place.
                Empty(id);
                auto* place = FindPlace(id);
                if (!place) return;
                place->ownerId.clear();  // whose home is elsewhere now
                place->visitors.clear();
                place->spectators.clear();
              },
          .bring = [this](auto& account, auto reason, auto& deal) { _belongings->Bring(account, reason, deal); },
          .takeDown =
              [this](Call& call, const std::string& id, const std::string& ownerId) {
                auto* place = FindPlace(id);
                // Has to be taken before the furniture goes, as TellOfFurniture compares the room
                // before and after.
                const auto wasCovered = place ? FindCovered(*place) : Covered();
                const auto [pieces, returned] = _belongings->TakeDown(*call.account, id, ownerId);
                for (auto& piece : pieces) _machines->TakeDown(id, piece);
                if (place) TellOfFurniture(*place, pieces, wasCovered);
                return _belongings->Write(call, returned);
              },
          .tellChange =
              [this](const std::string& id) {
                const auto* place = FindPlace(id);
                if (place) Tell(*place, [&](Call& other) { return WriteChange(other, *place); });
              },
          .moderate = [this](auto& request) { Moderate(request); },
          .feed = [this]() -> Feed& { return *_feed; },
          .areInOneCrew = [this](auto& a, auto& b) { return _crews->AreInOne(a, b); },
          .whoInvites =
              [this](const std::string& invite, const std::string& id) {
                const auto* found = FindInvite(invite);
                // An invitation counts only for the room or instance it was made for. For any
                // other the inviter is left empty.
                return found && (found->roomId == id || found->instanceId == id) ? found->inviterId : "";
              }};
}

bool Town::CanDesign(const Place& place, const Account& account) {
  return place.ownerId == account.id || _records->May(account, Places::Task::Design, place.id);
}

// --- Rooms and people as clients see them

std::string Town::AddressOf(const Place& place) {
  return JsonTables().Write("fbs.room.RoomAddress", _records->InfoOf(place.id).at("address"));
}

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Guest& guest) {
  const auto& person = *guest.person;
  const auto id = call.Text(person.id), name = call.Text(person.username), idle = call.Text(guest.animation);
  const auto outfit = call.Outfit(person.outfit);
  const auto state = fbs::entity::CreateRenderState(call.out, call.Text("default"), guest.direction);
  const bool sits = !guest.seat.empty();
  // The bytes of a resident's own pet go first, then the pet of an account with the same id. With
  // neither the offset is 0, which leaves the field out.
  const auto* account = person.pet.empty() ? _server.FindAccount(&Account::id, person.id) : nullptr;
  const auto pet = !person.pet.empty() ? call.Embed<fbs::character::CharacterEntity>(person.pet)
                   : account           ? call.PetOf(*account)
                                       : 0;
  // Somebody seated is placed by the id of the seat and the place on it, anybody else by
  // coordinates with z turned round: in a room 12 deep, 1.5 is sent as 10.5. The position type set
  // below must follow the same choice, because it tells the client how to read the union.
  const auto position = sits ? fbs::geometry::CreateAnchorPosition(call.out, call.Text(guest.seat), uint8_t(guest.anchor)).Union()
                             : fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z)).Union();
  // FlatBuffers cannot nest objects, so all strings and tables have to be finished before this
  // builder starts.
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
  // The call may have no account, and then nobody is shown as blocked.
  avatar.add_is_blocked(call.account && call.account->blocks.contains(person.id));
  return avatar.Finish();
}

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Account& visitor) {
  // This stands in for a resident so that both kinds of people are written alike. The guest is a
  // copy and its pointer is good only until this method returns. Somebody who is not among the
  // visitors makes at() throw.
  const Person person{.id = visitor.id, .username = visitor.username, .outfit = visitor.outfit};
  Guest guest = place.visitors.at(visitor.id);
  guest.person = &person;
  return Write(call, place, guest);
}

flatbuffers::Offset<room::iso::RoomChangedEventV2> Town::WriteChange(Call& call, const Place& place,
                                                                     const std::vector<std::string>& pieces) {
  const auto& changes = _belongings->ChangesOf(place.id);
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> furniture;
  std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
  const auto signs = _machines->SignsIn(place.id, *call.account);
  for (auto& id : pieces) {
    const auto bytes = _belongings->Find(place.id, place.key, id);
    // Pieces that are no longer in the room have no bytes and are left out, which is how a client
    // learns that they are gone.
    if (bytes.empty()) continue;
    const auto& piece = *flatbuffers::GetRoot<fbs::furniture::FurnitureEntity>(bytes.data());
    furniture.push_back(Rooms::WritePiece(call.out, Embedded(call.out, bytes), piece, signs));
    items.push_back(_rooms.WriteItem(call.out, piece.descriptor_id()->str()));
  }
  // What is not sent is gone.
  const auto stored = _rooms.Read("rooms", place.key);
  const auto* backdrop = flatbuffers::GetRoot<fbs::room::iso::Room>(stored.data())->backdrop();
  // There are three cases: no change keeps the backdrop of the stored room, an empty change means
  // there is none, and anything else replaces it.
  if (changes.backdrop) {
    backdrop = changes.backdrop->empty() ? nullptr
                                         : flatbuffers::GetRoot<fbs::furniture::FurnitureEntity>(changes.backdrop->data());
  }
  flatbuffers::Offset<fbs::furniture::FurnitureEntity> behind;
  if (backdrop) {
    items.push_back(_rooms.WriteItem(call.out, backdrop->descriptor_id()->str()));
    // The bytes embedded have to be the same ones the pointer leads into, since Part looks the
    // backdrop up within them.
    behind = Embedded(call.out, changes.backdrop ? *changes.backdrop : stored).Part(backdrop);
  }
  const auto info = _records->WriteInfo(call, place.id);
  const auto changed = call.out.CreateVector(furniture);
  const auto descriptors = call.out.CreateVector(items);
  // The rights to design and moderate are those of the account in this call, so the event is
  // written separately for each receiver.
  return room::iso::CreateRoomChangedEventV2(call.out, changed, info, CanDesign(place, *call.account),
                                             _records->May(*call.account, Places::Task::Moderate, place.id), descriptors, behind);
}

flatbuffers::Offset<room::SetIndicatorEvent> Town::ShowStatus(Call& call, const std::string& placeId,
                                                              const std::string& userId, UserStatusType status) {
  const auto shown = fbs::room::indicator::CreateUserStatusIndicator(call.out, status);
  const auto indicator = fbs::room::indicator::CreateIndicator(
      call.out, fbs::room::indicator::AnyIndicatorContent::UserStatusIndicator, shown.Union());
  return room::CreateSetIndicatorEvent(call.out, indicator, call.Text(userId), call.Text(placeId));
}

// Who stood where something is now, or sat on what has gone, is beside it for everybody.
void Town::TellOfFurniture(Place& place, const std::vector<std::string>& pieces, const Covered& wasCovered) {
  // The furniture is sent before the steps, so clients already know the new room when people move
  // in it.
  Tell(place, [&](Call& call) { return WriteChange(call, place, pieces); });
  const auto isCovered = FindCovered(place);
  for (auto& guest : place.guests) {
    if (MakeWay(place, guest, isCovered, wasCovered)) TellStep(place, guest.person->id, guest);
  }
  for (auto& [id, visitor] : place.visitors) {
    if (MakeWay(place, visitor, isCovered, wasCovered)) TellStep(place, id, visitor);
  }
}

bool Town::MakeWay(const Place& place, Guest& guest, const Covered& isCovered, const Covered& wasCovered) {
  const auto seat = guest.seat.empty() ? std::nullopt : _belongings->PlaceOf(place.id, place.key, guest.seat);
  // A seat that still exists takes its sitter along. Nothing needs telling then, because clients
  // get seated people by their seat and not by coordinates.
  if (seat) {  // it may have been moved
    guest.x = seat->first;
    guest.z = place.depth - seat->second;
  }
  // Left in place are those whose seat is still there and those standing on free floor. The rest
  // have lost their seat or have something on top of them, and get a new tile.
  if (seat || (guest.seat.empty() && !isCovered(guest))) return false;
  const auto free = FindFreeTile(place, &guest, wasCovered);
  guest.x = free.x;
  guest.z = free.z;
  // From here on they stand, so they are written with coordinates. True tells the caller to send
  // the step.
  guest.seat.clear();
  return true;
}

Town::Covered Town::FindCovered(const Place& place) {
  // The obstacles are copied into the function, so it goes on describing the room of this moment
  // after the furniture has changed. Edges do not count as covered, and neither do seated people,
  // whose place is on the furniture.
  return [obstacles = _belongings->ObstaclesIn(place.id, place.key), depth = place.depth](const Guest& spot) {
    const double z = depth - spot.z;
    return spot.seat.empty() && std::ranges::any_of(obstacles, [&](auto& piece) {
      return spot.x > piece.Min().x && spot.x < piece.Max().x && z > piece.Min().z && z < piece.Max().z;
    });
  };
}

// Whoever comes in stands at the front, near the middle, a step away from the others.
Town::Guest Town::FindFreeTile(const Place& place, const Guest* near, const Covered& wasCovered) {
  std::vector<Guest> others(place.guests);
  std::ranges::copy(place.visitors | std::views::values, std::back_inserter(others));
  // Seated people do not take up floor, so the distances below are measured to those who stand.
  std::erase_if(others, [](auto& other) { return !other.seat.empty(); });
  const double step = near ? 0.9 : 1.5;
  // If every tile is taken or covered, this start value is returned: the old position for somebody
  // making way, or a default guest for somebody coming in.
  std::pair<double, Guest> best(std::numeric_limits<double>::lowest(), near ? *near : Guest());
  const auto isCovered = FindCovered(place);
  for (double z = 0.5; z < place.depth; ++z) {  // the front may be full
    for (double x = 0.5; x < place.width; ++x) {
      Guest guest{.x = x, .z = z};
      // Tiles that were covered before the change are avoided too, so nobody is moved to where a
      // piece has just been.
      if (IsInTheWay(place, guest) || isCovered(guest) || (wasCovered && wasCovered(guest))) continue;
      // Distance counts up to the step and no further, so more room than that does not draw
      // anybody away.
      double room = step;
      for (auto& other : others) room = std::min(room, std::hypot(other.x - x, other.z - guest.z));
      // Somebody making way prefers short ways. A newcomer prefers the row at the step and the
      // middle: in a room 10 wide, x 4.5 and z 1.5 cost 0.05, and two rows further back costs 1
      // more.
      const double way = near ? std::hypot(near->x - x, near->z - z)
                              : 0.1 * std::abs(x - place.width / 2.0) + 0.5 * std::abs(step - z);
      // For somebody making way, a free tile 1 away is worth 20 * 0.9 - 1 = 17, while one 0.5 away
      // with another person at 0.4 is worth 8 - 0.5 = 7.5, so the free one wins. Between equals
      // the first found stays.
      const double worth = (near ? 20 : 1) * room - way;  // the nearest, but not where somebody stands
      if (worth > best.first) best = {worth, guest};
    }
  }
  return best.second;
}

bool Town::IsInTheWay(const Place& place, const Guest& spot) const {
  // Events measure z as the furniture does, so it is turned round here too. Seated people are
  // never in the way.
  return spot.seat.empty() && _events->HidesContestants(place.id, spot.x, place.depth - spot.z);
}

}  // namespace Vaziza::Loopback
