/*
 * Works out the pose of a scene's camera by blending on two levels. Each virtual camera eases from
 * _blendState to _state by BlendWeight, and the Manager mixes the cameras by their Weight. Most
 * setters copy _state, change the copy and give it to BlendTo. Manager::UpdateCamera then pulls
 * the result: it asks the cameras for their state, which also moves followed and gliding targets,
 * and writes the mixture to the SceneCamera. Cameras join their scene when enabled and ask to
 * leave it when disabled.
 */
#include "world/VirtualCamera.h"

#include "core/SceneExtensions.h"
#include "device/Screen.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "world/VirtualScene.h"

namespace Vaziza {

namespace {

float LerpAngle(float from, float to, float t) {
  float distance = to - from;
  // Brings the difference into 0 to 360, then the next line picks the shorter way. From 350 to 10
  // it is -340, becomes 20, and half of the way is 360; the result isn't wrapped.
  distance = std::clamp(distance - std::floor(distance / 360) * 360, 0.0f, 360.0f);
  if (distance > 180) distance -= 360;
  return from + distance * t;
}

bool IsFinite(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }
bool IsFinite(const VirtualCamera::State& state) {
  // A NaN or infinity in any of these makes the sum non-finite, so one test covers all five.
  return IsFinite(state.Target) && IsFinite(state.Offset) && IsFinite(state.Rotate) &&
         std::isfinite(state.Pitch + state.ZoomPitch + state.Yaw + state.Zoom + state.Fov);
}

// 0 at one end of a range, 1 at the other; 0 if it has no length.
float ShareOf(float value, float from, float to) {
  return from == to ? 0 : std::clamp((value - from) / (to - from), 0.0f, 1.0f);
}

template <class F>
Vector3 ForEachAxis(F value) {
  return {value(&Vector3::x), value(&Vector3::y), value(&Vector3::z)};
}

}  // namespace

void VirtualCameraSettings::ReadFields(Engine::DataReader& fields) {
  FIELDS(priority, blendTime, animatingPerformanceLevel, zoom, pitch, yaw, fov, offset, zoomMin, zoomMax, zoomRate,
         zoomScaledRate, zoomPitchCurve, zoomPitchMin, zoomPitchMax, frame, respectZoomBoundsWhenFraming,
         inertiaDampingFactor, inertiaMaxVelocityMin, inertiaMaxVelocityMax, inertiaMultiplier, clampTargetCenter,
         clampTargetSize, useResistanceNearEdge, resistanceDistance, resistanceFactor, resistanceInertiaMag);
}

VirtualCamera::State VirtualCamera::State::Lerp(const State& from, const State& to, float t) {
  t = std::clamp(t, 0.0f, 1.0f);
  return {.Target = Vaziza::Lerp(from.Target, to.Target, t),
          .Offset = Vaziza::Lerp(from.Offset, to.Offset, t),
          .Pitch = LerpAngle(from.Pitch, to.Pitch, t),
          .ZoomPitch = LerpAngle(from.ZoomPitch, to.ZoomPitch, t),
          .Yaw = LerpAngle(from.Yaw, to.Yaw, t),
          .Zoom = std::lerp(from.Zoom, to.Zoom, t),
          .Rotate = Vaziza::Lerp(from.Rotate, to.Rotate, t),
          .Fov = std::lerp(from.Fov, to.Fov, t)};
}

void VirtualCamera::OnCreated() {
  _scene = Owner().GetAbove<VirtualScene>();
  _state.Target = ScenePosition();
  ApplyDefaultState();
}

void VirtualCamera::OnEnabled() {
  if (_scene) _scene->AddVirtualCamera(*this);
}

void VirtualCamera::OnDisabled() {
  if (!_scene) return;
  _blending.Stop();
  _scene->RemoveVirtualCamera(*this);
}

Vector3 VirtualCamera::ScenePosition() const { return _scene ? _scene->Owner().Position() : Vector3(); }

// --- Poses

void VirtualCamera::BlendTo(const State& state, float blendTime) {
  // A pose with a NaN or infinity is refused whole, and the camera keeps its current goal and
  // blend.
  if (!IsFinite(state)) return;
  _blendState = _state;
  _state = state;
  ResetInertia();
  // The old tween must end before BlendWeight is set, or it could go on writing to it.
  _blending.Stop();
  if (blendTime > 0) {
    BlendWeight = 0;
    _blending =
        TweenOf<&VirtualCamera::BlendWeight>(*this, 0, 1).Duration(blendTime).EaseInOutCubic().AutoStop().Play();
  } else {
    BlendWeight = 1;
  }
}

// Makes both ends of the blend equal, so the current goal shows at once; a weight of 1 also lets
// Wait finish.
void VirtualCamera::HoldPose() {
  _blendState = _state;
  _blending.Stop();
  BlendWeight = 1;
  ResetInertia();
}

// Target and Rotate keep their values; the rest comes from the settings.
void VirtualCamera::ApplyDefaultState() {
  _state.Zoom = _settings.zoom;
  _state.ZoomPitch = ZoomPitch(_settings.zoom);
  _state.Offset = _settings.offset;
  _state.Pitch = _settings.pitch;
  _state.Yaw = _settings.yaw;
  _state.Fov = _settings.fov;
  HoldPose();
}

void VirtualCamera::ResetZoomAndOffset() {
  auto state = _state;
  state.Zoom = _settings.zoom;
  state.ZoomPitch = ZoomPitch(_settings.zoom);
  state.Offset = _settings.offset;
  BlendTo(state, _settings.blendTime);
}

void VirtualCamera::ResetBlendState() {
  // The blend that this starts is cut short by HoldPose, so the default zoom and offset apply at
  // once.
  ResetZoomAndOffset();
  Weight = 1;
  HoldPose();
}

void VirtualCamera::CopyFrom(const VirtualCamera& other) {
  _state = other._state;
  // Keeps the target's place relative to the scene: 5 to the right of the other scene becomes 5 to
  // the right of this one.
  _state.Target = ScenePosition() + other._state.Target - other.ScenePosition();
  Weight = 1;
  HoldPose();
}

void VirtualCamera::BlendTogether(const std::function<void()>& changes, float blendTime) {
  const auto before = _state;
  changes();
  // The changes work on _state itself. It is put back so that BlendTo finds the earlier pose as
  // its start; otherwise both ends would be equal and nothing would move.
  const auto after = std::exchange(_state, before);
  BlendTo(after, blendTime);
}

VirtualCamera::State VirtualCamera::UpdateState() {
  if (LookAt) {
    // Written straight into _state, so a running blend heads for the node even while it moves.
    _state.Target = LookAt->Position();
    if (_settings.frame) FrameFollowed(*LookAt);
  }
  constexpr float slowest = 0.5f;
  const bool isGliding = _inertiaMagnitude > slowest;
  if (isGliding) Glide();
  // Asks for the animating performance level only in updates where this camera glides or blends.
  if (isGliding || BlendWeight < 1) {
    if (auto* performance = Module::TryGet<IPerformanceManager>()) {
      performance->SetRequirement(_settings.animatingPerformanceLevel);
    }
  }
  return State::Lerp(_blendState, _state, BlendWeight);
}

void VirtualCamera::FrameFollowed(const Engine::Node& followed) {
  Bounds bounds;
  IRenderBounds* known = nullptr;
  bool hasRenderers = false;
  followed.ForEachBelow<Engine::Component>([&](Engine::Component& component) {
    if (!known) known = dynamic_cast<IRenderBounds*>(&component);
    hasRenderers |= dynamic_cast<Engine::Renderer*>(&component) != nullptr;
  });
  if (known) {
    bounds = known->RenderBounds();
    const Vector3 way = bounds.center - followed.Position(), size = bounds.Size();
    // For a size of 4 by 2 this is 2, which lifts the camera by 1. With a zoom setting of 1 the
    // view is 4 high, so the object's lower edge meets the bottom of the view, as it does for 2 by
    // 4.
    const float above = std::max(size.x - size.y, 0.0f);  // what is wide stands as low as what is high
    _state.Offset = {way.x, way.y + above / 2, 0};
  } else if (hasRenderers) {
    bounds = GetMaxRendererBounds(followed);
    _state.Target = bounds.center;
  } else {
    return;  // nothing to see yet
  }
  // Here the setting is the share of the view to fill: a size of 2 with 0.5 gives a zoom of 4,
  // twice the object.
  float zoom = std::max(bounds.Size().x, bounds.Size().y) / _settings.zoom;
  if (_settings.respectZoomBoundsWhenFraming) zoom = std::clamp(zoom, _settings.zoomMin, _settings.zoomMax);
  _state.Zoom = zoom;
  _state.ZoomPitch = ZoomPitch(zoom);
}

void VirtualCamera::Glide() {
  constexpr float step = 1 / 60.0f;
  const float seconds = Engine::FrameLoop::Current().Time().delta;
  // The damping factor holds for a sixtieth of a second. A factor of 0.9 keeps 0.9 of the speed
  // after 1/60 s and 0.8 after 1/30 s; the clamp makes a very long frame stop the glide instead of
  // reversing it.
  const float kept = 1 - std::clamp((1 - _settings.inertiaDampingFactor) * seconds / step, 0.0f, 1.0f);
  _inertiaVelocity = _inertiaVelocity * kept;
  _inertiaMagnitude *= kept;
  _state.Target += _inertiaVelocity * seconds;
  if (!_settings.useResistanceNearEdge) _state.Target = GetTargetInBounds(_state.Target);
}

Vector3 VirtualCamera::BlendedTarget() const {
  return Lerp(_blendState.Target, _state.Target, std::clamp(BlendWeight, 0.0f, 1.0f));
}

// --- Zoom

float VirtualCamera::ZoomPitch(float zoom) const {
  // Without a curve, zooming doesn't tilt the camera.
  if (_settings.zoomPitchCurve.keys.empty()) return 0;
  const float share = _settings.zoomPitchCurve.Evaluate(ShareOf(zoom, _settings.zoomMin, _settings.zoomMax));
  return std::lerp(_settings.zoomPitchMin, _settings.zoomPitchMax, std::clamp(share, 0.0f, 1.0f));
}

// Takes the zoom as given and leaves ZoomPitch alone; ZoomTo is the one that keeps to the bounds
// and adapts the pitch.
void VirtualCamera::SetZoom(float zoom) {
  auto state = _state;
  state.Zoom = zoom;
  BlendTo(state, 0);
}

void VirtualCamera::ZoomTo(float zoom, float blendTime) {
  auto state = _state;
  state.Zoom = std::clamp(zoom, _settings.zoomMin, _settings.zoomMax);
  state.ZoomPitch = ZoomPitch(state.Zoom);
  BlendTo(state, blendTime);
}

void VirtualCamera::ZoomScaled(float zoom, float scaleFactor, float blendTime) {
  // A zoom of 10 with factor 2 heads for 5; a rate of 0.5 goes half of the way, to 7.5. Factors of
  // zero or less are ignored, which also avoids the division by zero.
  if (scaleFactor > 0) ZoomTo(zoom + (zoom / scaleFactor - zoom) * _settings.zoomScaledRate, blendTime);
}

// --- Targets

void VirtualCamera::SetTargetBox(Vector3 center, Vector3 size) {
  _settings.clampTargetCenter = center;
  _settings.clampTargetSize = size;
}

Vector3 VirtualCamera::GetTargetInBounds(Vector3 target) const {
  // Without a transform to place the box, targets are unbounded.
  if (!ClampTargetTransform) return target;
  const Vector3 center = ClampTargetTransform->ToWorld(_settings.clampTargetCenter);
  return ForEachAxis([&](float Vector3::*axis) {
    // A negative size counts as 0, since std::clamp needs its lower limit not to exceed the upper
    // one.
    const float half = std::max(_settings.clampTargetSize.*axis, 0.0f) / 2;
    return std::clamp(target.*axis, center.*axis - half, center.*axis + half);
  });
}

Vector3 VirtualCamera::CalculateResistance(Vector3 target) const {
  return ForEachAxis([&](float Vector3::*axis) {
    // Negative inside the box. With centre 0, size 10, distance 4 and factor 0.5, a target at 7 is
    // 2 beyond the edge and meets a resistance of 0.25.
    const float beyond =
        std::abs(target.*axis - _settings.clampTargetCenter.*axis) - _settings.clampTargetSize.*axis / 2;
    return beyond > 0 ? ShareOf(beyond, 0, _settings.resistanceDistance) * _settings.resistanceFactor : 0;
  });
}

void VirtualCamera::SetTarget(Vector3 target, float blendTime) {
  auto state = _state;
  state.Target = GetTargetInBounds(target);
  BlendTo(state, blendTime);
}

void VirtualCamera::Pan(Vector3 target, Vector3 way, float blendTime) {
  auto state = _state;
  if (_settings.useResistanceNearEdge) {
    const Vector3 resistance = CalculateResistance(target);
    // The target may leave the box here, but the step shrinks: a resistance of 0.25 lets 0.75 of
    // it through.
    state.Target = target + ForEachAxis([&](float Vector3::*axis) { return way.*axis * (1 - resistance.*axis); });
  } else {
    state.Target = GetTargetInBounds(target + way);
  }
  BlendTo(state, blendTime);
}

void VirtualCamera::ApplyInertia(Vector3 velocity) {
  if (const Vector3 resistance = CalculateResistance(_state.Target);
      _settings.useResistanceNearEdge && resistance != Vector3()) {  // back into the box
    // Outside the box the given velocity is replaced by one that leads back; an axis without
    // resistance gets no speed.
    velocity = ForEachAxis([&](float Vector3::*axis) {
      const float back = _state.Target.*axis > _settings.clampTargetCenter.*axis ? -1.0f : 1.0f;
      return back * resistance.*axis * _settings.resistanceInertiaMag;
    });
  }
  velocity = velocity * _settings.inertiaMultiplier;
  const float zoom = ShareOf(_settings.zoom, _settings.zoomMin, _settings.zoomMax);
  const float fastest = std::lerp(_settings.inertiaMaxVelocityMin, _settings.inertiaMaxVelocityMax, zoom * zoom);
  // Limits the speed but keeps the direction.
  if (Length(velocity) > fastest) velocity = Normalized(velocity) * fastest;
  // A NaN passes the comparison above, so it has to be caught here; an earlier glide then goes on
  // unchanged.
  if (!IsFinite(velocity)) return;
  _inertiaVelocity = velocity;
  _inertiaMagnitude = Length(velocity);
}

void VirtualCamera::Center(Vector3 position, float blendTime) {
  auto state = _state;
  state.Target = position;
  // Without sideways or upward offset the position lies in the middle of the view; z, along the
  // line of sight, is kept.
  state.Offset = {0, 0, _state.Offset.z};
  BlendTo(state, blendTime);
}

void VirtualCamera::Center(Vector3 position, float zoom, float blendTime) {
  auto state = _state;
  state.Target = position;
  state.Offset = {0, 0, _state.Offset.z};
  state.Zoom = std::clamp(zoom, _settings.zoomMin, _settings.zoomMax);
  state.ZoomPitch = ZoomPitch(state.Zoom);
  BlendTo(state, blendTime);
}

void VirtualCamera::CenterWithOffset(Vector3 position, float blendTime) {
  auto state = _state;
  state.Target = position;
  state.Offset = _settings.offset;
  BlendTo(state, blendTime);
}

void VirtualCamera::Frame(const Bounds& bounds, float blendTime, float ratio) {
  // A followed node would overwrite the target on the next update.
  LookAt = nullptr;
  auto state = _state;
  state.Target = bounds.center;
  state.Offset = {0, 0, _state.Offset.z};
  // Extents of 3 by 2 and a ratio of 0.5 give a zoom of 6. A ratio of 0 gives no finite zoom, so
  // BlendTo refuses the pose.
  state.Zoom = std::max(bounds.extents.x, bounds.extents.y) / ratio;
  state.ZoomPitch = ZoomPitch(state.Zoom);
  BlendTo(state, blendTime);
}

void VirtualCamera::FocusOn(const Bounds& bounds, Vector2 angles, float frameScale, float frameCenter, float blendTime) {
  const auto now = _scene ? _scene->CameraState() : _state;
  const Vector2 screen{Screen::DisplayWidth(), Screen::DisplayHeight()};
  auto state = _state;
  // Zoom is the height in view, so the width is converted by the screen's proportions. A width of
  // 2 on a 1000 by 2000 screen at scale 0.5 gives 8: the view is then 4 wide and the object fills
  // half of it.
  state.Zoom = std::max(bounds.Size().x, bounds.Size().z) * screen.y / screen.x / frameScale;
  // The space left above the object within its frame. A frameCenter of 0.5 doesn't shift the
  // target; 1 lowers it by all of this space, so the object appears higher.
  const float room = state.Zoom * frameScale / 2 - bounds.extents.y;
  state.Target = bounds.center - Vector3{0, room * (2 * frameCenter - 1), 0};
  state.Offset = {};
  state.Pitch = angles.y;
  state.ZoomPitch = 0;
  // Yaw and Rotate.y are added up when the camera is placed, so the kept Rotate.y is subtracted
  // here. From yaw 350 with no rotation, an angle of 10 gives 370, not 10.
  state.Yaw = now.Yaw + std::remainder(angles.x - now.Rotate.y - now.Yaw, 360.0f);  // the shorter way
  state.Rotate = {0, now.Rotate.y, 0};
  BlendTo(state, blendTime);
}

void VirtualCamera::SetRoll(float roll, float blendTime) {
  auto state = _state;
  state.Rotate.z = roll;
  BlendTo(state, blendTime);
}

// --- Fingers

void VirtualCamera::SetDragTarget(const Engine::SceneCamera& camera, Vector3 targetStart, Engine::DisplayPoint start,
                                  Engine::DisplayPoint end) {
  // Start minus end moves the target against the finger, so the ground seems to follow it. Height
  // is dropped to keep the target level.
  auto way = ScreenPositionToWorldPoint(camera, start) - ScreenPositionToWorldPoint(camera, end);
  way.y = 0;
  SetTarget(targetStart + way, 0);
}

void VirtualCamera::Rotate(Vector2 yawAndPitch, float blendTime) {
  constexpr float mostPitch = 15;
  auto state = _state;
  state.Rotate.x = std::clamp(_state.Rotate.x + yawAndPitch.y, -mostPitch, mostPitch);
  // The 3600 keeps the dividend positive for turns back of up to ten rounds: 10 - 30 becomes 3580
  // and then 340.
  state.Rotate.y = std::fmod(_state.Rotate.y + yawAndPitch.x + 3600, 360.0f);
  BlendTo(state, blendTime);
}

void VirtualCamera::Rotate(const Engine::SceneCamera& camera, Vector2 pixels) {
  // An orthographic pose doesn't use Rotate.x and Rotate.y.
  if (camera.settings.orthographic) return;
  const auto size = camera.settings.PixelSize();
  // A drag over the full width is one whole turn; over the full height it is 30 degrees, the span
  // from -15 to 15 that the other overload allows.
  Rotate({pixels.x / float(size.x) * 360, pixels.y / float(size.y) * -30}, 0);
}

Vector3 VirtualCamera::ScreenPositionToWorldPoint(const Engine::SceneCamera& camera, Engine::DisplayPoint point,
                                                  Vector3 planeNormal) const {
  const Ray ray = camera.Now().ScreenPointToRay(point);
  const Vector3 normal = Normalized(planeNormal);
  const float approach = Dot(ray.direction, normal);
  // Meets the plane through the scene's position. From 10 above it, looking straight down, the
  // distance is -10 / -1 = 10. A ray parallel to the plane never meets it and yields its origin.
  return approach == 0 ? ray.origin : ray.At(Dot(normal, ScenePosition() - ray.origin) / approach);
}

Engine::Routine::Wait VirtualCamera::Wait() {
  // The handle lets the wait end when the camera is destroyed meanwhile.
  return Engine::Until([camera = Engine::Handle(this)] { return !camera || camera->BlendWeight >= 1; });
}

void VirtualCamera::Manager::Weigh(VirtualCamera& camera, float weight, float blendTime) {
  camera._weighing.Stop(false);
  // The time shrinks with the weight still to cover: from 0.25 to 1 with a blend time of 2 takes
  // 1.5 seconds.
  const float seconds = std::abs(camera.Weight - weight) * blendTime;
  if (seconds > 0) {
    camera._weighing = TweenOf<&VirtualCamera::Weight>(camera, weight).Duration(seconds).EaseInOutCubic().Play();
  } else {
    camera.Weight = weight;
  }
}

void VirtualCamera::Manager::AddCamera(VirtualCamera& camera, float blendTime) {
  std::erase(_cameras, &camera);  // switched on again before it was gone
  // Keeps the list sorted from high to low priority, with the newest first among equals;
  // UpdateState and PriorityCamera rely on this order.
  auto place = std::ranges::find_if(_cameras, [&](auto& other) {
    return other && other->Priority() <= camera.Priority();
  });
  _cameras.insert(place, &camera);
  // A camera that is alone in the list has nothing to blend from and counts fully at once.
  Weigh(camera, 1, _cameras.size() > 1 ? blendTime : 0);
}

// The camera stays in the list to fade out; UpdateState erases it once it is disabled and has no
// weight left.
void VirtualCamera::Manager::RemoveCamera(VirtualCamera& camera, float blendTime) { Weigh(camera, 0, blendTime); }

void VirtualCamera::Manager::UseCamera(VirtualCamera& camera, float blendTime) {
  // Only a camera in the list can be used, and choosing the used one again doesn't restart the
  // fades.
  if (_usedCamera == &camera || std::ranges::find(_cameras, &camera) == _cameras.end()) return;
  _usedCamera = &camera;
  for (auto& other : _cameras) {
    if (other) Weigh(*other, other == &camera ? 1 : 0, blendTime);
  }
}

VirtualCamera::State VirtualCamera::Manager::UpdateState() {
  std::erase_if(_cameras, [](auto& camera) { return !camera || (!camera->IsEnabled() && !(camera->Weight > 0)); });
  State state;
  float weight = 0;
  // Cameras behind the point where the weights reach 1 aren't updated.
  for (size_t i = 0; i < _cameras.size() && weight < 1; ++i) {  // by index: cameras may add others
    // A copy of the handle, since an insertion during the update could move the list's elements.
    const auto camera = _cameras[i];
    const auto next = camera->UpdateState();
    if (!(weight > 0)) {  // none has counted yet
      state = next;
      weight = camera->Weight;
    } else {
      // Each camera takes at most what is left. Weights 0.6 and 1 give shares of 0.6 and 0.4;
      // dividing by the sum so far keeps the earlier cameras in proportion.
      const float share = std::min(camera->Weight, 1 - weight);
      weight += share;
      state = State::Lerp(state, next, share / weight);
    }
  }
  if (weight < 1 && _blendWithZeroState) state = State::Lerp(state, {}, 1 - weight);
  return state;
}

void VirtualCamera::Manager::UpdateCamera(Engine::SceneCamera& camera) {
  if (_cameras.empty()) return;
  const auto state = UpdateState();
  auto& settings = camera.settings;
  // Nothing can be seen with such a pose, as when no camera has any weight: the last one stays.
  if (!(state.Zoom > 0) || (!settings.orthographic && !(state.Fov > 0))) return;
  _blendedState = state;

  auto& node = camera.Owner();
  Vector3 position;
  Quaternion rotation;
  if (settings.orthographic) {
    // Distance doesn't change the size of things in an orthographic view, so one unit from the
    // target will do.
    position = state.Target - Quaternion::Euler({state.Pitch, state.Yaw, 0}) * Vector3{0, 0, 1};
    settings.orthographicSize = state.Zoom * 0.5f;
    rotation = Quaternion::Euler({state.Pitch, state.Yaw, state.Rotate.z});
  } else {
    const float pitch = state.Pitch + state.Rotate.x + state.ZoomPitch, yaw = state.Yaw + state.Rotate.y;
    // Puts the camera where exactly Zoom units of height are visible at the target: a zoom of 10
    // and a field of view of 90 degrees give a distance of 5.
    const float distance = state.Zoom * 0.5f / std::tan(state.Fov * DegreesToRadians / 2);
    settings.fieldOfView = state.Fov;
    position = state.Target - Quaternion::Euler({pitch, yaw, 0}) * Vector3{0, 0, distance};
    rotation = Quaternion::LookRotation(state.Target - position);
    if (!Approximately(state.Rotate.z, 0)) {
      const auto angles = rotation.EulerAngles();
      rotation = Quaternion::Euler({angles.x, angles.y, state.Rotate.z});
    }
  }
  node.SetRotation(rotation);
  // The offset is applied along the camera's own axes after the rotation is fixed, so it shifts
  // the view without turning it back to the target.
  node.SetPosition(position + rotation * state.Offset);
}

VirtualCamera* VirtualCamera::Manager::PriorityCamera() const {
  // A disabled camera may still be in the list while it fades out, so it is passed over.
  auto found = std::ranges::find_if(_cameras, [](auto& camera) { return camera && camera->IsEnabled(); });
  return found == _cameras.end() ? nullptr : found->Get();
}

}  // namespace Vaziza
