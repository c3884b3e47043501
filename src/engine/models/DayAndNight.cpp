/*
 * Blends a scene's sky colour and linear fog between a day and a night description, by a darkness
 * from 0 to 1: 1 without a day, 0 without a material, otherwise the material's value.
 */
#include "engine/models/DayAndNight.h"

#include "engine/graphics/Material.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS_AS(DayAndNight, "RenderSettings");

void DayAndNight::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(day, night);
  fields.Keep(_material);
}

void DayAndNight::Apply() {
  static const PropertyId name("Night");
  const float dark = !day ? 1 : _material ? std::clamp(_material->GetFloat(name), 0.0f, 1.0f) : 0;
  // _shown begins at -1, which no darkness equals, so the first call writes the settings; later
  // ones leave them alone until the darkness changes.
  if (dark == std::exchange(_shown, dark)) return;
  const PlaceLight& light = day ? *day : night;
  auto mix = [&](float from, float to) { return from + (to - from) * dark; };
  auto& settings = Owner().GetScene().Drawing().settings;
  settings.skyColor = Lerp(light.sky, night.sky, dark);
  settings.fog = true;
  settings.fogMode = FogMode::Linear;
  settings.fogColor = Lerp(light.fog.color, night.fog.color, dark);
  settings.fogColor.a = mix(light.fog.most, night.fog.most);
  settings.fogStartDistance = mix(light.fog.from, night.fog.from);
  settings.fogEndDistance = mix(light.fog.to, night.fog.to);
}

}  // namespace Vaziza::Engine
