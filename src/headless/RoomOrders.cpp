/*
 * Carries out orders given as a name and a line of text, such as walking, talking and furnishing a
 * room. The constructor ties the names to methods and wraps most of them: they wait while a room
 * is being joined, and then orders for the avatar and orders for the furniture each go through a
 * queue of their own. The methods act on the room's controller or on an open RoomDesign, wait
 * until things have settled, and throw when the order failed. Signal listeners set up in the
 * constructor keep the shared state that the methods wait on: _heard, _changes and _refusal.
 */
#include "headless/RoomOrders.h"

#include <nlohmann/json.hpp>

#include "avatar/EmoteItem.h"
#include "core/Async.h"
#include "core/SpellId.h"
#include "core/UncaughtExceptions.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/scene/SceneCamera.h"
#include "headless/WorldOrders.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "net/NetworkExceptions.h"
#include "net/WireBuilder.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "social/TextLimits.h"
#include "world/ChatEvent.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/Subfloor.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureAsset.h"
#include "world3d/WorldRoom.h"

namespace Vaziza {

using namespace VirtualWorld;

namespace {

// Reads the two numbers of the floor plan, so "3 4.5" gives {3, 0, 4.5}: the second number is z,
// and the height stays 0.
Vector3 ReadPlace(std::string_view line) {
  const auto words = Words(line);
  // Without a valid x, y takes over its empty value, so the one check below covers both numbers.
  const auto x = words.size() == 2 ? Parse<float>(words[0]) : std::nullopt, y = x ? Parse<float>(words[1]) : x;
  if (!y) throw Error("a place has two numbers");
  return {*x, 0, *y};
}

// Ask for the room again after each co_await instead of keeping the reference, since it may have
// been unloaded meanwhile. The throw is what ends the waiting methods in that case.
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
// The cast to a reference throws std::bad_cast if the controller is of another kind.
RoomController2D& ControllerOf(Room2D& room) { return dynamic_cast<RoomController2D&>(*room.Controller()); }

// Where somebody is in the plan of the room. What lies high on furniture is drawn further up the screen.
Vector3 PlaceOf(const Avatar2D& avatar) {
  auto* anchor = avatar.Anchor();
  auto* furniture = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
  const auto* camera = avatar.BillboardCamera();
  if (!furniture || !camera) return avatar.Owner().Position();
  const Vector3 seat = anchor->Owner().Position(), up = camera->Owner().Rotation() * Vector3{0, 1, 0};
  // Going along the camera's up, not straight down, undoes the shift on the plan as well: a tilted
  // camera moves x or z together with the height.
  return seat - up * ((seat.y - furniture->Owner().Position().y) / up.y);
}

// Until the avatar has done what it was told, and the servers have answered. Throws if they refused it, or if the room
// is gone by then.
Task<> Settle() {
  constexpr int calm = 5;  // frames: between an answer and the first step nothing seems to happen
  for (int frames = 0; frames < calm;) {
    // Waits before the first look, so that an order just given has time to begin.
    co_await Async::Delay(20);
    auto& room = CurrentRoom();
    // Anything going on starts the count anew: after two calm looks and a busy one, five more calm
    // ones are needed.
    frames = ControllerOf(room).IsAsking() || Me(room).Behaviours().IsExecuting() ? 0 : frames + 1;
  }
  if (const auto refusal = ControllerOf(CurrentRoom()).TakeRefusal()) std::rethrow_exception(refusal);
}

}  // namespace

RoomOrders::~RoomOrders() = default;
RoomOrders::RoomOrders() {
  FurnitureAsset::NeedsPictures = false;
  // Neither this nor "leave" goes through add below, so both are carried out even while another
  // join is still running.
  Add("join", {OrderScope::Room}, [this](std::string id) { return Join(RoomAddress::OfRoom(Given(id))); });
  auto leave = [](std::string) -> Task<> {
    Module::Get<ICurrentRoom>().UnloadRoom(false);
    co_return;
  };
  Add("leave", {.scope = OrderScope::Room, .needsSession = false}, leave);
  auto add = [this](const char* name, auto carryOut, bool takesGoods = false) {
    Add(name, {.scope = OrderScope::InRoom, .takesGoods = takesGoods}, [this, carryOut](std::string rest) -> Task<> {
      while (_joining > 0) co_await Async::Delay(5);  // the servers may be taking the user to another room
      co_await carryOut(std::move(rest));
    });
  };
  add("say", [this](std::string text) { return Say(std::move(text)); });
  add("whisper", [this](std::string rest) {
    std::string_view text = rest;
    // The first word names the user and what is left of the view is the text. Both are copied into
    // strings, because the view points into rest, which ends with this lambda.
    std::string user(TakeWord(text));
    return Say(std::string(text), std::move(user), true);
  });
  auto move = [this, add](const char* name, auto carryOut, bool takesGoods = false) {  // one after the other
    add(name, [this, carryOut](std::string rest) {
      // Approach uses the same queue and key, so a visit and a walk never steer the avatar at the
      // same time.
      return _moving.InTurn("avatar", [this, carryOut, rest]() -> Task<> { co_await carryOut(*this, rest); });
    }, takesGoods);
  };
  move("walk", [](RoomOrders& self, std::string place) { return self.Walk(ReadPlace(place)); });
  move("sit", [](RoomOrders& self, std::string id) { return self.Sit(std::move(id)); });
  move("stand", [](RoomOrders& self, std::string) { return self.Stand(); });
  move("emote", [](RoomOrders& self, std::string id) { return self.Emote(std::move(id)); }, true);
  auto furnish = [this, add](const char* name, auto carryOut, bool takesGoods = false) {  // each order sees what the one before has done
    add(name, [this, carryOut](std::string rest) {
      return _furnishing.InTurn("room", [this, carryOut, rest]() -> Task<> {
        // Runs however the order ends, also when it throws. A design with changes stays open for
        // the next order until "save-room"; one without is dropped.
        const Connection end([this] {  // the next one begins with the room as it is then
          if (_design && !_design->IsModified()) _design = nullptr;
        });
        co_await carryOut(*this, rest);
      });
    }, takesGoods);
  };
  furnish("place", [](RoomOrders& self, std::string rest) { return self.PlaceFurniture(Words(rest)); }, true);
  furnish("move-piece", [](RoomOrders& self, std::string rest) { return self.MoveFurniture(Words(rest)); });
  furnish("take-away", [](RoomOrders& self, std::string id) { return self.TakeFurniture(std::move(id)); });
  furnish("save-room", [](RoomOrders& self, std::string) { return self.SaveRoom(); });
  auto know = [this](std::string) -> Task<std::string> {  // with the furniture of which the servers have told
    co_await WaitFor([this] { return _changes == 0; });
    // Matters when the wait ended with changes still outstanding: the next question must not wait
    // for them again.
    _changes = 0;  // some can't be had
    co_return KnowRoom();
  };
  Answer("know room", {.scope = OrderScope::InRoom, .needsSession = false}, know);

  // All three belong to the room that is gone: the lines heard there, the open design and the
  // changes still expected.
  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([this](auto&) {
    _heard.clear();
    _design = nullptr;
    _changes = 0;
  }));
  _listening.push_back(Signal::AddListener<ServerMessage<Room2D::ChangedEvent>>([this](auto&) { ++_changes; }));
  // A room can change without a server message, as after ShowChanges. The count then stays at 0;
  // at -1 the wait for exactly 0 in "know room" would not be met.
  _listening.push_back(Signal::AddListener<Signals::RoomChanged>([this](auto&) { _changes = std::max(_changes - 1, 0); }));
  _listening.push_back(Signal::AddListener<Signals::SessionEnd>([](auto& signal) {
    Module::Get<ICurrentRoom>().UnloadRoom(!signal.Logout());
  }));
  // Whoever is sent out of a room is in none, until the servers lead them to another one.
  _listening.push_back(Signal::AddListener<Signals::UserKicked>([](auto&) {
    Module::Get<ICurrentRoom>().UnloadRoom(false);
  }));
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::room::ChangeRoomEvent>>([this](auto& message) {
    if (auto* address = message.Content->address()) {
      // The address is read into a value of its own first, because the join goes on after this
      // message has been dealt with.
      Async::Run([this, address = RoomAddress::Read(*address)] { return Join(address); });
    }
  }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) {
    // Boosts and tips arrive as chat events too, but nobody said them. Say counts the entries of
    // _heard to find its own lines, so what is let in here matters there.
    const bool isSaid = event.Type != ChatMessageType::RoomBoost && event.Type != ChatMessageType::Tip;
    if (isSaid && event.From && event.From->User()) {
      _heard.push_back({event.From->User()->Id, event.Message, event.IsWhisper});
    }
  }));
  ListenForRefusals<ServerErrorException, RichErrorException, PinAuthException, VerifyAgeException,
                    Requires18PlusException>();
}

