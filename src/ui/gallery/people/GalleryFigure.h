#pragma once
#include <random>

#include "avatar/CharacterManager.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterRig.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

CharacterOutfit ReadLook(std::string_view name);  // of art/avatar/looks
Ref<User> MakeUser(const std::string& look, std::string name = {});  // somebody who wears it
Task<Ref<const CharacterAnimation>> LoadMovement(std::string skeletonId, std::string name);  // emotes, too
Task<CharacterOutfit> LoadPet(std::string kind);
bool AreDressed(const Engine::Node& place);  // all who are there

// Somebody who stands in a scene and belongs to nobody: for pages of the gallery, benchmarks and tests.
class GalleryFigure final : public Engine::Behaviour, public ICharacter {
 public:
  GalleryFigure(Engine::SceneCamera& camera, CharacterOutfit outfit, std::optional<ImageQuality> quality = {},
                const CharacterRigSettings& settings = CharacterManager::RigPrefab2D,
                Ref<const Engine::Material> material = nullptr);

  CharacterRig& Rig() const { return *_rig; }
  void Wear(CharacterOutfit outfit);
  void WalkTo(Vector3 place);
  void Stroll(const Rect& area, unsigned seed);  // from now on it goes here and there, and does this and that

  Engine::Node& CharacterNode() override { return Owner(); }
  Engine::SceneCamera* BillboardCamera() const override { return _camera.Get(); }
  bool IsMoving() const override { return _destination.has_value(); }
  bool IsIdle() const override { return !IsMoving(); }
  bool IsAnchored() const override { return false; }
  Vector3 Destination() const override { return _destination.value_or(Owner().Position()); }
  void UpdateAnchor(const Engine::SceneCamera&) override {}
  std::vector<CharacterOutfit> Outfits() const override { return {_outfit}; }

 protected:
  void OnCreated() override;
  void OnUpdate() override;

 private:
  void ChooseNext();

  const Engine::Handle<Engine::SceneCamera> _camera;
  const std::optional<ImageQuality> _quality;
  const CharacterRigSettings _settings;
  const Ref<const Engine::Material> _material;
  CharacterOutfit _outfit;
  CharacterRig* _rig = nullptr;
  std::optional<Vector3> _destination;
  std::optional<Rect> _area;
  std::minstd_rand _random;
  float _patience = 0;  // seconds until it does something else
};

}  // namespace Vaziza::UI
