/*
 * Keeps interface elements at the places of scene nodes. AddElement wraps some content in a
 * UIWorldElement tied to a node. In each frame Place projects the nodes through the room's camera,
 * gathers the areas that should stay free and offers a rectangle per element to
 * _chatBubbleOrganizer, which resolves the overlaps; LateUpdate then serves the elements' own
 * callbacks in its own phase. Bind starts both frame callbacks and OnDispose ends them. Without a
 * room, an active camera or a panel, Place does nothing.
 */
#include "ui/UIWorld.h"

#include "engine/FrameLoop.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Panel.h"
#include "world/IRoom.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIWorldElement, Engine::VisualElement)
VIEW_CLASS(UIWorld, UIView, {"scale-with-camera", &UIWorld::SetScaleWithCamera},
           {"allow-overlap", &UIWorld::SetAllowOverlap}, {"center-y", &UIWorld::SetCenterY})

UIWorldElement::UIWorldElement() {
  SetPicking(Engine::PickingMode::Ignore);
  Style().SetPosition(Engine::Position::Absolute);
  Style().SetLeft(0);
  Style().SetTop(0);
  const auto outside = Engine::Length::Percent(-300);  // until it has a place, wherever its content is moved to
  Style().SetTranslate(Engine::Translate{outside, outside});
}

void UIWorldElement::Dispose() {
  // Keeps the element alive to the end, since leaving the hierarchy may drop the last other
  // reference.
  const auto self = Share();
  OnLateUpdate = nullptr;
  UIView::DisposeChildren(*this);
  RemoveFromHierarchy();
}

Ref<UIWorld> UIWorld::Instantiate(bool scaleWithCamera, bool allowOverlap, bool centerY) {
  auto world = Engine::Make<UIWorld>();
  world->_scaleWithCamera = scaleWithCamera;
  world->_allowOverlap = allowOverlap;
  world->_centerY = centerY;
  BindHierarchy(world.get());
  return world;
}

void UIWorld::OnCreated() {
  UIView::OnCreated();
  // The overlay lies over other things and would otherwise take their touches.
  SetPicking(Engine::PickingMode::Ignore);
  Style().Overlay();
}

void UIWorld::Bind() {
  auto& loop = Engine::FrameLoop::Current();
  _placing = loop.Add(Engine::Phase::BeforeInterface, "UIWorld", [this] { Place(); });
  _lateUpdating = loop.Add(Engine::Phase::AfterLateUpdate, "UIWorld", [this] { LateUpdate(); });
}

void UIWorld::OnDispose() {
  _placing.Close();
  _lateUpdating.Close();
}

void UIWorld::SetRoom(VirtualWorld::IRoom* room) {
  _room = room;
  // Losing the room removes the elements. A change straight to another room keeps them, and Place
  // disposes of those whose node has gone.
  if (!room) RemoveAllElements();
}

Engine::SceneCamera* UIWorld::Camera() const { return _room ? _room->Camera() : nullptr; }

Ref<UIWorldElement> UIWorld::AddElement(const Ref<VisualElement>& content, Engine::Handle<Engine::Node> transform,
                                        ElementOptions options) {
  auto element = Engine::Make<UIWorldElement>();
  element->Content = content;
  element->Transform = transform;
  element->Pivot = options.Pivot;
  element->WorldPositionOffset = options.PositionOffset;
  element->AlwaysOverlap = options.AlwaysOverlap;
  element->CreationTime = options.CreationTime;
  element->TweenProvider = std::move(options.TweenProvider);
  element->OnLateUpdate = std::move(options.OnLateUpdate);
  element->Add(content);
  Add(element);
  return element;
}

void UIWorld::RemoveElement(const Ref<UIWorldElement>& element) {
  if (element) element->Dispose();
}

void UIWorld::RemoveAllElements() {
  for (auto& child : std::vector(Children().begin(), Children().end())) {
    if (auto element = std::dynamic_pointer_cast<UIWorldElement>(child)) element->Dispose();
  }
}

// Returns references of its own, so callers may dispose of elements while they go through the
// result. Invisible elements are left out and so are neither placed nor given late updates.
std::vector<Ref<UIWorldElement>> UIWorld::Elements() const {
  std::vector<Ref<UIWorldElement>> elements;
  for (auto& child : Children()) {
    auto element = std::dynamic_pointer_cast<UIWorldElement>(child);
    if (element && element->IsVisible()) elements.push_back(std::move(element));
  }
  return elements;
}

// A child's own opacity does not show that an ancestor has faded, so the whole chain upwards is
// asked.
static bool IsFadedOut(const Engine::VisualElement& element) {
  const auto* parent = element.PhysicalParent();
  return element.ResolvedStyle().Transform().opacity <= 0 || (parent && IsFadedOut(*parent));
}

// Gathers, in this view's coordinates, the displayed buttons, the other registered elements and
// the contents of the worlds under _signs. Sign contents that ignore touches are left out and may
// be covered.
std::vector<Rect> UIWorld::PlacesToLeaveFree() const {
  std::vector<Rect> places;
  if (const auto buttons = _buttons.lock(); buttons && buttons->IsDisplayed()) {
    const Rect place = WorldToLocal(buttons->WorldBound());
    if (place.width > 0) places.push_back(place);
  }
  for (auto& weak : _others) {
    const auto other = weak.lock();
    const auto* parent = other ? other->PhysicalParent() : nullptr;
    if (!parent || !other->IsDisplayed() || IsFadedOut(*other)) continue;
    const Rect place = WorldToLocal(parent->LocalToWorld(other->Layout()));  // without what makes it bounce
    if (place.width > 0) places.push_back(place);
  }
  const auto signs = _signs.lock();
  if (!signs) return places;
  for (auto& child : signs->Children()) {
    const auto* world = dynamic_cast<const UIWorld*>(child.get());
    if (!world) continue;
    for (auto& element : world->Elements()) {
      const auto& content = *element->Content;
      if (!element->IsDisplayed() || !content.IsDisplayed() || content.Picking() == Engine::PickingMode::Ignore) continue;
      const Vector2 corner = WorldToLocal(element->LocalToWorld(Vector2()));  // without what makes the content bounce
      places.push_back({corner.x, corner.y, content.Layout().width, content.Layout().height});
    }
  }
  return places;
}

