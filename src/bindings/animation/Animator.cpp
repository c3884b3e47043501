#include "engine/animation/Animator.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Engine::Animator;
using Engine::AnimatorStateInfo;
using Layer = std::optional<int>;
using Time = std::optional<float>;

// States and parameters go by the hash of their name, or by the name itself.
template <auto call>
struct Named;
template <class R, class... A, R (*call)(Animator&, int32_t, A...)>
struct Named<call> {
  static R ByName(Animator& animator, std::string name, A... rest) {
    return call(animator, Animator::StringToHash(name), rest...);
  }
};
#define BY_HASH_OR_NAME(call) &call, &Named<&call>::ByName

void Play(Animator& animator, int32_t state, Layer layer, Time time) { animator.Play(state, layer.value_or(-1), time); }
void PlayAtSecond(Animator& animator, int32_t state, Layer layer, Time seconds) {
  if (seconds) *seconds /= animator.StateLength(state, layer.value_or(-1));
  Play(animator, state, layer, seconds);
}
void Fade(Animator& animator, int32_t state, float seconds, Layer layer, Time offset, Time begun) {
  animator.CrossFade(state, seconds, layer.value_or(-1), offset.value_or(0), begun.value_or(0));
}
// For a part of the state that the animator is in now.
void CrossFade(Animator& animator, int32_t state, float part, Layer layer, Time offset, Time begun) {
  Fade(animator, state, part * animator.CurrentState(std::max(layer.value_or(0), 0)).length, layer, offset, begun);
}
void CrossFadeInSeconds(Animator& animator, int32_t state, float seconds, Layer layer, Time offset, Time begun) {
  if (offset) *offset /= animator.StateLength(state, layer.value_or(-1));
  Fade(animator, state, seconds, layer, offset, begun);
}

bool GetBool(Animator& animator, int32_t name) { return animator.GetBool(name); }
void SetBool(Animator& animator, int32_t name, bool value) { animator.SetBool(name, value); }
float GetFloat(Animator& animator, int32_t name) { return animator.GetFloat(name); }
void SetFloat(Animator& animator, int32_t name, float value) { animator.SetFloat(name, value); }
void Approach(Animator& animator, int32_t name, float value, float dampTime, float seconds) {
  animator.SetFloat(name, value, dampTime, seconds);
}
int GetInteger(Animator& animator, int32_t name) { return int(animator.GetFloat(name)); }
void SetInteger(Animator& animator, int32_t name, int value) { animator.SetFloat(name, float(value)); }
void SetTrigger(Animator& animator, int32_t name) { animator.SetTrigger(name); }
void ResetTrigger(Animator& animator, int32_t name) { animator.ResetTrigger(name); }
bool IsControlledByCurve(Animator&, int32_t) { return false; }

int CountClips(const AnimatorStateInfo& state) { return state.fullPathHash ? 1 : 0; }
Vector3 None(Animator&) { return {}; }
Quaternion NoTurn(Animator&) { return {}; }
bool No(Animator&) { return false; }
template <int number>
float Always(Animator&) { return number; }
template <class V>
void SayIdle(Animator&, V) { SayOnce("Animator", "places no bodies"); }
Vector3 Position(Animator& animator) { return animator.Owner().Position(); }
Quaternion Rotation(Animator& animator) { return animator.Owner().Rotation(); }

