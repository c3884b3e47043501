#pragma once
#include "engine/scene/Node.h"
#include "ui/tween/Tween.h"

namespace Vaziza {

namespace Engine {
class SceneCamera;
}

// Says where the camera of its scene should be. A scene may have several, and mixes what they say by their weights.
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

  float Weight = 0;       // its share in the scene; the manager's business
  float BlendWeight = 0;  // how far it has gone from its last pose to the next

  virtual int Priority() const = 0;
  virtual float BlendTime() const = 0;  // seconds
  virtual State UpdateState() = 0;      // once in each frame in which the pose counts

  Engine::Routine::Wait Wait();  // for routines: until its own blend is over

 private:
  Tween _weighing;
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