// What somebody does in a room shows at once, and nobody waits for the answer.
template <class... E>
void RoomOrders::ListenForRefusals() {
  // Called once for each exception type by the fold below; the type_identity carries the type
  // without needing an exception object.
  auto listen = [this]<class T>(std::type_identity<T>) {
    _listening.push_back(UncaughtExceptions::AddHandler<T>([this](const T& error) {
      // Server errors name the request they answer. Those for requests outside the room are passed
      // over, while an error that names no request is kept, as it may concern the room.
      if constexpr (std::is_same_v<T, ServerErrorException>) {
        if (!error.RequestType.empty() && !error.RequestType.starts_with("fbs.networking.socket.room.")) return false;
      }
      _refusal = std::make_exception_ptr(error);
      return false;
    }));
  };
  (listen(std::type_identity<E>()), ...);
}

void RoomOrders::ThrowRefusal() {
  // Emptied before it is thrown, so that one refusal fails one order and not the next one as well.
  if (_refusal) std::rethrow_exception(std::exchange(_refusal, nullptr));
}

Task<> RoomOrders::Join(RoomAddress address) {
  // Counted rather than flagged, since joins can overlap: the orders wrapped by add wait until the
  // last one has ended, be it by success or by an exception.
  ++_joining;
  const Connection end([this] { --_joining; });
  auto& rooms = *RoomManager::Instance();
  // The old room goes first, so a join that fails leaves the user in no room.
  rooms.UnloadRoom(false);
  Room* room = nullptr;
  try {
    room = co_await rooms.JoinRoomAsync({.Address = std::move(address)});
  } catch (const RoomJoinException& exception) {
    // Passes on the reason inside, so that callers see the actual error and not the wrapper around
    // it.
    std::rethrow_exception(exception.Cause);
  }
  Signal::Dispatch(Signals::RoomJoined{room});
}