const Bound animator = Bind<Animator, BehaviourKind>("Animator")
    .Static<"StringToHash", [](std::string name) { return Animator::StringToHash(name); }>()
    .Field<"applyRootMotion", &Animator::applyRootMotion>().Field<"fireEvents", &Animator::fireEvents>()
    .Field<"keepAnimatorStateOnDisable", &Animator::keepAnimatorStateOnDisable>().Field<"speed", &Animator::speed>()
    .Getter<"layerCount", &Animator::LayerCount>().Getter<"parameterCount", &Animator::ParameterCount>()
    .Getter<"isInitialized", [](Animator& animator) { return animator.controller != nullptr; }>()
    .Getter<"hasBoundPlayables", [](Animator& animator) { return animator.controller != nullptr; }>()
    .Getter<"hasTransformHierarchy", [](Animator&) { return true; }>()
    .Getter<"avatarRoot", [](Animator& animator) { return Transform{&animator.Owner()}; }>()

    .Method<"Play", BY_HASH_OR_NAME(Play)>().Method<"PlayInFixedTime", BY_HASH_OR_NAME(PlayAtSecond)>()
    .Method<"CrossFade", BY_HASH_OR_NAME(CrossFade)>()
    .Method<"CrossFadeInFixedTime", BY_HASH_OR_NAME(CrossFadeInSeconds)>()
    .Method<"GetBool", BY_HASH_OR_NAME(GetBool)>().Method<"SetBool", BY_HASH_OR_NAME(SetBool)>()
    .Method<"GetFloat", BY_HASH_OR_NAME(GetFloat)>()
    .Method<"SetFloat", &SetFloat, &Approach, &Named<&SetFloat>::ByName, &Named<&Approach>::ByName>()
    .Method<"GetInteger", BY_HASH_OR_NAME(GetInteger)>().Method<"SetInteger", BY_HASH_OR_NAME(SetInteger)>()
    .Method<"SetTrigger", BY_HASH_OR_NAME(SetTrigger)>().Method<"ResetTrigger", BY_HASH_OR_NAME(ResetTrigger)>()
    .Method<"IsParameterControlledByCurve", BY_HASH_OR_NAME(IsControlledByCurve)>()
    .Method<"HasState", &Animator::HasState>().Method<"IsInTransition", &Animator::IsInTransition>()
    .Method<"GetCurrentAnimatorStateInfo", &Animator::CurrentState>()
    .Method<"GetNextAnimatorStateInfo", &Animator::NextState>()
    .Method<"GetCurrentAnimatorClipInfoCount", [](Animator& animator, int layer) {
      return CountClips(animator.CurrentState(layer));
    }>()
    .Method<"GetNextAnimatorClipInfoCount", [](Animator& animator, int layer) {
      return CountClips(animator.NextState(layer));
    }>()
    .Method<"GetLayerIndex", [](Animator& animator, std::string name) { return animator.LayerIndex(name); }>()
    .Method<"GetLayerName", [](Animator& animator, int layer) {
      if (layer < 0 || layer >= animator.LayerCount()) throw Error("no layer has that number");
      return animator.controller->layers[size_t(layer)].name;
    }>()
    .Method<"GetLayerWeight", &Animator::LayerWeight>().Method<"SetLayerWeight", &Animator::SetLayerWeight>()
    .Method<"Rebind", &Animator::Rebind>().Method<"WriteDefaultValues", &Animator::WriteDefaults>()
    .Method<"Update", [](Animator& animator, float seconds) {
      RequireAtMost(seconds, Limits::SimulatedSeconds, "seconds at once");
      animator.Update(seconds);
    }>()

    // Animators move what stands in a scene: no people, and nothing that walks by its animation.
    .Getter<"hasRootMotion", &No>().Getter<"isHuman", &No>().Getter<"isMatchingTarget", &No>()
    .Getter<"isOptimizable", &No>()
    .Getter<"gravityWeight", &Always<0>>().Getter<"humanScale", &Always<1>>().Getter<"pivotWeight", &Always<0>>()
    .Getter<"leftFeetBottomHeight", &Always<0>>().Getter<"rightFeetBottomHeight", &Always<0>>()
    .Getter<"angularVelocity", &None>().Getter<"velocity", &None>().Getter<"deltaPosition", &None>()
    .Getter<"deltaRotation", &NoTurn>()
    .Getter<"pivotPosition", &Position>().Getter<"targetPosition", &Position>().Getter<"targetRotation", &Rotation>()
    .Property<"bodyPosition", &Position, &SayIdle<Vector3>>().Property<"rootPosition", &Position, &SayIdle<Vector3>>()
    .Property<"bodyRotation", &Rotation, &SayIdle<Quaternion>>()
    .Property<"rootRotation", &Rotation, &SayIdle<Quaternion>>()
    .MissingMethods<"ApplyBuiltinRootMotion", "InterruptMatchTarget", "SetLookAtPosition", "SetLookAtWeight",
                    "StartPlayback", "StartRecording", "StopPlayback", "StopRecording">()
    .Kept<"animatePhysics", false>().Kept<"layersAffectMassCenter", false>().Kept<"logWarnings", true>()
    .Kept<"stabilizeFeet", false>().Kept<"writeDefaultValuesOnDisable", false>().Kept<"feetPivotActive", 1.0f>()
    .Kept<"playbackTime", 0.0f>().Kept<"recorderStartTime", 0.0f>().Kept<"recorderStopTime", 0.0f>()
    .Stored();

const Bound stateInfo = Bind<AnimatorStateInfo>("AnimatorStateInfo")
    .Getter<"shortNameHash", &AnimatorStateInfo::shortNameHash>()
    .Getter<"fullPathHash", &AnimatorStateInfo::fullPathHash>()
    .Getter<"normalizedTime", &AnimatorStateInfo::normalizedTime>().Getter<"length", &AnimatorStateInfo::length>()
    .Getter<"speed", &AnimatorStateInfo::speed>().Getter<"speedMultiplier", &AnimatorStateInfo::speedMultiplier>()
    .Getter<"tagHash", &AnimatorStateInfo::tagHash>()
    .Getter<"loop", [](AnimatorStateInfo state) { return state.loop != 0; }>()
    .Method<"IsName", [](AnimatorStateInfo state, std::string name) {
      const auto hash = Animator::StringToHash(name);
      return hash == state.fullPathHash || hash == state.shortNameHash || hash == state.pathHash;
    }>()
    .Method<"IsTag", [](AnimatorStateInfo state, std::string tag) {
      return Animator::StringToHash(tag) == state.tagHash;
    }>()
    .Text<[](AnimatorStateInfo) { return "Vaziza.AnimatorStateInfo"; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
