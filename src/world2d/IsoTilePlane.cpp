/*
 * Moves the visuals of a flat thing to where the room's camera needs them, while its own node
 * keeps the true position. Initialize has to come first, as it takes the index that sets the
 * depth. After Cleanup, Refresh changes nothing.
 */
#include "world2d/IsoTilePlane.h"

#include "engine/scene/SceneCamera.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/IsoMeshBuilder.h"

namespace Vaziza::VirtualWorld {

void IsoTilePlane::Initialize(Room2D& room, Engine::Node* visuals) {
  _room = &room;
  if (visuals) _visuals = visuals;
  _index = {};  // the next one may be the same
  _index = room.GetIsoPlaneIndex();
}

void IsoTilePlane::Cleanup() { _index = {}; }

void IsoTilePlane::SetPosition(Vector3 position) {
  Owner().SetPosition(position);
  Refresh();
}

void IsoTilePlane::Refresh() {
  if (!_room || !_visuals || !_index || !_room->Camera()) return;
  constexpr float planes = 100;
  // Tiles are counted from the room's own corner.
  const Vector3 origin = _room->Owner().Position();
  const IsoMeshBuilder view(_room->Camera()->Owner().Rotation());
  // Index 7, for example, is passed on as 0.07.
  _visuals->SetPosition(origin + view.Convert3DPositionToTilePlanePosition(Owner().Position() - origin,
                                                                         float(*_index) / planes));
}

}  // namespace Vaziza::VirtualWorld