Task<> RoomOrders::Say(std::string text, std::string userId, bool isWhisper) {
  const auto addressee = isWhisper ? User::Find(userId) : nullptr;
  // A whisper is measured with the name in front: for Ann, "@Ann " takes 5 units, so 10 units of
  // text count as 15. An unknown addressee adds nothing here and is turned down further below.
  if (Utf16Length(addressee ? fmt::format("@{} {}", addressee->Name, text) : text) > TextLimits::ChatLine) {
    throw Error("that is too long for one line");
  }
  if (WorldRoom::Current()) co_return co_await WorldOrders::Say(std::move(text), std::move(userId), isWhisper);
  auto& room = CurrentRoom();
  if (User::Local()->IsSpectator) throw Error("the user only watches");
  if (text.empty()) throw Error("there is nothing to say");
  const auto players = room.Players();
  // An addressee who was not found is null and matches no player, so this check covers both cases.
  if (isWhisper && std::ranges::none_of(players, [&](auto* player) { return addressee && player->User() == addressee; })) {
    throw Error("that user is not in this room");
  }
  // Forgets what an earlier action left behind, or this line would be blamed for it.
  _refusal = nullptr;
  const auto heard = [this, id = User::Local()->Id] { return std::ranges::count(_heard, id, &Heard::user); };
  // How many of the user's own lines must have been heard once this one is back, counting those
  // still under way. With 4 heard and one other line pending, _unheard becomes 2 and expected 6.
  const auto expected = heard() + ++_unheard;
  const Connection end([this] { --_unheard; });
  room.SendChat(User::Local(), addressee, std::move(text));
  co_await WaitFor([] { return !ControllerOf(CurrentRoom()).IsAsking(); });
  // Goes on as long as each wait brings another of the user's lines. A wait that brings none ends
  // the loop without an error; before starts at expected so that the first round always passes
  // that test.
  for (auto before = expected; !_refusal && heard() < expected && heard() != before;) {  // others may come first
    before = heard();
    co_await WaitFor([&] {
      CurrentRoom();  // or nobody will ever repeat it
      return _refusal || heard() != before;
    });
  }
  ThrowRefusal();
}

