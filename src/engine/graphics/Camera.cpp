/*
 * Turns a camera's plain values into matrices, and points of the picture into rays and back.
 * Aspect follows from PixelSize, and Projection from both the aspect and the lens values. The rays
 * and WorldToViewport work directly from position, rotation and lens, unless ownView or
 * ownProjection is set: then they go through the matrices.
 */
#include "engine/graphics/Camera.h"

#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza::Engine {

Matrix4x4 OrthographicProjection(float left, float right, float bottom, float top, float near, float far) {
  Vector3 size{right - left, top - bottom, far - near}, sum{right + left, top + bottom, far + near};
  // Each inner brace is a column, the last one the translation. A z of near becomes -1, one of far
  // becomes 1.
  return {{{2 / size.x, 0, 0, 0},
           {0, 2 / size.y, 0, 0},
           {0, 0, 2 / size.z, 0},
           {-sum.x / size.x, -sum.y / size.y, -sum.z / size.z, 1}}};
}

Matrix4x4 PerspectiveProjection(float verticalDegrees, float aspect, float near, float far, Vector2 shift) {
  float y = 1 / std::tan(verticalDegrees * DegreesToRadians / 2), depth = far - near;
  // The 1 in the third column copies z into w, so that the later division makes far things small.
  // It also makes the shift the same at each depth: 0.5 moves the picture by 1 of its 2 units.
  return {{{y / aspect, 0, 0, 0},
           {0, y, 0, 0},
           {-2 * shift.x, -2 * shift.y, (far + near) / depth, 1},
           {0, 0, -2 * far * near / depth, 0}}};
}

bool IsInView(const Matrix4x4& projection, const Bounds& box) {
  // Unseen is what lies beyond one of the six sides with all corners.
  const auto& m = projection.m;
  // Counts the corners beyond each side. Corners beyond different sides don't add up, so a box
  // near an edge may pass although nothing of it shows.
  int outside[6] = {};
  for (int corner = 0; corner < 8; ++corner) {
    Vector3 e = box.extents;
    // The bits of the number pick the signs: corner 5 is +x, -y, +z.
    Vector3 p = box.center + Vector3{corner & 1 ? e.x : -e.x, corner & 2 ? e.y : -e.y, corner & 4 ? e.z : -e.z};
    Vector3 clip = projection.MultiplyPoint3x4(p);
    // Comparing with w instead of dividing by it keeps the test right for corners behind the
    // viewer, where w is negative.
    float w = m[0][3] * p.x + m[1][3] * p.y + m[2][3] * p.z + m[3][3];
    const float beyond[6] = {-clip.x, clip.x, -clip.y, clip.y, -clip.z, clip.z};
    for (int side = 0; side < 6; ++side) outside[side] += beyond[side] > w;
  }
  return std::ranges::find(outside, 8) == std::end(outside);
}

Vector2Int Camera::PixelSize() const {
  const auto size = target                     ? target->Size()
                    : GraphicsDevice::Exists() ? GraphicsDevice::Current().DisplaySize()
                                               : GraphicsDevice::UnseenDisplay;
  return {int(std::lround(float(size.x) * viewport.width)), int(std::lround(float(size.y) * viewport.height))};
}

float Camera::Aspect() const {
  if (ownAspect) return *ownAspect;
  auto size = PixelSize();
  return static_cast<float>(size.x) / static_cast<float>(std::max(size.y, 1));
}

Matrix4x4 Camera::View() const {
  return ownView ? *ownView : Matrix4x4::Rotate(rotation.Inverse()) * Matrix4x4::Translate(-position);
}

Matrix4x4 Camera::Projection() const {
  if (ownProjection) return *ownProjection;
  float width = orthographicSize * Aspect();
  return orthographic ? OrthographicProjection(-width, width, -orthographicSize, orthographicSize, near, far)
                      : PerspectiveProjection(fieldOfView, Aspect(), near, far);
}

Ray Camera::ScreenPointToRay(DisplayPoint point) const {
  auto size = PixelSize();
  // The size of the whole target, worked back from the viewport's. With a viewport over the right
  // half of 1080 pixels, size.x is 540 and whole.x 1080: a point at 810 becomes 270, and x becomes
  // 0, the middle.
  const Vector2 whole =
      size == Vector2Int() ? Vector2() : Vector2{float(size.x) / viewport.width, float(size.y) / viewport.height};
  point.x -= viewport.x * whole.x;
  point.y -= viewport.y * whole.y;
  float x = point.x / static_cast<float>(size.x) * 2 - 1, y = point.y / static_cast<float>(size.y) * 2 - 1;
  if (ownView || ownProjection) {
    const auto back = ViewProjection().Inverse().value_or(Matrix4x4());
    const Vector3 start = back.MultiplyPoint({x, y, -1}), end = back.MultiplyPoint({x, y, 1});
    return {start, Normalized(end - start)};
  }
  if (orthographic) {
    Vector3 offset{x * orthographicSize * Aspect(), y * orthographicSize, near};
    return {position + rotation * offset, rotation * Vector3{0, 0, 1}};
  }
  float slope = std::tan(fieldOfView * DegreesToRadians / 2);
  // As z is 1 here, multiplying by near ends on the near plane; normalizing first would miss it.
  Vector3 direction{x * slope * Aspect(), y * slope, 1};
  return {position + rotation * (direction * near), rotation * Normalized(direction)};
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
  if (ownView || ownProjection) {
    const Vector3 seen = ViewProjection().MultiplyPoint(point);
    return {(seen.x + 1) / 2, (seen.y + 1) / 2, View().MultiplyPoint3x4(point).z};
  }
  Vector3 seen = rotation.Inverse() * (point - position);
  // Half the visible height at the point's depth: with 60 degrees and a depth of 10 it is about
  // 5.77.
  float height = orthographic ? orthographicSize : std::tan(fieldOfView * DegreesToRadians / 2) * seen.z;
  return {(seen.x / (height * Aspect()) + 1) / 2, (seen.y / height + 1) / 2, seen.z};
}

}  // namespace Vaziza::Engine
