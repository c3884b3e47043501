/*
 * Answers what users' devices ask of the rooms: entering, leaving, walking, sitting, furnishing
 * and talking. Answer registers handlers with the server; they look up the user's Place, change it
 * and pass the news on through Tell, TellOthers or TellOne. LetIn and Leave begin and end a visit,
 * and keep a place's visitors and spectators, the account's room and _screens in step. A user is
 * in one room but may have several devices, so _screens decides whether a device that goes ends
 * the visit. Messages and Belongings count z from the opposite edge to Guest, hence the depth - z
 * wherever a position crosses over.
 */
#include "loopback/town/Town.h"

#include "base/Text.h"
#include "engine/Random.h"
#include "loopback/server/Deleted.h"
#include "loopback/town/Doors.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;

// Its kind, and what it was born with.
static std::set<std::string> ItemsOf(const std::string& pet) {
  if (pet.empty()) return {};
  // The bytes are read in place, without a copy, so the ids are copied into the set as strings
  // before the caller's string can go.
  const auto* entity = flatbuffers::GetRoot<fbs::character::CharacterEntity>(pet.data());
  std::set<std::string> items{entity->descriptor_id()->str()};
  const auto* traits = entity->character_info() ? entity->character_info()->traits() : nullptr;
  if (!traits) return items;
  for (auto* piece : *traits->entities()) items.insert(piece->descriptor_id()->str());
  return items;
}

// Doors are parts of walls: who comes through one stands before it.
static std::optional<std::pair<float, float>> ArrivalAt(Belongings& belongings, const auto& place, const std::string& piece) {
  auto gate = belongings.PlaceOf(place.id, place.key, piece);
  // Keeps the arrival half a tile inside the room: with a width of 8, a door at x = 0 gives 0.5
  // and one at x = 8 gives 7.5. The result still counts z as Belongings does, so callers flip it
  // for a Guest. Without a gate it stays empty, and callers fall back on a free tile.
  if (gate) gate = {std::clamp(gate->first, 0.5f, place.width - 0.5f), std::clamp(gate->second, 0.5f, place.depth - 0.5f)};
  return gate;
}

// Only registers handlers, which run later and hold on to this Town.
void Town::Answer() {
  AnswerVisits();
  AnswerInvites();
  AnswerMoves();
  AnswerFurniture();
  HearPeople();
}

// Places are asked first because spectators have no address in their account: LetIn writes it for
// visitors only. What remains is a world, known by the instance id in the kept address.
std::string Town::WhereaboutsOf(const Account& account) {
  if (const auto* place = PlaceSeenBy(account)) return place->id;
  return account.room.empty() ? "" : GetString(flatbuffers::GetRoot<fbs::room::RoomAddress>(account.room.data())->instance_id());
}

bool Town::IsShownElsewhere(const Call& call) {
  const auto where = WhereaboutsOf(*call.account);
  // The empty check matters, since devices that have left a room keep a screen with an empty
  // roomId and would all match a user who is nowhere.
  return !where.empty() && std::ranges::any_of(_screens[call.account->id], [&](auto& each) {
    auto& [session, screen] = each;
    // A screen can outlast its connection, so it counts only if the session is still connected
    // since the screen was set.
    return session != call.session && screen.roomId == where && _server.IsConnected(session, screen.since);
  });
}

// Expects LetIn to have set this device's screen already, for "here" is read from it. Devices
// without a room are left alone, and so are those already here; that is also what ends the chain
// when each device that follows comes through LetIn itself.
void Town::LetComeAlong(const Call& call, const std::string& address) {
  auto& screens = _screens[call.account->id];
  const auto here = screens[call.session].roomId;
  _server.PushToDevices(
      call,
      [&](Call& other) { return room::CreateChangeRoomEvent(other.out, other.Embed<fbs::room::RoomAddress>(address)); },
      [&](auto& session) {
        const auto screen = screens.find(session);
        return screen != screens.end() && !screen->second.roomId.empty() && screen->second.roomId != here;
      });
}

