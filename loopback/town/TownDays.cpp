/*
 * Runs the daily life of the town's residents in rooms, worlds, chats and the feed. Live() is the
 * heartbeat: it carries out due plans, then the routines with longer periods, and then gives every
 * seen place its turn to talk, move and receive visits. Actions change the guest list of a place
 * or the address in an account and tell clients about it; what should follow after some seconds
 * goes to Later, and such steps mostly check again that the person is still there. Gather and
 * GatherIn cast a place from what FindPeople chooses, while WhereIs, IsAt, WasJustMet and
 * IsWithUsers keep a person from turning up in two places.
 */
#include "core/ObjectId.h"
#include "engine/Random.h"
#include "loopback/town/Town.h"

// What people do where users are: they talk to each other, walk about, sit down, come and go, and visit those who are
// alone at home. Where nobody looks, they stand still.
namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace room = fbs::networking::socket::room;
using Engine::RandomBetween;
using Engine::RandomIndex;

namespace {

// Also the largest company in which BeginTalk lets people hold a dialogue that was written for
// another room.
constexpr size_t MostVisitors = 3;  // at somebody's home
// Visit asks for more guests than this, so with exactly four nobody is sent off either; five is
// the least at which one may go.
constexpr size_t FewGuests = 4;     // below that, nobody leaves a room of the town

const std::vector<std::string> Comments{
    "Frame it. Hang it. Lean back.",
    "I've shown it to the lamp. It blinked.",
    "More of this, less of Tuesday.",
    "The cat has liked this from under the sofa.",
    "It's on the fridge at the café now. Between the soup and the apology.",
    "My grandmother wants a copy. So does yours.",
    "Who's that behind you? Only asking.",
    "Eleven out of ten. I've counted twice.",
    "I read it out loud on the stairs. Third floor applauded.",
    "Look at that. A neighbour with taste.",
};
const std::vector<std::string> Thanks{
    "For me? It isn't even Tuesday!",
    "I've opened it, closed it, and opened it again. Best part of the day.",
    "It stands beside the lamp now. They get on.",
    "You shouldn't have. I'm so glad you don't listen.",
    "I was going to say I need nothing. I was wrong, it was this.",
};
const std::vector<std::string> Promises{"On my way. Which door was it?", "Two minutes. I'm bringing a chair.",
                                        "I'm already wearing my visiting shoes.", "Coming! Put something on. Music, I mean."};
const std::vector<std::string> Excuses{"I can't, I'm in the middle of something, and it's soup.",
                                       "Not now. Somebody's sitting on my coat. Ask me again in a while?",
                                       "I'd love to. My feet say tomorrow."};
const std::vector<std::string> Yawns{"I'm asleep. This is my hand typing.", "Zzz. Ask me when the lamp is off."};
// No button shows how one opens somebody's card, and none where the season's telephone comes from.
const std::vector<std::string> Introductions{
    "Press me and hold on for a moment. It tickles, but that's how you see who somebody is.",
    "No telephone yet? Tap “See more rooms” under “Travel”. Then there's one in your profile, and it tells a story.",
    "You can press anybody here and hold on to see who they are. Start with me, I'm nice."};

// Nobody here has a voice.
const std::vector<std::string> InCalls{"I'm here! My microphone isn't. Write to me, I'll write back.",
                                       "Hello! My telephone only does letters. Shall we write?",
                                       "All I hear is the sea. It's this telephone. Could you write it down for me?"};

// The list must not be empty, as there would be no line to index. Lines may repeat from one call
// to the next.
std::string OneOf(const std::vector<std::string>& lines) { return lines[size_t(RandomIndex(lines.size()))]; }

}  // namespace

void Town::Live() {
  const double now = Clock::Current().Seconds();
  std::vector<Plan> due;
  // Due plans are moved out before the first one runs, because an action may plan something
  // itself, as Come does, and the list must not change while it is being walked. They run in the
  // order in which they stand there, not sorted by their times.
  std::erase_if(_plans, [&](auto& plan) {
    if (plan.at > now) return false;
    due.push_back(std::move(plan));
    return true;
  });
  for (auto& plan : due) Guarded(plan.action);
  // While nobody is signed in, _nextPost stays in the past, so the first pass after somebody signs
  // in publishes at once.
  if (now >= _nextPost && !_server.SignedIn().empty()) Publish();
  if (now >= _nextMinute) {
    // Counted from now and not from the last due time: after a long pause the routine runs once
    // instead of catching up on each missed minute.
    _nextMinute = now + 60;
    LookForYellow();
    GoAbout();
  }
  _records->EndMonths();
  _seasons->Live();
  _events->Live();
  for (auto& place : _places) {
    // The timers of an unseen place stand still and would all be overdue when somebody looks
    // again; WakeUp sets them ahead.
    if (!place.IsSeen()) continue;
    if (now >= place.nextLine) Talk(place);
    if (now >= place.nextMove) Move(place);
    if (now >= place.nextVisit) Visit(place);
  }
}

