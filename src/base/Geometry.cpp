/*
 * Does the arithmetic of rotations, matrices, rectangles, boxes and rays, without any shared
 * state. Matrices are stored as m[column][row] and act on column vectors, so in a product the
 * right-hand factor applies first, as it does for quaternions. Translate, Scale and Rotate all go
 * through TRS, and EulerAngles reads its angles off such a matrix, so it depends on both that
 * layout and the turning order in Euler.
 */
#include "base/Geometry.h"

#include "base/Numbers.h"

namespace Vaziza {

namespace {

Vector3 Smaller(Vector3 a, Vector3 b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
Vector3 Larger(Vector3 a, Vector3 b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }
Vector3 Axis(const Matrix4x4& matrix, int column) {
  return {matrix.m[column][0], matrix.m[column][1], matrix.m[column][2]};
}

}  // namespace

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
  axis = Normalized(axis);
  // A quaternion holds half the angle: 90 degrees about y give {0, 0.707, 0, 0.707}.
  float half = degrees * DegreesToRadians / 2, sine = std::sin(half);
  return {axis.x * sine, axis.y * sine, axis.z * sine, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
  // Turns about z first, then x, then y. EulerAngles undoes exactly this order, so the two must
  // change together.
  return AngleAxis(degrees.y, {0, 1, 0}) * AngleAxis(degrees.x, {1, 0, 0}) * AngleAxis(degrees.z, {0, 0, 1});
}

Vector3 Quaternion::EulerAngles() const {
  auto matrix = Matrix4x4::Rotate(Normalized(*this));
  const auto& m = matrix.m;
  // For the order y * x * z, m[2][1] is minus the sine of the pitch. Rounding can push it slightly
  // past 1, where asin would give NaN, hence the clamp.
  float pitch = std::asin(std::clamp(-m[2][1], -1.0f, 1.0f)), yaw, roll = 0;
  // The limit lies about a quarter of a degree from the vertical. Closer than that, both arguments
  // of each atan2 are nearly zero and the angles would be noise.
  if (std::abs(m[2][1]) < 0.99999f) {
    yaw = std::atan2(m[2][0], m[2][2]);
    roll = std::atan2(m[0][1], m[1][1]);
  } else {  // looking straight up or down: yaw and roll turn about the same axis
    // Roll stays 0 and yaw takes up the whole turn.
    yaw = std::atan2(-m[0][2], m[0][0]);
  }
  auto degrees = [](float radians) {
    float angle = radians / DegreesToRadians;
    // Angles come out from 0 up to 360: -90 becomes 270, while -0.001 becomes 0.
    if (angle < -0.0057f) return angle + 360;
    return std::max(0.0f, angle);  // what is nearly nothing doesn't become a whole turn
  };
  return {degrees(pitch), degrees(yaw), degrees(roll)};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
  Vector3 z = Normalized(forward);
  if (z == Vector3{}) return {};
  Vector3 x = Normalized(Cross(up, z));
  // With up missing or parallel to forward, another one is chosen: the y axis, or for a steep view
  // the z axis with a sign that makes x come out as {1, 0, 0} both straight up and straight down.
  if (x == Vector3{}) x = Normalized(Cross(std::abs(z.y) < 0.9f ? Vector3{0, 1, 0} : Vector3{0, 0, -z.y}, z));
  Vector3 y = Cross(z, x);
  // From the axes to the quaternion, by the largest of the four components.
  float trace = x.x + y.y + z.z;
  // In each branch s is four times the component that s / 4 yields, so choosing a large one keeps
  // the divisions away from zero. Unturned axes have trace 3, which gives s = 4 and w = 1.
  if (trace > 0) {
    float s = std::sqrt(trace + 1) * 2;
    return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
  }
  if (x.x > y.y && x.x > z.z) {
    float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
    return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
  }
  if (y.y > z.z) {
    float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
    return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
  }
  float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
  return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}

Quaternion operator*(Quaternion a, Quaternion b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
          a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

// Turns the point by two cross products instead of building a matrix. This holds for unit
// quaternions; others would also distort the lengths.
Vector3 operator*(Quaternion rotation, Vector3 point) {
  Vector3 axis{rotation.x, rotation.y, rotation.z};
  Vector3 turned = Cross(axis, point) * 2;
  return point + turned * rotation.w + Cross(axis, turned);
}

Quaternion Normalized(Quaternion q) {
  float length = std::sqrt(Dot(q, q));
  // Too short to have a direction, so the default quaternion stands in.
  return length > 1e-6f ? Quaternion{q.x / length, q.y / length, q.z / length, q.w / length} : Quaternion{};
}

Quaternion Slerp(Quaternion from, Quaternion to, float t) {
  // A quaternion and its negative are the same rotation. When the cosine is negative, turning the
  // sign of the second takes the shorter way round.
  float cosine = Dot(from, to), sign = cosine < 0 ? -1 : 1;
  cosine = std::min(std::abs(cosine), 1.0f);
  float a = 1 - t, b = t;
  // For nearly equal rotations the sine of the angle approaches zero, so the plain linear weights
  // stay, and normalizing at the end restores the length.
  if (cosine < 0.9995f) {
    float angle = std::acos(cosine);
    a = std::sin(a * angle) / std::sin(angle);
    b = std::sin(b * angle) / std::sin(angle);
  }
  b *= sign;
  return Normalized(
      Quaternion{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b});
}

Matrix4x4 Matrix4x4::Translate(Vector3 offset) { return TRS(offset, {}, {1, 1, 1}); }
Matrix4x4 Matrix4x4::Scale(Vector3 factors) { return TRS({}, {}, factors); }
Matrix4x4 Matrix4x4::Rotate(Quaternion rotation) { return TRS({}, rotation, {1, 1, 1}); }

Matrix4x4 Matrix4x4::TRS(Vector3 position, Quaternion rotation, Vector3 scale) {
  // The columns are the scaled axes after turning, with the position as the fourth: a point is
  // scaled, then turned, then moved.
  Vector3 x = rotation * Vector3{scale.x, 0, 0}, y = rotation * Vector3{0, scale.y, 0},
          z = rotation * Vector3{0, 0, scale.z};
  return {{{x.x, x.y, x.z, 0}, {y.x, y.y, y.z, 0}, {z.x, z.y, z.z, 0}, {position.x, position.y, position.z, 1}}};
}

// Ignores the bottom row, so it suits matrices where that is 0, 0, 0, 1, such as those from TRS;
// projections need MultiplyPoint.
Vector3 Matrix4x4::MultiplyPoint3x4(Vector3 point) const {
  return Axis(*this, 0) * point.x + Axis(*this, 1) * point.y + Axis(*this, 2) * point.z + Axis(*this, 3);
}

Vector3 Matrix4x4::MultiplyPoint(Vector3 point) const {
  float w = m[0][3] * point.x + m[1][3] * point.y + m[2][3] * point.z + m[3][3];
  return MultiplyPoint3x4(point) / w;
}

Vector3 Matrix4x4::MultiplyVector(Vector3 direction) const {
  // Leaves out the fourth column, because moving a thing doesn't change its directions.
  return Axis(*this, 0) * direction.x + Axis(*this, 1) * direction.y + Axis(*this, 2) * direction.z;
}

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) {
  Matrix4x4 result;
  for (int column = 0; column < 4; ++column) {
    for (int row = 0; row < 4; ++row) {
      float sum = 0;
      for (int i = 0; i < 4; ++i) sum += a.m[i][row] * b.m[column][i];
      result.m[column][row] = sum;
    }
  }
  return result;
}

std::optional<Matrix4x4> Matrix4x4::Inverse() const {
  // Gauss and Jordan, with the largest pivot of each column, in double: projections differ widely in magnitude.
  double left[4][4], right[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  for (int row = 0; row < 4; ++row) {
    // Turned to row first, so that the swaps below exchange whole rows.
    for (int column = 0; column < 4; ++column) left[row][column] = m[column][row];
  }
  // After step i, the columns up to i on the left are those of the identity. The same steps turn
  // the identity on the right into the inverse.
  for (int i = 0; i < 4; ++i) {
    int pivot = i;
    for (int row = i + 1; row < 4; ++row) {
      if (std::abs(left[row][i]) > std::abs(left[pivot][i])) pivot = row;
    }
    // Written as a negation so that NaN fails as well. A scale with a zero factor ends here, for
    // example.
    if (!(std::abs(left[pivot][i]) > 1e-12)) return std::nullopt;
    std::swap(left[i], left[pivot]);
    std::swap(right[i], right[pivot]);
    // Taken before the loop, which sets left[i][i] itself to 1; part below is copied for the same
    // reason.
    double factor = 1 / left[i][i];
    for (int column = 0; column < 4; ++column) left[i][column] *= factor, right[i][column] *= factor;
    for (int row = 0; row < 4; ++row) {
      double part = left[row][i];
      if (row == i || part == 0) continue;
      for (int column = 0; column < 4; ++column) {
        left[row][column] -= part * left[i][column];
        right[row][column] -= part * right[i][column];
      }
    }
  }
  Matrix4x4 result;
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) result.m[column][row] = static_cast<float>(right[row][column]);
  }
  return result;
}

Rect Union(const Rect& a, const Rect& b) {
  // A rectangle without size still counts with its position.
  return Rect::FromMinMax({std::min(a.x, b.x), std::min(a.y, b.y)},
                          {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}

Rect Intersection(const Rect& a, const Rect& b) {
  Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
  Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
  // Without an overlap the size becomes 0 instead of negative: 0 to 2 and 5 to 6 give min 5 and
  // max 2, which is raised to 5.
  return Rect::FromMinMax(min, {std::max(min.x, max.x), std::max(min.y, max.y)});
}

// The box only grows, and even one without size keeps its own place inside.
void Bounds::Encapsulate(Vector3 point) { *this = FromMinMax(Smaller(Min(), point), Larger(Max(), point)); }
void Bounds::Encapsulate(const Bounds& other) {
  *this = FromMinMax(Smaller(Min(), other.Min()), Larger(Max(), other.Max()));
}

// Narrows the stretch of the ray that lies between each pair of faces. The result is in lengths of
// the direction. From x = -3 along {1, 0, 0}, a box from -1 to 1 is entered at 2 and left at 4. As
// enter starts at 0, an origin inside gives 0, and a box behind the ray is missed.
std::optional<float> Intersect(const Ray& ray, const Bounds& box) {
  float enter = 0, leave = std::numeric_limits<float>::infinity();
  for (auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    float min = box.Min().*axis - ray.origin.*axis, max = box.Max().*axis - ray.origin.*axis;
    float direction = ray.direction.*axis;
    // Parallel to these faces the ray never crosses them: it either runs between them all the way
    // or misses. Dividing could give 0 / 0.
    if (direction == 0) {
      if (min > 0 || max < 0) return std::nullopt;
      continue;
    }
    min /= direction, max /= direction;
    // A negative direction meets the far face first, so the two distances are put in order here.
    enter = std::max(enter, std::min(min, max));
    leave = std::min(leave, std::max(min, max));
  }
  return enter <= leave ? std::optional(enter) : std::nullopt;
}

}  // namespace Vaziza
