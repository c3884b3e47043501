#pragma once
#include "avatar/CharacterAnimationType.h"
#include "avatar/PlayOptions.h"
#include "content/ImageQuality.h"
#include "engine/scene/Node.h"

namespace Vaziza {

namespace Engine {
class Material;
class PropertyBlock;
class SceneCamera;
}  // namespace Engine
class AsyncContext;
class CharacterAnimation;
class CharacterAsset;
class CharacterRenderer;
class CharacterSkeleton;
class ClothingPaletteMap;
struct CharacterAttribute;
struct CharacterOutfit;
enum class CharacterSide;

// Whoever is shown: an avatar in a room, a pet, a figure in a picture. It moves and sits; the rig shows that.
class ICharacter {
 public:
  virtual ~ICharacter() = default;
  virtual Engine::Node& CharacterNode() = 0;  // the rig turns it where the character looks
  virtual Engine::SceneCamera* BillboardCamera() const = 0;  // that the rig faces; none: it stays as it is
  virtual bool IsMoving() const = 0;
  virtual bool IsIdle() const = 0;
  virtual bool IsAnchored() const = 0;
  virtual Vector3 Destination() const = 0;  // of its walk, else where it is
  virtual void UpdateAnchor(const Engine::SceneCamera& camera) = 0;  // where the anchor is, seen from there
  virtual std::vector<CharacterOutfit> Outfits() const = 0;  // worn together; the first names the skeleton
};

// Components beside the character that want to know how it moves, whenever it has dressed.
class ICharacterAttributeProvider {
 public:
  virtual ~ICharacterAttributeProvider() = default;
  virtual void UpdateAttributes(std::span<const CharacterAttribute> attributes) = 0;
};

struct CharacterRigSettings {
  float baseRenderScale = 1;
  bool hasShadow = true;
  float shadowHeight = 0;  // above the ground, where there is one with a depth
};

// Shows one character in any scene: loads what it wears, turns its front or its back to the camera, and plays its
// animations.
//
//   _rig = &CharacterRig::Instantiate(*this, CharacterManager::RigPrefab2D());
//   _rig->PlayAnimation("idle", {.loop = true});  // at once, or as soon as it has loaded
class CharacterRig final : public Engine::Component {
 public:
  // Below the character's node, or another one. Without a quality it has that of avatars in rooms.
  static CharacterRig& Instantiate(ICharacter& character, const CharacterRigSettings& settings,
                                   Engine::Node* parent = nullptr, std::optional<ImageQuality> quality = {},
                                   Ref<const Engine::Material> material = nullptr);
  CharacterRig(ICharacter& character, const CharacterRigSettings& settings, ImageQuality quality,
               Ref<const Engine::Material> material);
  ~CharacterRig() override;

  Event<const std::string&> OnAnimationEvent;  // "footstep", "landing"
  Event<> OnAnimationUpdated;                  // in every frame in which it is seen
  Event<const CharacterOutfit&> OnOutfitLoaded;

  void SetOutfitDirty(bool force = false);  // it dresses again at the next frame; forced: even in the same clothes
  ImageQuality Quality() const { return _quality; }
  void SetQuality(ImageQuality quality);
  void SetColors(Ref<const ClothingPaletteMap> colors);  // over those of the outfit
  bool IsOutfitLoaded() const { return _skeleton != nullptr; }  // the first one
  bool IsOutfitLoading() const { return _isOutfitDirty || _loading; }
  const Ref<const CharacterSkeleton>& Skeleton() const { return _skeleton; }  // none before that
  std::span<const CharacterAttribute> Attributes() const;

  // By its direction in the world, by a place in it, or as the camera sees it.
  void Look(Vector3 direction, bool leftRightOnly = false);
  void LookAt(Vector3 position, bool leftRightOnly = false);
  void Look(fbs::geometry::IsoDirection direction);  // along the middle of that quarter
  void FaceFront();
  void FaceBack();
  fbs::geometry::IsoDirection FacingDirection() const { return _facingDirection; }
  fbs::geometry::IsoDirection BillboardDirection() const { return _billboardDirection; }  // that is drawn
  void UpdateBillboard() { UpdateBillboard(_animation.get()); }
  void SetForceFront(bool forceFront) { _forceFront = forceFront; }  // never seen from behind
  void SetForceFrontDuringFrontOnlyAnimations(bool forceFront) { _forceFrontDuringFrontOnlyAnimations = forceFront; }
  void SetEnablePitchBillboard(bool enable) { _enablePitchBillboard = enable; }  // it leans as the camera does