// Guests must be in place before this is called, since the first visit depends on whether there
// are any: after 20 seconds for somebody who is alone, after 45 otherwise. A half-told dialogue is
// dropped, as its speakers may be gone.
void Town::WakeUp(Place& place) {
  const double now = Clock::Current().Seconds();
  place.nextLine = now + 6;
  place.nextMove = now + 4;
  place.nextVisit = now + (place.guests.empty() ? 20 : 45);
  place.talk.clear();
}

// --- Talking

// Never ten seconds without a word where several are together.
void Town::Talk(Place& place) {
  if (place.talk.empty()) BeginTalk(place);
  const double now = Clock::Current().Seconds();
  // Set before the early return below, so that a place with nothing to say waits its turn instead
  // of being asked again on every pass. If a dialogue goes on, the time is replaced further down:
  // a line of 50 bytes gives 2.2 + 50 / 25 = 4.2 seconds.
  place.nextLine = now + (place.guests.size() < 2 ? RandomBetween(15, 25) : RandomBetween(5, 9));
  if (place.talk.empty()) return;
  // Moved out first, because pop_front destroys the entry.
  const auto [speaker, line] = std::move(place.talk.front());
  place.talk.pop_front();
  // The line of somebody who has left is skipped, but the rest of the dialogue still follows.
  if (place.FindGuest(speaker)) Say(place, speaker, line);
  // As long as it takes to read it, and to think of an answer
  if (!place.talk.empty()) place.nextLine = now + 2.2 + double(line.size()) / 25;
}

// Fills place.talk with either a whole dialogue or a single remark, or leaves it empty if there is
// nothing to say. Talk then takes one line per turn and comes back here when the queue has run
// out.
void Town::BeginTalk(Place& place) {
  if (place.guests.empty()) return;
  auto isThere = [&](const std::string& id) { return place.FindGuest(id) != nullptr; };
  constexpr double hour = 3600;  // until they tell it all again, as people do
  std::vector<std::pair<size_t, const nlohmann::json*>> dialogues;
  // The number counts through all talks of all entries, including those that don't fit here, so
  // that a dialogue has the same number in every place. It is the key of _toldAt, which all places
  // share: what was told in one isn't news in another for an hour.
  for (size_t number = 0; auto& here : _together) {
    for (auto& talk : here.at("talks")) {
      // A dialogue belongs to its room, but a small company may hold it anywhere. In both cases
      // all of its speakers must be among the guests.
      const bool fits = here.at("room") == place.id || place.guests.size() <= MostVisitors;
      const bool areThere = fits && std::ranges::all_of(talk, [&](auto& line) { return isThere(line.at("user_id")); });
      const auto told = _toldAt.find(number);
      const bool isNews = told == _toldAt.end() || told->second + hour < Clock::Current().Seconds();
      if (areThere && isNews) dialogues.emplace_back(number, &talk);
      ++number;
    }
  }
  // Three times out of five a dialogue is chosen if there is one (0, 1 or 2 out of 0 to 4);
  // otherwise somebody makes a remark.
  if (!dialogues.empty() && RandomIndex(5) < 3) {
    const auto& [number, talk] = dialogues[size_t(RandomIndex(dialogues.size()))];
    _toldAt[number] = Clock::Current().Seconds();
    for (auto& line : *talk) place.talk.emplace_back(line.at("user_id"), line.at("says"));
    return;
  }
  // A person can say their own lines and, if they have a pet, one for each deed of that kind of
  // pet, made of the pet's name and the deed. The kind is compared by the descriptor id inside the
  // stored character.
  auto remark = PickFrom(place, [this](const Person& person) {
    auto lines = person.alone;
    for (auto& pet : _petsDo) {
      const auto* own = person.pet.empty() ? nullptr : flatbuffers::GetRoot<fbs::character::CharacterEntity>(person.pet.data());
      if (!own || own->descriptor_id()->string_view() != pet.at("pet").get<std::string>()) continue;
      for (auto& deed : pet.at("does")) lines.push_back(pet.at("name").get<std::string>() + " " + deed.get<std::string>());
    }
    return lines;
  });
  // An empty text means that nobody had anything to say; the queue then stays empty and Talk
  // returns.
  if (!remark.second.empty()) place.talk.push_back(std::move(remark));
}

// --- Moving

