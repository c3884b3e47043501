#pragma once

namespace Vaziza::Engine {

// Where something stands, and how it is turned.
struct Pose {
  Vector3 position{};
  Quaternion rotation{};
  Vector3 At(Vector3 local) const { return position + rotation * local; }
  bool IsFinite() const {  // what scripts and files say may be no number at all
    return std::isfinite(Dot(position, position)) && std::isfinite(Dot(rotation, rotation));
  }
};

}  // namespace Vaziza::Engine
