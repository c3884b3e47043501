#include "loopback/Town.h"

#include "base/Json.h"
#include "engine/Random.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

std::vector<std::string> Lines(const json& from, std::string_view name) {
  const auto found = from.find(name);
  return found == from.end() ? std::vector<std::string>() : found->get<std::vector<std::string>>();
}

fbs::geometry::IsoDirection DirectionOf(const std::string& name) {
  const std::string_view names[] = {"front-right", "front-left", "back-right", "back-left"};
  const auto found = std::ranges::find(names, name);
  return fbs::geometry::IsoDirection(found == std::end(names) ? 0 : found - names);
}

std::string Lower(std::string text) {
  for (auto& letter : text) letter = char(std::tolower(static_cast<unsigned char>(letter)));
  return text;
}

}  // namespace

Town::Town(Server& server, std::filesystem::path content)
    : _server(server), _rooms(std::move(content), server.Address("/content/legacy/")) {
  ReadPeople();
  ReadPlaces();
  _others = server.Answers();
  Answer();
  _life = std::jthread([this](std::stop_token stop) {
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      _server.Exclusively([this] { Live(); });
    }
  });
}

// Nobody calls it any more, from either side.
Town::~Town() {
  _life = {};
  _server.RestoreAnswers(std::move(_others));
}

// --- Who and what there is

void Town::ReadPeople() {
  const auto talk = json::parse(_rooms.Read("town", "talk.json"));
  _remarks = talk.at("remarks");
  for (auto& entry : json::parse(_rooms.Read("town", "people.json"))) {
    if (!entry.contains("fbs.user.Profile")) continue;
    const auto& user = entry["fbs.user.Profile"]["user_status"]["user"];
    Person person{.key = entry.at("key"), .id = user.at("id"), .username = user.at("username"),
                  .displayName = user.value("display_name", "")};
    if (!user.contains("outfit")) continue;
    for (auto& piece : user["outfit"]["entities"]) {
      person.outfit.push_back({piece.at("descriptor_id"), int8_t(piece.value("active_palette", 0))});
    }
    for (auto& speaker : talk.at("people")) {
      if (speaker.at("key") != person.key) continue;
      person.likesTo = speaker.value("likes_to", "");
      person.greets = Lines(speaker, "greets");
      person.alone = Lines(speaker, "alone");
      person.goodbyes = Lines(speaker, "goodbyes");
      person.answers = speaker.at("answers").get<decltype(person.answers)>();
    }
    _people.push_back(std::move(person));
  }
  // Those who try the client out are dressed, too.
  for (auto [name, look] : {std::pair("ada", "juno"), std::pair("ben", "pablo")}) {
    auto* account = _server.FindAccount(&Account::username, name);
    const auto model = std::ranges::find(_people, look, &Person::key);
    if (account && account->outfit.empty() && model != _people.end()) account->outfit = model->outfit;
  }
}

