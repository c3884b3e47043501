/*
 * Registers a user's orders by name and carries them out through the room and the client's
 * managers; each yields a string, empty for a deed and JSON for know. Wrappers make orders in a
 * room wait for pending joins and put moving, furnishing, following and publishing into queues of
 * their own. Listeners gather chat and refusals and drop what belongs to a room or session that
 * has ended. Room actions don't throw what the servers answer, so such an order empties _refusal,
 * acts, waits, and then throws what was noted meanwhile. After a wait the room must be looked up
 * anew: it may be gone.
 */
#include "headless/Resident.h"

#include <nlohmann/json.hpp>

#include "app/Settings.h"
#include "avatar/EmoteItem.h"
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "base/Json.h"
#include "core/Async.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/scene/SceneCamera.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "items/OutfitManager.h"
#include "net/NetworkExceptions.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "social/UserFollower.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "world2d/ChatEvent.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/Subfloor.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza {

using namespace VirtualWorld;
using Inbox::Conversation;
using Inbox::IInboxManager;

namespace {

std::vector<std::string> Words(std::string_view line) {
  std::vector<std::string> words;
  for (auto& word : Split(line, ' ')) {
    if (!word.empty()) words.emplace_back(word);
  }
  return words;
}

// The first word, and what follows it.
std::pair<std::string, std::string> TakeWord(std::string_view line) {
  // A line of one word leaves the rest empty. Leading spaces are not skipped here: they make the
  // first word empty, and Given refuses that where it is used.
  const auto end = std::min(line.find(' '), line.size());
  return {std::string(line.substr(0, end)), std::string(Trim(line.substr(end)))};
}

Vector3 ReadPlace(std::string_view line) {
  const auto words = Words(line);
  // There must be exactly two numbers, and y is read only if x was one. The plan of a room lies
  // flat: "3 4.5" becomes {3, 0, 4.5}, with the order's second number as z.
  const auto x = words.size() == 2 ? Parse<float>(words[0]) : std::nullopt, y = x ? Parse<float>(words[1]) : x;
  if (!y) throw Error("a place has two numbers");
  return {*x, 0, *y};
}

Room2D& CurrentRoom() {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) throw Error("the user is in no room");
  return *room;
}
Avatar2D& Me(Room2D& room) {
  auto* avatar = dynamic_cast<Avatar2D*>(room.LocalPlayer());
  if (!avatar) throw Error("the user has no avatar in this room");
  return *avatar;
}
RoomController2D& ControllerOf(Room2D& room) { return dynamic_cast<RoomController2D&>(*room.Controller()); }

// Nobody can press a button without these.
std::string Given(std::string word) {
  if (word.empty()) throw Error("the order lacks a word");
  return word;
}

// The server has it now, and tells everybody in the room. It owes the user no such word, so nobody waits long.
Task<> WaitForPush(std::function<bool()> hasCome) {
  // Returns in the same way whether the condition has come or the five seconds are over, so the
  // caller must check what matters to it. A condition that throws ends the wait, which Say makes
  // use of.
  constexpr int patience = 5000, step = 10;  // milliseconds
  for (int waited = 0; waited < patience && !hasCome(); waited += step) co_await Async::Delay(step);
}

// Where somebody is in the plan of the room. What lies high on furniture is drawn further up the screen.
Vector3 PlaceOf(const Avatar2D& avatar) {
  auto* anchor = avatar.Anchor();
  auto* furniture = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
  const auto* camera = avatar.BillboardCamera();
  if (!furniture || !camera) return avatar.Owner().Position();
  const Vector3 seat = anchor->Owner().Position(), up = camera->Owner().Rotation() * Vector3{0, 1, 0};
  // Slides the seat along the camera's up direction until it is as high as the furniture's own
  // position. With up = (0, 0.8, 0.6) and a seat at (0, 1.6, 5) on furniture at height 0, the
  // factor is 1.6 / 0.8 = 2 and the result (0, 0, 3.8). It needs up.y to be other than 0, so a
  // camera that doesn't look straight down.
  return seat - up * ((seat.y - furniture->Owner().Position().y) / up.y);
}

// Until the avatar has done what it was told, and the servers have answered. Throws if the room is gone by then.
Task<> Settle() {
  constexpr int calm = 5;  // frames: between an answer and the first step nothing seems to happen
  // Five quiet looks in a row are needed, about 100 milliseconds; each sign of activity starts the
  // count again. There is no time limit, so it takes as long as the avatar is on its way.
  for (int frames = 0; frames < calm;) {
    co_await Async::Delay(20);
    auto& room = CurrentRoom();
    frames = ControllerOf(room).IsAsking() || Me(room).Behaviours().IsExecuting() ? 0 : frames + 1;
  }
}