// The order matters throughout: what is known of the old visit is read first, then the old place
// is left, admission decided, the screen set, the place filled with people, the user added, and
// only then the response is written and the others told. Connect comes last because FlatBuffers
// needs the nested tables finished before the one that holds them.
flatbuffers::Offset<room::iso::ConnectRoomResponse> Town::LetIn(Call& call, const room::ConnectRoomRequest& request) {
  _records->NameHome(*call.account);
  // Nobody is in two rooms: another device begins where the user is, and comes along when they go elsewhere.
  auto& screen = _screens[call.account->id][call.session];
  // Has to be worked out before the screen is overwritten below, as it depends on when this
  // session last entered something.
  const bool hasJustCome = !_server.IsConnected(call.session, screen.since);
  // A device that has just connected and asks for the user's own room is taken to want to be where
  // the user is already.
  const bool joinsThemselves = hasJustCome && GetString(request.owner_id()) == call.account->id;
  auto* before = PlaceSeenBy(*call.account);
  const bool isElsewhere = IsShownElsewhere(call), isAccompanied = before && isElsewhere;
  // A copy, because Leave clears the account's room. It is filled only if the user is in a world
  // on another device, where there is no Place to join directly.
  const auto world = joinsThemselves && isElsewhere && !before ? call.account->room : std::string();
  // With another device still in the old room, leaving waits until the new room has admitted them.
  if (!isAccompanied) Leave(*call.account);
  auto& place = joinsThemselves && isAccompanied ? *before : PlaceFor(*call.account, request);
  // True when a further device joins the room where the user is a visitor already: they keep their
  // spot, aren't admitted again and aren't announced twice.
  const bool isThere = place.visitors.contains(call.account->id);
  if (GetString(request.codename()) == "slow") call.delay = 12;
  const auto entry = Entry::Of(request);
  // Records are asked only about those who aren't there yet and whose room has no event of theirs
  // to let them in; the rest enter as visitors.
  const bool isSpectating = !isThere && !_events->IsIn(place.id) &&
                            _records->LetIn(*call.account, place.id, entry) == Places::Admission::Spectator;
  if (isAccompanied && !isThere) Leave(*call.account);  // nobody who is refused
  // Set after admission, so that a refused device keeps the screen it had. The reference stays
  // valid, as a std::map doesn't move its elements.
  screen = {place.id, Clock::Current().UtcNow()};
  // Has to happen before the user is added, since IsSeen would be true from then on and nobody
  // would gather.
  if (!place.IsSeen()) Gather(place, *call.account);
  call.roomId = place.id;
  const auto address = AddressOf(place);
  if (isSpectating) {
    // The value says whether the others may know of them; the list of spectators leaves out those
    // with false.
    place.spectators[call.account->id] = !entry.isHidden;
  } else {
    if (!isThere) place.visitors[call.account->id] = FindFreeTile(place);
    // A named door wins over the free tile, also for somebody who is there already. In a room 8
    // deep, a gate at 2.5 becomes z = 5.5. The whole Guest is replaced, so they stand and no
    // longer sit.
    if (auto gate = ArrivalAt(*_belongings, place, GetString(request.destination_id()))) {
      place.visitors[call.account->id] = {.x = gate->first, .z = place.depth - gate->second};
    }
    call.account->room = address;  // where friends find them
  }
  auto guests = MeetEverybody(call, place, address);
  guests.isSpectating = isSpectating;
  if (!isSpectating) guests.self = Write(call, place, *call.account);
  guests.info = _records->WriteInfo(call, place.id);
  guests.channels = _channels->Enter(call, place.id);
  guests.boosts = _records->WriteBoosts(call, place.id);
  if (isSpectating) {
    TellSpectatorCount(place);
  } else if (!isThere) {
    // Each receiver gets an avatar written into its own message, because offsets are valid only in
    // the builder that made them.
    Tell(place, [&](Call& other) { return room::CreateAvatarJoinedEvent(other.out, Write(other, place, *call.account)); },
         call.account);
  }
  // In the other case LetComeAlong must not run: the devices in the world show another room than
  // this one and would be pulled out of it. Instead this device alone is sent on to the world.
  if (world.empty()) {
    LetComeAlong(call, address);
  } else {  // home is only on the way
    _server.PushToDevices(
        call, [&](Call& self) { return room::CreateChangeRoomEvent(self.out, self.Embed<fbs::room::RoomAddress>(world)); },
        [&](auto& session) { return session == call.session; });
  }
  // The user has been added above, so a sum of 1 means that they are the first.
  if (!isThere && place.visitors.size() + place.spectators.size() == 1) WakeUp(place);
  // Keeping a reference to the place is possible because _places is a deque whose elements stay
  // where they are.
  Later(2.5, [this, &place] { Greet(place); });
  guests.canDesign = CanDesign(place, *call.account);
  guests.canModerate = _records->May(*call.account, Places::Task::Moderate, place.id);
  guests.moderators = _records->PeopleWith(Places::Task::Moderate, place.id);
  const auto* owner = _server.FindAccount(&Account::id, place.ownerId);
  guests.areOwnersFriends = owner && owner->IsFriendOf(*call.account);
  guests.signs = _machines->SignsIn(place.id, *call.account);
  return _rooms.Connect(call.out, place.key, guests, _belongings->ChangesOf(place.id));
}

