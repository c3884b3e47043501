/*
 * Makes the engine's animator and its state information usable from scripts. Small functions adapt
 * the calls: states and parameters are accepted as a hash or as a name, and optional arguments are
 * spread over several overloads, since a function pointer carries no default values. Macros then
 * list those overloads where the methods are bound. Times in seconds are turned into parts of a
 * state, or the other way round, before the engine gets them. Root position and rotation are those
 * of the animator's node.
 */
#include "engine/animation/Animator.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Engine::Animator;
using Engine::AnimatorStateInfo;
using Layer = std::optional<int>;
using Time = std::optional<float>;

// States and parameters go by the hash of their name, or by the name itself.
int32_t HashOf(int32_t hash) { return hash; }
// Together with the overload above, this lets Form write HashOf(state) for either kind of key.
int32_t HashOf(const std::string& name) { return Animator::StringToHash(name); }
template <auto call>
struct Named;
// Takes the function's type apart to get the arguments after the hash, then builds ByName with a
// string in the place of the hash. Results and the other arguments pass through as they are.
template <class R, class... A, R (*call)(Animator&, int32_t, A...)>
struct Named<call> {
  static R ByName(Animator& animator, std::string name, A... rest) { return call(animator, HashOf(name), rest...); }
};
// Expands to two template arguments, so one bound method gets both overloads: GetBool becomes
// &GetBool and &Named<&GetBool>::ByName.
#define BY_HASH_OR_NAME(call) &call, &Named<&call>::ByName

struct Play {
  void operator()(Animator& animator, int32_t state, Layer layer = {}, Time time = {}) const {
    // Without a layer the engine gets -1. A missing time stays missing, so that the engine can
    // tell it from 0.
    animator.Play(state, layer.value_or(-1), time);
  }
};
struct PlayAtSecond {
  void operator()(Animator& animator, int32_t state, Layer layer = {}, Time seconds = {}) const {
    // The engine counts in parts of the state: second 1 of a state 4 seconds long becomes 0.25.
    // Without a time the length isn't needed and nothing is divided.
    if (seconds) *seconds /= animator.StateLength(state, layer.value_or(-1));
    Play()(animator, state, layer, seconds);
  }
};
struct FadeInSeconds {
  void operator()(Animator& animator, int32_t state, float seconds, Layer layer = {}, Time offset = {},
                  float begun = 0) const {
    // Only the offset is converted into a part of the state being faded to. The length of the fade
    // stays in seconds, and begun is passed on unchanged.
    if (offset) *offset /= animator.StateLength(state, layer.value_or(-1));
    animator.CrossFade(state, seconds, layer.value_or(-1), offset.value_or(0), begun);
  }
};
struct Fade {  // for a part of the state that the animator is in now
  void operator()(Animator& animator, int32_t state, float part, Layer layer = {}, float offset = 0,
                  float begun = 0) const {
    // A part of 0.25 while the current state lasts 2 seconds makes a fade of 0.5 seconds. A
    // missing or negative layer reads the state of layer 0 here, though CrossFade still gets -1.
    const float seconds = part * animator.CurrentState(std::max(layer.value_or(0), 0)).length;
    animator.CrossFade(state, seconds, layer.value_or(-1), offset, begun);
  }
};
// Each instance is a plain function with a fixed list of arguments. What the list leaves out takes
// the defaults of Call's operator(), which is why the calls are structs and not functions.
template <class Call, class State, class... A>
void Form(Animator& animator, State state, A... rest) { Call()(animator, HashOf(state), rest...); }
// Three lengths of call: the state alone, with a layer, and with a layer and a time.
#define PLAY_BY(Call, State) &Form<Call, State>, &Form<Call, State, int>, &Form<Call, State, int, float>
#define FADE_BY(Call, State)                                                                              \
  &Form<Call, State, float>, &Form<Call, State, float, int>, &Form<Call, State, float, int, float>, \
      &Form<Call, State, float, int, float, float>
// With both kinds of key this makes six overloads for a Play method, and FADES makes eight for a
// CrossFade method.
#define PLAYS(Call) PLAY_BY(Call, int32_t), PLAY_BY(Call, std::string)
#define FADES(Call) FADE_BY(Call, int32_t), FADE_BY(Call, std::string)