std::vector<const Town::Guest*> Town::FreeSpots(Place& place) {
  // A seat is taken if somebody has the same piece and the same anchor, so one sofa holds several
  // people. A spot on the floor is taken if somebody stands closer than 0.9: with a guest at (2.5,
  // 2.5), the spot (2, 2) is 0.71 away and taken, while (1.5, 2.5) is 1 away and free.
  auto isTaken = [&](const Guest& spot) {
    auto isThere = [&](const Guest& guest) {
      return spot.seat.empty() ? guest.seat.empty() && std::hypot(guest.x - spot.x, guest.z - spot.z) < 0.9
                               : guest.seat == spot.seat && guest.anchor == spot.anchor;
    };
    return std::ranges::any_of(place.guests, isThere) || std::ranges::any_of(place.visitors | std::views::values, isThere);
  };
  // The pointers lead into place.spots and hold only as long as that list isn't changed.
  std::vector<const Guest*> free;
  const auto isCovered = FindCovered(place);
  for (auto& spot : place.spots) {
    const bool isThere = spot.seat.empty() || _belongings->PlaceOf(place.id, place.key, spot.seat);  // the sofa may be gone
    if (isThere && !isTaken(spot) && !isCovered(spot) && !IsInTheWay(place, spot)) free.push_back(&spot);
  }
  return free;
}

void Town::Move(Place& place) {
  place.nextMove = Clock::Current().Seconds() + RandomBetween(5, 11);
  // Missing event hosts come before everything else, one per turn. A host who is already a guest
  // here counts as being with users, because the place is seen, and is passed over.
  for (auto& id : _events->HostsIn(place.id)) {
    const auto* host = FindPerson(id);
    if (host && !IsWithUsers(*host) && MayBeIn(place.id, *host)) return Come(place, *host);
  }
  if (place.guests.empty()) return;
  const auto inTheWay = std::ranges::find_if(place.guests, [&](auto& each) { return IsInTheWay(place, each); });
  // Whoever stands in the way is moved before anybody is drawn at random.
  if (inTheWay != place.guests.end()) return GoTo(place, *inTheWay, FindFreeTile(place));
  auto& guest = place.guests[size_t(RandomIndex(place.guests.size()))];
  const auto hosts = _events->HostsIn(place.id);
  // Either a host has just been moved, which is enough for this turn, or the draw fell on a host,
  // who stays put; the turn then passes without a step.
  if (PartHosts(place, hosts) || hosts.contains(guest.person->id)) return;  // they are found where they were
  const auto free = FreeSpots(place);
  // Of the four wishes, 0 is an emote, 1 the front, and 2 and 3 a free spot. A person without a
  // favourite emote who draws 0 goes to a spot too, so they do that three times out of four.
  const int wish = RandomIndex(4);
  if (wish == 0 && !guest.person->likesTo.empty()) {
    Tell(place, [&](Call& call) {
      const auto id = call.Text(guest.person->id), name = call.Text(guest.person->likesTo);
      return room::CreateAvatarEmoteEvent(call.out, id, call.Text(place.id), id, name, name);
    });
  } else if (wish == 1 || free.empty()) {  // to the front, where there is room
    GoTo(place, guest, FindFreeTile(place));
  } else {
    GoTo(place, guest, *free[size_t(RandomIndex(free.size()))]);
  }
}

// The signs over those who want something for an event would hide each other: one of them goes elsewhere.
bool Town::PartHosts(Place& place, const std::set<std::string>& hosts) {
  // In units of x - z, the same measure as distance() below.
  constexpr double signWidth = 3;
  std::vector<Guest*> there;
  for (auto& guest : place.guests) {
    if (hosts.contains(guest.person->id)) there.push_back(&guest);
  }
  // The first host in the list stays where they are; the second is the one who may be moved.
  if (there.size() < 2) return false;
  // One step along both x and z leaves the position from left to right unchanged: hosts at (5, 2)
  // and (6, 3) both have 3, so their signs overlap although they stand on different tiles.
  const auto distance = [&](const Guest& spot) {  // as it is seen: from left to right
    return std::abs((spot.x - spot.z) - (there[0]->x - there[0]->z));
  };
  const auto front = FindFreeTile(place);
  auto free = FreeSpots(place);
  // This also keeps the list from being empty, so that best can be dereferenced below.
  free.push_back(&front);  // there may be no other
  // Far enough, and otherwise near the middle: on telephones the edge of the room lies behind buttons.
  const auto best = std::ranges::min_element(free, {}, [&](auto* spot) {
    // The middle of the room has x - z = (width - depth) / 2, which is 1 for 10 by 8. Spots far
    // enough apart score by their distance from it, say 2; nearer ones score around 1000, so 2.5
    // apart gives 997.5. They win only if no spot is far enough, and then the widest gap does.
    const double aside = std::abs(spot->x - spot->z - (place.width - place.depth) / 2.0), apart = distance(*spot);
    return apart >= signWidth ? aside : 1000 - apart;
  });
  const double now = distance(*there[1]);
  // Without a real gain nobody moves, or the host would walk to and fro on every turn.
  if (now >= signWidth || distance(**best) <= now) return false;
  GoTo(place, *there[1], **best);
  return true;
}

