#pragma once
#include "base/EnumNames.h"
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Something around which agents walk: they step aside for it, or it cuts a hole into the ground while it stands still.
class NavMeshObstacle final : public Behaviour {
 public:
  enum class Form { Capsule = 0, Box = 1 };
  Form shape = Form::Box;
  Vector3 center{}, size{1, 1, 1};  // of a box
  float radius = 0.5f, height = 1;  // of a capsule
  Vector3 velocity{};
  bool carving = false, carveOnlyStationary = true;
  float carvingMoveThreshold = 0.1f, carvingTimeToStationary = 0.5f;

  Bounds WorldBounds() const;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  friend class NavigationWorld;
  std::optional<Pose> _carved;  // where its hole is
  Bounds _hole;
  Vector3 _lastPosition{};
  float _stillFor = 0;
};
ENUM_NAMES(NavMeshObstacle::Form, Capsule, Box)

}  // namespace Vaziza::Engine
