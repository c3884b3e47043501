/*
 * Binds Character to Lua: its events, properties and the methods that move, dress and animate it.
 * Most methods are thin lambdas that fill in what the script left out and pass the call on, so the
 * defaults scripts see are set here. What touches the rig goes through RigOf, which raises NullUse
 * when there is none. Vectors and rotations for the rig or a bone pass through Finite before the
 * character gets them.
 */
#include "world3d/characters/Character.h"

#include "avatar/CharacterAnimation.h"
#include "bindings/base/Finite.h"
#include "bindings/world/CharacterAnimationEvent.h"
#include "scripting/Binding.h"
#include "world3d/Player.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza::Lua {

namespace {

using Character = Vaziza::Character;
using Done = Character::Callback;
using Animation = Ref<const CharacterAnimation>;

// The path and move methods share this default, taken from Character itself so that Lua and C++
// search equally far.
constexpr float SearchDistance = Character::DefaultMoveToNavMeshSearchRadius;

// Bound with Raw because the C++ event tells a bare string, while scripts are to get a
// CharacterAnimationEvent.
int PushAnimationEvent(State* state) {
  return PushEventOf(state, "AnimationEvent", KindFor<Character>, [](void* object, ScriptEvent& to) {
    // The cast from void* holds only because KindFor<Character> is the kind asked for above. The
    // handler keeps a reference to the script event, which must therefore outlive the
    // subscription.
    return static_cast<Character*>(object)->AnimationEvent.Add(
        [&to](const std::string& name) {
          // A new object for each firing, shared between this handler and the scripts that listen.
          const auto event = std::make_shared<CharacterAnimationEvent>(CharacterAnimationEvent{name});
          to.Fire(event);
          // Must come after Fire, and relies on Fire having run the listeners by the time it
          // returns. Cleared sooner, they would see an empty name.
          event->name.clear();
        });
  });
}

// Turns a missing rig into a script error before Rig() is reached. Whoever needs the rig should
// get it here.
CharacterRig& RigOf(Character& self) {
  if (!self.HasRig()) throw NullUse();
  return self.Rig();
}

// The rig stands where the character does, and scripts may put it beside it.
template <auto get, auto set>
struct Render {
  using Value = std::remove_cvref_t<decltype((std::declval<CharacterRig&>().*get)())>;
  // Value is the getter's result without const and reference, so a script gets a copy and never a
  // reference into the rig.
  static Value Get(Character& self) { return (RigOf(self).*get)(); }
  static void Set(Character& self, Value value) {
    // The rig is fetched first, so a character without one raises NullUse whatever the value is.
    auto& rig = RigOf(self);
    // Only class types, such as the position's vector, are checked; numbers, booleans and enums
    // are not classes and skip the line at compile time. The check comes before the setter, so a
    // value it refuses never reaches the rig.
    if constexpr (std::is_class_v<Value>) Finite(value);
    (rig.*set)(value);
  }
};

using Layer = Render<&CharacterRig::RenderLayer, &CharacterRig::SetRenderLayer>;
using Place = Render<&CharacterRig::RenderPosition, &CharacterRig::SetRenderPosition>;
using Rotation = Render<&CharacterRig::RenderRotation, &CharacterRig::SetRenderRotation>;
using Scale = Render<&CharacterRig::RenderScale, &CharacterRig::SetRenderScale>;
using Shadow = Render<&CharacterRig::RenderShadow, &CharacterRig::SetRenderShadow>;

const Bound state = BindEnum<CharacterState>("CharacterState");

// The keys speed and runSpeed are bound to the same member, RunSpeed, so a write to one shows in
// the other.
const Bound character = Bind<Character, NetworkBehaviour>("Character")
    .Event<"AnchorChanged", &Character::AnchorChanged>()
    .Raw<&PushAnimationEvent>(TypeEntry::Getters, "AnimationEvent")
    .Event<"EmotePlayed", &Character::EmotePlayed>()
    .Event<"EmoteStopped", &Character::EmoteStopped>()
    .Event<"MoveFinished", &Character::MoveFinished>()
    .Event<"MoveStarted", &Character::MoveStarted>()
    .Event<"OutfitChanged", &Character::OutfitChanged>()
    .Event<"OutfitLoaded", &Character::OutfitLoaded>()
    .Event<"StateChanged", &Character::StateChanged>()
    .Property<"anchor", &Character::Anchor, &Character::SetAnchor>()
    .Getter<"chatBubbleTransform", [](Character& self) { return Transform{&self.ChatBubbleTransform()}; }>()
    .Getter<"defaultOutfits", [](Character& self) { return self.DefaultOutfits(); }>()
    .Getter<"destination", [](Character& self) { return WorldPosition(self.Destination()); }>()
    .Getter<"distanceToDestination", &Character::DistanceToDestination>()
    .Getter<"hasOutfit", &Character::HasOutfit>()
    .Getter<"isAnchored", &Character::IsAnchored>()
    .Getter<"isIdle", &Character::IsIdle>()
    .Getter<"isMoving", &Character::IsMoving>()
    .Getter<"isOutfitLoaded", &Character::IsOutfitLoaded>()
    .Field<"jogDistance", &Character::JogDistance>()
    .Field<"jogSpeed", &Character::JogSpeed>()
    .Field<"jumpSpeed", &Character::JumpSpeed>()
    .Getter<"outfits", [](Character& self) { return self.WornOutfits(); }>()
    .Property<"pet", [](Character& self) { return self.Pet(); }, &Character::SetPet>()
    .Property<"player", [](Character& self) { return self.Player(); }, &Character::SetPlayer>()
    .Property<"renderLayer", &Layer::Get, &Layer::Set>()
    .Property<"renderPosition", &Place::Get, &Place::Set>()
    .Property<"renderRotation", &Rotation::Get, &Rotation::Set>()
    .Property<"renderScale", &Scale::Get, &Scale::Set>()
    .Property<"renderShadow", &Shadow::Get, &Shadow::Set>()
    .Field<"runDistance", &Character::RunDistance>()
    .Field<"runSpeed", &Character::RunSpeed>()
    .Field<"speed", &Character::RunSpeed>()
    .Property<"state", &Character::State, &Character::SetState>()
    .Property<"usePathfinding", &Character::UsePathfinding, &Character::SetUsePathfinding>()
    .Field<"walkSpeed", &Character::WalkSpeed>()

