#include "world2d/AnchorTapHandler.h"

#include "world2d/Anchor2D.h"

namespace Vaziza::VirtualWorld {

void AnchorTapHandler::AddAnchor(Anchor2D& anchor) {
  RemoveAnchor(anchor);
  _anchors.emplace_back(&anchor);
}
void AnchorTapHandler::RemoveAnchor(Anchor2D& anchor) {
  std::erase_if(_anchors, [&](auto& other) { return !other || other == &anchor; });
}

Anchor2D* AnchorTapHandler::TryGetAnchor(Vector3 position) const {
  Anchor2D* nearest = nullptr;
  float distance = std::numeric_limits<float>::infinity();
  for (auto& anchor : _anchors) {
    if (!anchor || !anchor->IsActive()) continue;
    const Vector3 way = anchor->Owner().Position() - position;
    if (Dot(way, way) < distance) distance = Dot(way, way), nearest = anchor.Get();
  }
  return nearest;
}

Anchor2D* AnchorTapHandler::TryGetAnchor(int index) const {
  const auto found = std::ranges::find_if(_anchors, [&](auto& anchor) {
    return anchor && anchor->IsActive() && anchor->Index() == index;
  });
  return found == _anchors.end() ? nullptr : found->Get();
}

}  // namespace Vaziza::VirtualWorld
