#pragma once
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"

namespace Vaziza {

class VirtualScene;

// What is behind a virtual scene: a colour, two colours, a picture that moves a little with the camera, or any other
// sky. Without a camera nothing happens. Whoever changes it for a while saves what was there first.
class VirtualSceneSkyboxHandler {
 public:
  explicit VirtualSceneSkyboxHandler(VirtualScene& scene) : _scene(scene) {}

  void SetBackgroundColor(Color color, bool savePrevSettings = false);
  void SetBackgroundColors(std::span<const Color> colors, bool savePrevSettings = false);  // the first two count
  void SetBackgroundGradient(Color inside, Color outside, bool savePrevSettings = false);
  void SetBackgroundTexture(Ref<Engine::Texture> texture, Vector3 cameraPosition, bool savePrevSettings = false);
  void SetSkyboxMaterial(Ref<Engine::Material> material, bool savePrevSettings = false);
  void DisableSkybox(bool disable);  // shows the camera's colour instead

  // Of a sky that knows of them; the picture does.
  void SetBackgroundParallaxModifier(float modifier);
  void SetBackgroundCameraPosition(Vector3 position);  // from where the picture has not moved
  void SetBackgroundZoomModifier(float zoom);
  void SetBackgroundTextureOffset(Vector2 offset);
  void ResetBackgroundTextureOffset() { SetBackgroundTextureOffset({0.5f, 0.5f}); }
  void SetBackgroundOverlay(float fullscreenStrength, float botLength, float botStrength, float topLength,
                            float topStrength);
  void ResetBackgroundValues();

  void SaveSkyboxSettings();
  void RestoreSavedSettings();  // once

 private:
  struct SkyboxSettings {
    Engine::CameraClear clear;
    Color background;
    Ref<Engine::Material> sky;  // with its values as they were
  };
  Engine::Camera* Camera() const;
  Engine::Material* FindSky(Engine::PropertyId property) const;  // that is shown and has this property
  void SetFloat(Engine::PropertyId property, float value);
  void SetVector(Engine::PropertyId property, Vector4 value);

  VirtualScene& _scene;
  Ref<Engine::Material> _gradient, _backdrop;  // from their first use on
  std::optional<SkyboxSettings> _previousSkyboxSettings;
};

}  // namespace Vaziza