Task<> RoomOrders::Walk(Vector3 place) {
  auto& room = CurrentRoom();
  // Orders speak in server coordinates, while paths and taps need world ones: server to client,
  // then local to world.
  const Vector3 goal = room.Owner().ToWorld(room.ServerToClient(place));
  const auto path = Me(room).FindPath(goal);
  const auto floor = room.Entities().OfType<Subfloor>();
  constexpr float reach = 0.75f;  // a tap on something leads to the place beside it: that would be another one
  // How far the path ends from the goal. An end 0.5 away along x is accepted, one a whole unit
  // away is not.
  const Vector3 beside = path ? path->Destination() - goal : Vector3();
  if (!path || floor.empty() || std::max(std::abs(beside.x), std::abs(beside.z)) > reach) {
    throw Error("there is no way to that place");
  }
  // Goes the way of a tap by hand, which is why a Subfloor is needed above as the thing being
  // tapped.
  ControllerOf(room).HandleTap(*floor.front(), goal);
  co_await Settle();
  const Vector3 way = Me(CurrentRoom()).Owner().Position() - path->Destination();
  // The squared distance is compared, so the limit is half a unit: 0.4 off gives 0.16 and passes,
  // 0.6 off gives 0.36 and fails.
  if (Dot(way, way) > 0.25f) throw Error("something came between");
}

// As one goes to whoever has a sign over their head.
Task<> RoomOrders::Approach(std::string userId) {
  return _moving.InTurn("avatar", [userId]() -> Task<> {
    auto& room = CurrentRoom();
    auto* person = room.Entities().TryGet<Avatar2D>(ObjectId::FromText(userId));
    if (!person) throw Error("that user is not in this room");
    // Shared with the callback, which may outlive this coroutine if Settle throws.
    const auto isThere = std::make_shared<bool>();
    if (!ControllerOf(room).Visit(*person, [=] { *isThere = true; })) throw Error("there is no way to that user");
    co_await Settle();
    if (!*isThere) throw Error("something came between");
  });
}

Task<> RoomOrders::Sit(std::string furnitureId) {
  auto& room = CurrentRoom();
  const auto id = ObjectId::FromText(furnitureId);
  auto* furniture = room.Entities().TryGet<Furniture>(id);
  if (!furniture) throw Error("there is no such piece of furniture in this room");
  // Looks everything up anew at each call, since it is used both before and after the wait. It
  // asks for the piece, not for a certain anchor, so any seat on it will do.
  const auto sitsThere = [id] {
    auto* anchor = Me(CurrentRoom()).Anchor();
    auto* seat = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
    return seat && seat->Id() == id;
  };
  if (sitsThere()) co_return;
  Anchor2D* free = nullptr;
  bool hasAny = false;
  // Counts down and overwrites free, so the lowest free index wins: with seats 0 to 2 and 1 taken,
  // 2 is found first and then replaced by 0.
  for (int i = std::ssize(furniture->Asset()->Anchors); i-- > 0;) {
    auto* place = TryGetAnchor(room.Entities(), id, i);
    hasAny |= place != nullptr;
    // For a missing anchor this is true as soon as somebody stands, because their Anchor() is null
    // as well. Hence the test of place in the next line.
    const bool isTaken = std::ranges::any_of(room.Entities().OfType<Avatar2D>(), [&](auto* who) { return who->Anchor() == place; });
    if (place && !isTaken) free = place;
  }
  if (!hasAny) throw Error("nobody can sit there");
  if (!free) throw Error("the seat is taken");
  if (!Me(room).FindPath(*free)) throw Error("there is no way to that place");
  ControllerOf(room).HandleTap(*furniture, free->Owner().Position());
  co_await Settle();
  // Somebody else may have sat down while the avatar was on its way.
  if (!sitsThere()) throw Error("the seat is taken");
}

Task<> RoomOrders::Stand() {
  auto& room = CurrentRoom();
  auto* anchor = Me(room).Anchor();
  if (!anchor) co_return;
  constexpr float reach = 8;  // before the seat there may be a wall
  const auto free = room.NavGrid().TryFindClosestPosition(anchor->EnterPosition(), reach);
  if (!free) throw Error("there is no way to that place");
  // Calls the method directly and not the "walk" order: this already runs in the avatar's turn,
  // and a second turn would wait for the first one to end. Walk expects server coordinates, so the
  // position is converted back.
  co_await Walk(room.ClientToServer(room.Owner().ToLocal(*free)));
}