// Makes the guest take over the spot and tells clients to seat them or let them walk there. The
// guest must be an element of place.guests, so that later calls see the new position.
void Town::GoTo(Place& place, Guest& guest, const Guest& spot) {
  const auto& person = *guest.person;
  auto play = [this, &place, id = person.id](const std::string& animation) {
    Tell(place, [&](Call& call) {
      return room::CreateIdleAnimationChangedEvent(call.out, call.Text(id), call.Text(animation));
    });
  };
  // An empty animation ends the idle one from the old spot before they set off.
  if (!guest.animation.empty()) play("");
  guest = spot;
  // The spot brings its own person along, who may be somebody else, so the one who is moving is
  // put back.
  guest.person = &person;
  if (!guest.seat.empty()) {
    return Tell(place, [&](Call& call) {
      const auto id = call.Text(person.id);
      return room::iso::CreateAnchorHitEvent(call.out, id, call.Text(guest.seat), uint8_t(guest.anchor));
    });
  }
  TellStep(place, person.id, guest);
  if (guest.animation.empty()) return;
  constexpr double way = 4;  // seconds
  // The animation waits until they should have arrived, and is dropped if they have left or
  // changed to another one by then. Person and animation are captured instead of the guest, whose
  // reference dies when the guest list changes.
  Later(way, [&place, &person, play, animation = guest.animation] {
    const auto* there = place.FindGuest(person.id);
    if (there && there->animation == animation) play(animation);
  });
}

void Town::TellStep(const Place& place, const std::string& id, const Guest& guest) {
  Tell(place, [&](Call& call) {
    const auto who = call.Text(id);
    // The z sent to clients counts from the opposite side: in a place 8 deep, z = 2 is sent as 6.
    const auto to = fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z));
    return room::iso::CreateFloorHitEvent(call.out, who, to, guest.direction);
  });
}

// --- Coming and going

std::string Town::WhereIs(const Person& person) const {
  // Hosting an event goes before the daily routine.
  const auto host = std::ranges::find_if(_places, [&](auto& place) { return _events->HostsIn(place.id).contains(person.id); });
  if (host != _places.end()) return host->id;
  const auto now = std::chrono::system_clock::to_time_t(Clock::Current().UtcNow());
  std::tm local{};
  localtime_r(&now, &local);
  std::string where;
  // The last entry whose hour has begun wins, so the hours must come in rising order. With entries
  // at 8 and 18, the first holds at 12 and the second at 19; at 3 the result is empty, which
  // callers treat as being asleep.
  for (auto& [hour, roomId] : person.day) {
    if (hour <= local.tm_hour) where = roomId;
  }
  return where;
}

bool Town::IsAt(const Person& person, const std::string& placeId) const {
  const auto* account = _server.FindAccount(&Account::id, person.id);
  // GetRoot reads the bytes without checking them, so an empty buffer must not get there.
  const auto* room = !account || account->room.empty() ? nullptr : flatbuffers::GetRoot<fbs::room::RoomAddress>(account->room.data());
  return room && room->id() && room->id()->string_view() == placeId;
}

bool Town::WasJustMet(const Person& person) const {
  constexpr double aWhile = 300;
  const auto met = _metAt.find(person.id);
  return met != _metAt.end() && met->second + aWhile > Clock::Current().Seconds();
}

// Whom users have just met stays there for a while, all others are where their day has them: nobody is in two places.
void Town::GoAbout() {
  std::map<std::string, std::string> addresses;
  const auto addressOf = [&](const std::string& id) {
    // An empty address for a place that is being watched: the person isn't listed there before
    // Come lets them walk in. The same goes for worlds with visitors below.
    if (const auto* place = FindPlace(id)) return place->IsSeen() ? "" : AddressOf(*place);  // there one sees them come
    const auto world = _worlds->Find(id);
    if (!world || world->HasVisitors()) return std::string();
    return JsonTables().Write("fbs.room.RoomAddress", _records->InfoOfWorld(id).at("room_address"));
  };
  const auto go = [&](const Person& person) {
    auto* account = _server.FindAccount(&Account::id, person.id);
    if (!account) return;
    // Those who are with users keep their address, and the time of their meeting is renewed each
    // minute. This has to come before the check below, which lets people go once that time is
    // over.
    if (IsWithUsers(person)) return NoteMeeting(person);
    if (!account->room.empty() && WasJustMet(person)) return;
    const auto where = WhereIs(person);
    // Whoever is asleep or not allowed in is nowhere.
    if (where.empty() || !MayBeIn(where, person)) return account->room.clear();
    if (!addresses.contains(where)) addresses[where] = addressOf(where);
    account->room = addresses[where];
  };
  std::ranges::for_each(_people, go);
  std::ranges::for_each(_trippers, go);
}

