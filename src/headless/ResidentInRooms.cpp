/*
 * Turns orders into the calls and taps a client would make in a room: joining, talking, moving the
 * avatar and furnishing. The orders that move the avatar check first whether they can succeed, tap
 * or play, let Settle wait until things are calm, and then look at the outcome. They share
 * _refusal with Say: it has to be cleared before the request and is looked at after the wait, or
 * an older refusal would be taken for this one. Furnishing orders work on one _design, which
 * OpenDesign makes when it is first needed and SaveRoom hands in.
 */
#include "headless/Resident.h"

#include "avatar/EmoteItem.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/Item.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomManager.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/Subfloor.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza {

using namespace VirtualWorld;

namespace {

// Also throws if the current room is of another kind than Room2D. Look it up again after a
// co_await, as the room may have changed meanwhile.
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

// The server has it now, and tells everybody in the room. It owes the user no such word, so nobody waits long.
Task<> WaitForPush(std::function<bool()> hasCome) {
  // At most 100 checks, 10 ms apart. Running out of patience is no error: the caller can't tell it
  // from a push that came.
  constexpr int patience = 1000, step = 10;  // milliseconds
  for (int waited = 0; waited < patience && !hasCome(); waited += step) co_await Async::Delay(step);
}

// Until the avatar has done what it was told, and the servers have answered. Throws if the room is gone by then.
Task<> Settle() {
  constexpr int calm = 5;  // frames: between an answer and the first step nothing seems to happen
  // Calm has to last: five quiet checks in a row, 20 ms apart, make about 100 ms. One busy check
  // sets the count back to 0, so a pause between answer and first step doesn't end the wait.
  for (int frames = 0; frames < calm;) {
    co_await Async::Delay(20);
    auto& room = CurrentRoom();
    frames = ControllerOf(room).IsAsking() || Me(room).Behaviours().IsExecuting() ? 0 : frames + 1;
  }
}

}  // namespace

Task<> Resident::Join(RoomAddress address) {
  auto& rooms = *RoomManager::Instance();
  rooms.UnloadRoom(false);
  Room* room = nullptr;
  try {
    room = co_await rooms.JoinRoomAsync({.Address = std::move(address)});
  } catch (const RoomJoinException& exception) {
    // Callers get the reason itself, not the wrapper around it. Listeners hear of RoomJoined only
    // when the join has succeeded.
    std::rethrow_exception(exception.Cause);
  }
  Signal::Dispatch(Signals::RoomJoined{room, false});
}

Task<> Resident::Say(std::string text, std::string userId, bool isWhisper) {
  auto& room = CurrentRoom();
  if (text.empty()) throw Error("there is nothing to say");
  Ref<User> to;
  if (isWhisper) {
    to = User::Find(userId);
    const auto players = room.Players();
    // An unknown user leaves "to" null and gets the same error as one who is elsewhere.
    if (std::ranges::none_of(players, [&](auto* player) { return to && player->User() == to; })) {
      throw Error("that user is not in this room");
    }
  }
  _refusal = nullptr;
  const auto isMine = [](const Heard& line) { return line.user == User::Local()->Id; };
  // Counted before sending, so that earlier lines of the user's own don't pass for the echo of
  // this one.
  const auto before = std::ranges::count_if(_heard, isMine);
  room.SendChat(User::Local(), to, std::move(text));
  while (ControllerOf(CurrentRoom()).IsAsking()) co_await Async::Delay(5);
  co_await WaitForPush([&] { return _refusal || std::ranges::count_if(_heard, isMine) != before; });
  ThrowRefusal();
}

Task<> Resident::Walk(Vector3 place) {
  auto& room = CurrentRoom();
  const Vector3 goal = room.Owner().ToWorld(room.ServerToClient(place));
  const auto path = Me(room).FindPath(goal);
  const auto floor = room.Entities().OfType<Subfloor>();
  constexpr float reach = 0.75f;  // a tap on something leads to the place beside it: that would be another one
  // Height doesn't count here. A path that ends 0.5 beside the goal will do, one that ends 1.0
  // beside it is refused before anything is tapped.
  const Vector3 beside = path ? path->Destination() - goal : Vector3();
  if (!path || floor.empty() || std::max(std::abs(beside.x), std::abs(beside.z)) > reach) {
    throw Error("there is no way to that place");
  }
  _refusal = nullptr;
  ControllerOf(room).HandleTap(*floor.front(), goal);
  co_await Settle();
  ThrowRefusal();
  // Measured from where the path was to end, not from the goal. The limit is a squared distance:
  // 0.25 means half a unit.
  const Vector3 way = Me(CurrentRoom()).Owner().Position() - path->Destination();
  if (Dot(way, way) > 0.25f) throw Error("something came between");
}