// What the servers refuse without an error, a popup says.
Task<> Follow(std::string userId, bool follow) {
  const auto user = User::Get(Given(std::move(userId)), "");
  bool isDone = false;
  // The listener must be there before the request, or the signal that proves success could be
  // missed. Signals about other users don't count.
  const auto told = Signal::AddListener<Signals::UserProfileFollowStateUpdated>(
      [&](auto& signal) { isDone |= signal.User == user; });
  co_await (follow ? UserFollower::Instance()->Follow(user) : UserFollower::Instance()->CancelFollowRequest(user));
  if (!isDone) throw Error("the user may not follow that one");
}

Task<Ref<Conversation>> FindConversation(std::string userId) {
  return Module::Get<IInboxManager>().FindConversationAsync({Given(std::move(userId))});
}

// A list to its end, each entry once: servers that know no pages send the first one again, and lists move meanwhile.
template <class T>
struct Page {
  std::vector<Ref<T>> Items;
  std::string LastId;
};
template <class T>
Task<std::vector<Ref<T>>> ReadAllPages(std::function<Task<Page<T>>(std::string lastId, int page)> read,
                                       size_t most = 100'000) {
  std::vector<Ref<T>> all;
  // An empty id counts as seen from the start, so a page without a last id ends the list. The set
  // grows by one entry with each page that leads on, so its size less one is the page number: 0,
  // 1, 2.
  std::set<std::string> known, ends{""};
  // The limit is checked between pages only, and whole pages are kept: with 500 and pages of 200
  // the list ends at 600.
  for (std::string last; all.size() < most;) {
    const auto page = co_await read(last, int(ends.size()) - 1);
    std::ranges::copy_if(page.Items, std::back_inserter(all), [&](auto& item) { return known.insert(item->Id).second; });
    // A last id seen before means that the servers repeat themselves. Without this, one that sends
    // its first page again and again would be asked forever.
    if (!ends.insert(page.LastId).second) break;
    last = page.LastId;
  }
  co_return all;
}

// 5.3, and not 5.300000190734863.
double Written(float number) { return Parse<double>(fmt::format("{:.6g}", number)).value_or(0) + 0.0; }

Json Ids(const Outfit& outfit) {
  auto ids = Json::array();
  for (auto& piece : outfit.Clothing()) ids.push_back(piece.DescriptorId);
  if (outfit.Pet()) ids.push_back(outfit.Pet()->DescriptorId);
  return ids;
}
Json Ids(const Ref<const Outfit>& outfit) { return outfit ? Ids(*outfit) : Json::array(); }

}  // namespace