// Who is there anyway, and as many others as usual: those first whose room it is, then whoever isn't known to be elsewhere.
std::vector<const Town::Person*> Town::FindPeople(const std::string& placeId, const std::vector<const Person*>& usual,
                                                  const Account& visitor) {
  // Hosts and people whose address is already here are taken even beyond the usual number; after
  // that the list is only filled up to it. Everybody chosen is noted as met, so calling this has
  // an effect even if the result is dropped.
  std::vector<const Person*> people;
  const auto hosts = _events->HostsIn(placeId);
  const auto isFree = [&](const Person& person) { return MayBeIn(placeId, person) && !IsWithUsers(person); };
  for (auto& person : _people) {
    if ((hosts.contains(person.id) || IsAt(person, placeId)) && isFree(person)) people.push_back(&person);
  }
  const auto invite = [&](const Person& person) {
    if (people.size() >= usual.size() || std::ranges::count(people, &person) || !isFree(person)) return;
    // The account exists, because isFree asked MayBeIn, which refuses people without one.
    const auto& account = *_server.FindAccount(&Account::id, person.id);
    // Being elsewhere counts only if the visitor could know: they have just been met, or the
    // visitor is their friend and can look it up. Others are simply brought here.
    const bool isKnownElsewhere = !account.room.empty() && !IsAt(person, placeId) && (WasJustMet(person) || account.IsFriendOf(visitor));
    if (!isKnownElsewhere && !account.IsApartFrom(visitor)) people.push_back(&person);
  };
  for (auto* person : usual) invite(*person);
  // Each room starts at its own point in the list, so rooms get different company while the same
  // room asks in the same order again. With a hash of 7 and five people it begins at index 2.
  const size_t first = std::hash<std::string>()(placeId);
  for (size_t i = 0; i < _people.size(); ++i) {
    const auto& person = _people[(first + i) % _people.size()];
    if (!person.greets.empty()) invite(person);
  }
  if (people.size() < usual.size()) std::ranges::for_each(Trippers(), invite);
  for (auto* person : people) NoteMeeting(*person);
  return people;
}

// Gives out the usual spots in three rounds: hosts, then people with a spot of their own, then the
// rest. Each round removes whom it has placed from people and the used spot from free, so nobody
// is placed twice.
void Town::Gather(Place& place, const Account& visitor) {
  std::vector<const Person*> usual;
  for (auto& guest : place.usual) usual.push_back(guest.person);
  auto people = FindPeople(place.id, usual, visitor);
  auto free = place.usual;
  place.guests.clear();
  // Who wants something for an event stands near the middle, where telephones show all of their signs.
  double wanted = (place.width - place.depth) / 2.0 - 1.75;  // as it is seen: from left to right
  // Each host takes the free spot nearest to the wanted position, which then moves on by 3.5. In a
  // room of 10 by 8 the middle is 1, so two hosts aim at -0.75 and 2.75, wider apart than the 3
  // that PartHosts asks for. If no spot is left, the last round places them.
  std::erase_if(people, [&, hosts = _events->HostsIn(place.id)](auto* person) {
    if (!hosts.contains(person->id) || free.empty()) return false;
    const auto spot = std::ranges::min_element(free, {}, [&](auto& each) { return std::abs(each.x - each.z - wanted); });
    wanted += 3.5;
    place.guests.push_back(*spot);
    place.guests.back().person = person;
    free.erase(spot);
    return true;
  });
  std::erase_if(people, [&](auto* person) {  // who has a place of their own there
    const auto own = std::ranges::find(free, person, &Guest::person);
    if (own == free.end()) return false;
    place.guests.push_back(*own);
    free.erase(own);
    return true;
  });
  for (auto* person : people) {
    // Once the usual spots have run out, the others get a tile on the floor.
    auto guest = free.empty() ? FindFreeTile(place) : free.back();
    if (!free.empty()) free.pop_back();
    guest.person = person;
    place.guests.push_back(guest);
  }
  const auto isCovered = FindCovered(place);  // somebody may have furnished it anew
  // Last, when everybody has their position.
  for (auto& guest : place.guests) MakeWay(place, guest, isCovered);
}

// Recasts a world just before somebody enters. With visitors already inside nothing is changed, as
// they would see people turn into others.
void Town::GatherIn(const std::string& world, const Account& visitor) {
  const auto stage = _stages.find(world);
  const auto crowd = _worlds->Find(world);
  if (stage == _stages.end() || !crowd || crowd->HasVisitors()) return;
  auto& there = stage->second.people;
  auto people = FindPeople(world, stage->second.usual, visitor);
  for (auto& before : there) {
    // Whoever is in both casts keeps their place and is taken off the list of newcomers.
    if (std::erase(people, before)) continue;
    // The list may still hold people who are in the crowd further on, and they must not appear
    // twice. With A and B there and B and C chosen, A skips B and becomes C, and B then stays.
    const auto next = std::ranges::find_if(people, [&](auto* person) { return !std::ranges::count(there, person); });
    if (next == people.end()) continue;
    // Needs the old id, so it comes before the entry is overwritten.
    crowd->Replace(before->id, (*next)->id);
    before = *next;
    people.erase(next);
  }
}

