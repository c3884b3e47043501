/*
 * Puts its light into the drawing settings of its scene: the sun's direction and colour are
 * written anew at each late update, while a point light is listed once, by a shared lamp whose
 * contents are refreshed in place.
 */
#include "engine/scene/Light.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Light);

void Light::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(kind, color, intensity, range);
}

void Light::OnEnabled() {
  // Fills the lamp before the list gets it.
  OnLateUpdate();
  if (kind == LightKind::Point) Owner().GetScene().Drawing().settings.lights.push_back(_lamp);
}

void Light::OnDisabled() {
  auto& settings = Owner().GetScene().Drawing().settings;
  if (kind == LightKind::Directional) settings.sunColor = Color::Black();
  std::erase(settings.lights, _lamp);
}

void Light::OnLateUpdate() {
  if (kind == LightKind::Point) {
    *_lamp = {Owner().Position(), range, Shining()};
    return;
  }
  auto& settings = Owner().GetScene().Drawing().settings;
  settings.sunDirection = Owner().Rotation() * Vector3{0, 0, 1};
  settings.sunColor = Shining();
}

}  // namespace Vaziza::Engine