Resident::~Resident() = default;
Resident::Resident() {
  FurnitureAsset::NeedsPictures = false;
  auto add = [this](const char* name, auto carryOut) {
    _orders.emplace(name, [carryOut](std::string rest) -> Task<std::string> {
      co_await carryOut(std::move(rest));
      co_return std::string();
    });
  };
  add("join", [this](std::string id) {
    if (id.empty()) throw Error("which room?");
    return Join(RoomAddress::OfRoom(std::move(id)));
  });
  add("leave", [](std::string) -> Task<> {
    Module::Get<ICurrentRoom>().UnloadRoom(false);
    co_return;
  });
  auto addInRoom = [this, add](const char* name, auto carryOut) {
    _inRoom.insert(name);
    add(name, [this, carryOut](std::string rest) -> Task<> {
      while (_joining > 0) co_await Async::Delay(5);  // the servers may be taking the user to another room
      co_await carryOut(std::move(rest));
    });
  };
  addInRoom("say", [this](std::string text) { return Say(std::move(text)); });
  addInRoom("whisper", [this](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return Say(std::move(text), std::move(user), true);
  });
  auto move = [this, addInRoom](const char* name, auto carryOut) {  // one after the other
    addInRoom(name, [this, carryOut](std::string rest) {
      // All movements share the key "avatar", so a walk, a seat and an emote can't overlap, and
      // none mistakes another's activity for its own in Settle.
      return _moving.InTurn("avatar", [this, carryOut, rest] { return carryOut(*this, rest); });
    });
  };
  move("walk", [](Resident& self, std::string place) { return self.Walk(ReadPlace(place)); });
  move("sit", [](Resident& self, std::string id) { return self.Sit(std::move(id)); });
  move("stand", [](Resident& self, std::string) { return self.Stand(); });
  move("emote", [](Resident& self, std::string id) { return self.Emote(std::move(id)); });
  add("wear", [this](std::string items) { return Wear(Words(items)); });
  auto furnish = [this, addInRoom](const char* name, auto carryOut) {  // each order sees what the one before has done
    addInRoom(name, [this, carryOut](std::string rest) {
      return _furnishing.InTurn("room", [this, carryOut, rest]() -> Task<> {
        // Runs on every way out, also when the order throws. A design without changes is dropped,
        // so that a failed order doesn't leave an outdated one behind; one with changes stays for
        // save-room.
        const Connection end([this] {  // the next one begins with the room as it is then
          if (_design && !_design->IsModified()) _design = nullptr;
        });
        co_await carryOut(*this, rest);
      });
    });
  };
  furnish("place", [](Resident& self, std::string rest) { return self.PlaceFurniture(Words(rest)); });
  furnish("move-piece", [](Resident& self, std::string rest) { return self.MoveFurniture(Words(rest)); });
  furnish("take-away", [](Resident& self, std::string id) { return self.TakeFurniture(std::move(id)); });
  furnish("save-room", [](Resident& self, std::string) { return self.SaveRoom(); });
  auto follow = [this, add](const char* name, bool wants) {  // each order is done, not only the last one
    // The queue's key is the user's id: follow and unfollow of one user wait for each other, those
    // of different users don't.
    add(name, [this, wants](std::string id) { return _following.InTurn(id, [id, wants] { return Follow(id, wants); }); });
  };
  follow("follow", true);
  follow("unfollow", false);  // nobody is here to be asked: "Sure?"
  add("block", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(Given(id), true); });
  add("unblock", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(Given(id), false); });
  add("message", [this](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return WriteTo(Given(std::move(user)), Given(std::move(text)));
  });
  add("read", [this](std::string userId) { return ReadConversation(std::move(userId)); });
  auto publish = [this, add](const char* name, auto carryOut) {  // who says the same twice means it
    add(name, [this, name, carryOut](std::string rest) {
      return _publishing.InTurn(name + rest, [this, carryOut, rest] { return carryOut(*this, rest); });
    });
  };
  publish("post", [](Resident&, std::string text) -> Task<> {
    auto& feed = *FeedManager::Instance();
    const auto color = feed.BackgroundColors().empty() ? Color::White() : feed.BackgroundColors().front();
    const Pose pose{.AnimationId = "idle", .FaceDirection = IsoDirection::FrontLeft};
    co_await feed.CreateTextPostAsync(Given(text), color, pose);
  });
  publish("comment", [](Resident& self, std::string rest) -> Task<> {
    auto [id, text] = TakeWord(rest);
    Given(text);
    const auto post = co_await self.FindPost(id);
    co_await FeedManager::Instance()->CreateCommentAsync(post, text, FeedManager::ScreenContext::None);
  });
  add("like", [this](std::string id) -> Task<> {
    co_await FeedManager::Instance()->LikePostAsync(co_await FindPost(id), true, FeedManager::ScreenContext::None);
  });
  _orders.emplace("know", [this](std::string rest) -> Task<std::string> {
    const auto [what, whom] = TakeWord(rest);
    if (what == "room") co_return KnowRoom();
    if (what == "me") co_return KnowMe();
    if (what == "items") co_return co_await KnowItems();
    if (what == "user") co_return co_await KnowUser(whom);
    if (what == "inbox") co_return co_await KnowInbox();
    if (what == "conversation") co_return co_await KnowConversation(whom);
    if (what == "feed") co_return co_await KnowFeed();
    throw Error("nobody can know that");
  });

  // Both belong to the room that is gone: its chat must not count for the next one, and an open
  // design would refer to furniture of the old room.
  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([this](auto&) {
    _heard.clear();
    _design = nullptr;
  }));
  _listening.push_back(Signal::AddListener<Signals::SessionEnd>([this](auto& signal) {
    _lastRead.clear();  // somebody else of the same conversation may come next
    Module::Get<ICurrentRoom>().UnloadRoom(!signal.Logout());
  }));
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::room::ChangeRoomEvent>>([this](auto& message) {
    if (auto* address = message.Content->address()) {
      // The address is read out of the message first, because Join goes on after this handler has
      // returned.
      Async::Run([this, address = RoomAddress::Read(*address)] { return Join(address); });
    }
  }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) {
    // Boosts, tips and lines without a user are not kept. The user's own lines are, and Say counts
    // them to learn that a text has arrived.
    const bool isSaid = event.Type != ChatMessageType::RoomBoost && event.Type != ChatMessageType::Tip;
    if (isSaid && event.From && event.From->User()) {
      _heard.push_back({event.From->User()->Id, event.Message, event.IsWhisper});
    }
  }));
  ListenForRefusals<ServerErrorException, RichErrorException, VerifyAgeException, Requires18PlusException, NoAnswerException>();
}

