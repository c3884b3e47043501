/*
 * Turns a node's place and the stored settings into the camera that is drawn with. Now makes that
 * copy and fits the angle and the shift of a lens to the shape of the picture; Render draws with
 * it, through a sample buffer where edges can be smoothed. Enabling and disabling enter the camera
 * in its scene's list, which the scene goes through in its draw phase.
 */
#include "engine/scene/SceneCamera.h"

#include "engine/graphics/RenderPipeline.h"
#include "engine/graphics/SampleBuffer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS_AS(SceneCamera, "Camera");

// How high the picture is, in heights of the sensor.
static float HeightInSensors(const CameraLens& lens, const Camera& camera) {
  // A sensor of 36 by 24 and a picture of 16:9 give about 0.84; at 3:2 it is 1. A sensor or aspect
  // of zero would give no usable number, and 1 leaves the angle as it is.
  const float height = lens.sensor.x / (lens.sensor.y * camera.Aspect());
  return height > 0 && std::isfinite(height) ? height : 1;
}

void SceneCamera::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  fields.Read("fieldOfView, nearClipPlane, farClipPlane, orthographic, orthographicSize, cullingMask",
              settings.fieldOfView, settings.near, settings.far, settings.orthographic, settings.orthographicSize,
              settings.layers);
  fields.Keep(settings, lens, order, draws, isSmooth);
}

Camera SceneCamera::Now() const {
  auto camera = settings;
  camera.position = Owner().Position();
  camera.rotation = Owner().Rotation();
  if (!lens.isUsed || camera.orthographic) return camera;
  // The tangent grows with the height, the angle does not. For 60 degrees and 0.84 it goes from
  // 0.577 to 0.487, which makes about 52 degrees.
  const float slope = std::tan(camera.fieldOfView * DegreesToRadians / 2);
  camera.fieldOfView = 2 * std::atan(slope * HeightInSensors(lens, camera)) / DegreesToRadians;
  // Comes after the angle, which goes into the projection. One that was set by hand has precedence
  // over the shift.
  if (const auto shift = LensShift(); shift != Vector2() && !camera.ownProjection) {
    camera.ownProjection = PerspectiveProjection(camera.fieldOfView, camera.Aspect(), camera.near, camera.far, shift);
  }
  return camera;
}

Vector2 SceneCamera::LensShift() const {
  // A picture that shows 0.84 of the sensor's height moves by more of its own: 0.1 of the sensor
  // is about 0.12 of the picture.
  return lens.isUsed ? Vector2{lens.shift.x, lens.shift.y / HeightInSensors(lens, settings)} : Vector2();
}

void SceneCamera::Render() {
  const auto camera = Now();
  const int samples = RenderPipeline::Current.samples;
  const bool isWhole = camera.viewport == Rect{0, 0, 1, 1} && camera.clear != CameraClear::Nothing &&
                       camera.clear != CameraClear::Depth;  // nothing that was there before stays
  if (samples < 2 || !isSmooth || !camera.target || camera.orthographic || !isWhole) {
    // Lets go of the buffer as soon as one condition fails, so it takes no memory while it is not
    // used.
    _samples = nullptr;
    return Owner().GetScene().Draw(camera);
  }
  // Kept from frame to frame until the size of the target or the number of samples no longer fits.
  if (!_samples || !_samples->Fits(*camera.target, samples)) _samples = SampleBuffer::Create(*camera.target, samples);
  _samples->Draw(camera.target, [&] { Owner().GetScene().Draw(camera); });
}

void SceneCamera::OnEnabled() { Owner().GetScene()._cameras.push_back(this); }
void SceneCamera::OnDisabled() {
  std::erase(Owner().GetScene()._cameras, this);
  _samples = nullptr;
}

}  // namespace Vaziza::Engine
