/*
 * Mixes the poses of several virtual cameras by weight and places the scene's camera accordingly.
 * Adding, removing or choosing a camera only starts tweens of the weights; UpdateCamera then calls
 * UpdateState, which drops cameras that are gone and blends the rest in order of priority. The
 * list stays sorted by that priority, since the first cameras use up the weight and later ones may
 * get none.
 */
#include "app/VirtualCamera.h"

#include "engine/scene/SceneCamera.h"

namespace Vaziza {

namespace {

// The difference is first brought into 0 to 360, then anything above half a turn goes the other
// way. From 350 to 10, -340 becomes 20, so half way is 360; the result is not wrapped.
float LerpAngle(float from, float to, float t) {
  float distance = to - from;
  distance = std::clamp(distance - std::floor(distance / 360) * 360, 0.0f, 360.0f);
  if (distance > 180) distance -= 360;
  return from + distance * t;
}

}  // namespace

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

Engine::Routine::Wait VirtualCamera::Wait() {
  // The lambda holds a handle instead of this, so the wait also ends if the camera goes away
  // first.
  return Engine::Until([camera = Engine::Handle(this)] { return !camera || camera->BlendWeight >= 1; });
}

void VirtualCamera::Manager::Weigh(VirtualCamera& camera, float weight, float blendTime) {
  // An earlier tween must end here, or two would write the same weight.
  camera._weighing.Stop(false);
  // blendTime is for the whole way from 0 to 1: from 0.25 to 1 with 2 seconds takes 1.5.
  const float seconds = std::abs(camera.Weight - weight) * blendTime;
  if (seconds > 0) {
    camera._weighing = TweenOf<&VirtualCamera::Weight>(camera, weight).Duration(seconds).EaseInOutCubic().Play();
  } else {
    camera.Weight = weight;
  }
}

void VirtualCamera::Manager::AddCamera(VirtualCamera& camera, float blendTime) {
  std::erase(_cameras, &camera);  // switched on again before it was gone
  // Among equal priorities the newest camera comes first.
  auto place = std::ranges::find_if(_cameras, [&](auto& other) {
    return other && other->Priority() <= camera.Priority();
  });
  _cameras.insert(place, &camera);
  // A camera alone in the list has nothing to blend with and counts fully at once.
  Weigh(camera, 1, _cameras.size() > 1 ? blendTime : 0);
}

void VirtualCamera::Manager::RemoveCamera(VirtualCamera& camera, float blendTime) { Weigh(camera, 0, blendTime); }

void VirtualCamera::Manager::UseCamera(VirtualCamera& camera, float blendTime) {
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
  for (size_t i = 0; i < _cameras.size() && weight < 1; ++i) {  // by index: cameras may add others
    // A copy of the handle, as an added camera may move the vector's elements.
    const auto camera = _cameras[i];
    const auto next = camera->UpdateState();
    if (!(weight > 0)) {  // none has counted yet
      state = next;
      weight = camera->Weight;
    } else {
      // Weights of 0.5 and 0.25 give a share of 0.25 in a total of 0.75, so the second pose is
      // mixed in by a third.
      const float share = std::min(camera->Weight, 1 - weight);
      weight += share;
      state = State::Lerp(state, next, share / weight);
    }
  }
  // With a total weight of 0.75, a Zoom of 8 becomes 6.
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
    position = state.Target - Quaternion::Euler({state.Pitch, state.Yaw, 0}) * Vector3{0, 0, 1};
    settings.orthographicSize = state.Zoom * 0.5f;
    rotation = Quaternion::Euler({state.Pitch, state.Yaw, state.Rotate.z});
  } else {
    const float pitch = state.Pitch + state.Rotate.x + state.ZoomPitch, yaw = state.Yaw + state.Rotate.y;
    // Half the visible height over the tangent of half the angle: a Zoom of 10 at 90 degrees needs
    // a distance of 5.
    const float distance = state.Zoom * 0.5f / std::tan(state.Fov * DegreesToRadians / 2);
    settings.fieldOfView = state.Fov;
    position = state.Target - Quaternion::Euler({pitch, yaw, 0}) * Vector3{0, 0, distance};
    rotation = Quaternion::LookRotation(state.Target - position);
    // The direction to the target says nothing about roll, so it is put in afterwards.
    if (!Approximately(state.Rotate.z, 0)) {
      const auto angles = rotation.EulerAngles();
      rotation = Quaternion::Euler({angles.x, angles.y, state.Rotate.z});
    }
  }
  node.SetRotation(rotation);
  node.SetPosition(position + rotation * state.Offset);
}

VirtualCamera* VirtualCamera::Manager::PriorityCamera() const {
  auto found = std::ranges::find_if(_cameras, [](auto& camera) { return camera && camera->IsEnabled(); });
  return found == _cameras.end() ? nullptr : found->Get();
}

}  // namespace Vaziza
