#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// What an animation is for. Skeletons have several of one type, and choose.
enum class CharacterAnimationType : int32_t {
  Unknown, Emote, Idle, IdleBreak, Run, Walk, Default, FaceTracking, RunBreak, Jog, WalkDiagonal, WalkVertical,
  JogDiagonal, JogVertical, RunDiagonal, RunVertical, DressUp, ShortIdleBreak,
};
ENUM_NAMES(CharacterAnimationType, Unknown, Emote, Idle, IdleBreak, Run, Walk, Default, FaceTracking, RunBreak, Jog,
           WalkDiagonal, WalkVertical, JogDiagonal, JogVertical, RunDiagonal, RunVertical, DressUp, ShortIdleBreak)

namespace Constants {
constexpr int CharacterAnimationTypeCount = static_cast<int>(NamesOf(CharacterAnimationType()).size());
}

}  // namespace Vaziza