    .Method<"AddOutfit", &Character::AddOutfit>()
    .Method<"AttachToBone",
            [](Character& self, Transform thing, std::string bone, Vector3 position, Quaternion rotation) {
              // This form needs both an offset and a rotation; without them a call falls to the
              // next form.
              self.AttachToBone(thing.node, bone, Finite(position), Finite(rotation));
            },
            [](Character& self, Transform thing, std::string bone, std::optional<bool> position, std::optional<bool> rotation) {
              // Here the last two arguments are flags. A call with just a thing and a bone lands
              // here, and both flags are false.
              self.AttachToBone(thing.node, bone, position.value_or(false), rotation.value_or(false));
            }>()
    .Method<"CopyOutfit", &Character::CopyOutfit>()
    .Method<"DetachFromBone", [](Character& self, Transform thing) { self.DetachFromBone(thing.node); }>()
    .Method<"GetPathTo", [](Character& self, WorldPosition to, std::optional<int> areas, std::optional<float> search) {
      // Without areas the value is -1, which has all bits set and so, read as a mask, leaves no
      // area out.
      return self.GetPathTo(to, areas.value_or(-1), search.value_or(SearchDistance));
    }>()
    .Method<"GetPathWithinRangeOf",
            [](Character& self, WorldPosition to, float stop, std::optional<int> areas, std::optional<float> search) {
              return self.GetPathWithinRangeOf(to, stop, areas.value_or(-1), search.value_or(SearchDistance));
            }>()
    .Method<"HasAnimation", &Character::HasAnimation>()
    .Method<"JumpTo",
            [](Character& self, WorldPosition to, std::optional<Done> done) {
              // The short form jumps with speed 1 and height 1. It is chosen when a callback or
              // nothing follows the target.
              return self.JumpTo(to, 1, 1, done.value_or(nullptr));
            },
            [](Character& self, WorldPosition to, float speed, std::optional<float> height, std::optional<Done> done) {
              // With a speed given, a missing height is 0 and not 1: JumpTo(to, 2) passes speed 2
              // and height 0, while JumpTo(to) passes 1 and 1.
              return self.JumpTo(to, speed, height.value_or(0), done.value_or(nullptr));
            }>()
    .Method<"MoveAlongPath", [](Character& self, Character::Path path, std::optional<Done> done) {
      // The path is this lambda's own copy, so it can be moved on. A missing callback becomes an
      // empty one, as in the other methods with done.
      self.MoveAlongPath(std::move(path), done.value_or(nullptr));
    }>()
    .Method<"MoveTo", [](Character& self, WorldPosition to, std::optional<int> areas, std::optional<Done> done,
                         std::optional<float> search) {
      // The callback stands before the search distance, so a script that sets the distance must
      // fill the callback's place too.
      return self.MoveTo(to, areas.value_or(-1), done.value_or(nullptr), search.value_or(SearchDistance));
    }>()
    .Method<"MoveToAnchor", [](Character& self, Vaziza::Anchor* anchor, std::optional<int> areas, std::optional<Done> done) {
      return self.MoveToAnchor(anchor, areas.value_or(-1), done.value_or(nullptr));
    }>()
    .Method<"MoveWithinRangeOf", [](Character& self, WorldPosition to, float stop, std::optional<int> areas,
                                    std::optional<Done> done, std::optional<float> search) {
      return self.MoveWithinRangeOf(to, stop, areas.value_or(-1), done.value_or(nullptr), search.value_or(SearchDistance));
    }>()
    .Method<"PlayAnimation",
            [](Character& self, Animation animation, std::optional<float> speed, std::optional<bool> loop,
               std::optional<Done> done) {
              // The animation may come as an object, as here, or by name, as below. Both forms
              // have the same defaults: speed 1, no loop, no callback.
              return self.PlayAnimation(animation, speed.value_or(1), loop.value_or(false), done.value_or(nullptr));
            },
            [](Character& self, std::string animation, std::optional<float> speed, std::optional<bool> loop,
               std::optional<Done> done) {
              return self.PlayAnimation(animation, speed.value_or(1), loop.value_or(false), done.value_or(nullptr));
            }>()
    .Method<"PlayEmote",
            [](Character& self, std::string emote, std::optional<bool> loop, std::optional<Done> done) {
              // The second argument chooses the form: PlayEmote(emote, true) loops at speed 1,
              // while PlayEmote(emote, 2) takes the form below and plays once at speed 2.
              return self.PlayEmote(emote, 1, loop.value_or(false), done.value_or(nullptr));
            },
            [](Character& self, std::string emote, float speed, std::optional<bool> loop, std::optional<Done> done) {
              return self.PlayEmote(emote, speed, loop.value_or(false), done.value_or(nullptr));
            }>()
    .Method<"PlaySpeakingAnimation", &Character::PlaySpeakingAnimation>()
    .Method<"RemoveOutfit", [](Character& self, Character::OutfitRef outfit) { self.RemoveOutfit(outfit); }>()
    .Method<"ResetOutfit", &Character::ResetOutfit>()
    .Method<"SetIdle", &Character::SetIdle>()
    .Method<"SetOutfit", &Character::SetOutfit>()
    .Method<"StopEmote", &Character::StopEmote>()
    .Method<"Teleport", [](Character& self, WorldPosition to, std::optional<Done> done) {
      return self.Teleport(to, done.value_or(nullptr));
    }>()
    .Method<"TeleportToAnchor", &Character::TeleportToAnchor>()
    .Method<"TeleportToNearestNavMeshPosition", &Character::TeleportToNearestNavMeshPosition>()
    .Method<"TweenRenderPosition", [](Character& self, Vector3 from, Vector3 to) {
      // Called only for its NullUse: without a rig the tween is refused before the vectors are
      // looked at.
      RigOf(self);
      return self.TweenRenderPosition(Finite(from), Finite(to));
    }>()
    .Method<"TweenRenderPositionTo", [](Character& self, Vector3 to) {
      RigOf(self);
      return self.TweenRenderPositionTo(Finite(to));
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
