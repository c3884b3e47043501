#pragma once
#include "avatar/CharacterAnimationType.h"

namespace Vaziza {

namespace Engine {
class SceneCamera;
}
class CharacterRig;
class CharacterSkeleton;

enum class MoveSpeed { Walk, Jog, Run };

// How somebody who goes that way looks from there. Whoever has no movements of their own for that goes as they do aside.
CharacterAnimationType MoveAnimation(MoveSpeed speed, Vector3 way, const Engine::SceneCamera* camera,
                                     const Ref<const CharacterSkeleton>& skeleton);

// How far an animation that leads somewhere takes its character in this frame; none: what plays does not.
std::optional<float> StepOfAnimation(const CharacterRig& rig, float seconds);

}  // namespace Vaziza