// Besides the avatars it gathers the item ids of all outfits and pets, each once. Residents get
// the room's address here, so that they can be found as long as somebody visits.
Rooms::Guests Town::MeetEverybody(Call& call, const Place& place, const std::string& address) {
  Rooms::Guests guests;
  for (auto& guest : place.guests) {
    if (auto* resident = _server.FindAccount(&Account::id, guest.person->id)) resident->room = address;
    guests.others.push_back(Write(call, place, guest));
    _channels->Admit(place.id, guest.person->id);
    for (auto& piece : guest.person->outfit) guests.items.insert(piece.item);
    guests.items.merge(ItemsOf(guest.person->pet));
  }
  for (auto& id : place.visitors | std::views::keys) {
    auto* other = _server.FindAccount(&Account::id, id);
    if (!other) continue;
    // The caller's own outfit counts as well, though their avatar isn't among the others; LetIn
    // writes it as self.
    for (auto& piece : other->outfit) guests.items.insert(piece.item);
    if (other != call.account) guests.others.push_back(Write(call, place, *other));
  }
  return guests;
}

// Runs some time after the arrival, when the room may have emptied again; without a host nothing
// is said. During an event with rules the host tells these in place of the greeting, and the
// introduction is left out.
void Town::Greet(Place& place) {
  const auto [host, greeting] = PickFrom(place, [](auto& person) { return person.greets; });
  const auto* person = FindPerson(host);
  if (!person) return;
  const auto rules = _events->RulesIn(place.id);
  Say(place, host, rules.empty() ? greeting : rules);
  if (rules.empty()) Later(6, [this, &place, person] { Introduce(place, *person); });
}