void Town::ReadPlaces() {
  for (auto& entry : json::parse(_rooms.Read("town", "rooms.json"))) {
    const std::string scene = entry.at("scene");
    const auto& info = entry.at("fbs.room.RoomProfile").at("info");
    Place place{.key = scene, .id = info.at("address").at("id"), .name = info.at("name"),
                .ownerId = info.contains("owner") ? info["owner"].value("id", "") : "", .picture = info.value("media_url", "")};
    const auto drawn = json::parse(_rooms.Read("scenes", scene + ".json"));
    const auto plan = json::parse(_rooms.Read("layouts", drawn.at("layout").get<std::string>() + ".json")).at("plan");
    place.depth = int(plan.size());
    for (auto& row : plan) place.width = std::max(place.width, int(row.get<std::string>().size()));
    const auto bytes = _rooms.Read("rooms", scene);
    const auto* furniture = flatbuffers::GetRoot<fbs::room::iso::Room>(bytes.data())->furniture();
    for (auto& who : drawn.value("people", json::array())) {
      const auto person = std::ranges::find(_people, who.value("person", ""), &Person::key);
      if (person == _people.end()) continue;
      Guest guest{.person = &*person, .animation = who.value("play", ""), .direction = DirectionOf(who.value("looks", ""))};
      if (who.contains("tile")) guest.x = who["tile"][0].get<double>() + 0.5, guest.z = who["tile"][1].get<double>() + 0.5;
      const std::string seat = who.value("on", "");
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

Town::Place& Town::FindPlace(const room::ConnectRoomRequest& request) {
  const auto id = GetString(request.room_id()), name = GetString(request.codename()), owner = GetString(request.owner_id());
  for (auto& place : _places) {
    if (place.id == id || place.key == id || place.key == name || (!owner.empty() && place.ownerId == owner)) return place;
  }
  if (!owner.empty()) return _places.front();
  throw Refusal{"ERR_WORLD_NOT_FOUND"};
}

Town::Place* Town::PlaceOf(const Account& account) {
  const auto found = std::ranges::find_if(_places, [&](auto& place) { return place.visitors.contains(account.id); });
  return found == _places.end() ? nullptr : &*found;
}

template <class F>
void Town::Tell(const Place& place, F write, const Account* except) {
  for (auto& [id, where] : place.visitors) {
    auto* account = _server.FindAccount(&Account::id, id);
    if (!account || account == except) continue;
    _server.PushTo(*account, [&](Call& call) {
      call.roomId = place.id;
      return write(call);
    });
  }
}

// --- Rooms and people as clients see them

flatbuffers::Offset<fbs::room::RoomInfo> Town::Write(Call& call, const Place& place) {
  const auto address = fbs::room::CreateRoomAddress(call.out, call.Text(place.id), fbs::room::RoomType::Iso,
                                                    call.Text(place.key), call.Text(place.name));
  const auto name = call.Text(place.name), language = call.Text("en");
  const auto picture = call.Text(_server.Address("/content/" + place.picture));
  fbs::room::RoomInfoBuilder info(call.out);
  info.add_name(name);
  info.add_address(address);
  info.add_content_language(language);
  info.add_media_url(picture);
  info.add_current_count(int(place.guests.size() + place.visitors.size()));
  info.add_max_count(25);
  return info.Finish();
}

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Guest& guest) {
  const auto& person = *guest.person;
  const auto id = call.Text(person.id), name = call.Text(person.displayName), idle = call.Text(guest.animation);
  const auto outfit = call.Outfit(person.outfit);
  const auto state = fbs::entity::CreateRenderState(call.out, call.Text("default"), guest.direction);
  const bool sits = !guest.seat.empty();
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
  return avatar.Finish();
}

flatbuffers::Offset<fbs::avatar::Avatar> Town::Write(Call& call, const Place& place, const Account& account) {
  const auto [x, z] = place.visitors.at(account.id);
  Person person{.id = account.id, .displayName = account.displayName.empty() ? account.username : account.displayName,
                .outfit = account.outfit};
  return Write(call, place, Guest{.person = &person, .x = x, .z = z});
}

// --- What clients ask for and do

void Town::Answer() {
  _server.Answer([this](Call& call, const room::ConnectRoomRequest& request) {
    Leave(*call.account);
    auto& place = FindPlace(request);
    place.visitors[call.account->id] = {place.width / 2.0, 1.0};
    call.roomId = place.id;
    Rooms::Guests guests;
    for (auto& guest : place.guests) {
      guests.others.push_back(Write(call, place, guest));
      for (auto& piece : guest.person->outfit) guests.items.insert(piece.item);
    }
    for (auto& [id, where] : place.visitors) {
      auto* other = _server.FindAccount(&Account::id, id);
      if (!other) continue;
      for (auto& piece : other->outfit) guests.items.insert(piece.item);
      if (other != call.account) guests.others.push_back(Write(call, place, *other));
    }
    guests.self = Write(call, place, *call.account);
    guests.info = Write(call, place);
    Tell(place, [&](Call& other) { return room::CreateAvatarJoinedEvent(other.out, Write(other, place, *call.account)); },
         call.account);
    Later(3, [this, &place] {
      if (!place.guests.empty()) Say(place, place.guests.front().person->id, Pick(place.guests.front().person->greets));
    });
    return _rooms.Connect(call.out, place.key, guests);
  });
  _server.Answer([this](Call& call, const room::GetDirectoryRequest&) {
    std::vector<flatbuffers::Offset<fbs::room::directory::DirectoryEntry>> entries;
    for (auto& place : _places) {
      const auto id = call.Text(place.id);
      const auto info = Write(call, place);
      entries.push_back(fbs::room::directory::CreateDirectoryEntry(call.out, id, 0, info));
    }
    const auto all = call.out.CreateVector(entries);
    const auto section = fbs::room::directory::CreateDirectorySection(
        call.out, fbs::room::directory::DirectorySectionType::List, call.Text("town"), call.Text("Town"), 0, all);
    return room::CreateGetDirectoryResponse(call.out, call.out.CreateVector(&section, 1));
  });
  _server.HearWith<room::LeaveCurrentRoomEvent, Services::ToRoom>([this](Call& call, const room::LeaveCurrentRoomEvent&) {
    Leave(*call.account);
  });
  _server.Answer([this](Call& call, const room::GetConnectedRoomRequest&) {
    auto* place = PlaceOf(*call.account);
    return room::CreateGetConnectedRoomResponse(
        call.out, place ? fbs::room::CreateRoomAddress(call.out, call.Text(place->id)) : 0);
  });
  _server.Answer([this](Call& call, const room::iso::FloorHitRequest& request) {
    auto* place = PlaceOf(*call.account);
    if (place && request.locations()->size() > 0) {
      const auto* to = request.locations()->Get(0);
      place->visitors[call.account->id] = {to->x(), place->depth - to->z()};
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
    const bool isTaken = place && std::ranges::any_of(place->guests, [&](auto& guest) {
      return guest.seat == id && guest.anchor == request.anchor_ix();
    });
    if (!place || isTaken) return room::iso::CreateAnchorHitResponse(call.out);
    Tell(*place, [&](Call& other) {
      return room::iso::CreateAnchorHitEvent(other.out, other.Text(call.account->id), other.Text(id), request.anchor_ix());
    }, call.account);
    return room::iso::CreateAnchorHitResponse(call.out, call.Text(id), request.anchor_ix());
  });
  _server.Answer([this](Call& call, const room::SetIdleAnimationRequest& request) {
    if (auto* place = PlaceOf(*call.account)) {
      Tell(*place, [&](Call& other) {
        return room::CreateIdleAnimationChangedEvent(other.out, other.Text(call.account->id), other.Text(GetString(request.animation())));
      }, call.account);
    }
    return room::CreateSetIdleAnimationResponse(call.out);
  });
  _server.Hear([this](Call& call, const room::VWChatEvent& event) {
    auto* place = PlaceOf(*call.account);
    if (!place) return;
    const auto text = GetString(event.message()), whisper = GetString(event.whisper_target_id());
    Tell(*place, [&](Call& other) -> flatbuffers::Offset<room::VWChatEvent> {
      const auto message = other.Text(text), here = other.Text(place->id), from = other.Text(call.account->id);
      const auto to = whisper.empty() ? 0 : other.Text(whisper);
      return room::CreateVWChatEvent(other.out, message, here, from, false, {}, to);
    });
    Reply(*place, text);
  });
}

void Town::Leave(const Account& account) {
  auto* place = PlaceOf(account);
  if (!place) return;
  place->visitors.erase(account.id);
  Tell(*place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(account.id)); });
}

// --- What people say and do

void Town::Say(Place& place, const std::string& userId, const std::string& text) {
  if (text.empty()) return;
  Tell(place, [&](Call& call) {
    return room::CreateVWChatEvent(call.out, call.Text(text), call.Text(place.id), call.Text(userId));
  });
}

// Never the same line twice running.
const std::string& Town::Pick(const std::vector<std::string>& lines) {
  static const std::string nothing;
  return lines.empty() ? nothing : lines[_told[&lines]++ % lines.size()];
}

void Town::Reply(Place& place, const std::string& text) {
  if (place.guests.empty()) return;
  const std::string lower = Lower(text);
  auto addressed = std::ranges::find_if(place.guests, [&](auto& guest) { return lower.contains(Lower(guest.person->displayName)); });
  if (addressed == place.guests.end()) addressed = place.guests.begin() + Engine::RandomIndex(place.guests.size());
  std::string sort = lower.contains('?') ? "ask" : "else";
  for (auto& remark : _remarks) {
    const auto words = remark.at("words").get<std::vector<std::string>>();
    if (std::ranges::any_of(words, [&](auto& word) { return lower.contains(word); })) {
      sort = remark.at("sort");
      break;
    }
  }
  const auto& person = *addressed->person;
  const auto answers = person.answers.find(sort);
  if (answers == person.answers.end()) return;
  auto typing = [this, &place, &person](bool begins) {
    Tell(place, [&](Call& call) {
      using fbs::room::indicator::UserStatusType;
      const auto status = fbs::room::indicator::CreateUserStatusIndicator(
          call.out, begins ? UserStatusType::Typing : UserStatusType::Unknown);
      const auto indicator = fbs::room::indicator::CreateIndicator(
          call.out, fbs::room::indicator::AnyIndicatorContent::UserStatusIndicator, status.Union());
      return room::CreateSetIndicatorEvent(call.out, indicator, call.Text(person.id), call.Text(place.id));
    });
  };
  Later(0.8, [=] { typing(true); });
  Later(2.5, [=, this, &place, &person, line = Pick(answers->second)] {
    typing(false);
    Say(place, person.id, line);
  });
}

void Town::Later(double seconds, std::function<void()> action) {
  _plans.push_back({Clock::Current().Seconds() + seconds, std::move(action)});
}

void Town::Live() {
  const double now = Clock::Current().Seconds();
  std::vector<Plan> due;
  std::erase_if(_plans, [&](auto& plan) {
    if (plan.at > now) return false;
    due.push_back(std::move(plan));
    return true;
  });
  for (auto& plan : due) Guarded(plan.action);
  for (auto& place : _places) {
    constexpr int stepsBetween = 40;  // some eight seconds
    if (!place.visitors.empty() && !place.guests.empty() && Engine::RandomIndex(stepsBetween) == 0) Stir(place);
  }
}

void Town::Stir(Place& place) {
  auto& guest = place.guests[size_t(Engine::RandomIndex(place.guests.size()))];
  if (Engine::RandomIndex(2)) return Say(place, guest.person->id, Pick(guest.person->alone));
  if (!guest.seat.empty() || !guest.animation.empty()) return;
  guest.x = Engine::RandomBetween(0.5f, float(place.width) - 0.5f);
  guest.z = Engine::RandomBetween(0.5f, float(place.depth) - 0.5f);
  Tell(place, [&](Call& call) {
    return room::iso::CreateFloorHitEvent(call.out, call.Text(guest.person->id),
                                          fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z)),
                                          fbs::geometry::IsoDirection(Engine::RandomIndex(2)));
  });
}

}  // namespace Vaziza::Loopback
