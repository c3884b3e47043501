/*
 * Moves the residents about, makes them talk and carries out orders such as letting somebody come,
 * leave or go live. What is to happen later goes through Later into _plans; Live runs what has
 * come due and now and then has Stir make one resident speak or walk. Reply picks a resident,
 * AnswerOf and Pick find the line, and Say sends it after a pause. Guests point into _people and
 * plans refer to places, so neither list may move its elements meanwhile.
 */
#include "loopback/Town.h"

#include "base/Text.h"
#include "engine/Random.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using nlohmann::json;

// --- Orders

void Town::LetSomebodyCome() {
  for (auto& place : _places) {
    // Somebody is new if no guest of this place points to them, so one person can be in several
    // places at once.
    const auto newcomer = std::ranges::find_if(_people, [&](auto& person) {
      return std::ranges::find(place.guests, &person, &Guest::person) == place.guests.end();
    });
    if (place.visitors.empty() || newcomer == _people.end()) continue;
    auto guest = FindFreeTile(place);
    guest.person = &*newcomer;
    place.guests.push_back(guest);
    Tell(place, [&](Call& call) {
      std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> items;
      for (auto& piece : newcomer->outfit) items.push_back(_rooms.WriteItem(call.out, piece.item));
      const auto avatar = Write(call, place, guest);
      return room::CreateAvatarJoinedEvent(call.out, avatar, call.out.CreateVector(items));
    });
    _channels->Admit(place.id, newcomer->id);
  }
}

void Town::LetSomebodyLeave() {
  for (auto& place : _places) {
    if (place.visitors.empty() || place.guests.empty()) continue;
    // The last of the list goes first, so the one at the front, whom GoLive takes as host and
    // NeighbourOf names, stays longest.
    LetLeave(place, place.guests.back().person->id);
  }
}

void Town::LetLeave(Place& place, std::string guestId) {
  // If nobody here has this id, nothing is erased, and neither the channels nor the visitors hear
  // of it.
  if (!std::erase_if(place.guests, [&](auto& guest) { return guest.person->id == guestId; })) return;
  _channels->Leave(guestId);
  Tell(place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(guestId)); });
}

void Town::GoLive() {
  constexpr int length = 20;
  for (auto& place : _places) {
    if (place.visitors.empty() || place.guests.empty()) continue;
    const auto& host = place.guests.front().person->id;
    _channels->GoLive(place.id, host, std::chrono::seconds(length));
    _channels->Move(place.id, host, "live");
    Later(length, [this, id = place.id] { _channels->EndLive(id); });
  }
}

void Town::Ring(const Account& account) {
  const auto conversationId = LastReadBy(account);
  if (conversationId.empty()) throw Error("nobody has read a conversation yet");
  _calls->Ring(account, conversationId);
}

void Town::GiveSomething() {
  for (auto* account : _server.SignedIn()) _gifts->Give(*account);
}

std::vector<Goods> Town::OnTheWay() const {
  auto all = _trades->OnTables();
  std::ranges::copy(_market->OnSale(), std::back_inserter(all));
  // The gold is one entry at the end, there even when the sum is zero.
  all.emplace_back(Goods::Type::Gold, _market->HeldGold());
  return all;
}

std::string Town::RoomOf(const Account& account) {
  const auto* place = PlaceOf(account);
  return place ? place->id : "";
}

std::string Town::NeighbourOf(const Account& account) {
  const auto* place = PlaceOf(account);
  return place && !place->guests.empty() ? place->guests.front().person->id : "";
}

void Town::Bring(std::string_view item, int64_t count, Belongings::Source source) {
  const Goods goods = item.empty() ? Goods(Goods::Type::Gold, 50) : Goods(ItemOf(std::string(item)));
  for (auto* account : _server.SignedIn()) {
    if (count < 0) _belongings->Bring(*account, "taken away", {.pays = {goods}}, source);
    else _belongings->Bring(*account, "given", {.gets = {goods}}, source);
  }
}

