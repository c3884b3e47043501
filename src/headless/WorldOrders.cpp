/*
 * Carries out orders inside a 3D world: entering, walking, chatting, showing a status, moderating
 * and describing what is there. Nearly everything starts from the current room, which is looked up
 * anew after a wait because the user may have left meanwhile. Orders first wait until the client
 * knows its role there, then act, and some go on polling until the world shows the effect. Chat
 * lines are gathered by a listener until the room is unloaded, and are told together with the
 * people present.
 */
#include "headless/WorldOrders.h"

#include <nlohmann/json.hpp>

#include "avatar/CharacterOutfit.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "engine/navigation/NavigationWorld.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "world/ChatEvent.h"
#include "world3d/ChatService.h"
#include "world3d/WorldRoom.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

using VirtualWorld::ChatEvent;
using VirtualWorld::PlayerStatus;

namespace {

WorldRoom& CurrentWorld() {
  auto* room = WorldRoom::Current();
  if (!room) throw Error("the user is in no world");
  return *room;
}

// Returned as a Ref, so the player stays alive while a caller waits.
Ref<Player> Me(WorldRoom& room) {
  auto player = room.Client().LocalPlayer();
  if (!player) throw Error("the user only watches");
  return player;
}

Character& MyCharacter() {
  auto* character = Me(CurrentWorld())->Character();
  if (!character) throw Error("the user has no character in this world");
  return *character;
}

// Whoever has just come in is told a moment later who they are there.
Task<> ComeIn() {
  // Spectators count as having come in. They get no local player, so waiting for one alone would
  // go on in vain; Me then tells them why the order fails. The condition itself throws once there
  // is no world any more.
  return WaitFor([] {
    const auto& client = CurrentWorld().Client();
    return client.LocalPlayer() || client.IsSpectator();
  });
}

// Read in both directions: by name for the `status` order, by value when people are described.
constexpr std::pair<std::string_view, PlayerStatus> Statuses[] = {
    {"none", PlayerStatus::None}, {"typing", PlayerStatus::Typing}, {"voice", PlayerStatus::Voice}};

}  // namespace

WorldOrders::WorldOrders(Join join) {
  Add("enter-world", {.scope = OrderScope::Room, .mayBeLeft = true}, [join](std::string id) {
    return join({.Value = Given(id), .RoomType = fbs::room::RoomType::ThreeD});
  });
  Add("walk-to", {OrderScope::InRoom}, [this](std::string rest) -> Task<> {
    const auto words = Words(rest);
    std::vector<float> place;
    for (auto& word : words) {
      if (const auto number = Parse<float>(word)) place.push_back(*number);
    }
    // Both counts are needed: "1 2 x" has three words but two numbers, and "1 2 3 4" has four of
    // each.
    if (words.size() != 3 || place.size() != 3) throw Error("a place has three numbers");
    return WalkTo({place[0], place[1], place[2]});
  });
  Add("status", {OrderScope::InRoom}, [](std::string name) -> Task<> {
    const auto status = std::ranges::find(Statuses, name, &std::pair<std::string_view, PlayerStatus>::first);
    if (status == std::end(Statuses)) throw Error("there is no such status");
    co_await ComeIn();
    Me(CurrentWorld())->SetStatus(status->second);
  });
  Add("moderate", {OrderScope::InRoom}, [this](std::string rest) -> Task<> {
    co_await ComeIn();
    Moderate(OrderWords(rest));
  });
  Answer("know world", {.scope = OrderScope::InRoom, .needsSession = false}, [this](std::string) -> Task<std::string> {
    // Outside a world ComeIn would throw, whereas this question has an answer there: null.
    if (WorldRoom::Current()) co_await ComeIn();
    co_return KnowWorld();
  });

  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([this](auto&) { _heard.clear(); }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) {
    // Lines without a sender, or from one without a user, aren't kept, since what is told later
    // needs an id.
    const auto user = event.From ? event.From->User() : nullptr;
    if (user && WorldRoom::Current()) _heard.push_back({user->Id, event.Message, event.IsWhisper});
  }));
}

Task<> WorldOrders::Say(std::string text, std::string userId, bool isWhisper) {
  co_await ComeIn();
  auto& room = CurrentWorld();
  const auto self = Me(room);
  if (text.empty()) throw Error("there is nothing to say");
  // Stays null for a line to everybody, which is also how SendChat learns that it is no whisper.
  const auto to = isWhisper ? User::Find(userId) : nullptr;
  if (isWhisper && !room.Client().FindPlayer(to.get())) throw Error("that user is not in this world");
  const auto& chat = room.Client().World().Part<ChatService>();
  if (!chat.CanSendNow()) throw Error("that is too early: it is slow mode");
  // Shared, because the listener and the polled conditions hold copies of the pointer instead of
  // references into this call.
  const auto isRepeated = std::make_shared<bool>(false);
  // Listening starts before the line is sent, or a quick echo could be missed. Just the sender is
  // compared, not the text, so another line of the user's own would count as well.
  const auto listening = Signal::AddListener<ChatEvent>([isRepeated, self](auto& event) {
    if (event.From == self.get()) *isRepeated = true;
  });
  const auto isSent = std::make_shared<bool>(false);
  // Tries again as long as SendChat refuses. The flag keeps the last result, so that the next line
  // can tell success from a wait that was given up.
  co_await WaitFor([=] { return *isSent = CurrentWorld().SendChat(self->User(), to, text); });
  if (!*isSent) throw Error("nobody would read it: there is no channel");
  co_await WaitFor([=] {  // a script may keep the line to itself
    CurrentWorld();  // or nobody will ever repeat it
    return *isRepeated;
  });
}

