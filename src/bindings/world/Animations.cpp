/*
 * Describes to Lua the asset types an animation comes as, the event it raises and the names of a
 * character's bones. Each description is a constant built top to bottom during static
 * initialization, and the second template argument names its parent: CharacterAnimation goes up
 * through Asset and AsyncScriptableObject to ScriptableObject. Bones has no object behind it, so
 * its names are static properties with fixed text.
 */
#include "avatar/CharacterAnimation.h"
#include "bindings/base/ObjectName.h"
#include "bindings/world/CharacterAnimationEvent.h"
#include "scripting/Binding.h"
#include "scripting/WorldBehaviour.h"

namespace Vaziza::Lua {

namespace {

struct AsyncScriptableObjectKind;  // "AsyncScriptableObject": data that is loaded when it is needed
struct BonesKind;                  // "Bones": no object, only what belongs to the type

const Bound asyncObject =
    Bind<AsyncScriptableObjectKind, ScriptableObjectKind>("AsyncScriptableObject").Stored();
const Bound asset = Bind<Asset, AsyncScriptableObjectKind>("Asset").Stored();

const Bound animation = Bind<CharacterAnimation, Asset>("CharacterAnimation")
    .Getter<"duration", [](CharacterAnimation& animation) { return animation.Duration(); }>()
    .Getter<"isLooping", &CharacterAnimation::IsLooping>()
    .Getter<"name", [](CharacterAnimation& animation) { return NameOr(animation.Name()); }>()
    .Stored();
const Bound emote = Bind<EmoteAsset, CharacterAnimation>("EmoteAsset").Stored();

// Both keys read the same member, so once the character's event clears it, neither gives the name
// any more.
const Bound event = Bind<CharacterAnimationEvent>("CharacterAnimationEvent")
    .Getter<"functionName", &CharacterAnimationEvent::name>().Field<"name", &CharacterAnimationEvent::name>();

// The macro makes the bare word the script's key: BONE(upperArmLeft, "L_Shoulder") becomes a
// static property upperArmLeft that returns "L_Shoulder".
const Bound bones = Bind<BonesKind>("Bones")
#define BONE(name, text) .StaticProperty<#name, [] { return text; }>()
    BONE(body, "CoreBody") BONE(head, "Head") BONE(face, "Face") BONE(glasses, "Glasses")
    BONE(mouth, "Mouth") BONE(nose, "Nose")
    BONE(eyeLeft, "L_Eye") BONE(eyeRight, "R_Eye")
    BONE(eyebrowLeft, "L_Eyebrow") BONE(eyebrowRight, "R_Eyebrow")
    BONE(pupilLeft, "L_Eyepupil") BONE(pupilRight, "R_Eyepupil")
    BONE(upperArmLeft, "L_Shoulder") BONE(upperArmRight, "R_Shoulder")
    BONE(lowerArmLeft, "L_Elbow") BONE(lowerArmRight, "R_Elbow")
    BONE(handLeft, "L_Wrist") BONE(handRight, "R_Wrist")
    BONE(upperLegLeft, "L_Hip") BONE(upperLegRight, "R_Hip")
    BONE(lowerLegLeft, "L_Knee") BONE(lowerLegRight, "R_Knee")
    BONE(footLeft, "L_Ankle") BONE(footRight, "R_Ankle");
#undef BONE

}  // namespace

}  // namespace Vaziza::Lua
