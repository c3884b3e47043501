#pragma once
#include "engine/Handle.h"
#include "engine/scene/Node.h"

namespace Vaziza::VirtualWorld {

class Character2D;
class IsoTilePlane;
class Room2D;

// Lights the tile to which somebody is on their way, until they are there, or the one on which they are.
class TapIndicator final : public Engine::Behaviour {
 public:
  static TapIndicator& Instantiate(Room2D& room);
  void Show(Character2D& walker, Vector3 destination);
  void Follow(Character2D& character);
  void Hide() { Owner().SetActive(false); }

 private:
  void OnLateUpdate() override;
  void Place(Vector3 position);
  void Appear();

  Engine::Handle<Character2D> _walker;
  Engine::Node* _sign = nullptr;
  IsoTilePlane* _plane = nullptr;
  bool _follows = false, _hasStarted = false;
};

}  // namespace Vaziza::VirtualWorld
