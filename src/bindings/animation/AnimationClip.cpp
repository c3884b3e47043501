/*
 * Gives scripts the types Motion, AnimationClip and AnimationEvent. AnimationClip is bound on top
 * of Motion, and both work on the same engine class, so a motion's getters read the clip directly.
 * Setters of a clip and the methods that edit its curves or events go through Changeable, which
 * throws unless the current world may change that clip. Reading and sampling don't ask.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/MissingArgument.h"
#include "engine/animation/Animator.h"
#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"

namespace Vaziza::Lua {

namespace {

using Engine::AnimationClip;
using Engine::AnimationEvent;
using Engine::MissingArgument;

// Only a tag for the binding. Class names the type that the getters below receive, which is why
// they take an AnimationClip.
struct MotionKind {  // "Motion": what an animator plays
  using Class = AnimationClip;
};

// Returns the same clip, so a write can be chained to the check. The throw comes before the caller
// touches anything, and a refused change leaves the clip as it was.
AnimationClip& Changeable(AnimationClip& clip) {
  if (!ScriptWorld::Here().MayChange(&clip)) throw Error("a clip of the app can't be changed");
  return clip;
}
// This and No give the fixed answers for properties that are the same for every clip.
float None(AnimationClip&) { return 0; }
bool No(AnimationClip&) { return false; }

const Bound motion = Bind<MotionKind, AnyObject>("Motion")
    .Getter<"averageDuration", [](AnimationClip& clip) { return clip.Length(); }>()
    .Getter<"isLooping", [](AnimationClip& clip) { return clip.isLooping; }>()
    .Getter<"legacy", [](AnimationClip& clip) { return clip.legacy; }>()
    // Nothing walks by its animation.
    .Getter<"apparentSpeed", &None>().Getter<"averageAngularSpeed", &None>()
    .Getter<"averageSpeed", [](AnimationClip&) { return Vector3(); }>()
    .Getter<"isHumanMotion", &No>()
    .Stored();

// A clip with one event and no curves is not empty: both lists have to be.
const Bound animationClip = Bind<AnimationClip, MotionKind>("AnimationClip")
    .Getter<"empty", [](AnimationClip& clip) { return clip.curves.empty() && clip.events.empty(); }>()
    .Getter<"length", &AnimationClip::Length>()
    .Property<"events", &AnimationClip::events, [](AnimationClip& clip, Array<Ref<AnimationEvent>> events) {
      // Nils in a script's list are dropped here without an error, while AddEvent throws for one.
      // Either way no null gets into the clip's events by these calls.
      std::erase(events, nullptr);
      Changeable(clip).events = std::move(events);
    }>()
    .Property<"frameRate", &AnimationClip::frameRate,
              [](AnimationClip& clip, float rate) { Changeable(clip).frameRate = rate; }>()
    .Property<"legacy", &AnimationClip::legacy,
              [](AnimationClip& clip, bool legacy) { Changeable(clip).legacy = legacy; }>()
    .Property<"localBounds", &AnimationClip::localBounds,
              [](AnimationClip& clip, Bounds bounds) { Changeable(clip).localBounds = bounds; }>()
    .Getter<"hasGenericRootTransform", &No>().Getter<"hasMotionCurves", &No>().Getter<"hasMotionFloatCurves", &No>()
    .Getter<"hasRootCurves", &No>().Getter<"humanMotion", &No>()
    .Method<"AddEvent", [](AnimationClip& clip, Ref<AnimationEvent> event) {
      if (!event) throw MissingArgument("evt");
      // Counts what the clip has before the new event goes in. Argument, count and permission are
      // all checked before the push.
      RequireAtMost(double(clip.events.size()), Limits::LinePoints, "events of a clip");
      Changeable(clip).events.push_back(std::move(event));
    }>()
    .Method<"ClearCurves", [](AnimationClip& clip) { Changeable(clip).curves.clear(); }>()
    .Method<"EnsureQuaternionContinuity", [](AnimationClip&) {}>()  // angles go the shorter way anyway
    .Method<"SampleAnimation", [](AnimationClip& clip, Engine::Node* node, float time) {
      // Changeable isn't asked, so a script can also pose a node by a clip that it can't change.
      if (!node) throw MissingArgument("go");
      clip.SampleAnimation(*node, time);
    }>()
    .Method<"SetCurve", [](AnimationClip& clip, OrNil<std::string> path, TypeArgument type,
                           OrNil<std::string> property, AnimationCurve* curve) {
      // Path, type and property are required, each with its own error, though only path and
      // property are passed to the clip. The count is checked on each call, even for a nil curve.
      if (!path) throw MissingArgument("relativePath");
      if (!type.kind) throw MissingArgument("type");
      if (!property) throw MissingArgument("propertyName");
      RequireAtMost(double(clip.curves.size()), Limits::LinePoints, "curves of a clip");
      // A nil curve arrives as one without keys, so the clip's SetCurve gets a curve in either
      // case.
      Changeable(clip).SetCurve(*path, *property, curve ? *curve : AnimationCurve());
    }>()
    .Stored();

const Bound animationEvent = Bind<AnimationEvent>("AnimationEvent")
    .Field<"time", &AnimationEvent::time>().Field<"functionName", &AnimationEvent::functionName>()
    .Field<"stringParameter", &AnimationEvent::stringParameter>()
    .Field<"floatParameter", &AnimationEvent::floatParameter>().Field<"intParameter", &AnimationEvent::intParameter>()
    .Property<"objectReferenceParameter", [](AnimationEvent& event) -> SceneObject {
      // The object may be a component, a node or nothing. A component comes back together with its
      // owner. Otherwise the cast to a node gives that node, or null when nothing is set, and the
      // script gets an empty SceneObject.
      auto* object = event.objectReferenceParameter.Get();
      if (auto* component = dynamic_cast<Engine::Component*>(object)) {
        return {{&component->Owner(), component}, &component->Owner()};
      }
      return {{}, dynamic_cast<Engine::Node*>(object)};
    }, [](AnimationEvent& event, SceneObject object) {
      // The component has to be asked first: a SceneObject for a component carries its node too,
      // so asking for the node first would store the node and lose the component. With neither,
      // node is null and the reference is cleared.
      if (object.component.component) event.objectReferenceParameter = object.component.component;
      else event.objectReferenceParameter = object.node;
    }>()
    // Scripts hold events of clips, and never one that is being told.
    .Getter<"animatorStateInfo", [](AnimationEvent&) { return Engine::AnimatorStateInfo(); }>()
    .Getter<"isFiredByAnimator", [](AnimationEvent&) { return false; }>()
    .Getter<"isFiredByLegacy", [](AnimationEvent&) { return false; }>()
    .Text<[](AnimationEvent&) { return "Vaziza.AnimationEvent"; }>();

}  // namespace

}  // namespace Vaziza::Lua