Task<> Resident::Sit(std::string furnitureId) {
  auto& room = CurrentRoom();
  const auto id = ObjectId::FromText(furnitureId);
  auto* furniture = room.Entities().TryGet<Furniture>(id);
  if (!furniture) throw Error("there is no such piece of furniture in this room");
  // Asked again after the walk, since somebody else may have sat down first; hence it looks up
  // room and avatar anew.
  const auto sitsThere = [id] {
    auto* anchor = Me(CurrentRoom()).Anchor();
    auto* seat = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
    return seat && seat->Id() == id;
  };
  if (sitsThere()) co_return;
  Anchor2D* free = nullptr;
  bool hasAny = false;
  // Counts down so that the free place with the lowest index wins: of places 0 to 2 with 0 taken,
  // 2 is chosen first and then replaced by 1.
  for (int i = std::ssize(furniture->Asset()->Anchors); i-- > 0;) {
    auto* place = TryGetAnchor(room.Entities(), id, i);
    hasAny |= place != nullptr;
    const bool isTaken = std::ranges::any_of(room.Entities().OfType<Avatar2D>(), [&](auto* who) { return who->Anchor() == place; });
    // A missing place is null, and so is the anchor of whoever isn't sitting, so isTaken means
    // something only together with place.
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
  // Walk expects server coordinates, so the world position is converted back first. Without an
  // anchor there is nothing to do.
  if (auto* anchor = Me(room).Anchor()) co_await Walk(room.ClientToServer(room.Owner().ToLocal(anchor->EnterPosition())));
}

Task<> Resident::Emote(std::string id) {
  // Called only to throw early, before anything is loaded, if there is no room or avatar.
  Me(CurrentRoom());
  if (id.empty()) throw Error("which emote?");
  auto descriptor = co_await LoadDescriptor<EmoteDescriptor>(id);
  co_await Settle();  // nobody dances on the way somewhere
  auto& room = CurrentRoom();
  _refusal = nullptr;
  room.PlayEmote(std::make_shared<EmoteItem>(std::move(descriptor), ItemStack()), false, true);
  // Has to be asked at once: Settle would take an emote that never started for one that is over.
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
  // Clamped first, so that the cast stays near the enum's range. 2.5 becomes 2 and 7 becomes 4;
  // neither equals what was given, so both are refused. -1 and 4 pass that comparison and are left
  // to the name check.
  const auto direction = IsoDirection(std::clamp(numbers[2], -1.0f, 4.0f));
  if (float(direction) != numbers[2] || EnumNameIsoDirection(direction)[0] == 0) throw Error("directions are 0 to 3");
  const Vector3 corner = design.Room().ServerToClient({numbers[0], 0, numbers[1]});
  const auto transform = design.SnapTo(piece, {corner.x, corner.z}, direction);
  if (!transform) throw Error("the piece does not fit there");
  return *transform;
}

Furniture& FindPiece(const RoomDesign& design, const std::string& id) {
  auto* piece = design.Room().Entities().TryGet<Furniture>(ObjectId::FromText(id));
  // An inactive piece counts as gone.
  if (!piece || !piece->Owner().IsActive()) throw Error("there is no such piece of furniture in this room");
  return *piece;
}

}  // namespace

Task<RoomDesign*> Resident::OpenDesign() {
  if (!_design) {
    const Engine::Handle room(&CurrentRoom());
    if (!room->CanDesign()) throw Error("this room is not the user's to furnish");
    auto design = co_await RoomDesign::OpenAsync(room);
    // Opening takes time. If the user has left by now, the new design is dropped and never gets
    // into _design.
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
  try {
    // SnapTo needs the piece itself, so it is made before the place is known to be good. If the
    // words or the place are refused, it is disposed of and never added to the design.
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
  // Listens before saving, or a change announced during the save would be missed.
  const auto listening = Signal::AddListener<Signals::RoomChanged>([&](auto&) { hasChanged = true; });
  auto design = std::move(_design);  // the user may leave meanwhile
  try {
    co_await design->SaveAsync();
  } catch (...) {
    // A failed save gives the design back for another try, but only if the user is still in the
    // room it belongs to.
    if (room && room.Get() == Room::Current()) _design = std::move(design);
    throw;
  }
  co_await WaitForPush([&] { return hasChanged; });
}

}  // namespace Vaziza