json Town::ItemOf(const std::string& id) const { return _belongings->ItemOf(id == "box" ? "box-lunch" : id); }

// --- What people say and do

void Town::Say(Place& place, const std::string& userId, const std::string& text, const std::string& whisperTo) {
  // Pick gives an empty line when a list has none, so callers need not check before they speak.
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
  // Each list has its own counter, found by the list's address: three lines come as 0, 1, 2 and 0
  // again. An empty list must be caught first, as there is no remainder by zero.
  return lines.empty() ? nothing : lines[_told[&lines]++ % lines.size()];
}

const std::string& Town::AnswerOf(const Person& person, const std::string& text) {
  static const std::vector<std::string> none;
  const std::string lower = ToLower(text);
  std::string sort = lower.contains('?') ? "ask" : "else";
  // The first remark with a fitting word decides, so their order is their rank, and it overrules
  // the guess from the question mark. A word also fits inside a longer one, as "hi" does in
  // "this", and has to be in lower case.
  for (auto& remark : _remarks) {
    const auto words = remark.at("words").get<std::vector<std::string>>();
    if (std::ranges::any_of(words, [&](auto& word) { return lower.contains(word); })) {
      sort = remark.at("sort");
      break;
    }
  }
  const auto answers = person.answers.find(sort);
  return Pick(answers == person.answers.end() ? none : answers->second);
}

void Town::Reply(Place& place, const std::string& text, const std::string& whisperedBy, const std::string& to) {
  if (place.guests.empty()) return;
  const std::string lower = ToLower(text);
  auto addressed = std::ranges::find_if(place.guests, [&](auto& guest) {
    return to.empty() ? lower.contains(ToLower(guest.person->displayName)) : guest.person->id == to;
  });
  // A whisper to somebody who is not here gets no answer; only open talk that names nobody falls
  // to a resident by chance.
  if (addressed == place.guests.end() && !to.empty()) return;
  if (addressed == place.guests.end()) addressed = place.guests.begin() + Engine::RandomIndex(place.guests.size());
  const auto& person = *addressed->person;
  const auto& answer = AnswerOf(person, text);
  if (answer.empty()) return;
  // It runs after Reply has returned. The person is taken from _people, not from the guest, so the
  // reference holds even if the guest has left by then.
  auto typing = [this, &place, &person](bool begins) {
    Tell(place, [&](Call& call) {
      return ShowStatus(call, place.id, person.id, begins ? UserStatusType::Typing : UserStatusType::Unknown);
    });
  };
  Later(0.8, [=] { typing(true); });
  // The line is copied now and said 1.7 seconds after the typing began; it goes back as a whisper
  // if the remark was one.
  Later(2.5, [=, this, &place, &person, line = answer] {
    typing(false);
    Say(place, person.id, line, whisperedBy);
  });
}

void Town::Later(double seconds, std::function<void()> action) {
  if (_server.IsRemembering()) return;  // it has happened, and is remembered, too
  _plans.push_back({Clock::Current().Seconds() + seconds, std::move(action)});
}

void Town::Live() {
  const double now = Clock::Current().Seconds();
  std::vector<Plan> due;
  // Due plans are taken out before they run, because an action may call Later, which would change
  // _plans in the middle of the loop.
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
  // Half a tile stays free at the edges: with a width of 10, x lies between 0.5 and 9.5.
  guest.x = Engine::RandomBetween(0.5f, float(place.width) - 0.5f);
  guest.z = Engine::RandomBetween(0.5f, float(place.depth) - 0.5f);
  // The event counts z from the opposite side: in a place 8 deep, a guest at z 2 is sent as 6.
  Tell(place, [&](Call& call) {
    return room::iso::CreateFloorHitEvent(call.out, call.Text(guest.person->id),
                                          fbs::geometry::CreateVec3(call.out, float(guest.x), 0, float(place.depth - guest.z)),
                                          fbs::geometry::IsoDirection(Engine::RandomIndex(2)));
  });
}

}  // namespace Vaziza::Loopback
