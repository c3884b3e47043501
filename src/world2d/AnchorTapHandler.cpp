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

// What is tapped is seen in front of the place or behind it: only how far it lies beside it counts.
Anchor2D* AnchorTapHandler::TryGetAnchor(const Ray& sight) const {
  const auto aside = [&](Vector3 way) { return way - sight.direction * Dot(way, sight.direction); };
  Anchor2D* nearest = nullptr;
  float distance = std::numeric_limits<float>::infinity();
  for (auto& anchor : _anchors) {
    if (!anchor || !anchor->IsActive()) continue;
    Vector3 way = aside(anchor->Owner().Position() - sight.origin);
    if (anchor->AvatarAnimation().starts_with("lie")) {  // from the head to the feet
      constexpr float half = 0.7f;
      const Vector3 body = aside(anchor->Owner().Rotation() * Vector3{0, 0, 1});
      way -= body * std::clamp(Dot(way, body) / Dot(body, body), -half, half);
    }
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