// What somebody does in a room shows at once, and nobody waits for the answer.
template <class... E>
void Resident::ListenForRefusals() {
  auto listen = [this]<class T>(std::type_identity<T>) {
    _listening.push_back(UncaughtExceptions::AddHandler<T>([this](const T& error) {
      if constexpr (std::is_same_v<T, ServerErrorException>) {
        // A server error that names a request from outside the room is not about the current
        // action and is passed over; one that names none is noted. The other exception types are
        // noted without this test.
        if (!error.RequestType.empty() && !error.RequestType.starts_with("fbs.networking.socket.room.")) return false;
      }
      _refusal = std::make_exception_ptr(error);
      return false;
    }));
  };
  (listen(std::type_identity<E>()), ...);
}

void Resident::ThrowRefusal() {
  // exchange empties the slot before throwing, so a refusal is thrown once and can't hit the next
  // order.
  if (_refusal) std::rethrow_exception(std::exchange(_refusal, nullptr));
}

bool Resident::NeedsSession(const std::string& order, const std::string& rest) {
  // These answer from what the client holds already. The rest must match exactly: know items needs
  // no session, know user with an id does.
  return order != "leave" && !(order == "know" && (rest == "room" || rest == "me" || rest == "items"));
}

OrderScope Resident::ScopeOf(const std::string& order, std::string_view rest) const {
  if (order == "join" || order == "leave") return OrderScope::Room;
  if (_inRoom.contains(order) || (order == "know" && rest == "room")) return OrderScope::InRoom;
  return Knows(order) ? OrderScope::Account : OrderScope::None;
}

// --- In a room

Task<> Resident::Join(RoomAddress address) {
  // A counter, not a flag: the servers can send the user to another room while an ordered join is
  // still under way. The guard below counts down even if joining throws, or the orders in a room
  // would wait forever.
  ++_joining;
  const Connection end([this] { --_joining; });
  auto& rooms = *RoomManager::Instance();
  rooms.UnloadRoom(false);
  Room* room = nullptr;
  try {
    room = co_await rooms.JoinRoomAsync({.Address = std::move(address)});
  } catch (const RoomJoinException& exception) {
    std::rethrow_exception(exception.Cause);
  }
  Signal::Dispatch(Signals::RoomJoined{room, false});
}

Task<> Resident::Say(std::string text, std::string userId, bool isWhisper) {
  auto& room = CurrentRoom();
  if (text.empty()) throw Error("there is nothing to say");
  Ref<User> to;
  // A whisper needs a listener who is here. Without this check an unknown user would leave the
  // receiver null, and the text would be sent like one said to all.
  if (isWhisper) {
    to = User::Find(userId);
    const auto players = room.Players();
    if (std::ranges::none_of(players, [&](auto* player) { return to && player->User() == to; })) {
      throw Error("that user is not in this room");
    }
  }
  _refusal = nullptr;
  const auto heard = [this, id = User::Local()->Id] { return std::ranges::count(_heard, id, &Heard::user); };
  // The own lines heard so far, plus those still on their way, plus this one. With 2 heard and one
  // other order waiting, _unheard becomes 2 and the goal is 4.
  const auto expected = heard() + ++_unheard;
  const Connection end([this] { --_unheard; });
  room.SendChat(User::Local(), to, std::move(text));
  while (ControllerOf(CurrentRoom()).IsAsking()) co_await Async::Delay(5);
  // Each round waits for one more own line, and the loop goes on as long as any arrives. With 2
  // heard and a goal of 4, a third line starts another round and the fourth ends it. If nothing
  // comes within one wait, the count equals the one before and the loop ends without an error.
  // Starting with the goal as the count before lets the first round begin.
  for (auto before = expected; !_refusal && heard() < expected && heard() != before;) {  // others may come first
    before = heard();
    co_await WaitForPush([&] {
      CurrentRoom();  // or nobody will ever repeat it
      return _refusal || heard() != before;
    });
  }
  ThrowRefusal();
}