void Town::AnswerVisits() {
  _server.Answer([this](Call& call, const room::ConnectRoomRequest& request) { return LetIn(call, request); });
  _server.HearWith<room::LeaveCurrentRoomEvent, Services::ToRoom>(
      [this](Call& call, const room::LeaveCurrentRoomEvent& event) {
        auto& left = _screens[call.account->id][call.session].roomId;
        // A late message about the former room must not clear the new one: who went from A to B
        // and then reports leaving A keeps B on the screen.
        if (left == GetString(event.room_id())) left.clear();
        const auto* place = PlaceSeenBy(*call.account);
        // The visit ends only if the user is still in the room named and none of their other
        // devices shows it.
        if (place && place->id == GetString(event.room_id()) && !IsShownElsewhere(call)) Leave(*call.account);
      });
  _server.HearWhoIsGone([this](const Account& account, bool isHere) {
    // This Call names no session, so any connected device that shows the user's whereabouts keeps
    // the visit going.
    if (isHere && IsShownElsewhere(Call{_server, _server.FindAccount(&Account::id, account.id)})) return;
    Leave(account);
    if (isHere) return;
    for (auto& place : _places) LetLeave(place, account.id);  // who lives here may be suspended
    // Only a deleted account also loses its calls and trades; otherwise they stay as they are.
    if (account.username != DeletedName) return;
    _calls->Remove(account);
    _trades->CancelAll(*_server.FindAccount(&Account::id, account.id));
  });
  _server.Answer([this](Call& call, const room::GetConnectedRoomRequest&) {
    const auto* place = PlaceSeenBy(*call.account);
    // An offset of 0 leaves the address out of the response, which says that they are in no room.
    return room::CreateGetConnectedRoomResponse(call.out, place ? call.Embed<fbs::room::RoomAddress>(AddressOf(*place)) : 0);
  });
  _server.Answer([this](Call& call, const room::iso::GetSpectatorListRequest& request) {
    const auto* place = FindPlace(GetString(request.room_id()));
    // The count from the records decides the length: with a count of 5 and two users shown, up to
    // three trippers fill the list. Users are listed even beyond the count.
    const int count = _records->InfoOf(GetString(request.room_id())).value("spectator_count", 0);
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto& [id, isShown] : place ? place->spectators : std::map<std::string, bool>()) {
      if (isShown) users.push_back(call.User(*_server.FindAccount(&Account::id, id)));
    }
    for (auto& person : Trippers()) {
      const auto* account = _server.FindAccount(&Account::id, person.id);
      // Who is in the room as a guest can't be watching it too.
      const bool isThere = place && place->FindGuest(person.id);
      if (account && !isThere && int(users.size()) < count) users.push_back(call.User(*account));
    }
    return room::iso::CreateGetSpectatorListResponse(call.out, call.out.CreateVector(users));
  });
}

const Town::Invite* Town::FindInvite(const std::string& id) const {
  // Ids begin at 1, so "3" is _invites[2]. Text that is no number becomes 0 and finds nothing. The
  // pointer holds only until the next invitation is added, as the vector may move its elements.
  const auto number = Parse<size_t>(id).value_or(0);
  return number > 0 && number <= _invites.size() ? &_invites[number - 1] : nullptr;
}

void Town::AnswerInvites() {
  _server.Answer([this](Call& call, const room::CreateExperienceInviteRequest& request) {
    const auto& to = *request.address();
    // The address is rebuilt in a buffer of its own, because the request's bytes needn't outlast
    // the call. Texts missing there stay missing here, and they are created before the table,
    // since FlatBuffers doesn't allow a string inside an unfinished one.
    flatbuffers::FlatBufferBuilder kept;
    auto copy = [&](const flatbuffers::String* text) { return text ? kept.CreateString(text) : 0; };
    const auto id = copy(to.id()), codeName = copy(to.code_name()), name = copy(to.display_name()),
               instance = copy(to.instance_id());
    kept.Finish(fbs::room::CreateRoomAddress(kept, id, to.type(), codeName, name, instance));
    _invites.push_back({call.account->id, GetString(to.id()), GetString(to.instance_id()), BytesOf(kept)});
    // The size after adding is the new id, so the first invitation is "1".
    return room::CreateCreateExperienceInviteResponse(call.out, call.Text(std::to_string(_invites.size())));
  });
  _server.Answer([this](Call& call, const room::GetExperienceInviteRequest& request) {
    const auto* found = FindInvite(GetString(request.invite_id()));
    if (!found) return room::CreateGetExperienceInviteResponse(call.out);
    const auto& inviter = *_server.FindAccount(&Account::id, found->inviterId);
    const auto& place = inviter.room;
    const auto* where = place.empty() ? nullptr : flatbuffers::GetRoot<fbs::room::RoomAddress>(place.data());
    // Compared with where the inviter is now, not when they invited. The instance counts only if
    // the invitation names one; otherwise the same room id is enough.
    const bool isThere = where && GetString(where->id()) == found->roomId &&
                         (found->instanceId.empty() || GetString(where->instance_id()) == found->instanceId);
    const auto id = call.Text(GetString(request.invite_id()));
    const auto status = call.Status(inviter);
    const auto address = call.Embed<fbs::room::RoomAddress>(found->address);
    const auto invite = fbs::room::CreateExperienceInvite(call.out, id, status, isThere, address);
    return room::CreateGetExperienceInviteResponse(call.out, invite);
  });
}

