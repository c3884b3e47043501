#include "engine/scene/SceneCamera.h"

#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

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
