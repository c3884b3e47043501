/*
 * Chooses how a moving character is animated as seen by the camera, and tells how far its
 * animation carries it in a frame.
 */
#include "avatar/MoveAnimations.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAnimator.h"
#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterRig.h"
#include "avatar/CharacterSkeleton.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza {

CharacterAnimationType MoveAnimation(MoveSpeed speed, Vector3 way, const Engine::SceneCamera* camera,
                                     const Ref<const CharacterSkeleton>& skeleton) {
  using enum CharacterAnimationType;
  auto choose = [&](auto straight, auto diagonal, auto vertical) {
    if (!camera || !skeleton) return straight;
    const Vector3 ahead = camera->Owner().Rotation() * Vector3{0, 0, 1};
    // Only the ground plane counts, and towards the camera is the same as away from it: 1 is
    // straight along its view, 0 is across.
    const float along = std::abs(Dot(Normalized(Vector3{ahead.x, 0, ahead.z}), Normalized(Vector3{way.x, 0, way.z})));
    // Up to 44 degrees off the view is vertical, up to 76 diagonal, the rest straight. At 30
    // degrees a skeleton without RunVertical still gets the diagonal one if it has RunDiagonal.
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

std::optional<float> StepOfAnimation(const CharacterRig& rig, float seconds) {
  const auto& animation = rig.Animation();
  if (!animation || !animation->IsRootMotionEnabled()) return std::nullopt;
  if (rig.Renderer().IsVisible()) return rig.Renderer().Animator().RootMotion();
  const Vector2 way = animation->RootMotionExtents();  // nobody computes poses that can't be seen
  const float duration = animation->Duration();
  // The average pace instead: extents of -0.5 and 1.5 over 2 seconds give 0.1 for a frame of 0.1
  // seconds.
  return duration > 0 ? std::abs(way.y - way.x) / duration * seconds : 0;
}

}  // namespace Vaziza