void Town::AnswerMoves() {
  _server.Answer([this](Call& call, const room::iso::FloorHitRequest& request) {
    auto* place = PlaceOf(*call.account);
    if (place) NoteLife(*place, *call.account);
    // Only the first location is used; without one nobody moves, yet the response is the same.
    if (place && request.locations()->size() > 0) {
      const auto* to = request.locations()->Get(0);
      auto& visitor = place->visitors[call.account->id];
      // A new Guest has no seat, so walking frees the piece they sat on; the animation is carried
      // over. In a room 10 deep, a hit at z = 3 is kept as 7, while the others are told the 3 as
      // it came.
      visitor = {.x = to->x(), .z = place->depth - to->z(), .animation = visitor.animation, .direction = request.face_direction()};
      TellOthers(call, *place, [&](Call& other) {
        return room::iso::CreateFloorHitEvent(other.out, other.Text(call.account->id),
                                              fbs::geometry::CreateVec3(other.out, to->x(), to->y(), to->z()),
                                              request.face_direction());
      });
    }
    return room::iso::CreateFloorHitResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::iso::AnchorHitRequest& request) {
    auto* place = PlaceOf(*call.account);
    const auto id = GetString(request.entity_id());
    if (!place) return room::iso::CreateAnchorHitResponse(call.out);
    NoteLife(*place, *call.account);
    auto& visitor = place->visitors[call.account->id];
    // Taken means the same anchor of the same piece, so several can share a sofa. The visitor is
    // left out by address, which lets them ask again for the seat they have.
    auto sits = [&](const Guest& guest) {
      return &guest != &visitor && guest.seat == id && guest.anchor == request.anchor_ix();
    };
    const auto at = _belongings->PlaceOf(place->id, place->key, id);  // none: somebody has just taken it away
    if (!at || std::ranges::any_of(place->guests, sits) || std::ranges::any_of(place->visitors | std::views::values, sits)) {
      // A response without id and anchor turns the request down; the one at the end repeats both
      // to grant it.
      return room::iso::CreateAnchorHitResponse(call.out);
    }
    visitor.seat = id;
    visitor.anchor = request.anchor_ix();
    visitor.x = at->first;
    visitor.z = place->depth - at->second;
    TellOthers(call, *place, [&](Call& other) {
      return room::iso::CreateAnchorHitEvent(other.out, other.Text(call.account->id), other.Text(id), request.anchor_ix());
    });
    return room::iso::CreateAnchorHitResponse(call.out, call.Text(id), request.anchor_ix());
  });
  _server.Answer([this](Call& call, const room::SetIdleAnimationRequest& request) {
    if (auto* place = PlaceOf(*call.account)) {
      place->visitors[call.account->id].animation = GetString(request.animation());
      TellOthers(call, *place, [&](Call& other) {
        return room::CreateIdleAnimationChangedEvent(other.out, other.Text(call.account->id), other.Text(GetString(request.animation())));
      });
    }
    return room::CreateSetIdleAnimationResponse(call.out);
  });
}

