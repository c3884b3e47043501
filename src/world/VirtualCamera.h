#pragma once
#include "base/Curve.h"
#include "core/tween/Tween.h"
#include "device/IPerformanceManager.h"
#include "engine/ScreenSpace.h"
#include "engine/scene/Node.h"

namespace Vaziza {

namespace Engine {
class DataReader;
class SceneCamera;
}  // namespace Engine
class VirtualScene;

// Tells cameras what to frame of a thing that knows better than its renderers.
class IRenderBounds {
 public:
  virtual ~IRenderBounds() = default;
  virtual Bounds RenderBounds() const = 0;  // in the world
};

// What a designer may set of a virtual camera.
struct VirtualCameraSettings {
  int32_t priority = 0;  // in its scene: the higher ones first
  float blendTime = 0;   // seconds
  PerformanceLevel animatingPerformanceLevel = PerformanceLevel::Interaction;  // while it moves

  // The pose with which it begins.
  float zoom = 1, pitch = 0, yaw = 0, fov = 30;
  Vector3 offset{};

  float zoomMin = 0.5f, zoomMax = 10;
  float zoomRate = 2;        // of which a step is half
  float zoomScaledRate = 1;  // how much of what two fingers ask for
  AnimationCurve zoomPitchCurve{};  // over the zoom, both from 0 to 1; without keys the pitch never changes
  float zoomPitchMin = 0, zoomPitchMax = 0;

  bool frame = false;  // it zooms to what it follows
  bool respectZoomBoundsWhenFraming = false;

  // A fling goes on, slower with each frame. How fast it may begin depends on the zoom.
  float inertiaDampingFactor = 0.8f;  // what is left of its speed after a sixtieth of a second
  float inertiaMaxVelocityMin = 35, inertiaMaxVelocityMax = 100, inertiaMultiplier = 2;

  Vector3 clampTargetCenter{}, clampTargetSize{};  // where the target may be
  bool useResistanceNearEdge = false;              // it may leave that box, but ever less willingly
  float resistanceDistance = 0, resistanceFactor = 0.9f, resistanceInertiaMag = 2;

  void ReadFields(Engine::DataReader& fields);
};

// Says where the camera of its scene should be. A scene may have several, and mixes what they say by their weights.
//
// Each new pose replaces the last one at once; what is seen goes there in the given time, from the last pose on,
// however far that had been reached.
class VirtualCamera : public Engine::Component {
 public:
  // A pose; angles in degrees.
  struct State {
    Vector3 Target{};     // the point looked at
    Vector3 Offset{};     // then, in the camera's own space
    float Pitch = 0;
    float ZoomPitch = 0;  // more of it, as the zoom demands
    float Yaw = 0;
    float Zoom = 0;       // height of what is visible at the target
    Vector3 Rotate{};     // more pitch, more yaw, and the roll
    float Fov = 0;        // from bottom to top, in perspective

    static State Lerp(const State& from, const State& to, float t);  // angles go the shorter way
    friend bool operator==(const State&, const State&) = default;
  };
  class Manager;

  explicit VirtualCamera(VirtualCameraSettings settings = {}) : _settings(std::move(settings)) {}

  float Weight = 0;       // its share in the scene; the manager's business
  float BlendWeight = 1;  // how far it has gone from its last pose to the next

  const VirtualCameraSettings& Settings() const { return _settings; }
  virtual int Priority() const { return _settings.priority; }
  virtual float BlendTime() const { return _overrideBlendTime.value_or(_settings.blendTime); }
  void SetOverrideBlendTime(std::optional<float> seconds) { _overrideBlendTime = seconds; }
  virtual State UpdateState();  // once in each frame in which the pose counts

  Vector3 Target() const { return _state.Target; }
  Vector3 BlendedTarget() const;  // as far as it has come
  float Zoom() const { return _state.Zoom; }
  Vector3 Offset() const { return _state.Offset; }
  // These three act at once.
  void SetZoom(float zoom);
  void SetOffset(Vector3 offset) { _state.Offset = offset; }
  void SetOffsetOverride(std::optional<Vector3> offset) { _state.Offset = offset.value_or(_settings.offset); }

  Engine::Handle<Engine::Node> LookAt;                // that it follows; may be none
  Engine::Handle<Engine::Node> ClampTargetTransform;  // in whose space the box for targets lies; none: there is no box
  void SetTargetBox(Vector3 center, Vector3 size);

