#pragma once
#include "core/IndexPool.h"
#include "engine/scene/Node.h"

namespace Vaziza::VirtualWorld {

class Room2D;

// Shows something flat that stands in a two-dimensional room, a character or a sign, where it hides what is behind it
// and is hidden by what is before it. Two on one tile never share a depth.
class IsoTilePlane final : public Engine::Component {
 public:
  explicit IsoTilePlane(Engine::Node* visuals = nullptr) : _visuals(visuals) {}

  void Initialize(Room2D& room, Engine::Node* visuals = nullptr);  // none: those that it has
  void Cleanup();
  void SetPosition(Vector3 position);
  void Refresh();  // once the thing has moved

 protected:
  void OnDestroyed() override { Cleanup(); }

 private:
  Engine::Handle<Engine::Node> _visuals;
  Engine::Handle<Room2D> _room;
  IndexPool::Index _index;
};

}  // namespace Vaziza::VirtualWorld
