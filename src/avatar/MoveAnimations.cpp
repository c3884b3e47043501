#include "avatar/MoveAnimations.h"

#include "avatar/CharacterSkeleton.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza {

CharacterAnimationType MoveAnimation(MoveSpeed speed, Vector3 way, const Engine::SceneCamera* camera,
                                     const Ref<const CharacterSkeleton>& skeleton) {
  using enum CharacterAnimationType;
  auto choose = [&](auto straight, auto diagonal, auto vertical) {
    if (!camera || !skeleton) return straight;
    const Vector3 ahead = camera->Owner().Rotation() * Vector3{0, 0, 1};
    const float along = std::abs(Dot(Normalized(Vector3{ahead.x, 0, ahead.z}), Normalized(Vector3{way.x, 0, way.z})));
    if (along >= std::cos(44 * DegreesToRadians) && skeleton->HasAnimation(RunVertical)) return vertical;
    if (along >= std::cos(76 * DegreesToRadians) && skeleton->HasAnimation(RunDiagonal)) return diagonal;
    return straight;
  };
  switch (speed) {
    case MoveSpeed::Walk: return choose(Walk, WalkDiagonal, WalkVertical);
    case MoveSpeed::Jog: return choose(Jog, JogDiagonal, JogVertical);
    default: return choose(Run, RunDiagonal, RunVertical);
  }
}

}  // namespace Vaziza