  void BlendTo(const State& state, float blendTime);  // ignores a pose that is none
  void SetTarget(Vector3 target, float blendTime);    // as near as the box allows, like panning
  void SetTargetNoBlend(Vector3 target) { _state.Target = GetTargetInBounds(target); }
  void Pan(Vector3 target, Vector3 way, float blendTime);  // from a target that may be another one than the present
  void Pan(Vector2 way, float blendTime) { Pan(_state.Target, {way.x, way.y, 0}, blendTime); }
  void ApplyInertia(Vector3 velocity);  // goes on with a pan that has ended
  void ResetInertia() { _inertiaVelocity = {}, _inertiaMagnitude = 0; }
  void Rotate(Vector2 yawAndPitch, float blendTime);
  void Rotate(const Engine::SceneCamera& camera, Vector2 pixels);  // as a finger draws it; not without perspective
  void Center(Vector3 position, float blendTime);
  void Center(Vector3 position, float zoom, float blendTime);
  void CenterWithOffset(Vector3 position, float blendTime);
  void Frame(const Bounds& bounds, float blendTime, float ratio);  // so that they fill this part of the view
  // From there, in degrees: yaw, then pitch. The box takes that part of the width; its middle lies so high, 0 to 1.
  void FocusOn(const Bounds& bounds, Vector2 angles, float frameScale, float frameCenter, float blendTime);
  void SetRoll(float roll, float blendTime);
  void ZoomIn(float blendTime) { ZoomTo(_state.Zoom - _settings.zoomRate / 2, blendTime); }
  void ZoomOut(float blendTime) { ZoomTo(_state.Zoom + _settings.zoomRate / 2, blendTime); }
  void ZoomScaled(float zoom, float scaleFactor, float blendTime);  // from a zoom, as two fingers spread

  void ApplyDefaultState();
  void ResetZoomAndOffset();
  void ResetBlendState();  // the same, at once
  void CopyFrom(const VirtualCamera& other);  // from the same place in its own scene
  State SaveState() const { return _state; }
  void RestoreState(const State& state, float blendTime) { BlendTo(state, blendTime); }
  void BlendTogether(const std::function<void()>& changes, float blendTime);

  // The floor goes with the finger that drags it.
  void SetDragTarget(const Engine::SceneCamera& camera, Vector3 targetStart, Engine::DisplayPoint start, Engine::DisplayPoint end);

  // Where a pixel's ray meets the plane through the middle of the scene: its floor, unless a normal is given.
  Vector3 ScreenPositionToWorldPoint(const Engine::SceneCamera& camera, Engine::DisplayPoint point,
                                     Vector3 planeNormal = {0, 1, 0}) const;

  Engine::Routine::Wait Wait();  // for routines: until its own blend is over

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  float ZoomPitch(float zoom) const;
  void ZoomTo(float zoom, float blendTime);
  void FrameFollowed(const Engine::Node& followed);
  void Glide();
  Vector3 GetTargetInBounds(Vector3 target) const;
  Vector3 CalculateResistance(Vector3 target) const;  // 0: free
  Vector3 ScenePosition() const;
  void HoldPose();

  VirtualCameraSettings _settings;
  State _state, _blendState;  // the pose, and the one before
  std::optional<float> _overrideBlendTime;
  Vector3 _inertiaVelocity;
  float _inertiaMagnitude = 0;
  Engine::Handle<VirtualScene> _scene;
  Tween _blending, _weighing;
};

// The virtual cameras of one scene, the most important first.
class VirtualCamera::Manager {
 public:
  void AddCamera(VirtualCamera& camera, float blendTime);
  void RemoveCamera(VirtualCamera& camera, float blendTime);  // it goes once it is disabled and has no weight any more
  void UseCamera(VirtualCamera& camera, float blendTime);     // and none of the others

  State UpdateState();                            // the mixed pose, as of now
  void UpdateCamera(Engine::SceneCamera& camera);  // takes that pose
  const State& BlendedState() const { return _blendedState; }
  float Zoom() const { return _blendedState.Zoom; }
  VirtualCamera* PriorityCamera() const;  // the first that is enabled, or none
  // Whether weight that is missing to 1 counts as a pose of zeros.
  void SetBlendWithZeroState(bool blend) { _blendWithZeroState = blend; }

 private:
  static void Weigh(VirtualCamera& camera, float weight, float blendTime);

  std::vector<Engine::Handle<VirtualCamera>> _cameras;
  Engine::Handle<VirtualCamera> _usedCamera;
  State _blendedState;
  bool _blendWithZeroState = true;
};

}  // namespace Vaziza
