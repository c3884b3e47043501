#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::VirtualWorld {

class Anchor2D;

// Marks entities that can be tapped themselves: anchors below them count as a part of them.
class ITappable {
 public:
  virtual ~ITappable() = default;
};

// Knows the places for people on a piece of furniture.
class AnchorTapHandler final : public Engine::Component {
 public:
  void AddAnchor(Anchor2D& anchor);
  void RemoveAnchor(Anchor2D& anchor);

  // Of those that are active; none if there is none.
  Anchor2D* TryGetAnchor(const Ray& sight) const;  // the nearest to where somebody looks
  Anchor2D* TryGetAnchor(int index) const;         // by the number that servers know

 private:
  std::vector<Engine::Handle<Anchor2D>> _anchors;
};

}  // namespace Vaziza::VirtualWorld