Task<> RoomOrders::Emote(std::string id) {
  // Called just for its exceptions, so that an order without a room or an avatar fails before
  // anything is loaded.
  Me(CurrentRoom());
  if (id.empty()) throw Error("which emote?");
  auto descriptor = co_await LoadDescriptor<EmoteDescriptor>(id);
  co_await Settle();  // nobody dances on the way somewhere
  auto& room = CurrentRoom();
  _refusal = nullptr;
  room.PlayEmote(std::make_shared<EmoteItem>(std::move(descriptor), ItemStack()), false, true);
  // PlayEmote reports nothing back here, so an avatar that is not busy right afterwards is taken
  // to have turned the emote down.
  if (!Me(room).Behaviours().IsExecuting()) throw Error("the avatar can't do that now");
  co_await Settle();
  ThrowRefusal();
}

namespace {

// The nearest corner and the side that it shows, as the last words of an order.
FurnitureTransform ReadTransform(const RoomDesign& design, const Furniture& piece, std::span<const std::string> words) {
  std::array<float, 3> numbers{};
  // Missing words and words that are no numbers end in the same error; words after the third are
  // ignored.
  for (size_t i = 0; i < numbers.size(); ++i) {
    const auto number = i < words.size() ? Parse<float>(words[i]) : std::nullopt;
    if (!number) throw Error("a piece has a place and a direction");
    numbers[i] = *number;
  }
  // Clamped first so that the cast stays in a small range, then compared with the input: 1.5
  // becomes 1 and 7 becomes 4, and both differ from what was written. A plain 4 equals itself and
  // is caught by its lack of a name.
  const auto direction = IsoDirection(std::clamp(numbers[2], -1.0f, 4.0f));
  if (float(direction) != numbers[2] || EnumNameIsoDirection(direction)[0] == 0) throw Error("directions are 0 to 3");
  const Vector3 corner = design.Room().ServerToClient({numbers[0], 0, numbers[1]});
  const auto transform = design.SnapTo(piece, {corner.x, corner.z}, direction);
  if (!transform) throw Error("the piece does not fit there");
  return *transform;
}

Furniture& FindPiece(const RoomDesign& design, const std::string& id) {
  auto* piece = design.Room().Entities().TryGet<Furniture>(ObjectId::FromText(id));
  // A piece taken away in the design stays among the entities but is inactive, so it must count as
  // gone.
  if (!piece || !piece->Owner().IsActive()) throw Error("there is no such piece of furniture in this room");
  return *piece;
}

}  // namespace

Task<RoomDesign*> RoomOrders::OpenDesign() {
  if (!_design) {
    // A handle instead of a reference, because the room may be destroyed while the design is
    // opening.
    const Engine::Handle room(&CurrentRoom());
    if (!room->CanDesign()) throw Error("this room is not the user's to furnish");
    auto design = co_await RoomDesign::OpenAsync(room);
    // The user may have gone elsewhere meanwhile, and a design of the old room must not be kept
    // for the new one.
    if (!room || room.Get() != Room::Current()) throw AsyncCancelException();
    _design = std::move(design);
  }
  co_return _design.get();
}

Task<> RoomOrders::PlaceFurniture(std::vector<std::string> words) {
  if (words.empty()) throw Error("which item?");
  co_await Module::Get<InventoryManager>().WhenLoaded();
  const auto items = Module::Get<IInventoryManager>().Items();
  const auto item = std::ranges::find_if(*items, [&](auto& item) {
    return item->Type() == ItemType::Furniture && item->DescriptorId() == words[0] && item->IsAvailable();
  });
  if (item == items->end()) throw Error("the user has no such piece of furniture left");
  auto* design = co_await OpenDesign();
  const auto piece = co_await design->InstantiateAsync(GetDescriptor<FurnitureDescriptor>(words[0]), (*item)->IsAccountBound());
  if (!piece) throw AsyncCancelException();
  try {
    design->Move(*piece, ReadTransform(*design, *piece, std::span(words).subspan(1)));
  } catch (...) {
    // Until Add below the piece is not part of the design, so it has to be disposed of here when
    // its place is wrong.
    piece->Dispose();
    throw;
  }
  design->Add(*piece);
}

