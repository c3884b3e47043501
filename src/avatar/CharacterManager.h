#pragma once
#include "avatar/CharacterRig.h"
#include "avatar/RenderManager.h"

namespace Vaziza {

class ClothingAsset;

class ICharacterManager {
 public:
  virtual ~ICharacterManager() = default;
  virtual const Ref<const CharacterSkeleton>& HumanoidSkeleton() const = 0;
};

// Moves all characters, whatever scene they are in, once in each frame.
class CharacterManager final : public ModuleOf<CharacterManager, ICharacterManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

  static const CharacterRigSettings& RigPrefab() { return Instance()->_rigPrefab; }      // worlds and pictures
  static const CharacterRigSettings& RigPrefab2D() { return Instance()->_rigPrefab2D; }  // isometric rooms
  static float JumpOver() { return Instance()->_jumpOver; }  // height of a jump for each unit of its length

  static bool IsWalkAnimation(CharacterAnimationType type);
  static bool IsJogAnimation(CharacterAnimationType type);
  static bool IsRunAnimation(CharacterAnimationType type);
  static bool IsMoveAnimation(CharacterAnimationType type);  // any of them

  const Ref<const CharacterSkeleton>& HumanoidSkeleton() const override { return _skeleton; }
  const std::vector<std::string>& HumanoidBodySizes() const { return _bodySizes; }  // that people can wear
  bool UseAvatarWorldHighRenderQuality = false;  // for rigs that are made from now on

 private:
  friend class CharacterRig;
  RenderManager& Rendering() { return *_rendering; }
  void RegisterRig(CharacterRig& rig) { _rigs.push_back(&rig); }
  void UnregisterRig(CharacterRig& rig) { std::erase(_rigs, &rig); }
  void UpdateRigs();
  void RememberBodySizes();

  CharacterRigSettings _rigPrefab, _rigPrefab2D;
  float _jumpOver = 0.5f;
  std::vector<std::string> _bodySizes;
  std::vector<Engine::Handle<CharacterRig>> _rigs;  // the enabled ones
  Ref<const CharacterSkeleton> _skeleton;
  Ref<const ClothingAsset> _bodyFlesh;
  std::unique_ptr<RenderManager> _rendering;
};

}  // namespace Vaziza