int Town::CountThere(const Place& place) const {
  if (place.IsSeen()) return int(place.guests.size() + place.visitors.size());
  const auto isThere = [&](auto& person) { return IsAt(person, place.id); };
  // An unseen room shows at least its usual number, since Gather would fill it up to that when
  // somebody enters: two people there and five usual spots count as five.
  return int(std::max<ptrdiff_t>(std::ranges::count_if(_people, isThere), std::ssize(place.usual)));
}

void Town::Come(Place& place, const Person& person) {
  for (auto& other : _places) {
    // They leave every other place first, so that they never stand in two guest lists.
    if (&other != &place) LetLeave(other, person.id);
  }
  auto guest = FindFreeTile(place);
  guest.person = &person;
  place.guests.push_back(guest);
  if (auto* account = _server.FindAccount(&Account::id, person.id)) account->room = AddressOf(place);
  Tell(place, [&](Call& call) {
    std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
    for (auto& piece : person.outfit) items.push_back(_rooms.WriteItem(call.out, piece.item));
    const auto avatar = Write(call, place, guest);
    return room::CreateAvatarJoinedEvent(call.out, avatar, call.out.CreateVector(items));
  });
  _channels->Admit(place.id, person.id);
  // After arriving they greet at 2 seconds, look for a spot at 6 and explain something to
  // newcomers at 8. Each step looks for them again, because they may have gone in between.
  Later(2, [this, &place, &person] {
    if (place.FindGuest(person.id)) Say(place, person.id, Pick(person.greets, _said));
  });
  Later(8, [this, &place, &person] { Introduce(place, person); });
  Later(6, [this, &place, &person] {
    if (_events->HostsIn(place.id).contains(person.id)) return;  // they are found where they were
    const auto free = FreeSpots(place);
    auto* there = place.FindGuest(person.id);
    if (there && !free.empty()) GoTo(place, *there, *free[size_t(RandomIndex(free.size()))]);
  });
}

// Pages may hide the room from those who have just come: they are told once they have done something there.
void Town::NoteLife(Place& place, const Account& account) {
  // try_emplace both tests and marks: it succeeds only the first time for an account and starts
  // its count of heard introductions at 0. As it runs before the check for guests, a newcomer in
  // an empty room is marked too and hears the first one from whoever comes next.
  if (!account.isNew || !_introductions.try_emplace(account.id).second || place.guests.empty()) return;
  Later(3, [this, &place, &person = *place.guests.front().person] { Introduce(place, person); });
}

void Town::Introduce(Place& place, const Person& person) {
  constexpr int64_t day = 86400;
  if (!place.FindGuest(person.id)) return;
  for (auto& id : place.visitors | std::views::keys) {
    const auto found = _introductions.find(id);
    // The id carries the time at which the account was made; a day later the introductions stop.
    // Visitors whom NoteLife hasn't marked are passed over.
    if (found == _introductions.end() || ObjectId::FromText(id).A() + day < SecondsNow()) continue;
    size_t& count = found->second;
    if (count == Introductions.size()) continue;
    place.nextLine = std::max(place.nextLine, Clock::Current().Seconds() + 9);  // time to read and to try it
    // One line per call, for the first visitor who still has one to hear. The count is a reference
    // into _introductions, so the next call goes on with the next line.
    return Say(place, person.id, Introductions[count++]);
  }
}

// The goodbye needs a moment to be read, so they stay on the guest list for three more seconds.
void Town::Go(Place& place, const Person& person) {
  Say(place, person.id, Pick(person.goodbyes, _said));
  Later(3, [this, &place, id = person.id] { LetLeave(place, id); });
}

// Who was there only for the last one goes, and so does whoever is voted on from now on.
void Town::MakeWayForEvent(const std::set<std::string>& formerHosts) {
  constexpr double pause = 1.5;
  double after = 0;
  for (auto& place : _places) {
    if (!place.IsSeen()) continue;
    for (auto& guest : place.guests) {
      const auto& person = *guest.person;
      // WhereIs looks at the current hosts, so the new event must already be in force when this is
      // called.
      const bool isDone = formerHosts.contains(person.id) && WhereIs(person) != place.id;
      if (!isDone && MayBeIn(place.id, person)) continue;
      // The delay grows over all places together: the first goes after 1.5 seconds, the second
      // after 3, so that they don't all say goodbye at once. By then somebody may have left
      // anyway, hence the check.
      Later(after += pause, [this, &place, &person] {
        if (std::ranges::find(place.guests, &person, &Guest::person) != place.guests.end()) Go(place, person);
      });
    }
  }
}

// False for a person without an account. FindPeople and FindVisitor rely on that and use the
// account afterwards without asking again.
bool Town::MayBeIn(const std::string& placeId, const Person& person) const {
  const auto* account = _server.FindAccount(&Account::id, person.id);
  return account && !account->suspension.Holds() && !_records->IsBanned(*account, placeId) &&
         !_events->IsVotedOnIn(placeId, person.username);
}