Task<> RoomOrders::MoveFurniture(std::vector<std::string> words) {
  auto* design = co_await OpenDesign();
  // Looked up after the design is open, so no reference to a piece is held across a wait.
  auto& piece = FindPiece(*design, words.empty() ? "" : words[0]);
  design->Transform(piece, ReadTransform(*design, piece, std::span(words).subspan(1)));
}

Task<> RoomOrders::TakeFurniture(std::string id) {
  auto* design = co_await OpenDesign();
  design->Remove(FindPiece(*design, id));
}

// As the server would tell it.
static void ShowChanges(Room2D& room, const RoomDesign& design) {
  WireBuilder builder;
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> pieces;
  for (auto* piece : design.Room().Entities().OfType<Furniture>()) {
    if (piece->Owner().IsActive()) {
      pieces.push_back(piece->Serialize(builder));
    } else {  // without a place: it was taken away
      const auto id = builder.Text(SpellId(piece->Id())), item = builder.Text(piece->Descriptor().Id);
      pieces.push_back(fbs::furniture::CreateFurnitureEntity(builder, id, item));
    }
  }
  const auto all = builder->CreateVector(pieces);
  const auto backdrop = room.Backdrop() ? room.Backdrop()->Serialize(builder) : 0;
  const auto event = fbs::networking::socket::room::iso::CreateRoomChangedEventV2(
      builder, all, 0, room.CanDesign(), room.CanModerate(), 0, backdrop);
  room.UpdateRoom(ReadBuffer<Room2D::ChangedEvent>(std::move(builder).Finish(event)));
}

Task<> RoomOrders::SaveRoom() {
  const Engine::Handle room(&CurrentRoom());
  if (!_design) co_return;  // nothing has changed
  bool hasChanged = false;
  // Set up before saving, as the servers may tell of the change before SaveAsync returns.
  const auto listening = Signal::AddListener<Signals::RoomChanged>([&](auto&) { hasChanged = true; });
  // Leaving the room resets _design, which would otherwise destroy the design in the middle of
  // being saved.
  auto design = std::move(_design);  // the user may leave meanwhile
  try {
    co_await design->SaveAsync();
  } catch (...) {
    // Gives the changes back so that saving can be tried again, but only if the user is still in
    // the same room.
    if (room && room.Get() == Room::Current()) _design = std::move(design);
    throw;
  }
  constexpr int usual = 2000;
  // Gives the servers a while to tell of the change themselves, and stops early if the room goes
  // away.
  co_await WaitFor([&] { return hasChanged || !room; }, usual);
  if (hasChanged || !room) co_return;
  ShowChanges(*room, *design);  // some servers tell only the others
  co_await WaitFor([&] { return hasChanged || !room; });
}

// Tells what is there at this moment; the "know room" order does the waiting for outstanding
// changes before it calls this.
std::string RoomOrders::KnowRoom() const {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) return "null";
  auto people = OrderedJson::array(), furniture = OrderedJson::array(), chat = OrderedJson::array();
  for (auto* avatar : room->Entities().OfType<Avatar2D>()) {
    const Vector3 place = room->ClientToServer(room->Owner().ToLocal(PlaceOf(*avatar)));
    people.push_back({{"id", avatar->User()->Id},
                      {"name", avatar->Name()},
                      {"x", Written(place.x)},
                      {"y", Written(place.z)},
                      {"direction", int(avatar->Rig().FacingDirection())},
                      {"outfit", IdsOf(avatar->User()->Outfit)}});
  }
  for (auto* piece : room->Entities().OfType<Furniture>()) {
    const Vector3 place = piece->ServerPosition();
    furniture.push_back({{"id", SpellId(piece->Id())},
                         {"item", piece->Descriptor().Id},
                         {"x", Written(place.x)},
                         {"y", Written(place.z)},
                         {"height", Written(place.y)},
                         {"direction", int(piece->Direction())},
                         {"state", piece->State() ? piece->State()->Name : ""}});
  }
  // The chat holds what was heard since the last room was unloaded, in the order in which it came.
  for (auto& [user, text, isWhisper] : _heard) chat.push_back({{"user", user}, {"text", text}, {"whisper", isWhisper}});
  return TellInOrder({{"id", room->Id()},
                      {"name", room->Info() ? room->Info()->Name : ""},
                      {"state", room->IsLoaded() ? "loaded" : "loading"},
                      {"people", people},
                      {"furniture", furniture},
                      {"chat", chat}});
}

}  // namespace Vaziza
