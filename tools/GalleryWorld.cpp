#include "GalleryWorld.h"

#include <fstream>

#include "engine/ui/Image.h"
#include "loopback/LocalContent.h"
#include "ui/gallery/world/GalleryPlace.h"
#include "ui/gallery/world/PlaceShot.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryWorld, UIView, {"place", &GalleryWorld::SetPlace}, {"model", &GalleryWorld::SetModel},
           {"shot", &GalleryWorld::SetShot}, {"night", &GalleryWorld::SetNight}, {"crowd", &GalleryWorld::SetCrowd},
           {"look", &GalleryWorld::SetLook}, {"turn", &GalleryWorld::SetTurn}, {"pitch", &GalleryWorld::SetPitch},
           {"distance", &GalleryWorld::SetDistance}, {"fov", &GalleryWorld::SetFov})

void GalleryWorld::Bind() {
  _scene = &PlaceScene::Instantiate();
  _scene->SetRenderTarget(_picture.Get());
  const auto build = Loopback::LocalContent::Current()->build;
  PlaceShot shot;
  if (!_model.empty()) {
    _scene->Load("", ReadBytes(build / "content/worlds/models" / (_model + ".model")));
    shot.view = {.look = {0, 1, 0}, .turn = -32, .pitch = 20, .distance = 5, .fov = 40};
  } else {
    const auto folder = build / "content/worlds" / _place;
    const auto description = ReadBytes(folder / "scene.json");
    _scene->Load({description.begin(), description.end()}, ReadBytes(folder / "scene.model"));
    const auto shots = ReadBytes(build / "assets/../art/worlds" / _place / "pictures.json");
    shot = PlaceShot::Find({shots.begin(), shots.end()}, _shot, false);
  }
  auto& view = shot.view;
  if (const auto point = Split(_look, ' '); point.size() == 3) {
    auto number = [&](size_t i) { return Parse<float>(point[i]).value_or(0); };
    view.look = {number(0), number(1), number(2)};
  }
  view.turn = _turn.value_or(view.turn);
  view.pitch = _pitch.value_or(view.pitch);
  view.distance = _distance.value_or(view.distance);
  view.fov = _fov.value_or(view.fov);
  shot.Show(*_scene, _crowd < 0);
  _scene->SetNight(_night);
  if (_crowd > 0) _scene->AddTown(_crowd, {view.look.x - 5, view.look.z - 5, 10, 10});
}

void GalleryWorld::OnDispose() {
  if (_scene) _scene->Dispose();
}

}  // namespace Vaziza::UI