bool Town::IsFull(const Place& place) {
  const auto info = _records->InfoOf(place.id);
  // A missing or zero max_count means no limit.
  const int most = info.value("max_count", 0);
  return most > 0 && info.value("current_count", 0) >= most;
}

// True if the person is a guest in a place that is seen, or in the crowd of a world that has
// visitors. Being at an address where nobody looks doesn't count.
bool Town::IsWithUsers(const Person& person) const {
  return std::ranges::any_of(_places, [&](auto& place) {
    return place.IsSeen() && place.FindGuest(person.id);
  }) || std::ranges::any_of(_stages, [&](auto& stage) {
    const auto crowd = std::ranges::count(stage.second.people, &person) ? _worlds->Find(stage.first) : nullptr;
    return crowd && crowd->HasVisitors();
  });
}

const Town::Person* Town::FindVisitor(const Place& place) {
  std::vector<const Person*> awake, expected;
  for (auto& person : _people) {
    const auto where = WhereIs(person);
    const auto* account = _server.FindAccount(&Account::id, person.id);
    if (IsWithUsers(person) || person.greets.empty() || !MayBeIn(place.id, person)) continue;
    // Whoever's day has them here may come in any case; others need the room to be open to them.
    if (where != place.id && !_records->IsOpenTo(*account, place.id)) continue;
    if (where == place.id) expected.push_back(&person);
    if (!where.empty()) awake.push_back(&person);
  }
  // People whose day has them here go first; if there are none, anybody awake will do.
  auto& wanted = expected.empty() ? awake : expected;
  return wanted.empty() ? nullptr : wanted[size_t(RandomIndex(wanted.size()))];
}

void Town::Visit(Place& place) {
  place.nextVisit = Clock::Current().Seconds() + RandomBetween(45, 90);
  // A room without usual guests is somebody's home.
  const bool isHome = place.usual.empty();
  // Who should be elsewhere by now leaves first; at somebody's home, who came first.
  const auto hosts = _events->HostsIn(place.id);
  // Come appends to the list, so the first match is the one who has been there longest. Hosts are
  // never sent off here.
  const auto late = std::ranges::find_if(place.guests, [&](auto& guest) {
    return !hosts.contains(guest.person->id) && (isHome || WhereIs(*guest.person) != place.id);
  });
  // A home keeps between one and three guests. A room of the town with six usual ones keeps four
  // and goes up to seven.
  const size_t few = isHome ? 1 : FewGuests, most = isHome ? MostVisitors : place.usual.size() + 1;
  const bool canLeave = late != place.guests.end() && place.guests.size() > few;
  // At the upper limit somebody has to go, below it they do so half of the time. A turn brings
  // either a leaving or an arrival, not both.
  if (canLeave && (place.guests.size() >= most || RandomIndex(2))) return Go(place, *late->person);
  if (place.guests.size() >= most || IsFull(place)) return;
  if (const auto* visitor = FindVisitor(place)) Come(place, *visitor);
}

// Returns what the invited person replies, and plans their coming if they promise to. The text is
// empty if the id isn't one of the town's people.
std::string Town::AnswerInvitation(const std::string& userId, const std::string& roomId) {
  const auto* person = FindPerson(userId);
  auto* place = FindPlace(roomId);
  if (!person) return "";
  if (!place) {  // a world, which has people of its own
    const auto& room = _server.FindAccount(&Account::id, userId)->room;
    const auto* where = room.empty() ? nullptr : flatbuffers::GetRoot<fbs::room::RoomAddress>(room.data())->id();
    // The invited id only has to begin with the id in their address, so a longer id that starts
    // with the world's own matches as well.
    return where && roomId.starts_with(where->string_view()) ? "I'm here. Behind you." : OneOf(Excuses);
  }
  if (place->FindGuest(userId)) return "I'm here. Behind you.";
  if (WhereIs(*person).empty()) return OneOf(Yawns);
  // Even if nothing is in the way, one invitation in six is declined.
  if (!place->IsSeen() || IsFull(*place) || !MayBeIn(place->id, *person) || RandomIndex(6) == 0) return OneOf(Excuses);
  // In nine seconds the room may have filled up or emptied of users, or they may have come on
  // their own, so this is checked again.
  Later(9, [this, place, person] {
    if (place->IsSeen() && !IsFull(*place) && !place->FindGuest(person->id)) Come(*place, *person);
  });
  return OneOf(Promises);
}

// --- What they think of what users make