void Town::AnswerFurniture() {
  _server.Answer([this](Call& call, const room::iso::DeployRoomStructuresRequest& request) {
    auto* place = FindPlace(GetString(request.room_id()));
    if (!place || !CanDesign(*place, *call.account)) throw Refusal{"This room is not yours to furnish"};
    // Has to be taken before Change: afterwards nobody could tell which tiles were covered, and
    // who may stay where they are.
    const auto wasCovered = FindCovered(*place);
    _belongings->Change(*call.account, request, place->ownerId == call.account->id);
    std::vector<std::string> changed;
    for (auto* piece : *request.structures()) {
      changed.push_back(piece->id()->str());
      // A piece without a position is being taken away, and its machine goes with it.
      if (!piece->position()) _machines->TakeDown(place->id, changed.back());
    }
    TellOfFurniture(*place, changed, wasCovered);
    _server.PushElsewhere(call, [](Call& other) {  // what stands here can't be put up there
      using namespace fbs::networking::socket::notification;
      return CreateInventoryChangeEventV2(other.out, InventoryChangeSource::TradeCancelled, 0, true);
    });
    return room::iso::CreateDeployRoomStructuresResponse(call.out);
  });
  _server.Answer([this](Call& call, const room::iso::GetRoomTeleportsRequest& request) {
    const auto* place = FindPlace(GetString(request.room_id()));
    std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> teleporters;
    if (place) {
      for (auto& piece : _belongings->TeleportersIn(place->id, place->key)) {
        teleporters.push_back(call.Embed<fbs::furniture::FurnitureEntity>(piece));
      }
    }
    return room::iso::CreateGetRoomTeleportsResponse(call.out, call.out.CreateVector(teleporters));
  });
  _server.Answer([this](Call& call, const room::iso::FurnitureUseRequest& request) {
    // What is remembered happened where somebody was then.
    auto* place = _server.IsRemembering() ? FindPlace(GetString(request.room_id())) : PlaceOf(*call.account);
    // Without a place the effect is a default one that takes none of the branches below, so tell,
    // which needs the place, isn't reached.
    const auto effect = place ? _belongings->Use(place->id, place->key, request) : Belongings::Effect();
    // Only a new appearance marks the call as lasting; a roll or a teleport alone doesn't.
    call.lasts = !effect.newState.empty();
    // Goes to everybody in the room, including whoever used the piece, unlike the moves, which
    // leave the asking device out.
    auto tell = [&](room::iso::AnyFurnitureUseContent type, auto write) {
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
        // The last room leads on to the first. The search can't fail, as the place itself is one
        // of _places.
        there = std::next(std::ranges::find(_places, place->id, &Place::id));
        if (there == _places.end()) there = _places.begin();
      }
      const auto gate = ArrivalAt(*_belongings, *there, piece);
      const auto tile = FindFreeTile(*there);
      // Both are brought to the way messages count: a free tile at z = 2 in a room 8 deep becomes
      // 6, while a gate counts so already.
      const auto [x, z] = gate.value_or(std::pair(float(tile.x), float(there->depth - tile.z)));
      // Within the same room nobody connects anew, so the position is updated here and z flipped
      // back. For another room this is left to LetIn, when the device connects.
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
}

void Town::HearPeople() {
  _server.Hear([this](Call& call, const room::VWChatEvent& event) {
    auto* place = PlaceOf(*call.account);
    if (!place) return;
    NoteLife(*place, *call.account);
    // Who was never muted gets an entry with the clock's epoch here, which is long past and so
    // doesn't silence them.
    const auto mutedUntil = place->mutedUntil[call.account->id];
    if (mutedUntil > Clock::Current().UtcNow()) return TellMuted(*call.account, mutedUntil);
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
      // The whisper goes back to its sender as well, so that all their devices show it. If the
      // target is one of the people who live here, TellOne finds no visitor and does nothing;
      // Reply lets them answer.
      for (auto& id : {call.account->id, whisper}) TellOne(*place, id, write);
      Reply(*place, text, call.account->id, whisper);
    }
  });
  _server.Hear([this](Call& call, const room::SetIndicatorEvent& event) {
    auto* place = PlaceOf(*call.account);
    const auto* status = event.indicator() ? event.indicator()->content_as_UserStatusIndicator() : nullptr;
    if (!place) return;
    TellOthers(call, *place, [&](Call& other) {
      // An indicator without a user status is passed on as Unknown.
      return ShowStatus(other, place->id, call.account->id, status ? status->type() : UserStatusType::Unknown);
    });
  });
  _server.Hear([this](Call& call, const room::AvatarEmoteEvent& event) {
    auto* place = PlaceOf(*call.account);
    if (!place) return;
    TellOthers(call, *place, [&, emote = GetString(event.emote_id())](Call& other) {
      const auto id = other.Text(call.account->id), name = other.Text(emote);
      return room::CreateAvatarEmoteEvent(other.out, id, other.Text(place->id), id, name, name);
    });
  });
}

// Callable for anybody, wherever they are: the account's address is cleared even for those in a
// world, and the rest is skipped if they are in no Place.
void Town::Leave(const Account& account) {
  _records->NoteEndOfVisit(account);
  if (auto* left = _server.FindAccount(&Account::id, account.id)) left->room.clear();
  auto* place = PlaceSeenBy(account);
  if (!place) return;
  const bool wasSpectating = place->spectators.erase(account.id);
  place->visitors.erase(account.id);
  // With the last user gone the guests are dropped, and Gather chooses them anew for the next one.
  // When each was last met is noted before the list is cleared.
  if (!place->IsSeen()) {
    for (auto& guest : place->guests) {
      auto* visitor = _server.FindAccount(&Account::id, guest.person->id);
      if (visitor && place->usual.empty()) visitor->room.clear();  // who is alone at home has no guests
      NoteMeeting(*guest.person);
    }
    place->guests.clear();
  }
  _channels->Leave(account.id);
  // Spectators have no avatar, so only the count changes for the others.
  if (wasSpectating) return TellSpectatorCount(*place);
  // The user has been removed by now and doesn't get this themselves; SendTo tells them
  // beforehand.
  Tell(*place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(account.id)); });
}

