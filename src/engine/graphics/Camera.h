#pragma once
#include "engine/ScreenSpace.h"

namespace Vaziza::Engine {

class Material;
class RenderTexture;

// From our space, where z points away from the viewer, to the device's: the only place that knows of both. Near planes
// of orthographic projections may lie behind the viewer.
Matrix4x4 OrthographicProjection(float left, float right, float bottom, float top, float near, float far);
Matrix4x4 PerspectiveProjection(float verticalDegrees, float aspect, float near, float far,
                                Vector2 shift = {});  // to what lies aside, in parts of the picture

// Whether any of a box can show, given all from its space to the projection.
bool IsInView(const Matrix4x4& projection, const Bounds& box);

enum class CameraClear { Sky, Color, Nothing, Depth };

// A viewer of a scene, as plain values.
struct Camera {
  Vector3 position{};
  Quaternion rotation{};
  bool orthographic = false;
  float orthographicSize = 5;  // half the height that is visible
  float fieldOfView = 60;      // degrees from bottom to top
  float near = 0.3f, far = 1000;
  CameraClear clear = CameraClear::Sky;
  Color background = Color::Black();
  Ref<Material> sky{};           // none: that of the renderer
  uint32_t layers = ~0u;         // a bit per layer
  Ref<RenderTexture> target{};   // none: the display
  Rect viewport{0, 0, 1, 1};     // the part of it that is drawn into, from the bottom left
  std::optional<Matrix4x4> ownView{}, ownProjection{};  // in place of what follows from the rest
  std::optional<Matrix4x4> ownSight{};                  // what lies outside isn't drawn; none: as the picture has it
  std::optional<float> ownAspect{};                     // width by height, where it is not the picture's

  Vector2Int PixelSize() const;  // of what it draws into
  float Aspect() const;
  Matrix4x4 View() const;        // from the world to the camera, which looks along z
  Matrix4x4 Projection() const;  // from there to the picture, -1 to 1
  Matrix4x4 ViewProjection() const { return Projection() * View(); }
  Matrix4x4 Sight() const { return ownSight ? *ownSight : ViewProjection(); }

  Ray ScreenPointToRay(DisplayPoint point) const;  // from the near plane, even if that lies behind the camera
  Vector3 WorldToViewport(Vector3 point) const;    // 0..1 from the bottom left, z: distance along the view
  bool Sees(const Bounds& local, const Matrix4x4& transform = {}) const {
    return IsInView(Sight() * transform, local);
  }
};

}  // namespace Vaziza::Engine
