/*
 * Changes what the scene's camera clears its picture with: a plain colour or a sky material. The
 * setters for backgrounds end in the camera's clear mode and sky; those for single values go
 * through FindSky and reach only the sky that is shown. One earlier state can be saved and put
 * back. The camera is looked up anew in each call, so it may change in between.
 */
#include "world/VirtualSceneSkyboxHandler.h"

#include "engine/scene/SceneCamera.h"
#include "world/VirtualScene.h"

namespace Vaziza {

using Engine::CameraClear;
using Engine::Material;

Engine::Camera* VirtualSceneSkyboxHandler::Camera() const {
  auto* camera = _scene.Camera();
  return camera ? &camera->settings : nullptr;
}

void VirtualSceneSkyboxHandler::SetBackgroundColor(Color color, bool savePrevSettings) {
  auto* camera = Camera();
  if (!camera) return;
  // Saved before the first change, or the new background would be what is restored.
  if (savePrevSettings) SaveSkyboxSettings();
  camera->sky = nullptr;
  camera->clear = CameraClear::Color;
  camera->background = color;
}

void VirtualSceneSkyboxHandler::SetBackgroundColors(std::span<const Color> colors, bool savePrevSettings) {
  if (colors.size() == 1) SetBackgroundColor(colors[0], savePrevSettings);
  if (colors.size() > 1) SetBackgroundGradient(colors[0], colors[1], savePrevSettings);
}

void VirtualSceneSkyboxHandler::SetBackgroundGradient(Color inside, Color outside, bool savePrevSettings) {
  if (savePrevSettings) SaveSkyboxSettings();
  // Made once and then recoloured, so a later call also changes the gradient that is already
  // shown.
  if (!_gradient) _gradient = std::make_shared<Material>("BackdropGradient");
  _gradient->SetColor("_Inside", inside);
  _gradient->SetColor("_Outside", outside);
  // Without the flag to save: that has happened above, and a second time would be too late for the
  // values changed since.
  SetSkyboxMaterial(_gradient);
}

void VirtualSceneSkyboxHandler::SetBackgroundTexture(Ref<Engine::Texture> texture, Vector3 cameraPosition,
                                                     bool savePrevSettings) {
  if (!texture) return;
  if (savePrevSettings) SaveSkyboxSettings();
  if (!_backdrop) _backdrop = std::make_shared<Material>("BackdropTexture");
  // Shown before its values are set, because the two setters below find only the sky in use; in
  // the other order they would change the one before, or nothing.
  SetSkyboxMaterial(_backdrop);
  _backdrop->SetTexture("_Texture", std::move(texture));
  SetBackgroundCameraPosition(cameraPosition);
  SetBackgroundParallaxModifier(1);
}

void VirtualSceneSkyboxHandler::SetSkyboxMaterial(Ref<Material> material, bool savePrevSettings) {
  auto* camera = Camera();
  // Checked before saving, so a call without a material leaves the saved settings alone too.
  if (!camera || !material) return;
  if (savePrevSettings) SaveSkyboxSettings();
  camera->clear = CameraClear::Sky;
  camera->sky = std::move(material);
}

void VirtualSceneSkyboxHandler::DisableSkybox(bool disable) {
  // The material stays with the camera, so passing false later shows it again.
  if (auto* camera = Camera()) camera->clear = disable ? CameraClear::Color : CameraClear::Sky;
}

Material* VirtualSceneSkyboxHandler::FindSky(Engine::PropertyId property) const {
  auto* camera = Camera();
  // While the sky is disabled this finds none, and values set in that time are lost.
  if (!camera || camera->clear != CameraClear::Sky || !camera->sky) return nullptr;
  return camera->sky->HasProperty(property) ? camera->sky.get() : nullptr;
}

void VirtualSceneSkyboxHandler::SetFloat(Engine::PropertyId property, float value) {
  if (auto* sky = FindSky(property)) sky->SetFloat(property, value);
}
void VirtualSceneSkyboxHandler::SetVector(Engine::PropertyId property, Vector4 value) {
  if (auto* sky = FindSky(property)) sky->SetVector(property, value);
}

void VirtualSceneSkyboxHandler::SetBackgroundParallaxModifier(float modifier) {
  static const Engine::PropertyId id("_ParallaxModifier");
  SetFloat(id, modifier);
}
void VirtualSceneSkyboxHandler::SetBackgroundCameraPosition(Vector3 position) {
  static const Engine::PropertyId id("_CameraStartPosition");
  SetVector(id, {position.x, position.y, position.z, 0});
}
void VirtualSceneSkyboxHandler::SetBackgroundZoomModifier(float zoom) {
  static const Engine::PropertyId id("_TextureZoom");
  SetFloat(id, zoom);
}
void VirtualSceneSkyboxHandler::SetBackgroundTextureOffset(Vector2 offset) {
  static const Engine::PropertyId id("_TextureOffset");
  SetVector(id, {offset.x, offset.y, 0, 0});
}
void VirtualSceneSkyboxHandler::SetBackgroundOverlay(float fullscreenStrength, float botLength, float botStrength,
                                                     float topLength, float topStrength) {
  // Only this strength is held within 0 to 1, so 1.5 becomes 1; the other values go on as they are
  // given.
  SetFloat("_FullscreenOverlayStrength", std::clamp(fullscreenStrength, 0.0f, 1.0f));
  SetFloat("_OverlayBotLength", botLength);
  SetFloat("_OverlayBotStrength", botStrength);
  SetFloat("_OverlayTopLength", topLength);
  SetFloat("_OverlayTopStrength", topStrength);
}

// Leaves the parallax modifier as it is.
void VirtualSceneSkyboxHandler::ResetBackgroundValues() {
  ResetBackgroundTextureOffset();
  SetBackgroundOverlay(0, 0, 0, 0, 0);
  SetBackgroundZoomModifier(1);
  SetBackgroundCameraPosition({});
}

void VirtualSceneSkyboxHandler::SaveSkyboxSettings() {
  auto* camera = Camera();
  if (!camera) return;
  // The sky is copied, since the setters change the shown material in place and would change a
  // shared one along with it. There is room for one state: saving again replaces it.
  _previousSkyboxSettings = {camera->clear, camera->background,
                             camera->sky ? std::make_shared<Material>(*camera->sky) : nullptr};
}

void VirtualSceneSkyboxHandler::RestoreSavedSettings() {
  auto* camera = Camera();
  if (!camera || !_previousSkyboxSettings) return;
  camera->clear = _previousSkyboxSettings->clear;
  camera->background = _previousSkyboxSettings->background;
  // The camera gets the copy, not the material it had before. Once it is moved out the saved state
  // is cleared, so a second call changes nothing.
  camera->sky = std::move(_previousSkyboxSettings->sky);
  _previousSkyboxSettings.reset();
}

}  // namespace Vaziza
