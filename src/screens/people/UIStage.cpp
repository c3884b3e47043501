/*
 * Places a figure on a stage, with a background behind it and a tile at its feet, and lets the
 * user zoom in on it. A placement is the point of the feet in the view and the scale of the
 * skeleton; the first half computes placements, the second moves the view between them. Gestures
 * and layout set the target in _now, Place starts a glide towards it, and SetProgress applies what
 * lies between to avatar, backdrop and tile. The zoom is also kept relative to the whole figure,
 * in _nearer, so it doesn't depend on the size of the stage.
 */
#include "screens/people/UIStage.h"

#include "device/Screen.h"
#include "device/gestures/FollowDrag.h"
#include "engine/FrameLoop.h"
#include "items/ProfileBackground.h"
#include "screens/feed/create/LookBackgrounds.h"
#include "screens/people/UILiveAvatar.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIStage, UIView)

// --- Places

StagePlacement StagePlacement::WholeFigure(Vector2 size, float top) {
  constexpr float below = 86;  // the tile, and what laps over the stage
  // At least one pixel below the top, so the scale stays above zero on a stage that is very low.
  // With a height of 600 and a top of 100, the feet are at 514 and the figure gets 414.
  const float ground = std::max(size.y - below, top + 1);
  return {{size.x / 2, ground}, (ground - top) / FigureHeight};
}

StagePlacement StagePlacement::BesidePet(float width, bool isOnTheRight) const {
  constexpr float buttons = 64, reach = 138;  // of the pet, to the tip of its tail, in pixels of the skeleton
  // In the middle if there is room. At width 400 and scale 1 the pet needs 202, so with the pet on
  // the right the feet are at 198; at scale 2 it needs 340, and they move to 60.
  const float room = std::max(buttons + reach * Scale, width / 2);
  return {{isOnTheRight ? width - room : room, Feet.y}, Scale};
}

StagePlacement StagePlacement::Near(float top, Vector2 face) const {
  constexpr float nearer = 2.6f, air = 28;
  const float scale = Scale * nearer;
  // The face comes to where the feet were from side to side, and the head 28 below the top,
  // whatever the scale is.
  return {{Feet.x - scale * face.x, top + air + scale * (FigureHeight + face.y)}, scale};
}

StagePlacement StagePlacement::ZoomedAt(Vector2 point, float factor) const {
  // The given point stays where it is, and distances from it grow by the factor. Feet at 300,
  // doubled around 100, go to 500.
  return {point + (Feet - point) * factor, Scale * factor};
}

StagePlacement StagePlacement::Within(const StagePlacement& whole, Vector2 size, Vector2 point) const {
  constexpr float nearest = 4;
  // From the whole figure up to four times nearer. Being at least 1, it also keeps room at or
  // below zero, as the clamps further down need.
  const float factor = std::clamp(Scale / whole.Scale, 1.0f, nearest);
  const Vector2 feet = ZoomedAt(point, whole.Scale * factor / Scale).Feet;
  // The corner of what is behind them lies here, and its other corner so much further.
  const Vector2 corner = feet - whole.Feet * factor, room = size * (1 - factor);
  // Shifts the feet so that the backdrop still covers the stage. At width 400 and factor 2 its
  // corner may lie from -400 to 0; one at 50 would leave a gap, so all moves 50 to the left. At
  // factor 1 the result is the whole placement itself.
  return {{feet.x + std::clamp(corner.x, room.x, 0.0f) - corner.x, feet.y + std::clamp(corner.y, room.y, 0.0f) - corner.y},
          whole.Scale * factor};
}

StagePlacement StagePlacement::From(const StagePlacement& whole) const {
  // The offset is in pixels of the skeleton. Seen from feet at 200 and scale 2, feet at 300 and
  // scale 4 become 50 and 2; On turns them back.
  return {(Feet - whole.Feet) / whole.Scale, Scale / whole.Scale};
}

StagePlacement StagePlacement::On(const StagePlacement& whole) const {
  return {whole.Feet + Feet * whole.Scale, whole.Scale * Scale};
}

// --- The stage

void UIStage::Bind() { _background->SetScaling(Engine::ScaleMode::ScaleAndCrop); }

void UIStage::LetZoom() {
  _canZoom = true;
  RegisterGesture(*this, std::make_shared<DragPinchGesture>(5.0f));
  FollowPinch(*this, {
    .begin = [this](auto&) {
      _pinchScale = 1;
      _now = _shown.now;  // whatever is on its way stays below the finger
    },
    .move = [this](auto& pinch) {
      auto moved = _now;
      moved.Feet += pinch.DeltaPosition;
      if (pinch.Scale > 0) {
        const float before = std::exchange(_pinchScale, pinch.Scale);  // which is 1 again once a finger is lifted
        if (pinch.IsPinching) moved = moved.ZoomedAt(WorldToLocal(pinch.Position), pinch.Scale / before);
      }
      // Follows the fingers without limits; the end of the gesture brings it back within them.
      Move(moved, 0);
    },
    .end = [this](auto& pinch) { Move(_now.Within(_whole, _size, WorldToLocal(pinch.Position)), 0.1f); },
  });
  RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& wheel) {
    constexpr float step = 1.1f;
    wheel.StopPropagation();  // the list beside it stays where it is
    // Steps start from the target, not from what is shown, so fast turns of the wheel add up
    // during a glide.
    Zoom(wheel.mousePosition, wheel.delta.y < 0 ? step : 1 / step, 0.1f);
  }).Keep();
  RegisterPressCallback(*this, [this](PressEvent& press) { OnTap(press.Position); }, PressEffect::NONE);
}

