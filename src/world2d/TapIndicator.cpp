/*
 * Marks one floor tile with a sign, either a walker's destination or the tile under a character.
 * Instantiate builds it switched off below the room's node; Show and Follow choose the mode, place
 * it and switch it on. From then on OnLateUpdate moves or hides it, going by _walker, _follows and
 * _hasStarted.
 */
#include "world2d/TapIndicator.h"

#include "core/tween/TweenScene.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "engine/scene/Renderer.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Character2D.h"

namespace Vaziza::VirtualWorld {

TapIndicator& TapIndicator::Instantiate(Room2D& room) {
  auto& node = room.Owner().AddChild("TapIndicator");
  auto& indicator = node.Add<TapIndicator>();
  auto& visuals = node.AddChild("Visuals");
  indicator._plane = &node.Add<IsoTilePlane>(&visuals);
  indicator._plane->Initialize(room);
  indicator._sign = &visuals.AddChild("Sign");
  const Engine::MeshVertex corners[] = {{{-0.5f, 0, -0.5f}, {-1, -1}}, {{-0.5f, 0, 0.5f}, {-1, 1}},
                                        {{0.5f, 0, 0.5f}, {1, 1}}, {{0.5f, 0, -0.5f}, {1, -1}}};
  auto& renderer = indicator._sign->Add<Engine::MeshRenderer>();
  renderer.SetMesh(Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}));
  renderer.SetMaterial(std::make_shared<Engine::Material>("FloorSign"));
  renderer.SetSortOrder(-1);  // on the floor, below all that stands there
  node.SetActive(false);
  return indicator;
}

void TapIndicator::Show(Character2D& walker, Vector3 destination) {
  UI::PlaySound(Sounds::Walkable());
  _walker = &walker;
  _hasStarted = _follows = false;
  Place(destination);
  Appear();
}

void TapIndicator::Follow(Character2D& character) {
  _walker = &character;
  _follows = true;
  Place(character.Owner().Position());
  Appear();
}

void TapIndicator::Place(Vector3 position) {
  auto& room = *Owner().Parent();
  // Tiles are whole units in the room's own space, and the sign goes to their middle: x 3.7
  // becomes 3.5 and z -1.2 becomes -1.5.
  const Vector3 place = room.ToLocal(position);
  constexpr float middle = 0.5f;
  _plane->SetPosition(room.ToWorld(Vector3{std::floor(place.x) + middle, place.y, std::floor(place.z) + middle}));
}

void TapIndicator::Appear() {
  Owner().SetActive(true);
  TweenLocalScale(*_sign, 0.6f, 1).Duration(0.12f).EaseOutQuadratic().Play();
}

void TapIndicator::OnLateUpdate() {
  if (_walker && _follows) return Place(_walker->Owner().Position());
  // The walker may still be standing in the first frames after Show. Only a stop that follows a
  // start counts as arrival, or the sign would vanish at once.
  const bool isMoving = _walker && _walker->IsMoving();
  _hasStarted |= isMoving;
  if (!_walker || (_hasStarted && !isMoving)) Hide();
}

}  // namespace Vaziza::VirtualWorld
