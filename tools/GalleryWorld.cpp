/*
 * Draws a place or a single model into a picture. The setters only store values; Bind reads them
 * together, loads the scene, starts from a view fitted to the model or found in the place's file,
 * and lets each value that was given replace its part of that view. OnDispose disposes of the
 * scene if one was made.
 */
#include "GalleryWorld.h"

#include <fstream>

#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "loopback/server/LocalContent.h"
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
    // Empty until the first renderer, so that the box starts from a real one and not from default
    // bounds.
    std::optional<Bounds> all;
    _scene->Owner().ForEachBelow<Engine::MeshRenderer>([&](auto& renderer) {
      if (all) all->Encapsulate(renderer.WorldBounds());
      else all = renderer.WorldBounds();
    });
    const auto middle = _scene->Owner().ToLocal(all ? all->center : Vector3());
    // The diagonal sets the distance of the camera: a model of 3 by 4 by 0 has size 5 and is seen
    // from 9.5.
    const float size = all ? Length(all->Size()) : 1;
    shot.view = {.look = middle, .turn = -32, .pitch = 20, .distance = size * 1.9f, .fov = 40};
    auto& settings = _scene->Owner().GetScene().Drawing().settings;
    settings.skyColor = _night > 0.5f ? Color{0.23f, 0.17f, 0.38f, 1} : Color{0.95f, 0.93f, 0.96f, 1};
  } else {
    const auto folder = build / "content/worlds" / _place;
    const auto description = ReadBytes(folder / "scene.json");
    _scene->Load({description.begin(), description.end()}, ReadBytes(folder / "scene.model"));
    const auto shots = ReadBytes(build / "assets/../art/worlds" / _place / "pictures.json");
    shot = PlaceShot::Find({shots.begin(), shots.end()}, _shot, false);
  }
  auto& view = shot.view;
  // Counts only with exactly three parts; a part that isn't a number becomes 0.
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
  // Only a negative count keeps the people of the shot. New ones get a square of 10 by 10 around
  // the look: for "0 2 10", x from -5 to 5 and z from 5 to 15.
  if (_crowd > 0) _scene->AddTown(_crowd, {view.look.x - 5, view.look.z - 5, 10, 10});
}

void GalleryWorld::OnDispose() {
  if (_scene) _scene->Dispose();
}

}  // namespace Vaziza::UI
