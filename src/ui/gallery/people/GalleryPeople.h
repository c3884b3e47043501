#pragma once
#include "avatar/IsoDirections.h"
#include "ui/UIView.h"
#include "world/VirtualScene.h"

namespace Vaziza {
struct CharacterOutfit;
}

namespace Vaziza::UI {

class GalleryFigure;

// A floor with people, seen as in rooms.
class PeopleScene final : public VirtualScene {
 public:
  using VirtualScene::VirtualScene;
  static PeopleScene& Instantiate();
  GalleryFigure& Add(std::string_view look, Vector3 place);  // of the town
  GalleryFigure& Add(CharacterOutfit outfit, Vector3 place);
  void Fit(GalleryFigure& figure);  // it fills the picture
  void AddCrowd(int count);

 protected:
  void OnCreated() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>&) override { UpdateCamera(); }

 private:
  void UpdateCamera();
  Rect _seen{-4, -8, 8, 16};  // units of the world, seen from the camera
};

// Shows a crowd of the town's people, or somebody in one moment: "preview GalleryPeople look=ann play=walk at=0.3".
class GalleryPeople : public UIView {
  VIEW(GalleryPeople)

 public:
  void SetCrowd(int count) { _crowd = count; }
  void SetLook(const std::string& name) { _look = name; }  // of art/avatar/looks
  void SetPet(const std::string& kind) { _pet = kind; }
  void SetWear(const std::string& pieces) { _wear = pieces; }  // "hat-crown:3 top-stripes": items and their colours
  void SetPlay(const std::string& animation) { _play = animation; }
  void SetAt(float seconds) { _at = seconds; }  // a still moment of it
  void SetSide(CharacterSide side) { _side = side; }
  void SetMirrored(bool mirrored) { _mirrored = mirrored; }

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  Task<> ShowOneAsync();

  BIND(Engine::Image, _picture);
  Engine::Handle<PeopleScene> _scene;
  Connection _dressing;
  int _crowd = 0;
  std::string _look, _pet, _wear, _play = "idle";
  std::optional<float> _at;
  CharacterSide _side = CharacterSide::Front;
  bool _mirrored = false;
};

}  // namespace Vaziza::UI
