#pragma once
#include <cmath>
#include <optional>

// Space: x right, y up, z away from the viewer. Angles in degrees; rotations apply z, then x, then y.
namespace Vaziza {

struct Vector2 {
  float x = 0, y = 0;

  friend constexpr bool operator==(Vector2, Vector2) = default;
  friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
  friend constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
  friend constexpr Vector2 operator*(Vector2 a, float s) { return {a.x * s, a.y * s}; }
  friend constexpr Vector2 operator*(float s, Vector2 a) { return a * s; }
  friend constexpr Vector2 operator/(Vector2 a, float s) { return {a.x / s, a.y / s}; }
  constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
  constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
};

struct Vector3 {
  float x = 0, y = 0, z = 0;

  friend constexpr bool operator==(Vector3, Vector3) = default;
  friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
  friend constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
  friend constexpr Vector3 operator*(Vector3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
  friend constexpr Vector3 operator*(float s, Vector3 a) { return a * s; }
  friend constexpr Vector3 operator/(Vector3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
  constexpr Vector3& operator+=(Vector3 b) { return *this = *this + b; }
  constexpr Vector3& operator-=(Vector3 b) { return *this = *this - b; }
};

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;
  friend constexpr bool operator==(Vector4, Vector4) = default;
};

struct Vector2Int {
  int x = 0, y = 0;

  friend constexpr bool operator==(Vector2Int, Vector2Int) = default;
  friend constexpr Vector2Int operator+(Vector2Int a, Vector2Int b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vector2Int operator-(Vector2Int a, Vector2Int b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vector2Int operator*(Vector2Int a, int s) { return {a.x * s, a.y * s}; }
};

struct Vector3Int {
  int x = 0, y = 0, z = 0;

  friend constexpr bool operator==(Vector3Int, Vector3Int) = default;
  friend constexpr Vector3Int operator+(Vector3Int a, Vector3Int b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend constexpr Vector3Int operator-(Vector3Int a, Vector3Int b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
};

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
template <class V>
float Length(V v) {
  return std::sqrt(Dot(v, v));
}
template <class V>
V Normalized(V v) {  // what is too short to have a direction becomes zero
  float length = Length(v);
  return length > 1e-5f ? v / length : V{};
}
template <class V>
constexpr V Lerp(V from, V to, float t) {  // t may lie outside 0..1
  return from + (to - from) * t;
}

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  static Quaternion Euler(Vector3 degrees);
  static Quaternion AngleAxis(float degrees, Vector3 axis);
  static Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
  Vector3 EulerAngles() const;  // each within 0..360
  constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }  // of a unit quaternion

  friend constexpr bool operator==(Quaternion, Quaternion) = default;
  friend Quaternion operator*(Quaternion a, Quaternion b);  // b first
  friend Vector3 operator*(Quaternion rotation, Vector3 point);
};

constexpr float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Quaternion Normalized(Quaternion q);
Quaternion Slerp(Quaternion from, Quaternion to, float t);  // the shorter way; t may lie outside 0..1

// Column by column, as the graphics device takes it: m[column][row].
struct Matrix4x4 {
  float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

  static Matrix4x4 Translate(Vector3 offset);
  static Matrix4x4 Scale(Vector3 factors);
  static Matrix4x4 Rotate(Quaternion rotation);
  static Matrix4x4 TRS(Vector3 position, Quaternion rotation, Vector3 scale);
  Vector3 MultiplyPoint(Vector3 point) const;      // with perspective division
  Vector3 MultiplyPoint3x4(Vector3 point) const;   // without
  Vector3 MultiplyVector(Vector3 direction) const;
  std::optional<Matrix4x4> Inverse() const;  // none if it flattens space

  friend bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
  friend Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);  // b first
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  static constexpr Rect FromMinMax(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
  constexpr Vector2 Position() const { return {x, y}; }
  constexpr Vector2 Size() const { return {width, height}; }
  constexpr Vector2 Min() const { return {x, y}; }
  constexpr Vector2 Max() const { return {x + width, y + height}; }
  constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
  constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
  constexpr bool Overlaps(const Rect& r) const {
    return r.x < x + width && x < r.x + r.width && r.y < y + height && y < r.y + r.height;
  }
  constexpr bool IsEmpty() const { return !(width > 0 && height > 0); }
  friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

Rect Union(const Rect& a, const Rect& b);         // the smallest around both
Rect Intersection(const Rect& a, const Rect& b);  // no size if they don't meet

struct Bounds {
  Vector3 center, extents;  // extents: half the size

  static constexpr Bounds FromMinMax(Vector3 min, Vector3 max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
  constexpr Vector3 Min() const { return center - extents; }
  constexpr Vector3 Max() const { return center + extents; }
  constexpr Vector3 Size() const { return extents * 2; }
  void Encapsulate(Vector3 point);
  void Encapsulate(const Bounds& other);
  friend constexpr bool operator==(const Bounds&, const Bounds&) = default;
};

struct Ray {
  Vector3 origin, direction;  // direction of length 1
  constexpr Vector3 At(float distance) const { return origin + direction * distance; }
};

std::optional<float> Intersect(const Ray& ray, const Bounds& box);  // the distance at which the ray enters

}  // namespace Vaziza
