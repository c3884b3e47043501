#pragma once

namespace Vaziza::Engine {

class Material;

enum class FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

struct PointLight {
  Vector3 position{};
  float range = 10;
  Color color = Color::White();
};

// Light, air and sky of a scene. Scripts of worlds see most of it; what no shader of ours reads is kept for them.
struct RenderSettings {
  bool fog = false;
  Color fogColor{0.5f, 0.5f, 0.5f, 1};  // its opacity: how much of a thing it hides at most
  FogMode fogMode = FogMode::Linear;
  float fogStartDistance = 0, fogEndDistance = 300;  // linear
  float fogDensity = 0.01f;                          // exponential

  Ref<Material> skybox{};             // fills the picture first
  std::optional<Color> skyColor{};    // without one: in place of the camera's background

  // For things whose shader wants light. From everywhere: from above, from the side and from below.
  int ambientMode = 0;
  Color ambientSkyColor{0.7f, 0.7f, 0.7f, 1}, ambientEquatorColor{0.6f, 0.6f, 0.6f, 1},
      ambientGroundColor{0.45f, 0.45f, 0.45f, 1};
  float ambientIntensity = 1;

  Vector3 sunDirection{0, -1, 0};  // in which its light goes
  Color sunColor = Color::Black();
  std::vector<Ref<const PointLight>> lights{};  // the first four count, if the world asks for them
  bool additionalLights = false;

  int defaultReflectionMode = 0, defaultReflectionResolution = 128, reflectionBounces = 1;
  float reflectionIntensity = 1, flareFadeSpeed = 3, flareStrength = 1, haloStrength = 0.5f;
  Color subtractiveShadowColor{0.42f, 0.478f, 0.627f, 1};
};

}  // namespace Vaziza::Engine
