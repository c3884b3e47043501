#pragma once
#include "avatar/CharacterRig.h"

namespace Vaziza {

class ICharacterManager {
 public:
  virtual ~ICharacterManager() = default;
  virtual const Ref<CharacterSkeleton>& HumanoidSkeleton() const = 0;
};

// Moves all characters, whatever scene they are in, once in each frame.
class CharacterManager final : public ModuleOf<CharacterManager, ICharacterManager> {
 public:
  static const CharacterRigSettings& RigPrefab() { return Instance()->_rigPrefab; }      // worlds and pictures
  static const CharacterRigSettings& RigPrefab2D() { return Instance()->_rigPrefab2D; }  // isometric rooms
  static float JumpOver() { return Instance()->_jumpOver; }  // height of a jump for each unit of its length

  static bool IsWalkAnimation(CharacterAnimationType type);
  static bool IsJogAnimation(CharacterAnimationType type);
  static bool IsRunAnimation(CharacterAnimationType type);
  static bool IsMoveAnimation(CharacterAnimationType type);  // any of them

  const Ref<CharacterSkeleton>& HumanoidSkeleton() const override { return _skeleton; }
  bool UseAvatarWorldHighRenderQuality = false;  // for rigs that are made from now on

 private:
  CharacterRigSettings _rigPrefab, _rigPrefab2D;
  float _jumpOver = 0.5f;
  Ref<CharacterSkeleton> _skeleton;
};

}  // namespace Vaziza
