/*
 * Turns taps, drags, pinches and the wheel over the room into work on furniture or movement of the
 * view. A tap selects; a drag that begins on the selected piece lets Take fill _hand, then Drag
 * moves the piece live from place to place and Drop settles it. Gestures that carry nothing go to
 * _gestureHandler. A new piece has its _hand before it has loaded, so _hand can be set while
 * _selection is still null, and the methods check for that.
 */
#include "screens/designer/UIRoomDesigner.h"

#include "device/Screen.h"
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureManager.h"
#include "device/gestures/Gestures.h"
#include "device/gestures/IGestureHandler.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "l10n/strings/screens/designer.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/designer/RoomDesignManager.h"
#include "screens/designer/UIFurniturePicker.h"
#include "social/User.h"
#include "ui/images/FurnitureImageProvider.h"
#include "world2d/Subfloor.h"

namespace Vaziza::UI {

using namespace VirtualWorld;

constexpr double SecondsBetweenMoveSounds = 0.05;

void UIRoomDesigner::ListenToGestures() {
  auto gestures = std::make_shared<GestureRecognizer>();
  gestures->Add(std::make_shared<TapGesture>()).Add(std::make_shared<DragPinchGesture>(5.0f));
  gestures->AttachTo(*_roomInputController);
  const auto first = [fingers = gestures.get()] { return Module::Get<GestureManager>().TouchesOf(*fingers)[0].Id(); };
  const auto isCarrying = [this] { return _hand && !_hand->isNew; };  // what comes out of the list has its finger there
  auto& room = *_roomInputController;
  room.RegisterCallback<TapEvent>([this](auto& tap) {
        Screen::Blur();
        if (_hand) return;  // what another finger carries stays selected
        const auto hits = _design->Room().Raycast(RayAt(tap.Position));
        // The cast gives null for whatever isn't furniture, so a tap on the bare floor deselects,
        // as does one that hits nothing.
        Select(hits.empty() ? nullptr : dynamic_cast<Furniture*>(hits.front().Entity.Get()), true);
      }).Keep();
  room.RegisterCallback<PinchGestureBegan>([this, first](auto& pinch) {
        if (_hand || !Take(pinch.StartPosition)) return _gestureHandler->HandlePinchBegan(pinch);
        _hand->finger = first();
        if (!pinch.IsPinching) Drag(pinch.Position);  // all of the way, if the finger was quick
      }).Keep();
  room.RegisterCallback<PinchGestureChanged>([=, this](auto& pinch) {
        // Once dropped, isCarrying() is false, so the same event goes on to the gesture handler
        // below.
        if (isCarrying() && _hand->finger != first()) Drop();  // that held it: the other one moves the room
        if (isCarrying() && !pinch.IsPinching) return Drag(pinch.Position);
        _gestureHandler->HandlePinchChanged(pinch);
        if (_hand) Drag(_hand->position);  // the room moves below it
      }).Keep();
  room.RegisterCallback<PinchGestureEnded>([=, this](auto& pinch) {
        isCarrying() ? Drop() : _gestureHandler->HandlePinchEnded(pinch);
      }).Keep();
  room.RegisterCallback<Engine::WheelEvent>([this](auto& wheel) {
        wheel.StopPropagation();  // the furniture beside it stays where it is
        _gestureHandler->HandleScrollWheel(wheel);
      }).Keep();
}

Ray UIRoomDesigner::RayAt(Vector2 position) const {
  const auto& room = _design->Room();
  return room.Camera()->Now().ScreenPointToRay(room.PointAt(position));
}

bool UIRoomDesigner::Take(Vector2 position) {
  if (!_selection) return false;
  auto& piece = *_selection;
  std::vector<RoomRaycastHit> hits;
  const auto meets = [&](bool isDetailed) {
    // Each test overwrites hits, and the second runs only if the first fails. Whichever succeeds
    // leaves the piece in front, which the offset below relies on.
    hits = _design->Room().Raycast(RayAt(position), {.IsDetailed = isDetailed});
    return !hits.empty() && hits.front().Entity == &piece;
  };
  if (!meets(false) && !meets(true)) return false;  // its own holes are part of it, those of what lies over it aren't
  Hand hand{.start = _design->TransformOf(piece), .position = position};
  if (piece.IsWallOrDecor()) {
    // Keeps a hanging piece from jumping to the finger by remembering the way from the touched
    // point to its origin. With the origin at (2, 3, 0) and the touch at (1.5, 2.75, 0), a piece
    // that doesn't face FrontLeft gets (0.5, 0.25); one that does is measured along z instead of
    // x.
    const Vector3 way = piece.Owner().Position() - hits.front().Position;
    hand.offset = {piece.Direction() == IsoDirection::FrontLeft ? way.z : way.x, way.y};
  }
  // A faint copy that marks where the piece was taken from. It hangs on the room and not on the
  // piece, so it stays when the piece moves, until Drop destroys it.
  auto& ghost = _design->Room().Owner().AddChild("Ghost");
  for (auto& part : piece.Parts()) {
    if (!part.Renderer->IsActive() || !part.Renderer->GetMaterial()) continue;
    auto& node = ghost.AddChild("Part");
    node.SetPosition(part.Renderer->Owner().Position());
    // The material is copied so that fading the ghost doesn't fade the piece; the mesh can be
    // shared.
    auto material = std::make_shared<Engine::Material>(*part.Renderer->GetMaterial());
    material->SetMainColor({1, 1, 1, 0.25f});
    auto& renderer = node.Add<Engine::MeshRenderer>();
    renderer.SetMesh(part.Renderer->GetMesh());
    renderer.SetMaterial(std::move(material));
    renderer.SetSortOrder(part.Renderer->SortOrder());
  }
  hand.ghost = &ghost;
  _hand = std::move(hand);
  if (const auto& state = piece.State()) {
    _carried->Load(std::make_shared<FurnitureImageProvider>(
        piece.Descriptor().Id, FurniturePicture{.State = state->Name, .Direction = state->Direction}));
  }
  SlideAway(true);
  PlayMoveSound();
  return true;
}

// What the finger points at, as far as the piece can stand or hang there.
std::optional<RoomDesign::Surface> UIRoomDesigner::FindSurface(const Ray& ray) const {
  const auto& piece = *_selection;
  auto& room = _design->Room();
  const RoomRaycastHit* nearest = nullptr;
  // The piece itself is ignored, or it would be found under the finger and stand on itself.
  const auto hits = room.Raycast(ray, {.IsDetailed = false, .Ignored = &piece});
  for (auto& hit : hits) {
    auto* entity = hit.Entity.Get();
    const bool isBare = !entity || dynamic_cast<Subfloor*>(entity), isFloor = hit.Normal.y > 0.999f;
    // Floors need a level hit with nothing on it but Subfloor. What hangs needs a hit without any
    // entity that isn't level. Other pieces pass here and are tested against furniture below.
    if (piece.IsFloor() ? !isBare || !isFloor : piece.IsWallOrDecor() ? entity || isFloor : false) continue;
    if (auto* other = dynamic_cast<Furniture*>(entity)) {  // its box; its pictures face the viewer
      if (other->Layer() != RenderLayer::Furniture || !dynamic_cast<Engine::BoxCollider*>(hit.Collider.Get())) continue;
    }
    if (!nearest || hit.Distance < nearest->Distance) nearest = &hit;
  }
  if (!nearest) return std::nullopt;
  // The position is turned into the room's own coordinates, those that Drag also computes in.
  return RoomDesign::Surface{room.Owner().ToLocal(nearest->Position), nearest->Normal};
}

void UIRoomDesigner::Drag(Vector2 position) {
  _hand->position = position;
  if (!_selection) return Carry(position);  // it has yet to come
  auto& piece = *_selection;
  const Ray ray = RayAt(position);
  const Vector3 from = _design->Room().Owner().ToLocal(ray.origin), way = ray.direction;
  const Vector3 now = *_design->TransformOf(piece).Position;
  // A locked direction binds only ordinary furniture that is already in the room; the rest follow
  // the surface under the finger.
  const bool isFree = _moveDirection == MoveDirection::All || piece.IsFloor() || piece.IsWallOrDecor() || _hand->isNew;
  std::optional<FurnitureTransform> transform;
  if (isFree) {
    if (const auto surface = FindSurface(ray)) transform = _design->Snap(piece, *surface, _hand->offset);
  } else if (_moveDirection == MoveDirection::Horizontal && way.y != 0) {
    // Where the ray crosses the level plane at the piece's present height. From y 10 with a slope
    // of -0.5 down to y 2 the factor is 16, and 10 - 0.5 * 16 is 2 again. A ray parallel to that
    // plane is ruled out above, as it would divide by zero.
    const Vector3 point = from + way * ((now.y - from.y) / way.y);
    transform = _design->Snap(piece, {point, {0, 1, 0}}, {}, false);
  } else if (_moveDirection == MoveDirection::Vertical && way.z != 0) {
    constexpr float step = 0.25f;
    const float height = (from + way * ((now.z + 0.5f - from.z) / way.z)).y;
    // Heights are rounded down to quarters and never go below the floor: 1.1 becomes 1.0, and -0.3
    // first -0.5, then 0. The piece keeps its x and z.
    transform = {Vector3{now.x, std::max(std::floor(height / step) * step, 0.0f), now.z}, std::nullopt};
  }
  // A piece that isn't active yet doesn't count as there even if the position matches, so it still
  // goes through Fits and Move.
  const bool isThere = transform && transform->Position == now && piece.Owner().IsActive();
  const bool fits = isThere || (transform && _design->Fits(piece, *transform));
  // Where nothing fits, the piece waits at its last place and its picture follows the finger
  // instead.
  Carry(fits ? std::nullopt : std::optional(position));
  if (!fits || isThere) return;
  _design->Move(piece, *transform);
  ShowTile();
  if (!piece.IsWallOrDecor()) PlayMoveSound();
}

void UIRoomDesigner::PlayMoveSound() {
  const double time = Clock::Current().Seconds();
  // After a sound at 2.00 seconds, a move at 2.04 is silent and one at 2.06 is heard.
  if (time <= _lastMoveSound + SecondsBetweenMoveSounds) return;
  Play(&RoomDesignManager::moveFurnitureSound);
  _lastMoveSound = time;
}

void UIRoomDesigner::Carry(std::optional<Vector2> position) {
  _carried->SetDisplay(position.has_value());
  if (!position) return;
  const Vector2 at = WorldToLocal(*position);
  _carried->Style().SetTranslate(Engine::Translate{at.x, at.y});
}

void UIRoomDesigner::Drop(bool isCancelled) {
  if (!_hand) return;
  Carry(std::nullopt);
  if (_hand->isNew && !_selection) {  // it is loading
    // Unless cancelled, _hand is kept with this mark, so the release isn't lost while the piece is
    // still on its way.
    _hand->isReleased = true;
    if (isCancelled) _hand.reset();
    return SlideAway(false);
  }
  // Emptied before anything else happens, so a further Drop during the calls below returns at
  // once.
  const auto hand = *std::exchange(_hand, std::nullopt);
  if (hand.ghost) hand.ghost->Destroy();
  SlideAway(false);
  if (!_selection) return;  // somebody else has taken it away
  auto& piece = *_selection;
  if (hand.isNew) {
    const bool isPlaced = piece.Owner().IsActive() && !isCancelled;
    if (isPlaced) return _design->Add(piece);
    // Letting go over the picker means putting the piece back, so no alert is shown; it is
    // deselected and disposed of all the same.
    const bool isPutBack = _furniturePicker->WorldBound().Contains(hand.position);
    if (!isCancelled && !isPutBack) Notify(Toast::Alert(Strings::unable_to_place_furniture));
    Select(nullptr);
    return piece.Dispose();
  }
  const auto end = _design->TransformOf(piece);
  if (end.Position == hand.start.Position && end.Direction == hand.start.Direction) return;
  // Drag has already moved the piece step by step. Taking it back first lets Transform see the
  // whole way from start to end as one change; a cancelled drag simply stays at the start.
  _design->Move(piece, hand.start);
  PlayMoveSound();
  if (!isCancelled) _design->Transform(piece, end);
  else ShowTile();
}

}  // namespace Vaziza::UI
