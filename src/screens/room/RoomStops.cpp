/*
 * Keeps an unseen, focusable element over each thing in the room that the keyboard can reach.
 * Follow does the work in three passes: it drops stops that no longer hold, adds those that are
 * new, and lays all of them over the present picture. The first pass has to come first, since the
 * last one uses the entities without testing them.
 */
#include "screens/room/RoomStops.h"

#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "world2d/Anchor2D.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/characters/Pet2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::UI {

namespace {

using VirtualWorld::Entity;
using VirtualWorld::Room2D;

// The first class that fits decides: an inactive anchor is no stop, whatever else it might be.
// Characters are stops without any condition.
bool IsStop(Entity& entity) {
  if (dynamic_cast<VirtualWorld::Anchor2D*>(&entity)) return entity.IsActive();
  if (const auto* furniture = dynamic_cast<VirtualWorld::Furniture*>(&entity)) return furniture->IsUsable();
  return dynamic_cast<VirtualWorld::Character2D*>(&entity) != nullptr;
}

// Projects the eight corners of the world box and takes the rectangle around them, since a camera
// that looks aslant may put any corner outermost.
Rect BoundInView(const Entity& entity, const Engine::Camera& camera, Vector2 view) {
  constexpr float smallest = 44;
  const auto [center, extents] = entity.WorldBounds();
  constexpr float infinity = std::numeric_limits<float>::infinity();
  Vector2 min{infinity, infinity}, max{-infinity, -infinity};
  for (int corner = 0; corner < 8; ++corner) {
    // Each bit of the number picks the side on one axis: corner 5 is binary 101, so x and z are at
    // their far ends and y at its near one.
    auto side = [&](int axis) { return corner >> axis & 1 ? 1.0f : -1.0f; };
    const auto point = camera.WorldToViewport(
        center + Vector3{extents.x * side(0), extents.y * side(1), extents.z * side(2)});
    // The viewport counts upwards from the bottom, the view downwards from the top: in a view 800
    // high, 0.25 becomes 600.
    const Vector2 at{point.x * view.x, (1 - point.y) * view.y};
    min = {std::min(min.x, at.x), std::min(min.y, at.y)};
    max = {std::max(max.x, at.x), std::max(max.y, at.y)};
  }
  // Small things grow around their middle: one that reaches from 30 to 50 is widened to 44 and
  // then reaches from 18 to 62.
  const Vector2 middle = (min + max) / 2, size{std::max(max.x - min.x, smallest), std::max(max.y - min.y, smallest)};
  return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
}

Ref<Engine::VisualElement> MakeStop(Entity& entity) {
  auto stop = Engine::Make<Engine::VisualElement>();
  stop->Style().SetPosition(Engine::Position::Absolute);
  stop->SetFocusable(true);
  stop->SetTabIndex(1);  // after all buttons
  // A handle instead of a pointer, because the entity may go while its element still has the
  // focus; then nothing is pressed.
  stop->RegisterCallback<Engine::NavigationSubmitEvent>([entity = Engine::Handle(&entity)] {
    auto* room = entity ? entity->Room() : nullptr;
    auto* controller = room ? dynamic_cast<VirtualWorld::RoomController2D*>(room->Controller()) : nullptr;
    if (controller) controller->Press(*entity);
  }).Keep();
  return stop;
}

}  // namespace

void RoomStops::Follow(Room2D* room, Engine::VisualElement& layer) {
  // Without a room every stop fails this test, so all elements leave the layer.
  std::erase_if(_stops, [&](auto& stop) {
    const bool isThere = room && stop.Entity && stop.Entity->Room() == room && IsStop(*stop.Entity);
    if (!isThere) stop.Element->RemoveFromHierarchy();
    return !isThere;
  });
  // With a room but no camera, the stops that remain stay where they were last laid.
  if (!room || !room->Camera()) return;
  for (auto* entity : room->Entities()) {
    // Compared by identity, so an entity gets one element however many frames it stays.
    const auto isKnown = [&](auto& stop) { return stop.Entity.Get() == entity; };
    if (!IsStop(*entity) || std::ranges::any_of(_stops, isKnown)) continue;
    layer.Add(_stops.emplace_back(entity, MakeStop(*entity)).Element);
  }
  const auto camera = room->Camera()->Now();
  const auto panel = layer.GetPanel();
  const Vector2 view{panel->GetScaledDisplayWidth(), panel->GetScaledDisplayHeight()};
  for (auto& [entity, element] : _stops) {
    // The bound is in units of the panel, and the style needs those of the layer.
    const Rect bound = layer.WorldToLocal(BoundInView(*entity, camera, view));
    element->Style().SetWidth(bound.width);
    element->Style().SetHeight(bound.height);
    element->Style().SetTranslate(Engine::Translate{bound.x, bound.y});
  }
}

}  // namespace Vaziza::UI
