/*
 * Gives the town's own people a life: they come to places that are being seen, talk, wander,
 * answer and leave again. Whatever takes time goes through Later, which puts an action with its
 * due time into _plans; Enjoy plans itself anew after each wish. What is spoken in the rooms
 * passes through Say, which remembers it in _said, and Pick uses that memory to prefer what hasn't
 * been heard for longest. Besides this, goods are handed out as recorded deeds, with Bring writing
 * them and LetGoodsCome carrying them out, and the machines get callbacks into the town.
 */
#include "loopback/town/Town.h"

#include "base/Json.h"
#include "base/Pattern.h"
#include "base/Text.h"
#include "engine/Random.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
using nlohmann::json;

// --- Orders

void Town::LetSomebodyCome() {
  for (auto& place : _places) {
    // Looked for again at each place, so that who is free is judged after the previous arrival.
    const auto newcomer = std::ranges::find_if(_people, [&](auto& person) { return !IsWithUsers(person); });
    if (place.IsSeen() && newcomer != _people.end()) Come(place, *newcomer);
  }
}

void Town::LetSomebodyLeave() {
  for (auto& place : _places) {
    // An empty place has to be passed over, as back() needs at least one guest.
    if (!place.IsSeen() || place.guests.empty()) continue;
    LetLeave(place, place.guests.back().person->id);
  }
}

// Read from the file at the first call and kept from then on. Guests and the plans made by Enjoy
// refer to these persons, so the list must not grow or be replaced afterwards.
const std::vector<Town::Person>& Town::Trippers() {
  if (_trippers.empty()) {
    for (auto& entry : ParseJson(_rooms.Read("town", "visitors.json"))) {
      const auto& user = entry.at("fbs.user.User");
      Person person{.id = user.at("id"), .username = user.at("username"), .outfit = ReadOutfit(user.at("outfit"))};
      // Trippers borrow their lines from the town's people in turn: with 5 people, the tripper at
      // index 7 talks like the person at index 2. There has to be at least one person.
      person.alone = _people[_trippers.size() % _people.size()].alone;
      _trippers.push_back(std::move(person));
    }
  }
  return _trippers;
}

void Town::LetCrowdCome(int count) {
  // Called for its effect alone: it fills _trippers, which the loops below read directly.
  Trippers();
  for (auto& place : _places) {
    if (!place.IsSeen()) continue;
    for (auto& person : _trippers | std::views::take(count)) {
      // Skipping those who are there already also keeps them from getting a second Enjoy chain and
      // doing everything at double pace.
      if (place.FindGuest(person.id)) continue;
      Come(place, person);
      Enjoy(place, person);
    }
  }
  for (auto& world : _worlds->All()) {
    if (!world->HasVisitors()) continue;
    for (auto& person : _trippers | std::views::take(count)) {
      // The world hands over its own list of what was said, so lines heard in the rooms don't
      // count there. The captured person lives in _trippers and outlasts this call.
      world->LetCome(person.id, [&person](auto& said) { return Pick(person.alone, said); });
    }
  }
}

void Town::Enjoy(Place& place, const Person& person) {
  // Place and person are held by reference until the plan is due, so neither may move in memory.
  // The guest entry, however, is looked up again, since it may have been erased by then.
  Later(Engine::RandomBetween(1, 9), [this, &place, &person] {
    auto* there = place.FindGuest(person.id);
    // Ends the chain for good; only another arrival through LetCrowdCome starts a new one.
    if (!place.IsSeen() || !there) return;
    const int wish = Engine::RandomIndex(3);
    if (wish == 0) {
      Say(place, person.id, Pick(person.alone, _said));
    } else {
      // Stays half a unit away from the edges: a width of 6 gives an x between 0.5 and 5.5. Wish 1
      // dances on arrival, wish 2 just goes there.
      GoTo(place, *there, {.x = Engine::RandomBetween(0.5f, float(place.width) - 0.5f),
                           .z = Engine::RandomBetween(0.5f, float(place.depth) - 0.5f),
                           .animation = wish == 1 ? "dance-disco" : ""});
    }
    Enjoy(place, person);
  });
}