Task<> Resident::Walk(Vector3 place) {
  auto& room = CurrentRoom();
  const Vector3 goal = room.Owner().ToWorld(room.ServerToClient(place));
  const auto path = Me(room).FindPath(goal);
  const auto floor = room.Entities().OfType<Subfloor>();
  constexpr float reach = 0.75f;  // a tap on something leads to the place beside it: that would be another one
  const Vector3 beside = path ? path->Destination() - goal : Vector3();
  // The larger of the two differences counts: an end 0.5 and 0.7 beside the goal will do, one that
  // is a whole unit off in x will not. The check comes before the tap, so a walk refused here
  // moves nobody.
  if (!path || floor.empty() || std::max(std::abs(beside.x), std::abs(beside.z)) > reach) {
    throw Error("there is no way to that place");
  }
  _refusal = nullptr;
  ControllerOf(room).HandleTap(*floor.front(), goal);
  co_await Settle();
  ThrowRefusal();
  // Measured against the end of the path, not the place asked for. The limit is the square of 0.5:
  // 0.3 off in both directions gives 0.18 and passes, 0.4 gives 0.32 and throws.
  const Vector3 way = Me(CurrentRoom()).Owner().Position() - path->Destination();
  if (Dot(way, way) > 0.25f) throw Error("something came between");
}

Task<> Resident::Sit(std::string furnitureId) {
  auto& room = CurrentRoom();
  const auto id = ObjectId::FromText(furnitureId);
  auto* furniture = room.Entities().TryGet<Furniture>(id);
  if (!furniture) throw Error("there is no such piece of furniture in this room");
  // Holds the id and not the pointer: the furniture may be gone after the wait. Any seat of that
  // piece will do, not only the one tapped.
  const auto sitsThere = [id] {
    auto* anchor = Me(CurrentRoom()).Anchor();
    auto* seat = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
    return seat && seat->Id() == id;
  };
  if (sitsThere()) co_return;
  Anchor2D* free = nullptr;
  bool hasAny = false;
  // Runs from the last seat to the first, so the lowest free one remains: of seats 0, 1 and 2 with
  // 1 taken, the choice is first 2, then 0.
  for (int i = std::ssize(furniture->Asset()->Anchors); i-- > 0;) {
    auto* place = TryGetAnchor(room.Entities(), id, i);
    hasAny |= place != nullptr;
    // For a missing seat the place is null, which equals the anchor of everybody who has none; the
    // test for the place on the next line keeps that from mattering.
    const bool isTaken = std::ranges::any_of(room.Entities().OfType<Avatar2D>(), [&](auto* who) { return who->Anchor() == place; });
    if (place && !isTaken) free = place;
  }
  if (!hasAny) throw Error("nobody can sit there");
  if (!free) throw Error("the seat is taken");
  if (!Me(room).FindPath(*free)) throw Error("there is no way to that place");
  _refusal = nullptr;
  ControllerOf(room).HandleTap(*furniture, free->Owner().Position());
  co_await Settle();
  ThrowRefusal();
  if (!sitsThere()) throw Error("the seat is taken");
}

Task<> Resident::Stand() {
  auto& room = CurrentRoom();
  // Somebody who isn't sitting has nothing to do. Walk takes server coordinates, so the position
  // in front of the seat is taken from the world into the room and from there to the server's
  // plan.
  if (auto* anchor = Me(room).Anchor()) co_await Walk(room.ClientToServer(room.Owner().ToLocal(anchor->EnterPosition())));
}

Task<> Resident::Emote(std::string id) {
  Me(CurrentRoom());
  if (id.empty()) throw Error("which emote?");
  auto descriptor = co_await LoadDescriptor<EmoteDescriptor>(id);
  co_await Settle();  // nobody dances on the way somewhere
  auto& room = CurrentRoom();
  _refusal = nullptr;
  room.PlayEmote(std::make_shared<EmoteItem>(std::move(descriptor), ItemStack()), false, true);
  // The avatar being busy right after the call is the sign that the emote has begun; Settle alone
  // would take an idle avatar for one that is done.
  if (!Me(room).Behaviours().IsExecuting()) throw Error("the avatar can't do that now");
  co_await Settle();
  ThrowRefusal();
}

// --- Furnishing it

namespace {

// The nearest corner and the side that it shows, as the last words of an order.
FurnitureTransform ReadTransform(const RoomDesign& design, const Furniture& piece, std::span<const std::string> words) {
  std::array<float, 3> numbers{};
  for (size_t i = 0; i < numbers.size(); ++i) {
    const auto number = i < words.size() ? Parse<float>(words[i]) : std::nullopt;
    if (!number) throw Error("a piece has a place and a direction");
    numbers[i] = *number;
  }
  // The cast comes after a clamp, because turning a float that is far out of range into the enum
  // is undefined. The comparison then refuses what was changed: 1.5 becomes 1 and 7 becomes 4,
  // neither equal to the number given. Whole numbers that are left must have a name.
  const auto direction = IsoDirection(std::clamp(numbers[2], -1.0f, 4.0f));
  if (float(direction) != numbers[2] || EnumNameIsoDirection(direction)[0] == 0) throw Error("directions are 0 to 3");
  const Vector3 corner = design.Room().ServerToClient({numbers[0], 0, numbers[1]});
  const auto transform = design.SnapTo(piece, {corner.x, corner.z}, direction);
  if (!transform) throw Error("the piece does not fit there");
  return *transform;
}

Furniture& FindPiece(const RoomDesign& design, const std::string& id) {
  auto* piece = design.Room().Entities().TryGet<Furniture>(ObjectId::FromText(id));
  if (!piece || !piece->Owner().IsActive()) throw Error("there is no such piece of furniture in this room");
  return *piece;
}

}  // namespace