  Vector3 RenderScale() const { return _renderScale; }
  void SetRenderScale(Vector3 scale) { _renderScale = scale; }
  Vector3 RenderPosition() const;
  void SetRenderPosition(Vector3 position);
  Quaternion RenderRotation() const { return Owner().LocalRotation(); }
  void SetRenderRotation(Quaternion rotation) { Owner().SetLocalRotation(rotation); }
  int RenderLayer() const { return Owner().Layer(); }
  void SetRenderLayer(int layer) { Owner().SetLayer(layer, true); }
  bool RenderShadow() const;
  void SetRenderShadow(bool show);
  Engine::PropertyBlock& Properties();  // of its own, over those of its material

  // False if it can't: the skeleton does not know the animation, or has no such layer yet.
  bool PlayAnimation(Ref<const CharacterAnimation> animation, PlayOptions options = {});
  bool PlayAnimation(const std::string& animationId, PlayOptions options = {});
  void StopAllAnimations(int skeletonIndex = 0, CharacterLayer layer = CharacterLayer::Default);
  void SetTalking(bool talks);  // as long as one sees its mouth
  void SetAnimationSpeed(float speed, CharacterLayer layer = CharacterLayer::Default);
  void SetAnimationPaused(bool paused) { SetAnimationSpeed(paused ? 0 : 1); }
  const Ref<const CharacterAnimation>& Animation() const { return _animation; }  // the last one of the default layer
  std::string AnimationName() const;
  bool IsAnimationLooping() const;
  float AnimationTime() const;  // seconds
  float AnimationNormalizedTime() const;
  bool HasAnimation(std::string_view animationId) const;
  Ref<const CharacterAnimation> GetRandomAnimation(CharacterAnimationType type) const;  // none if there is none

  CharacterRenderer& Renderer() const { return *_renderer; }

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  friend class CharacterManager;
  struct Request {  // for when the character has loaded
    std::string animationId{};
    Ref<const CharacterAnimation> animation{};
    PlayOptions options{};
  };
  struct Parts {  // what an outfit is shown with
    Ref<const CharacterSkeleton> skeleton;
    Ref<const CharacterAsset> front, back;
  };

  void Update();
  void UpdateOutfit();
  void TryAgainLater();
  void ShowOutfit(const CharacterOutfit& outfit, Parts parts);
  void UpdateBillboard(const CharacterAnimation* animation, bool force = false);
  void UpdateSide(const CharacterAnimation* animation, bool force);
  fbs::geometry::IsoDirection CalcFacingDirection() const;
  bool IsSeenFromFrontOnly(const CharacterAnimation* animation) const;
  Ref<const CharacterAnimation> GetAnimationOverride(const Ref<const CharacterAnimation>& animation) const;
  void SetPending(std::optional<Request> request, bool completeOld);

  ICharacter& _character;
  const CharacterRigSettings _settings;
  const Ref<const Engine::Material> _material;
  Engine::Node* _billboard = nullptr;
  Engine::Node* _shadow = nullptr;
  CharacterRenderer* _renderer = nullptr;

  ImageQuality _quality;
  Ref<const ClothingPaletteMap> _colors;
  Ref<const CharacterSkeleton> _skeleton;
  Ref<const CharacterAnimation> _animation;
  std::optional<Request> _pending;
  Ref<AsyncContext> _loading;
  uint64_t _outfitKey = 0;  // of what was loaded last; 0: nothing
  bool _isOutfitDirty = true;
  int _failures = 0;       // one after the other
  double _tryAgainAt = 0;  // 0: there is no need

  fbs::geometry::IsoDirection _facingDirection = fbs::geometry::IsoDirection::FrontRight;
  fbs::geometry::IsoDirection _billboardDirection = fbs::geometry::IsoDirection::FrontRight;
  Vector3 _renderScale{1, 1, 1};
  bool _forceFront = false, _forceFrontDuringFrontOnlyAnimations = true, _enablePitchBillboard = false;
  bool _isLeftOut = false;  // by the manager: there are too many
  std::vector<Connection> _connections;
};

}  // namespace Vaziza