// Whoever comes back after some hours finds something new.
void Town::Publish() {
  constexpr double pause = 900;
  constexpr std::chrono::hours old(3);
  // Zero means that nothing has been tried since the start. Then a newest post less than three
  // hours old is enough, and the next attempt follows after 15 minutes without this check.
  const bool isFirst = _nextPost == 0;
  _nextPost = Clock::Current().Seconds() + pause;
  if (isFirst && Clock::Current().UtcNow() - ObjectId::FromText(_feed->Newest()).CreationTime() < old) return;
  const auto isRead = [&](const std::string& author) {
    return std::ranges::any_of(_server.SignedIn(), [&](auto* account) { return account->follows.contains(author); });
  };
  // Authors whom somebody signed in follows are preferred, since their posts will be noticed;
  // otherwise any author will do.
  auto words = _feed->Recall(isRead);
  if (words.authorId.empty()) words = _feed->Recall([](auto&) { return true; });
  auto* author = _server.FindAccount(&Account::id, words.authorId);
  if (!author) return;
  _server.Do(*author, [&](Call& call) {
    // FlatBuffers allows no string to be written while a table is being built, so the text comes
    // before the builder.
    const auto text = call.Text(words.text);
    feed::CreatePostRequestV2Builder request(call.out);
    request.add_type(fbs::feed::PostType::Text);
    request.add_caption(text);
    request.add_bg_color(words.color);
    return request.Finish();
  });
}

void Town::WriteToNewcomer(const Account& account) {
  constexpr double settled = 150;  // seconds after they came
  auto* writer = _server.FindAccount(&Account::username, "sven_and_40000");
  if (!writer) return;
  // The id is copied, because the reference to the account need not last until then.
  Later(settled, [this, writer, id = account.id] {
    _server.Do(*writer, [&](Call& call) {
      namespace inbox = fbs::networking::socket::inbox;
      const auto members = call.out.CreateVectorOfStrings({id});
      const auto text = call.Text("Hello. There is a bee in your kitchen. Her name is Britta. I will fetch her at six.");
      return inbox::CreateCreateConversationRequest(call.out, members, fbs::inbox::MessageType::Text, text);
    });
  });
}

std::string Town::GreetingInCall() { return OneOf(InCalls); }

void Town::Thank(const Account& giver, const Account& receiver) {
  const auto* person = FindPerson(receiver.id);
  if (!person) return;
  // Both ids and the text are fixed now; the references to the accounts may not last until the
  // answer is due.
  Later(RandomBetween(4, 8), [this, receiverId = receiver.id, giverId = giver.id, text = OneOf(Thanks)] {
    _inbox->Say(receiverId, giverId, text);
  });
}

void Town::Admire(const Account& author, const std::string& postId) {
  if (!author.record.empty()) return;  // they all live here
  std::vector<Account*> fans;
  auto add = [&](const Person& person) {
    auto* fan = _server.FindAccount(&Account::id, person.id);
    // At most three fans, none of them twice, and nobody who has blocked the author.
    if (fan && fans.size() < 3 && !std::ranges::count(fans, fan) && !fan->blocks.contains(author.id)) fans.push_back(fan);
  };
  if (const auto* place = PlaceOf(author)) {  // those who have just met them
    for (auto& guest : place->guests) add(*guest.person);
  }
  while (fans.size() < 3 && !_people.empty()) add(_people[size_t(RandomIndex(_people.size()))]);
  double after = 0;
  for (auto* fan : fans) {
    // The delays add up, so likes arrive one by one: the first after 6 to 18 seconds, the second
    // after 12 to 36, the third after 18 to 54.
    after += RandomBetween(6, 18);
    Later(after, [this, fan, postId] {
      _server.Do(*fan, [&](Call& call) { return feed::CreateLikePostRequest(call.out, call.Text(postId), true); });
    });
  }
  if (fans.empty()) return;
  // The first fan, preferably somebody in the same room, also writes a comment four seconds after
  // the last like. Whether they already follow the author is asked only then, as it may have
  // changed.
  Later(after + 4, [this, fan = fans.front(), postId, authorId = author.id] {
    _server.Do(*fan, [&](Call& call) {
      const auto id = call.Text(postId);
      return feed::CreateCreateCommentRequest(call.out, id, call.Text(OneOf(Comments)));
    });
    if (fan->follows.contains(authorId)) return;
    _server.Do(*fan, [&](Call& call) { return feed::CreateFollowUserRequest(call.out, call.Text(authorId), true); });
  });
}

void Town::AnswerComment(const Account& by, const std::string& authorId, const std::string& postId, const std::string& text) {
  const auto* person = FindPerson(authorId);
  auto* author = _server.FindAccount(&Account::id, authorId);
  // Comments by residents get no answer, or two of them could go on answering each other without
  // end.
  if (!person || !author || !by.record.empty()) return;
  // The possible answers are worked out while the text is still at hand, but the choice is made
  // when the answer is due, so that it takes in what has been said under the post by then.
  Later(RandomBetween(8, 20), [this, author, postId, answers = AnswersOf(*person, text)] {
    const auto answer = Pick(answers, _feed->SaidAbout(postId));
    _server.Do(*author, [&](Call& call) {
      const auto id = call.Text(postId);
      return feed::CreateCreateCommentRequest(call.out, id, call.Text(answer));
    });
  });
}

}  // namespace Vaziza::Loopback