Task<RoomDesign*> Resident::OpenDesign() {
  // One design serves all furnishing orders until it is saved, left without changes, or the room
  // is unloaded. The pointer returned stays owned by _design.
  if (!_design) {
    const Engine::Handle room(&CurrentRoom());
    if (!room->CanDesign()) throw Error("this room is not the user's to furnish");
    auto design = co_await RoomDesign::OpenAsync(room);
    // Opening takes time, and the user may be elsewhere by then. Such a design must not be kept,
    // or the next order would furnish a room that isn't there.
    if (!room || room.Get() != Room::Current()) throw AsyncCancelException();
    _design = std::move(design);
  }
  co_return _design.get();
}

Task<> Resident::PlaceFurniture(std::vector<std::string> words) {
  if (words.empty()) throw Error("which item?");
  co_await InventoryManager::Instance()->WhenLoaded();
  const auto items = InventoryManager::Instance()->Items();
  const auto item = std::ranges::find_if(*items, [&](auto& item) {
    return item->Type() == ItemType::Furniture && item->DescriptorId() == words[0] && item->IsAvailable();
  });
  if (item == items->end()) throw Error("the user has no such piece of furniture left");
  auto* design = co_await OpenDesign();
  const auto piece = co_await design->InstantiateAsync(GetDescriptor<FurnitureDescriptor>(words[0]), (*item)->IsAccountBound());
  if (!piece) throw AsyncCancelException();
  // The piece exists already but isn't part of the design yet. If its place is unreadable or
  // doesn't fit, it is disposed of, or it would stay behind unused.
  try {
    design->Move(*piece, ReadTransform(*design, *piece, std::span(words).subspan(1)));
  } catch (...) {
    piece->Dispose();
    throw;
  }
  design->Add(*piece);
}

Task<> Resident::MoveFurniture(std::vector<std::string> words) {
  auto* design = co_await OpenDesign();
  auto& piece = FindPiece(*design, words.empty() ? "" : words[0]);
  design->Transform(piece, ReadTransform(*design, piece, std::span(words).subspan(1)));
}

Task<> Resident::TakeFurniture(std::string id) {
  auto* design = co_await OpenDesign();
  design->Remove(FindPiece(*design, id));
}

Task<> Resident::SaveRoom() {
  const Engine::Handle room(&CurrentRoom());
  if (!_design) co_return;  // nothing has changed
  bool hasChanged = false;
  const auto listening = Signal::AddListener<Signals::RoomChanged>([&](auto&) { hasChanged = true; });
  auto design = std::move(_design);  // the user may leave meanwhile
  try {
    co_await design->SaveAsync();
  } catch (...) {
    // After a failed save the changes are kept for another try, but only while the same room is
    // still the current one.
    if (room && room.Get() == Room::Current()) _design = std::move(design);
    throw;
  }
  co_await WaitForPush([&] { return hasChanged || !room; });
}

// --- Anywhere

Task<> Resident::Wear(std::vector<std::string> items) {
  if (items.empty()) throw Error("which items?");
  if (!User::Local()) throw Error("nobody is signed in");
  co_await LoadDescriptors<ClothingDescriptor>(items);
  if (const auto worn = User::Local()->Outfit) co_await LoadDescriptors<ItemDescriptor>(worn->DescriptorIds());  // or it goes
  co_await InventoryManager::Instance()->WhenLoaded();
  const auto owned = InventoryManager::Instance()->ItemsOf<ClothingItem>();
  std::vector<ClothingEntity> pieces;
  for (auto& id : items) {
    if (!FindDescriptor<ClothingDescriptor>(id)) throw MissingDescriptorException(id);
    const auto item = std::ranges::find(owned, id, [](auto& item) { return item->DescriptorId(); });
    pieces.push_back(item != owned.end() ? ClothingEntity::Of(**item, (*item)->ActivePalette) : ClothingEntity{id});
  }
  // Read after all the waits, since the outfit may have changed during them. The new pieces go
  // onto what is worn, or onto the default outfit if nothing is known.
  const auto& worn = User::Local()->Outfit;
  co_await OutfitManager::Instance()->SaveOutfitAsync(
      EquipOutfitOneByOne(Outfit(std::move(pieces), nullptr, false), worn ? *worn : Outfit::Default()));
}

