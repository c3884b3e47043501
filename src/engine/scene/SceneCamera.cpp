#include "engine/scene/SceneCamera.h"

#include "engine/graphics/RenderPipeline.h"
#include "engine/graphics/SampleBuffer.h"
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

void SceneCamera::Render() {
  const auto camera = Now();
  const int samples = RenderPipeline::Current.samples;
  const bool isWhole = camera.viewport == Rect{0, 0, 1, 1} && camera.clear != CameraClear::Nothing &&
                       camera.clear != CameraClear::Depth;  // nothing that was there before stays
  if (samples < 2 || !camera.target || camera.orthographic || !isWhole) {
    _samples = nullptr;
    return Owner().GetScene().Draw(camera);
  }
  if (!_samples || !_samples->Fits(*camera.target, samples)) _samples = SampleBuffer::Create(*camera.target, samples);
  _samples->Draw(camera.target, [&] { Owner().GetScene().Draw(camera); });
}

void SceneCamera::OnEnabled() { Owner().GetScene()._cameras.push_back(this); }
void SceneCamera::OnDisabled() {
  std::erase(Owner().GetScene()._cameras, this);
  _samples = nullptr;
}

}  // namespace Vaziza::Engine
