#pragma once
#include "avatar/CharacterRig.h"
#include "avatar/RenderManager.h"
#include "core/Constants.h"
#include "core/OpenModule.h"

namespace Vaziza {

class ClothingAsset;

class ICharacterManager {
 public:
  virtual ~ICharacterManager() = default;
  virtual const Ref<const CharacterSkeleton>& HumanoidSkeleton() const = 0;
};

// Moves all characters, whatever scene they are in, once in each frame.
class CharacterManager final : public OpenModuleOf<CharacterManager, ICharacterManager> {
 public:
  static constexpr CharacterRigSettings RigPrefab{};  // for worlds and pictures
  // For isometric rooms. Their heights are drawn as seen from above, but rigs stand parallel to the picture.
  static constexpr CharacterRigSettings RigPrefab2D{.baseRenderScale = 0.8805f};
  // For three-dimensional worlds, where people are 1.7 high and the ground has a depth.
  static constexpr CharacterRigSettings RigPrefab3D{.baseRenderScale = 0.758f, .shadowHeight = 0.02f};
  static constexpr float JumpOver = 0.5f;  // height of a jump for each unit of its length
  static constexpr std::array<std::string_view, 4> HumanoidBodySizes{
      Constants::DefaultBodySizeId, "humanoid-size-slim", "humanoid-size-round", "humanoid-size-strong"};

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

  static bool IsWalkAnimation(CharacterAnimationType type);
  static bool IsJogAnimation(CharacterAnimationType type);
  static bool IsRunAnimation(CharacterAnimationType type);
  static bool IsMoveAnimation(CharacterAnimationType type);  // any of them

  const Ref<const CharacterSkeleton>& HumanoidSkeleton() const override { return _skeleton; }
  bool UseAvatarWorldHighRenderQuality = false;  // for rigs that are made from now on

 private:
  friend class CharacterRig;
  const Ref<RenderManager>& Rendering() { return _rendering; }
  void RegisterRig(CharacterRig& rig) { _rigs.push_back(&rig); }
  void UnregisterRig(CharacterRig& rig) { std::erase(_rigs, &rig); }
  Engine::Node& AddShadow(Engine::Node& parent);  // a circle, one unit wide
  void UpdateRigs();
  void RememberBodySizes();

  std::vector<Engine::Handle<CharacterRig>> _rigs;  // the enabled ones
  Ref<const CharacterSkeleton> _skeleton;
  Ref<const ClothingAsset> _bodyFlesh;
  Ref<RenderManager> _rendering;
  Ref<Engine::Mesh> _shadow;
  Ref<Engine::Material> _shadowMaterial;
};

}  // namespace Vaziza