// The first message begins a conversation. Who writes more meanwhile writes into the same one.
Task<> Resident::WriteTo(std::string userId, std::string text) {
  auto& inbox = Module::Get<IInboxManager>();
  // Each call has its own flag, set only if its own function created the conversation with its
  // text. If two messages to a new user come at once, the first begins the conversation with its
  // text and returns; the second gets the same conversation, finds its flag false and sends its
  // text into it.
  const auto isSent = std::make_shared<bool>();
  const auto conversation = co_await _conversations.Once(userId, [=, &inbox]() -> Task<Ref<Conversation>> {
    if (auto found = co_await FindConversation(userId)) co_return found;
    auto begun = co_await inbox.CreateConversationAsync({userId}, text);
    *isSent = true;
    co_return begun;
  });
  if (*isSent) co_return;
  if (!conversation->IsJoined) co_await inbox.JoinConversationAsync(conversation);  // whoever answers a request accepts it
  co_await inbox.SendMessageAsync(conversation->Id, std::move(text), {});
}

Task<> Resident::ReadConversation(std::string userId) {
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) throw Error("there is no conversation with that user");
  auto& inbox = Module::Get<IInboxManager>();
  inbox.SetActiveConversation(conversation);
  const Connection end([&] { inbox.ClearActiveConversation(conversation); });
  const auto page = co_await inbox.GetMessagesAsync(conversation->Id);
  conversation->UnreadCount = 0;
  // The front is the newest message, as pages come newest first. KnowInbox compares its id with
  // the last message to tell whether anything came since.
  if (!page.Messages.empty()) _lastRead[conversation->Id] = page.Messages.front()->Id;
}

Task<Ref<UserPost>> Resident::FindPost(std::string id) {
  auto& feed = *FeedManager::Instance();
  auto post = feed.FindPost(Given(id));
  if (!post) post = co_await feed.GetPostAsync(id);
  auto written = std::dynamic_pointer_cast<UserPost>(post);
  if (!written) throw Error("there is no such post");
  co_return written;
}

// --- What the client knows

std::string Resident::KnowRoom() const {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) return "null";
  auto people = Json::array(), furniture = Json::array(), chat = Json::array();
  for (auto* avatar : room->Entities().OfType<Avatar2D>()) {
    // The reverse of what Walk does, so a place read here can be used in an order. An order's plan
    // has x and y: its y is written from z, and the height of furniture from the vector's y.
    const Vector3 place = room->ClientToServer(room->Owner().ToLocal(PlaceOf(*avatar)));
    people.push_back({{"id", avatar->User()->Id},
                      {"name", avatar->Name()},
                      {"x", Written(place.x)},
                      {"y", Written(place.z)},
                      {"direction", int(avatar->Rig().FacingDirection())},
                      {"outfit", Ids(avatar->User()->Outfit)}});
  }
  for (auto* piece : room->Entities().OfType<Furniture>()) {
    const Vector3 place = piece->ServerPosition();
    furniture.push_back({{"id", piece->Id().ToString()},
                         {"item", piece->Descriptor().Id},
                         {"x", Written(place.x)},
                         {"y", Written(place.z)},
                         {"height", Written(place.y)},
                         {"direction", int(piece->Direction())},
                         {"state", piece->State() ? piece->State()->Name : ""}});
  }
  for (auto& [user, text, isWhisper] : _heard) chat.push_back({{"user", user}, {"text", text}, {"whisper", isWhisper}});
  return WriteJson({{"id", room->Id()},
                    {"name", room->Info() ? room->Info()->Name : ""},
                    {"state", room->IsLoaded() ? "loaded" : "loading"},
                    {"people", people},
                    {"furniture", furniture},
                    {"chat", chat}});
}

std::string Resident::KnowMe() {
  const auto& me = User::Local();
  if (!me || Settings::LoginUserId.Get() != me->Id) return "null";  // whoever signs out is forgotten a moment later
  auto tokens = Json::object();
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Type() == ItemType::Currency) tokens[item->DescriptorId()] = item->Count();
  }
  return WriteJson({{"id", me->Id}, {"username", me->Name}, {"tokens", tokens}, {"outfit", Ids(me->Outfit)}});
}

