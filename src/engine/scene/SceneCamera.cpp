#include "engine/scene/SceneCamera.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS_AS(SceneCamera, "Camera");

void SceneCamera::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  fields.Read("fieldOfView, nearClipPlane, farClipPlane, orthographic, orthographicSize, cullingMask",
              settings.fieldOfView, settings.near, settings.far, settings.orthographic, settings.orthographicSize,
              settings.layers);
  fields.Keep(settings, order, draws);
}

Camera SceneCamera::Now() const {
  auto camera = settings;
  camera.position = Owner().Position();
  camera.rotation = Owner().Rotation();
  return camera;
}

void SceneCamera::Render() { Owner().GetScene().Draw(Now()); }

void SceneCamera::OnEnabled() { Owner().GetScene()._cameras.push_back(this); }
void SceneCamera::OnDisabled() { std::erase(Owner().GetScene()._cameras, this); }

}  // namespace Vaziza::Engine