bool GetBool(Animator& animator, int32_t name) { return animator.GetBool(name); }
void SetBool(Animator& animator, int32_t name, bool value) { animator.SetBool(name, value); }
float GetFloat(Animator& animator, int32_t name) { return animator.GetFloat(name); }
void SetFloat(Animator& animator, int32_t name, float value) { animator.SetFloat(name, value); }
// The damped form of SetFloat. It has a name of its own because Named<&SetFloat> could not choose
// between two functions called SetFloat.
void Approach(Animator& animator, int32_t name, float value, float dampTime, float seconds) {
  animator.SetFloat(name, value, dampTime, seconds);
}
int GetInteger(Animator& animator, int32_t name) { return int(animator.GetFloat(name)); }
void SetInteger(Animator& animator, int32_t name, int value) { animator.SetFloat(name, float(value)); }
void SetTrigger(Animator& animator, int32_t name) { animator.SetTrigger(name); }
void ResetTrigger(Animator& animator, int32_t name) { animator.ResetTrigger(name); }
bool IsControlledByCurve(Animator&, int32_t) { return false; }

int CountClips(Animator& animator, int layer, const AnimatorStateInfo& state) {  // one, or none
  // Has to come before the indexing below: the layer number is the script's own and may be
  // negative or too large, and a missing controller would be dereferenced.
  if (!state.fullPathHash) return 0;  // there is no such layer, or no state
  return std::ranges::any_of(animator.controller->layers[size_t(layer)].states, [&](auto& known) {
    // A state that has the right name but no clip doesn't count. The bool turns into 1 or 0.
    return known.clip && Animator::StringToHash(known.name) == state.shortNameHash;
  });
}
bool No(Animator&) { return false; }
// Takes however many numbers the script passes and leaves the animator as it is, so a script that
// calls this goes on running.
template <class... A>
void LookAt(Animator&, A...) { SayOnce("Animator", "has no head to turn"); }
// A template, because the binding wants a function for each constant.
template <int number>
float Always(Animator&) { return number; }
Vector3 Position(Animator& animator) { return animator.Owner().Position(); }
Quaternion Rotation(Animator& animator) { return animator.Owner().Rotation(); }
void SetPosition(Animator& animator, Vector3 position) {
  // One test for all components: a single infinity or not-a-number makes the sum of squares not
  // finite. Such a position is ignored without an error, and the node stays where it is.
  if (std::isfinite(Dot(position, position))) animator.Owner().SetPosition(position);
}
void SetRotation(Animator& animator, Quaternion rotation) {
  if (std::isfinite(Dot(rotation, rotation))) animator.Owner().SetRotation(rotation);
}
Vector3 Velocity(Animator& animator) {
  // Movement of the last step over its time: 0.1 in 0.02 seconds is 5 a second. Without elapsed
  // time the answer is zero instead of a division by 0.
  return animator.DeltaTime() > 0 ? animator.Delta().position / animator.DeltaTime() : Vector3();
}
Vector3 AngularVelocity(Animator& animator) {  // radians a second
  const auto turn = animator.Delta().rotation;
  const Vector3 axis{turn.x, turn.y, turn.z};
  // The vector part has the length of the sine of half the angle, and w is its cosine. A quarter
  // turn about y is (0, 0.7071, 0, 0.7071): atan2 gives 0.7854, doubled 1.5708.
  const float angle = 2 * std::atan2(Length(axis), std::abs(turn.w));
  // A quaternion and its negative are the same turn. Using w without its sign and flipping the
  // axis when w is negative gives the same answer for both, and the shorter way round. That
  // quarter turn within 0.5 seconds is 3.14 radians a second.
  return animator.DeltaTime() > 0 ? Normalized(turn.w < 0 ? -axis : axis) * (angle / animator.DeltaTime()) : Vector3();
}

