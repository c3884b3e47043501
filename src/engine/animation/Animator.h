#pragma once
#include "base/EnumNames.h"
#include "base/Event.h"
#include "engine/animation/AnimationClip.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// What makes an animator go from one state to another.
enum class AnimatorTest { If, IfNot, Greater, Less, Equals, NotEqual };
ENUM_NAMES(AnimatorTest, If, IfNot, Greater, Less, Equals, NotEqual)

struct AnimatorTransition {
  struct Condition {
    std::string parameter{};
    AnimatorTest test = AnimatorTest::If;
    float value = 0;
    void ReadFields(DataReader& fields) { FIELDS(parameter, test, value); }
  };
  std::string to{};
  std::vector<Condition> conditions{};  // all of them
  std::optional<float> exitTime{};      // earliest, in lengths of the state
  float duration = 0.25f;             // seconds
  void ReadFields(DataReader& fields) { FIELDS(to, conditions, exitTime, duration); }
};

struct AnimatorState {
  std::string name{}, tag{};
  Ref<AnimationClip> clip{};  // may be none
  float speed = 1;
  std::string speedParameter{};  // times that
  std::vector<AnimatorTransition> transitions{};
  bool tells = true;  // what it does, to those who listen
  void ReadFields(DataReader& fields) { FIELDS(name, tag, clip, speed, speedParameter, transitions, tells); }
};

struct AnimatorLayer {
  std::string name = "Base Layer";
  float weight = 1;                               // the first one always has 1
  std::vector<AnimatorState> states{};            // it begins with the first
  std::vector<AnimatorTransition> transitions{};  // from any state
  void ReadFields(DataReader& fields) { FIELDS(name, weight, states, transitions); }
};

// What a designer sets of an animator. Several share it.
class AnimatorController final : public DataAsset {
 public:
  std::map<std::string, float> parameters;  // and what they are at first; truths are 0 or 1
  std::vector<AnimatorLayer> layers;

 protected:
  void ReadFields(DataReader& fields) override { FIELDS(parameters, layers); }
};

// The state that a layer is in. Scripts get it as it lies here.
struct AnimatorStateInfo {
  int32_t shortNameHash = 0, pathHash = 0, fullPathHash = 0;
  float normalizedTime = 0, length = 0, speed = 0, speedMultiplier = 1;
  int32_t tagHash = 0, loop = 0;
};
static_assert(sizeof(AnimatorStateInfo) == 36);

// Plays the clips of a controller on its node, one state after the other, as parameters say.
//
//   animator.SetBool(Animator::StringToHash("open"), true);
//   animator.CrossFade(Animator::StringToHash("Wave"), 0.2f);
class Animator final : public Behaviour {
 public:
  enum class StateEvent { Enter, Update, Exit, Move, Ik };
  struct Notice {
    StateEvent event;
    int layer;
    AnimatorStateInfo state;
    Ref<AnimationClip> clip;  // the first of the layer, if it plays any
  };
  Event<const Notice&> stateChanged;
  Event<const AnimationEvent&> told;  // by a clip, if it fires events

  Ref<AnimatorController> controller;
  float speed = 1;
  bool fireEvents = true, keepAnimatorStateOnDisable = false, writeDefaultValuesOnDisable = false;
  bool animatePhysics = false;   // goes on with the steps of physics
  bool applyRootMotion = false;  // clips move the node on from where it is, instead of placing it

  static int32_t StringToHash(std::string_view name);

  // Of parameters. Those that the controller doesn't know are 0, and stay so.
  float GetFloat(int32_t name) const;
  void SetFloat(int32_t name, float value);
  void SetFloat(int32_t name, float value, float dampTime, float seconds);
  bool GetBool(int32_t name) const { return GetFloat(name) != 0; }
  void SetBool(int32_t name, bool value) { SetFloat(name, value); }
  void SetTrigger(int32_t name);  // true until a transition has followed it
  void ResetTrigger(int32_t name);
  int ParameterCount() const { return controller ? int(controller->parameters.size()) : 0; }

  // States by their names, or by "Layer.Name". Without a layer the first that knows it.
  void Play(int32_t state, int layer = -1, std::optional<float> normalizedTime = {});
  // The fade itself may begin in the middle: at 0.5 half of it is over.
  void CrossFade(int32_t state, float seconds, int layer = -1, float normalizedTime = 0, float fadeTime = 0);
  float StateLength(int32_t state, int layer = -1) const;  // seconds; 1 without a clip
  bool HasState(int layer, int32_t state) const;
  AnimatorStateInfo CurrentState(int layer) const;
  AnimatorStateInfo NextState(int layer) const;  // all 0 unless it is on the way to one
  bool IsInTransition(int layer) const;
  int LayerCount() const { return controller ? int(controller->layers.size()) : 0; }
  int LayerIndex(std::string_view name) const;  // -1: there is none
  float LayerWeight(int layer) const;
  void SetLayerWeight(int layer, float weight);

  // What the first layer did to the node with the last update, or would have done without applyRootMotion. In the world.
  const Pose& Delta() const { return _delta; }
  float DeltaTime() const { return _deltaTime; }
  void ApplyRootMotion();  // by hand, once for each update
  bool HasRootMotion() const;

  // Keeps what it does, the last so many updates of it; 0: as many as it can. While that is played, the animator is as it
  // was at playbackTime, and goes on from there afterwards. Times begin with the recording.
  void StartRecording(int frames);
  void StopRecording() { _isRecording = false; }
  void StartPlayback();
  void StopPlayback();
  float recorderStartTime = -1, recorderStopTime = -1, playbackTime = -1;  // -1: there is none

  void Rebind();               // begins anew, from the values that things have now
  void WriteDefaults();        // what was there before
  void Update(float seconds);  // at once; throws within another one

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  struct Playing {
    int state = -1;   // of the layer
    float time = 0;   // in lengths of it, and on beyond 1
  };
  struct Layer {
    Playing current, next;
    float fade = 0, fadeTime = 0;  // seconds
    float weight = 1;
  };
  const AnimatorState* StateOf(size_t layer, const Playing& playing) const;
  int FindState(size_t layer, int32_t name) const;
  AnimatorStateInfo Describe(size_t layer, const Playing& playing) const;
  void Begin(size_t layer, int state, float fade, float normalizedTime);
  void Tell(StateEvent event, size_t layer, const Playing& playing) const;
  void Advance(size_t layer, Playing& playing, float seconds) const;
  void FollowTransitions(size_t layer);
  void Measure(const Layer& before, float seconds);
  void Record(float seconds);
  void ShowRecorded();
  void Apply();

  std::vector<Layer> _layers;
  std::map<int32_t, float> _parameters;
  std::set<int32_t> _triggers;
  std::map<std::pair<std::string, std::string>, float> _defaults;  // what was there before
  Pose _delta;
  float _deltaTime = 0;
  bool _hasCarried = false;  // since the last update
  bool _isUpdating = false;

  struct Frame {
    float time;
    std::vector<Layer> layers;
    std::map<int32_t, float> parameters;
  };
  std::deque<Frame> _recorded;
  size_t _mostRecorded = 0;
  bool _isRecording = false, _isPlayingBack = false;
};

}  // namespace Vaziza::Engine
