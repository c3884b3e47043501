#pragma once
#include "avatar/CharacterRig.h"
#include "engine/models/Model.h"
#include "world/VirtualScene.h"

namespace Vaziza::UI {

class GalleryFigure;

// From where a place is looked at.
struct PlaceView {
  Vector3 look{0, 1, 0};
  float turn = 0, pitch = 18, distance = 12;  // degrees, metres
  float fov = 50;
  bool clear = false;  // without air
};

// Somebody in it.
struct PlacePerson {
  std::string person, pet{};
  Vector3 at;
  std::string looks = "front-right", play = "idle";
  float moment = 0.5f;  // seconds; below 0 it moves
  bool isLit = false;   // the tile below, as that of the user
};

// A place of the town, or a single thing of it, with the client's own renderer: for the gallery, tests and benchmarks.
class PlaceScene final : public VirtualScene {
 public:
  using VirtualScene::VirtualScene;
  static PlaceScene& Instantiate();

  // Files of the content compiler: what stands there, and how it looks.
  void Load(const std::string& description, std::span<const uint8_t> model);
  void SetNight(float night);
  void SetView(const PlaceView& view);
  void Light(std::span<const std::string> lamps);  // those whose paths begin like this; the others go out
  GalleryFigure& Add(const PlacePerson& person);
  void AddTown(int count, const Rect& floor);  // people who walk about
  const Engine::ModelMaterials& Materials() const { return _materials; }

 protected:
  void OnCreated() override;

 private:
  Engine::ModelMaterials _materials;
};

}  // namespace Vaziza::UI
