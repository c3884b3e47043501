#pragma once
#include "base/EnumNames.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

enum class LightKind { Directional, Point };
ENUM_NAMES(LightKind, Directional, Point)

// The sun of a scene, or a lamp in it, for things whose shader wants light. Places are painted with theirs.
class Light final : public Behaviour {
 public:
  LightKind kind = LightKind::Directional;
  Color color = Color::White();
  float intensity = 1, range = 10;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateUpdate() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Color Shining() const { return {color.r * intensity, color.g * intensity, color.b * intensity, 1}; }
  Ref<PointLight> _lamp = std::make_shared<PointLight>();
};
}  // namespace Vaziza::Engine