void Town::LetLeave(Place& place, std::string guestId) {
  // Nothing is told or cleared if no such guest was there, so a second call for the same guest
  // does no harm.
  if (!std::erase_if(place.guests, [&](auto& guest) { return guest.person->id == guestId; })) return;
  _channels->Leave(guestId);
  if (auto* account = _server.FindAccount(&Account::id, guestId)) account->room.clear();
  Tell(place, [&](Call& call) { return room::CreateAvatarLeftEvent(call.out, call.Text(guestId)); });
}

void Town::GoLive() {
  constexpr int length = 20;
  for (auto& place : _places) {
    if (!place.IsSeen() || place.guests.empty()) continue;
    const auto& host = place.guests.front().person->id;
    _channels->GoLive(place.id, host, std::chrono::seconds(length));
    _channels->Move(place.id, host, "live");
    // The plan copies the place's id instead of holding on to the place, as the id is all that
    // ending needs.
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
  // Gathers copies from trades, market and machines. The market's gold is a single entry, added
  // even when it holds none.
  auto all = _trades->OnTables();
  std::ranges::copy(_market->OnSale(), std::back_inserter(all));
  all.emplace_back(Goods::Type::Gold, _market->HeldGold());
  std::ranges::copy(_machines->Contents(), std::back_inserter(all));
  return all;
}

// The callbacks capture this, so the town has to outlive whoever keeps them. They take rooms by id
// and look them up at each call, since a place may be unknown.
Machines::Neighbours Town::DescribeToMachines() {
  return {.tellChange =
              [this](const std::string& roomId, const std::string& piece) {
                const auto* place = FindPlace(roomId);
                if (place) Tell(*place, [&](Call& call) { return WriteChange(call, *place, {piece}); });
              },
          .isOwner =
              [this](const std::string& roomId, const std::string& piece, const Account& who) {
                const auto* place = FindPlace(roomId);
                const auto bytes = place ? _belongings->Find(roomId, place->key, piece) : "";
                // Empty for an unknown room as well as for an unknown piece. The entity below
                // points into these bytes, which therefore have to stay alive while it is read.
                if (bytes.empty()) return false;
                const auto& entity = *flatbuffers::GetRoot<fbs::furniture::FurnitureEntity>(bytes.data());
                const auto owner = GetString(entity.owner_id());
                // A piece without an owner's id belongs to the owner of the place, and one without
                // a position belongs to nobody here.
                return entity.position() && (owner.empty() ? place->ownerId : owner) == who.id;
              },
          .whereabouts =
              [this](const std::string& roomId, const std::string& piece) {
                nlohmann::json where{{"room", _records->InfoOf(roomId)["address"]}};
                const auto* place = FindPlace(roomId);
                const auto bytes = place ? _belongings->Find(roomId, place->key, piece) : "";
                // The room's address is given in either case; furniture_id is added only if the
                // piece is found.
                if (bytes.empty()) return where;
                where["furniture_id"] = GetString(flatbuffers::GetRoot<fbs::furniture::FurnitureEntity>(bytes.data())->descriptor_id());
                return where;
              },
          .findBuyer = [this](const std::string& roomId) -> Account* {
            const auto* place = FindPlace(roomId);
            const bool isSomebodyThere = place && !place->guests.empty();
            // Somebody who is in the room comes first; if it is empty or unknown, any of the
            // town's people may buy.
            const auto& person = isSomebodyThere ? *place->guests[size_t(Engine::RandomIndex(place->guests.size()))].person
                                                 : _people[size_t(Engine::RandomIndex(_people.size()))];
            return _server.FindAccount(&Account::id, person.id);
          },
          .later = [this](double seconds, std::function<void()> action) { Later(seconds, std::move(action)); }};
}

std::string Town::RoomOf(const Account& account) {
  const auto* place = PlaceOf(account);
  // An empty string means being nowhere, and WatchDeeds notes deeds with it all the same.
  return place ? place->id : "";
}

std::string Town::NeighbourOf(const Account& account) {
  const auto* place = PlaceOf(account);
  return place && !place->guests.empty() ? place->guests.front().person->id : "";
}

void Town::Bring(const std::string& item, int64_t count, Belongings::Source source) {
  // Checked before the loop, so that a wrong id leaves no deed behind for anybody. An empty id is
  // allowed and stands for gold.
  if (!item.empty()) ItemOf(item);  // refuses what nobody knows
  for (auto* account : _server.SignedIn()) {
    _server.Happen(GoodsDeed, json{{"who", account->id}, {"item", item}, {"count", count}, {"source", int(source)}}.dump());
  }
}

void Town::LetGoodsCome() {
  // Works from the recorded detail alone, so its keys have to match those that Bring writes.
  _server.LetHappen(GoodsDeed, [this](auto& detail) {
    const auto deed = ParseJson(detail);
    auto* account = _server.FindAccount(&Account::id, deed["who"].template get<std::string>());
    if (!account) return;
    const std::string item = deed["item"];
    // Without an item the goods are 50 gold. The sign of the count then decides: below zero they
    // are taken, otherwise given.
    const Goods goods = item.empty() ? Goods(Goods::Type::Gold, 50) : Goods(ItemOf(item));
    const auto source = Belongings::Source(deed["source"].template get<int>());
    if (deed["count"] < 0) _belongings->Bring(*account, "taken away", {.pays = {goods}}, source);
    else _belongings->Bring(*account, "given", {.gets = {goods}}, source);
  });
}

json Town::ItemOf(const std::string& id) const { return _belongings->ItemOf(id == "box" ? "box-lunch" : id); }

// --- What people say and do

void Town::Say(Place& place, const std::string& userId, const std::string& text, const std::string& whisperTo) {
  if (text.empty()) return;
  constexpr size_t inMind = 600;
  // The original is remembered, not a translation, because Pick compares it with the lines as the
  // people have them. Beyond 600 the oldest is forgotten and counts as never said.
  _said.push_back(text);
  if (_said.size() > inMind) _said.pop_front();
  auto write = [&](Call& call) {
    // Runs for each receiver, as the language depends on who reads. Where there is a translation,
    // the message carries the original along with it.
    const auto translated = _server.Interpret(text, _records->LanguageIn(place.id, *call.account, call.language));
    const auto message = call.Text(translated.value_or(text)), here = call.Text(place.id), from = call.Text(userId);
    const auto to = whisperTo.empty() ? 0 : call.Text(whisperTo);
    if (!translated) return room::CreateVWChatEvent(call.out, message, here, from, false, {}, to);
    return room::CreateVWChatEvent(call.out, message, here, from, false, {}, to, 0, call.Text("en"), call.Text(text));
  };
  if (whisperTo.empty()) Tell(place, write);
  else TellOne(place, whisperTo, write);
}

std::string Town::Pick(const Lines& lines, const std::deque<std::string>& said) {
  // Counts how many lines have been said since this one; a line never said gets the full length of
  // the list and so wins. After a, b, a the values are 0 for a, 1 for b and 3 for c. Among equals
  // the first in the list is taken.
  const auto since = [&](auto& line) { return std::ranges::find(said | std::views::reverse, line) - said.rbegin(); };
  const auto line = std::ranges::max_element(lines, {}, since);
  return line == lines.end() ? "" : *line;
}

std::pair<std::string, std::string> Town::PickFrom(const Place& place, const std::function<Lines(const Person&)>& linesOf) const {
  std::vector<std::pair<std::string, std::string>> remarks;
  Lines lines;
  for (auto& guest : place.guests) {
    for (auto& line : linesOf(*guest.person)) {
      remarks.emplace_back(guest.person->id, line);
      lines.push_back(line);
    }
  }
  if (lines.empty()) return {};
  // Pick takes the first of equals, so without a random start the first guest's unsaid lines would
  // always come first. The remarks keep their order, and a line that several guests share goes to
  // the first of them.
  std::ranges::rotate(lines, lines.begin() + Engine::RandomIndex(lines.size()));
  return *std::ranges::find(remarks, Pick(lines, _said), [](auto& remark) { return remark.second; });
}

const Town::Person* Town::FindPerson(std::string_view id) const {
  // Knows the town's people only, not the trippers, so AnswerOf has no answer for those.
  const auto found = std::ranges::find(_people, id, &Person::id);
  return found == _people.end() ? nullptr : &*found;
}

// First what fits, then what they say to everything, then what they say to nobody.
Town::Lines Town::AnswersOf(const Person& person, const std::string& text) const {
  // Whole words: nobody who says thanks asks for Hans. Some languages put nothing between theirs.
  static const Pattern between(R"([^\p{L}\p{M}\p{N}']+)"), unspaced(R"([\p{Han}\p{Hangul}\p{Hiragana}\p{Katakana}])");
  // Punctuation becomes spaces and both ends get one, so "Hi, Ann!" contains " hi " and " ann " as
  // whole words.
  const std::string said = " " + between.Replace(ToLower(text), [](auto&) { return " "; }) + " ";
  auto says = [&](const std::string& word) {
    return said.contains(unspaced.Matches(word) ? word : " " + word + " ");
  };
  auto isSaid = [&](const Lines& words) {
    // Only a short text is a greeting or goodbye. For "hello" the limit is 19 bytes with the outer
    // spaces: "hello ann" has 11 and passes, "hello when do you come back" has 29 and doesn't.
    return std::ranges::any_of(words, [&](auto& word) { return says(word) && said.size() < word.size() + 14; });
  };
  Lines lines;
  auto add = [&](const Lines& more) { std::ranges::copy(more, std::back_inserter(lines)); };
  auto answer = [&](const std::string& sort) {
    if (const auto found = person.answers.find(sort); found != person.answers.end()) add(found->second);
  };
  if (isSaid(_greetedBy)) add(person.greets);
  else if (isSaid(_leftBy)) add(person.goodbyes);
  for (auto& remark : _remarks) {
    const auto words = remark.at("words").get<Lines>();
    if (std::ranges::any_of(words, says)) answer(remark.at("sort"));
  }
  // Asks the text as it came, since the question marks are gone from the cleaned one.
  answer(text.contains('?') || text.contains("؟") || text.contains("？") ? "ask" : "else");
  add(person.alone);
  return lines;
}

std::string Town::AnswerOf(const std::string& userId, const std::string& text, const std::deque<std::string>& said) const {
  const auto* person = FindPerson(userId);
  return person ? Pick(AnswersOf(*person, text), said) : "";
}

void Town::Reply(Place& place, const std::string& text, const std::string& whisperedBy, const std::string& to) {
  if (place.guests.empty()) return;
  const std::string lower = ToLower(text);
  // With an id only that guest will do; otherwise a guest whose name occurs in the text answers,
  // or else any of them.
  auto addressed = std::ranges::find_if(place.guests, [&](auto& guest) {
    return to.empty() ? lower.contains(ToLower(guest.person->displayName)) : guest.person->id == to;
  });
  if (addressed == place.guests.end() && !to.empty()) return;
  if (addressed == place.guests.end()) addressed = place.guests.begin() + Engine::RandomIndex(place.guests.size());
  const auto& person = *addressed->person;
  const auto answer = Pick(AnswersOf(person, text), _said);
  if (answer.empty()) return;
  place.nextLine = std::max(place.nextLine, Clock::Current().Seconds() + 7);  // the others let them speak
  // Copied into both plans below, with place and person still held by reference, so these have to
  // last until the line is spoken. Typing ends just before the line appears.
  auto typing = [this, &place, &person](bool begins) {
    Tell(place, [&](Call& call) {
      return ShowStatus(call, place.id, person.id, begins ? UserStatusType::Typing : UserStatusType::Unknown);
    });
  };
  Later(0.8, [=] { typing(true); });
  Later(2.5, [=, this, &place, &person, line = answer] {
    typing(false);
    Say(place, person.id, line, whisperedBy);
  });
}

void Town::Later(double seconds, std::function<void()> action) {
  if (_server.IsRemembering()) return;  // it has happened, and is remembered, too
  // The due time is absolute: 2.5 seconds planned at 100 is due at 102.5. An action may call Later
  // itself, so _plans can grow while one is being carried out.
  _plans.push_back({Clock::Current().Seconds() + seconds, std::move(action)});
}

}  // namespace Vaziza::Loopback