Task<> WorldOrders::WalkTo(Vector3 place) {
  co_await ComeIn();
  co_await WaitFor([] { return Me(CurrentWorld())->Character() != nullptr; });
  // Orders use the coordinates that KnowWorld tells, which has the offset taken off. With an
  // offset of 100 in x, somebody shown at 5 stands at 105 for the engine, and "walk-to 5 0 0" has
  // to aim there.
  place += CurrentWorld().Client().World().VirtualOffset;
  const auto path = MyCharacter().GetPathTo(place);
  const auto isDone = std::make_shared<bool>(false);
  const auto done = [isDone](Character*, bool) { *isDone = true; };
  // A path that leads just part of the way is refused, too. Without pathfinding the path isn't
  // looked at, and MoveTo alone decides.
  if (MyCharacter().UsePathfinding() && (!path || path->status != Engine::NavMeshPathStatus::PathComplete)) {
    throw Error("there is no way to that place");
  }
  if (!MyCharacter().MoveTo(place, Character::AllAreas, done)) throw Error("there is no way to that place");
  // With 20 ms a step, the walk is given up after 26 still steps in a row, a little over half a
  // second.
  constexpr int calm = 25;  // steps in which nothing moves: somebody else has stopped it
  // A character whose outfit is loading and who has no skeleton yet can't move, so that time
  // doesn't count as standing still.
  const auto waits = [](const Character& self) { return !self.Rig().Skeleton() && self.Rig().IsOutfitLoading(); };
  // The character is fetched afresh at each step, so leaving the world on the way ends in an error
  // and not in a stale pointer.
  for (int still = 0; !*isDone; still = MyCharacter().IsMoving() || waits(MyCharacter()) ? 0 : still + 1) {
    if (still > calm) throw Error("something came between");
    co_await Async::Delay(20);
  }
}

// The sheet about a user offers what the roles allow; the server decides about rank.
void WorldOrders::Moderate(const OrderWords& words) {
  using enum fbs::game::WorldModerationAction;
  using Permission = fbs::game::WorldPermission;
  struct Action {
    std::string_view name;
    fbs::game::WorldModerationAction action;
    Permission permission;
  };
  constexpr Action actions[] = {{"kick", Kick, Permission::KickUser}, {"ban", Ban, Permission::BanUser},
                                {"mute", Mute, Permission::MuteUser}};
  const auto action = std::ranges::find(actions, words.Given(0), &Action::name);
  if (action == std::end(actions)) throw Error("there is no such action");
  auto& room = CurrentWorld();
  const auto user = User::Find(words.Given(1));
  if (!room.Client().FindPlayer(user.get())) throw Error("that user is not in this world");
  // Nobody may be moderated by themselves, whatever their permissions.
  if (user->IsLocal() || !Me(room)->HasPermission(action->permission)) throw Error("the user may not do that");
  // Without a third word the measure gets the longest time an int can hold, 2147483647 seconds or
  // about 68 years.
  const int seconds = words.At(2).empty() ? std::numeric_limits<int>::max() : words.Amount(2);
  // The order is over once this returns; no answer is awaited here.
  room.ModerateWorld(*user, action->action, seconds);
}

std::string WorldOrders::KnowWorld() const {
  const auto* room = WorldRoom::Current();
  if (!room) return "null";
  auto& client = room->Client();
  auto people = OrderedJson::array(), chat = people;
  for (auto& player : client.Players()) {
    // The coordinates are there as null from the start, so somebody without a character still has
    // the same keys, and in the same order.
    OrderedJson person{{"id", player->User()->Id}, {"name", player->Name()}, {"x", nullptr}, {"y", nullptr},
                       {"z", nullptr}, {"outfit", IdsOf(player->User()->Outfit)}};
    if (const auto* character = player->Character()) {
      const auto place = character->Position() - client.World().VirtualOffset;
      person["x"] = Written(place.x);
      person["y"] = Written(place.y);
      person["z"] = Written(place.z);
    }
    // A status that the table doesn't list is told as "none".
    const auto status = std::ranges::find(Statuses, player->Status(), &std::pair<std::string_view, PlayerStatus>::second);
    person["status"] = status == std::end(Statuses) ? "none" : status->first;
    person["speaks"] = player->IsSpeaker();
    person["muted"] = player->IsMuted || player->MutedByModerator();
    people.push_back(std::move(person));
  }
  for (auto& line : _heard) chat.push_back({{"user", line.user}, {"text", line.text}, {"whisper", line.isWhisper}});
  return TellInOrder({{"id", room->Id()}, {"name", room->Info()->Name}, {"people", people}, {"chat", chat}});
}

}  // namespace Vaziza