// Cuts the displayed columns off the sides. In a view 1000 wide, a column from 0 to 300 moves the
// left edge to 300, and one from 700 to 1000 leaves a width of 400. A column counts unless the
// words stay below it even when moved up by MaxMoveDistance, or end above it. An empty rectangle
// is never taken to be above a column.
Rect UIWorld::PartForWords(const Rect& words) const {
  const Rect view = ContentRect();
  Rect part = view;
  for (auto& weak : _columns) {
    const auto column = weak.lock();
    const Rect beside = column && column->IsDisplayed() ? WorldToLocal(column->WorldBound()) : Rect();
    const bool isBelow = words.y - _chatBubbleOrganizer.MaxMoveDistance > beside.Max().y;
    const bool isAbove = words.height > 0 && words.Max().y < beside.y;
    const bool isDrawer = beside.width > 0.9f * view.width;  // nothing is beside it
    if (beside.height <= 0 || isDrawer || isBelow || isAbove) continue;
    if (beside.Center().x > view.Center().x) part.width = std::min(part.Max().x, beside.x) - part.x;
    else part = {beside.Max().x, part.y, part.Max().x - beside.Max().x, part.height};
  }
  return part;
}

void UIWorld::Place() {
  const auto* sceneCamera = Camera();
  const auto panel = GetPanel();
  if (!sceneCamera || !sceneCamera->IsActive() || !panel || IsDisposed()) return;
  const Engine::Camera camera = sceneCamera->Now();

  struct Placed {
    Ref<UIWorldElement> element;
    Vector2 anchor;
  };
  std::vector<Placed> placed;
  for (auto& element : Elements()) {
    const auto* anchor = element->Transform.Get();
    if (!anchor) {
      element->Dispose();
      continue;
    }
    const Vector3 point = camera.WorldToViewport(anchor->Position() + element->WorldPositionOffset);
    const bool isInView = camera.orthographic || point.z >= 0;  // half of an isometric room lies behind its camera
    element->SetDisplay(isInView);
    if (!isInView || !element->Content->IsDisplayed()) continue;
    // Viewport coordinates run from 0 to 1 with y upwards, while the interface counts y downwards:
    // on a display 800 high, 0.75 becomes 200.
    placed.push_back({element, WorldToLocal(Vector2{panel->GetScaledDisplayWidth() * point.x,
                                                    panel->GetScaledDisplayHeight() * (1 - point.y)})});
  }

  std::optional<float> scale;
  if (_scaleWithCamera) {
    const float height = static_cast<float>(camera.PixelSize().y);
    // An orthographic size of 5 gives 0.2; a perspective view of 90 degrees at 1000 pixels gives 2
    // * 1 / 2 = 1. Without _scaleWithCamera the scale stays empty.
    scale = camera.orthographic
                ? 1 / camera.orthographicSize
                : 2 * std::tan(camera.fieldOfView * DegreesToRadians / 2) / (0.002f * height);
  }
  // Has to come after the SetDisplay calls above and before the sizes are read below.
  panel->ValidateLayout();  // for the present sizes of what has just changed or appeared
  _chatBubbleOrganizer.BeginFrame(scale);
  _chatBubbleOrganizer.LeaveFree(PlacesToLeaveFree(), PartForWords(Rect()));
  for (auto& [element, anchor] : placed) {
    const Vector2 size = element->Content->Layout().Size();
    if (!(size.x > 0 && size.y > 0)) continue;
    // The pivot is a fraction of the size: anchor (400, 300), size (100, 40) and pivot (0.5, 1)
    // give the corner (350, 260), centred above the anchor.
    Vector2 corner = anchor - size * element->Pivot;
    // What can be seen of somebody's words can be read to its end.
    const Rect free = PartForWords({corner.x, corner.y, size.x, size.y});
    const float margin = 4, first = free.x + margin, last = free.Max().x - size.x - margin;
    const bool isInSight = corner.x + size.x > 0 && corner.x < Layout().width && corner.y + size.y > 0;
    // With a free part from 0 to 800 and words 100 wide, x is kept between 4 and 696. Words too
    // wide for it are left alone, as std::clamp needs first <= last, and those outside the view
    // are not pulled in. A CreationTime of 0 exempts an element.
    if (element->CreationTime != 0 && isInSight && first <= last) {
      corner = {std::clamp(corner.x, first, last), std::max(corner.y, free.y + margin)};
    }
    _chatBubbleOrganizer.Offer(element, {corner.x, corner.y, size.x, size.y}, _allowOverlap);
  }
  _chatBubbleOrganizer.ResolveOverlaps();
}

void UIWorld::LateUpdate() {
  for (auto& element : Elements()) {
    // An earlier callback may have disposed of this element, which clears OnLateUpdate, so the
    // test skips it.
    if (element->OnLateUpdate) element->OnLateUpdate();
  }
}

}  // namespace Vaziza::UI