// isInitialized and hasBoundPlayables both ask only whether there is a controller.
const Bound animator = Bind<Animator, BehaviourKind>("Animator")
    .Static<"StringToHash", [](std::string name) { return Animator::StringToHash(name); }>()
    .Field<"applyRootMotion", &Animator::applyRootMotion>().Field<"fireEvents", &Animator::fireEvents>()
    .Field<"keepAnimatorStateOnDisable", &Animator::keepAnimatorStateOnDisable>().Field<"speed", &Animator::speed>()
    .Field<"writeDefaultValuesOnDisable", &Animator::writeDefaultValuesOnDisable>()
    .Field<"animatePhysics", &Animator::animatePhysics>()
    .Getter<"layerCount", &Animator::LayerCount>().Getter<"parameterCount", &Animator::ParameterCount>()
    .Getter<"isInitialized", [](Animator& animator) { return animator.controller != nullptr; }>()
    .Getter<"hasBoundPlayables", [](Animator& animator) { return animator.controller != nullptr; }>()
    .Getter<"hasTransformHierarchy", [](Animator&) { return true; }>()
    .Getter<"avatarRoot", [](Animator& animator) { return Transform{&animator.Owner()}; }>()

    .Method<"Play", PLAYS(Play)>().Method<"PlayInFixedTime", PLAYS(PlayAtSecond)>()
    .Method<"CrossFade", FADES(Fade)>().Method<"CrossFadeInFixedTime", FADES(FadeInSeconds)>()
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
      // The same layer number has to go to both calls, since CountClips looks the state up in that
      // layer.
      return CountClips(animator, layer, animator.CurrentState(layer));
    }>()
    .Method<"GetNextAnimatorClipInfoCount", [](Animator& animator, int layer) {
      return CountClips(animator, layer, animator.NextState(layer));
    }>()
    .Method<"GetLayerIndex", [](Animator& animator, std::string name) { return animator.LayerIndex(name); }>()
    .Method<"GetLayerName", [](Animator& animator, int layer) {
      // Checked before the cast, which would turn -1 into a huge index.
      if (layer < 0 || layer >= animator.LayerCount()) throw Error("no layer has that number");
      return animator.controller->layers[size_t(layer)].name;
    }>()
    .Method<"GetLayerWeight", &Animator::LayerWeight>().Method<"SetLayerWeight", &Animator::SetLayerWeight>()
    .Method<"Rebind", &Animator::Rebind>().Method<"WriteDefaultValues", &Animator::WriteDefaults>()
    .Method<"Update", [](Animator& animator, float seconds) {
      // The script chooses the number, so the limit is enforced before the animator simulates
      // anything.
      RequireAtMost(seconds, Limits::SimulatedSeconds, "seconds at once");
      animator.Update(seconds);
    }>()

    // Clips that carry the whole thing along
    .Getter<"hasRootMotion", &Animator::HasRootMotion>()
    .Getter<"deltaPosition", [](Animator& animator) { return animator.Delta().position; }>()
    .Getter<"deltaRotation", [](Animator& animator) { return animator.Delta().rotation; }>()
    .Getter<"velocity", &Velocity>().Getter<"angularVelocity", &AngularVelocity>()
    .Property<"rootPosition", &Position, &SetPosition>().Property<"rootRotation", &Rotation, &SetRotation>()
    .Method<"ApplyBuiltinRootMotion", &Animator::ApplyRootMotion>()

    .Method<"StartRecording", &Animator::StartRecording>().Method<"StopRecording", &Animator::StopRecording>()
    .Method<"StartPlayback", &Animator::StartPlayback>().Method<"StopPlayback", &Animator::StopPlayback>()
    .Field<"playbackTime", &Animator::playbackTime>()
    .Field<"recorderStartTime", &Animator::recorderStartTime>().Field<"recorderStopTime", &Animator::recorderStopTime>()

    // They move what stands in a scene, and no people: there are no feet, heads and hands to aim at something.
    .Getter<"isHuman", &No>().Getter<"isMatchingTarget", &No>().Getter<"isOptimizable", &No>()
    .Getter<"gravityWeight", &Always<0>>().Getter<"humanScale", &Always<1>>().Getter<"pivotWeight", &Always<0>>()
    .Getter<"leftFeetBottomHeight", &Always<0>>().Getter<"rightFeetBottomHeight", &Always<0>>()
    .Getter<"pivotPosition", &Position>().Getter<"targetPosition", &Position>().Getter<"targetRotation", &Rotation>()
    .Property<"bodyPosition", &Position, &SetPosition>().Property<"bodyRotation", &Rotation, &SetRotation>()
    .Method<"InterruptMatchTarget", [](Animator&) {}, [](Animator&, bool) {}>()
    .Method<"SetLookAtPosition", &LookAt<Vector3>>()
    .Method<"SetLookAtWeight", &LookAt<float>, &LookAt<float, float>, &LookAt<float, float, float>,
            &LookAt<float, float, float, float>, &LookAt<float, float, float, float, float>>()
    .Kept<"layersAffectMassCenter", false>().Kept<"logWarnings", true>().Kept<"stabilizeFeet", false>()
    .Kept<"feetPivotActive", 1.0f>()
    .Stored();

const Bound stateInfo = Bind<AnimatorStateInfo>("AnimatorStateInfo")
    .Getter<"shortNameHash", &AnimatorStateInfo::shortNameHash>()
    .Getter<"fullPathHash", &AnimatorStateInfo::fullPathHash>()
    .Getter<"normalizedTime", &AnimatorStateInfo::normalizedTime>().Getter<"length", &AnimatorStateInfo::length>()
    .Getter<"speed", &AnimatorStateInfo::speed>().Getter<"speedMultiplier", &AnimatorStateInfo::speedMultiplier>()
    .Getter<"tagHash", &AnimatorStateInfo::tagHash>()
    .Getter<"loop", [](AnimatorStateInfo state) { return state.loop != 0; }>()
    .Method<"IsName", [](AnimatorStateInfo state, std::string name) {
      // A name fits if it matches any of the three hashes, so scripts may use the short name as
      // well as the longer forms.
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