void Town::TellSpectatorCount(const Place& place) {
  // Taken from the records rather than from the size of place.spectators, as the spectator list
  // does too, so that both agree.
  const int count = _records->InfoOf(place.id).value("spectator_count", 0);
  Tell(place, [&](Call& call) { return room::iso::CreateSpectatorCountChangedEvent(call.out, uint32_t(count)); });
}

void Town::Moderate(const room::iso::ModerateRoomRequest& request) {
  using enum room::iso::RoomModerationAction;
  auto* place = FindPlace(GetString(request.room_id()));
  const auto userId = GetString(request.user_id());
  auto* account = _server.FindAccount(&Account::id, userId);
  if (!place || !account) return;
  // Nobody has to be moved or told for this.
  if (request.action() == Unban) return;
  if (request.action() == Mute) {
    const auto until = Clock::Current().UtcNow() + std::chrono::seconds(request.action_length());
    // The assignment's value is passed on, so what is stored and what the user is told are the
    // same moment. Muting again replaces the former end, even by an earlier one.
    return TellMuted(*account, place->mutedUntil[userId] = until);
  }
  // Any other action removes them: users are sent to a refuge chosen with this place in mind,
  // residents simply leave.
  if (place->Has(userId)) SendTo(*account, RefugeOf(*account, place));
  else LetLeave(*place, userId);
}

void Town::TellMuted(const Account& account, Clock::Utc until) {
  // Rounded up, so that 61 seconds read as 2 minutes and the last 30 seconds as 1, not 0.
  const auto left = std::chrono::ceil<std::chrono::minutes>(until - Clock::Current().UtcNow());
  _server.PushTo(account, [&](Call& call) {
    const auto reason = call.Text("The moderators of this room have decided so.");
    return fbs::networking::socket::user::CreateMuteEvent(call.out, reason, 0, int(left.count()));
  });
}

// Does nothing for who is in no Place. Both messages have to go out before Leave, because TellOne
// reaches only those whom the place still has.
void Town::SendTo(const Account& account, const Place& to) {
  auto* place = PlaceSeenBy(account);
  if (!place) return;
  TellOne(*place, account.id, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(account.id)); });
  TellOne(*place, account.id, [&](Call& call) {
    return room::CreateChangeRoomEvent(call.out, call.Embed<fbs::room::RoomAddress>(AddressOf(to)));
  });
  Leave(account);
}

}  // namespace Vaziza::Loopback