void UIStage::OnTap(Vector2 panelPosition) {
  const double now = Engine::FrameLoop::Current().Time().now;
  constexpr double doubleTap = 0.5;
  // Each tap is stored as the last one, so of two slow taps the second can still begin a pair.
  const bool isSecond = now - std::exchange(_lastTap, now) < doubleTap;
  if (!isSecond) return;
  _lastTap = 0;  // a third one begins anew
  if (!IsNearer()) return Zoom(panelPosition, 2, 0.2f);
  // Cleared before Rest, so that the zoom no longer counts.
  _isZoomed = false;
  Rest(0.2f);
}

// The small margin keeps rounding from making a figure that is back at its full size count as
// zoomed.
bool UIStage::IsNearer() const { return _isZoomed && _nearer.Scale > 1.001f; }

void UIStage::Zoom(Vector2 panelPosition, float factor, float seconds) {
  const Vector2 point = WorldToLocal(panelPosition);
  // Limited before it is placed, so the wheel and the double tap, unlike a pinch, can't overshoot.
  Move(_now.ZoomedAt(point, factor).Within(_whole, _size, point), seconds);
}

void UIStage::Move(const StagePlacement& placement, float seconds) {
  _isZoomed = true;
  _nearer = placement.From(_whole);
  Place(placement, seconds);
}

void UIStage::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  const auto size = Layout().Size();
  // An empty layout would give scales of no use, and the same size needs no new placement.
  if (!IsBound() || !(size.x > 0 && size.y > 0) || size == _size) return;
  const bool isFirst = _size == Vector2();
  _size = size;
  // The avatar's frame depends on the size, so it is applied again at once; the glide to the new
  // resting place then starts from there.
  if (!isFirst) Place(_now, 0);  // as it was, on the larger stage
  Rest(isFirst ? 0 : 0.4f);
}

void UIStage::Place(const StagePlacement& placement, float seconds) {
  _now = placement;
  _gliding.Stop();
  // Starts from what is seen now, so a glide that is cut short goes on from its place without a
  // jump.
  _from = _shown;
  const bool isFirst = _shown.whole == StagePlacement();
  // The first placement has nothing to glide from, and a stage that can't zoom is always placed at
  // once.
  if (isFirst || !_canZoom || !(seconds > 0)) return SetProgress(1);
  const auto self = std::static_pointer_cast<UIStage>(Share());
  _gliding = UIAnimation::Interactive(TweenOf<&UIStage::Progress, &UIStage::SetProgress>(self, 0, 1))
                 .Duration(seconds)
                 .EaseInOutCubic()
                 .AutoStop()
                 .Play();
}

void UIStage::Arrive() {
  _gliding.Stop();
  SetProgress(1);
}

// What is behind them, and the tile, are drawn for the whole figure, and moved with it.
void UIStage::SetProgress(float progress) {
  _progress = progress;
  const auto between = [&](const StagePlacement& from, const StagePlacement& to) {
    return StagePlacement{Lerp(from.Feet, to.Feet, progress), std::lerp(from.Scale, to.Scale, progress)};
  };
  _shown = {between(_from.whole, _whole), between(_from.now, _now)};
  const auto& [feet, scale] = _shown.now;
  // Turns the placement into what the camera sees: at height 700, scale 2 and feet at 676, it
  // shows 350 pixels of the skeleton with the ground at 12.
  _avatar->Frame(
      {.Height = _size.y / scale, .Ground = (_size.y - feet.y) / scale, .Center = (_size.x / 2 - feet.x) / scale});
  const float factor = scale / _shown.whole.Scale;
  // Keeps the feet on the same spot of the backdrop: drawn at 200 and doubled, with the feet now
  // at 300, its corner goes to -100.
  const Vector2 corner = feet - _shown.whole.Feet * factor;
  _backdrop->Style().SetScale(Engine::Scale(Vector2{factor, factor}));
  _backdrop->Style().SetTranslate(Engine::Translate{corner.x, corner.y});
  // Gets the whole placement, not the zoomed one, since it moves along with what is behind the
  // figure.
  PlaceTile(_shown.whole);
}

void UIStage::PlaceTile(const StagePlacement& whole) {
  _tile->Style().SetTranslate(Engine::Translate{whole.Feet.x, whole.Feet.y});
}

void UIStage::ShowBackground(Ref<const ProfileBackground> background) {
  if (!background) background = DefaultLookBackgrounds::Default();
  if (const auto color = ProfileBackground::FindColor(background->Id)) {
    // An image from before would cover the colour.
    _background->Unload();
    _background->Style().SetBackgroundColor(*color);
  } else {
    _background->Load(background->GetImageUrl(Screen::DisplayResolutionTier()), {.resizeMode = ImageResizeMode::ScaleToFill});
  }
}

}  // namespace Vaziza::UI