Task<std::string> Resident::KnowItems() {
  if (!User::Local()) co_return "[]";
  co_await InventoryManager::Instance()->WhenLoaded();
  std::vector<std::pair<std::string, int64_t>> counts;  // of all stacks, in the order in which they came
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    const auto found = std::ranges::find(counts, item->DescriptorId(), &std::pair<std::string, int64_t>::first);
    if (found == counts.end()) counts.emplace_back(item->DescriptorId(), item->Count());
    else found->second += item->Count();
  }
  auto items = Json::array();
  for (auto& [id, count] : counts) items.push_back({{"item", id}, {"count", count}});
  co_return WriteJson(items);
}

Task<std::string> Resident::KnowUser(std::string id) {
  const auto status = (co_await Module::Get<IUserManager>().GetUserProfileAsync(Given(id)))->UserStatus;
  co_return WriteJson({{"id", status.User->Id},
                       {"username", status.User->Name},
                       {"following", status.IsFollowedByMe},
                       {"follower", status.IsFollower},
                       {"blocked", status.IsBlocked}});
}

Task<std::string> Resident::KnowInbox() {
  const auto conversations = co_await ReadAllPages<Conversation>([](std::string last, int) -> Task<Page<Conversation>> {
    auto& inbox = Module::Get<IInboxManager>();
    auto page = co_await inbox.GetConversationsAsync(Inbox::ConversationFilterType::AllJoined, std::move(last));
    // Taken before the list is moved away. An empty page gives an empty id, at which ReadAllPages
    // stops.
    const auto lastId = page.Conversations.empty() ? "" : page.Conversations.back()->Id;
    co_return Page<Conversation>{std::move(page.Conversations), lastId};
  });
  auto all = Json::array();
  for (auto& conversation : conversations) {
    auto people = conversation->MemberIds;
    if (people.empty()) std::ranges::transform(conversation->RecentMembers, std::back_inserter(people), &User::Id);
    const auto& last = conversation->LastMessage;
    const auto read = _lastRead.find(conversation->Id);  // servers may go on counting it for a while
    // What was read stays read until another message is the last one: after reading m7 the count
    // is 0, and once m8 has come the servers' count is used again.
    const bool isRead = read != _lastRead.end() && (!last || last->Id == read->second);
    all.push_back({{"id", conversation->Id},
                   {"people", people},
                   {"unread", isRead ? 0 : conversation->UnreadCount},
                   {"last", last ? last->Content : ""}});
  }
  co_return WriteJson(all);
}

Task<std::string> Resident::KnowConversation(std::string userId) {
  using Inbox::Message;
  auto all = Json::array();
  const auto conversation = co_await FindConversation(std::move(userId));
  if (!conversation) co_return WriteJson(all);
  const auto messages = co_await ReadAllPages<Message>([=](std::string last, int) -> Task<Page<Message>> {
    auto page = co_await Module::Get<IInboxManager>().GetMessagesAsync(conversation->Id, std::move(last));
    co_return Page<Message>{std::move(page.Messages), page.LastMessageId};
  });
  for (auto& message : messages | std::views::reverse) {
    all.push_back({{"user", message->Sender.Id()},
                   {"text", message->Content},
                   {"state", message->IsDeleted ? "deleted" : "sent"}});
  }
  co_return WriteJson(all);
}

Task<std::string> Resident::KnowFeed() {
  constexpr size_t most = 500;  // there is always more to see
  auto read = [](std::string last, int page) -> Task<Page<Post>> {
    const auto lastId = last.empty() ? std::nullopt : std::optional(std::move(last));
    auto timeline = co_await FeedManager::Instance()->GetTimelineAsync(lastId, page);
    co_return Page<Post>{std::move(timeline.Posts), timeline.LastId};
  };
  // Held in a member, the posts live on until the next reading replaces them.
  _feed = co_await ReadAllPages<Post>(read, most);
  auto posts = Json::array();
  for (auto& post : _feed) {
    const auto* own = dynamic_cast<const UserPost*>(post.get());
    // Other kinds of post stay in _feed but aren't told of, so fewer can be listed than were read.
    if (!own) continue;
    const auto* words = dynamic_cast<const TextPost*>(own);
    posts.push_back({{"id", own->Id},
                     {"user", own->Author ? own->Author->Id : ""},
                     {"text", words && !words->Text.empty() ? words->Text : own->Caption},
                     {"likes", own->LikeCount},
                     {"liked", own->Liked},
                     {"comments", own->CommentCount}});
  }
  co_return WriteJson(posts);
}

}  // namespace Vaziza
