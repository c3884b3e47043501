/*
 * Exposes 4x4 matrices to scripts: building them, multiplying, inverting and taking them apart.
 * Numbers are stored by column, so m.m[2][1] is row 1, column 2; Column, Row and their setters
 * hide that order from much of the math. Vectors are columns standing to the right of the matrix,
 * which means that in a product the right matrix acts first. Common binds what can be written out
 * by name, then WithElements adds the sixteen single elements.
 */
#include "base/PlaneEquation.h"
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using M = Matrix4x4;
// M{} is the identity, so zero has to be spelled out.
constexpr M Zero{{{}, {}, {}, {}}};

Vector4 Column(const M& m, int i) { return {m.m[i][0], m.m[i][1], m.m[i][2], m.m[i][3]}; }
Vector4 Row(const M& m, int i) { return {m.m[0][i], m.m[1][i], m.m[2][i], m.m[3][i]}; }
void SetColumn(M& m, int i, Vector4 v) { m.m[i][0] = v.x, m.m[i][1] = v.y, m.m[i][2] = v.z, m.m[i][3] = v.w; }
void SetRow(M& m, int i, Vector4 v) { m.m[0][i] = v.x, m.m[1][i] = v.y, m.m[2][i] = v.z, m.m[3][i] = v.w; }
M FromRows(Vector4 a, Vector4 b, Vector4 c, Vector4 d) {
  M m;
  SetRow(m, 0, a), SetRow(m, 1, b), SetRow(m, 2, c), SetRow(m, 3, d);
  return m;
}
// Hands the index back so that it can wrap an argument, and throws before the array is touched.
int Checked(int index, const char* message) {
  if (index < 0 || index > 3) throw Error(message);
  return index;
}

Vector3 Axis(const M& m, int i) { return {m.m[i][0], m.m[i][1], m.m[i][2]}; }
float Determinant(M m) {
  const auto& a = m.m;
  auto pair = [&](int first, int second, int i, int j) {
    return a[first][i] * a[second][j] - a[first][j] * a[second][i];
  };
  // Multiplies 2x2 minors of columns 0 and 1 by those of columns 2 and 3 in the two remaining
  // rows. The sign follows the row order: 0, 2, 1, 3 is one swap away from 0, 1, 2, 3, hence the
  // minus.
  return pair(0, 1, 0, 1) * pair(2, 3, 2, 3) - pair(0, 1, 0, 2) * pair(2, 3, 1, 3) +
         pair(0, 1, 0, 3) * pair(2, 3, 1, 2) + pair(0, 1, 1, 2) * pair(2, 3, 0, 3) -
         pair(0, 1, 1, 3) * pair(2, 3, 0, 2) + pair(0, 1, 2, 3) * pair(2, 3, 0, 1);
}
// A matrix that has no inverse gives zero here rather than an error, and scripts have to check for
// that.
M Inverse(M m) { return m.Inverse().value_or(Zero); }
// Writing the columns as rows swaps the two. Together with FromRows this also builds a matrix from
// columns, as the constructor and the product do.
M Transpose(M m) { return FromRows(Column(m, 0), Column(m, 1), Column(m, 2), Column(m, 3)); }
bool IsAffine(const M& m) { return Row(m, 3) == Vector4{0, 0, 0, 1}; }
Vector3 LossyScale(M m) {
  Vector3 scale{Length(Axis(m, 0)), Length(Axis(m, 1)), Length(Axis(m, 2))};
  // Lengths lose their sign. A negative triple product shows that the matrix mirrors, but not
  // along which axis, so x takes the minus: a scale of (1, -2, 3) is read back as (-1, 2, 3).
  if (Dot(Cross(Axis(m, 0), Axis(m, 1)), Axis(m, 2)) < 0) scale.x = -scale.x;
  return scale;
}
bool IsValidTRS(M& m) {  // its axes stand upright on each other
  auto areUpright = [&](int a, int b) {
    // The dot product grows with the lengths of both axes, so the tolerance does too; the small
    // constant leaves room for rounding on tiny axes.
    return std::abs(Dot(Axis(m, a), Axis(m, b))) <= 1e-4f * Length(Axis(m, a)) * Length(Axis(m, b)) + 1e-12f;
  };
  return IsAffine(m) && areUpright(0, 1) && areUpright(0, 2) && areUpright(1, 2);
}

M Rotate(Quaternion q) {  // as it is: one that is not of length 1 scales, too
  float x = q.x, y = q.y, z = q.z, w = q.w;
  // A quarter turn about z has z = w = 0.7071, which makes column 0 (0, 1, 0): the x axis turns
  // into y.
  return FromRows({1 - (2 * y * y + 2 * z * z), 2 * x * y - 2 * w * z, 2 * x * z + 2 * w * y, 0},
                  {2 * x * y + 2 * w * z, 1 - (2 * x * x + 2 * z * z), 2 * y * z - 2 * w * x, 0},
                  {2 * x * z - 2 * w * y, 2 * y * z + 2 * w * x, 1 - (2 * x * x + 2 * y * y), 0}, {0, 0, 0, 1});
}
M TRS(Vector3 position, Quaternion q, Vector3 scale) {
  M m = Rotate(q);
  // Scaling columns rather than rows applies the scale before the rotation. The position is
  // written last and stays unscaled.
  SetColumn(m, 0, Column(m, 0) * scale.x);
  SetColumn(m, 1, Column(m, 1) * scale.y);
  SetColumn(m, 2, Column(m, 2) * scale.z);
  SetColumn(m, 3, {position.x, position.y, position.z, 1});
  return m;
}
M Frustum(float left, float right, float bottom, float top, float near, float far) {
  // The view goes along negative z. The -1 in the last row makes w equal to -z, and dividing by it
  // shrinks what is far away. With near 1 and far 3, z = -1 ends at -1 and z = -3 at 1.
  return FromRows({2 * near / (right - left), 0, (right + left) / (right - left), 0},
                  {0, 2 * near / (top - bottom), (top + bottom) / (top - bottom), 0},
                  {0, 0, -(far + near) / (far - near), -2 * far * near / (far - near)}, {0, 0, -1, 0});
}
M Ortho(float left, float right, float bottom, float top, float near, float far) {
  // Maps the box onto -1 to 1 and keeps w at 1: with left 0 and right 4, x = 4 becomes 4 * 0.5 - 1
  // = 1.
  return FromRows({2 / (right - left), 0, 0, -(right + left) / (right - left)},
                  {0, 2 / (top - bottom), 0, -(top + bottom) / (top - bottom)},
                  {0, 0, -2 / (far - near), -(far + near) / (far - near)}, {0, 0, 0, 1});
}
M Perspective(float degrees, float aspect, float near, float far) {
  // The angle spans the full height, so half of it reaches from the middle to the top: 90 degrees
  // at near 1 gives top 1.
  float top = near * std::tan(degrees * DegreesToRadians / 2);
  return Frustum(-top * aspect, top * aspect, -top, top, near, far);
}
Vector4 Multiply(M m, Vector4 v) {
  return Column(m, 0) * v.x + Column(m, 1) * v.y + Column(m, 2) * v.z + Column(m, 3) * v.w;
}
Vector3 MultiplyPoint(M& m, Vector3 p) {
  Vector4 result = Multiply(m, {p.x, p.y, p.z, 1});
  // After a projection w differs from 1, and the point has to be divided by it; an affine matrix
  // leaves it at 1.
  float factor = 1 / result.w;
  return {result.x * factor, result.y * factor, result.z * factor};
}
PlaneEquation TransformPlane(M& m, PlaneEquation plane) {
  // Normals go by the inverse transpose, since m itself would tilt them under uneven scale.
  Vector4 moved = Multiply(Transpose(Inverse(m)), {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance});
  return {Normalized(Vector3{moved.x, moved.y, moved.z}), moved.w};
}
std::string Text(M m) {
  std::string text;
  for (int row = 0; row < 4; ++row) {
    // Printed row by row, so the indices are swapped against the storage; the last row ends in a
    // newline as well.
    for (int column = 0; column < 4; ++column) text += FixedText(m.m[column][row], 5) + (column < 3 ? '\t' : '\n');
  }
  return text;
}

auto Common() {
  return Bind<M>("Matrix4x4")
      .Constant<"identity", M{}>().Constant<"zero", Zero>()
      .New<[](Vector4 a, Vector4 b, Vector4 c, Vector4 d) { return Transpose(FromRows(a, b, c, d)); }>()
      .Static<"Determinant", &Determinant>()
      .Static<"Frustum", &Frustum>().Static<"Ortho", &Ortho>().Static<"Perspective", &Perspective>()
      .Static<"Inverse", &Inverse>()
      .Static<"Inverse3DAffine", [](M input, M result) {
        // If the input is not affine or has no inverse, the caller gets false and its own result
        // back.
        auto inverse = IsAffine(input) ? input.Inverse() : std::nullopt;
        return std::pair(inverse.has_value(), inverse.value_or(result));
      }>()
      .Static<"LookAt", [](Vector3 from, Vector3 to, Vector3 up) {
        // This is the pose of an object at from that faces to, not a view matrix, which would be
        // the inverse.
        return TRS(from, Quaternion::LookRotation(to - from, up), {1, 1, 1});
      }>()
      .Static<"Rotate", &Rotate>()
      .Static<"Scale", [](Vector3 v) { return TRS({}, {}, v); }>()
      .Static<"TRS", &TRS>()
      .Static<"Translate", [](Vector3 v) { return TRS(v, {}, {1, 1, 1}); }>()
      .Static<"Transpose", &Transpose>()
      .Operator<"__eq", [](M a, M b) {
        for (int i = 0; i < 4; ++i) {
          if (!IsNearlyEqual(Column(a, i), Column(b, i))) return false;
        }
        return true;
      }>()
      .Operator<"__mul", [](M a, M b) {
        // Column i of the product is a times column i of b. FromRows lays these out as rows, so
        // they are transposed afterwards.
        return Transpose(FromRows(Multiply(a, Column(b, 0)), Multiply(a, Column(b, 1)), Multiply(a, Column(b, 2)),
                                  Multiply(a, Column(b, 3))));
      }, &Multiply>()
      .Text<&Text>()
      .Getter<"determinant", &Determinant>().Getter<"inverse", &Inverse>().Getter<"transpose", &Transpose>()
      .Getter<"isIdentity", [](M m) { return m == M{}; }>()
      .Getter<"lossyScale", &LossyScale>()
      .Getter<"rotation", [](M m) { return Quaternion::LookRotation(Axis(m, 2), Axis(m, 1)); }>()
      .Method<"Equals", [](M& a, M b) { return a == b; }>()
      .Method<"GetColumn", [](M& m, int i) { return Column(m, Checked(i, "Invalid column index!")); }>()
      .Method<"GetRow", [](M& m, int i) { return Row(m, Checked(i, "Invalid row index!")); }>()
      .Method<"GetPosition", [](M& m) { return Axis(m, 3); }>()
      .Method<"MultiplyPoint", &MultiplyPoint>()
      .Method<"MultiplyPoint3x4", &M::MultiplyPoint3x4>()
      .Method<"MultiplyVector", &M::MultiplyVector>()
      .Method<"SetColumn", [](M& m, int i, Vector4 v) { SetColumn(m, Checked(i, "Invalid matrix index!"), v); }>()
      .Method<"SetRow", [](M& m, int i, Vector4 v) { SetRow(m, Checked(i, "Invalid matrix index!"), v); }>()
      .Method<"SetTRS", [](M& m, Vector3 position, Quaternion q, Vector3 scale) { m = TRS(position, q, scale); }>()
      .Method<"TransformPlane", &TransformPlane>()
      .Method<"ValidTRS", &IsValidTRS>();
}

// "m12" stands in row 1 and column 2.
template <int row, int column>
constexpr Name<4> Element({'m', '0' + row, '0' + column, 0});

template <size_t... i>
auto WithElements(std::index_sequence<i...>) {
  // The fold below drops what Property returns and relies on it changing this binding in place.
  // For i = 6 it adds row 1, column 2: "m12", stored in m[2][1].
  auto binding = Common();
  (binding.template Property<Element<i / 4, i % 4>, [](M m) { return m.m[i % 4][i / 4]; },
                             [](M& m, float value) { m.m[i % 4][i / 4] = value; }>(), ...);
  return binding;
}

const Bound matrix = WithElements(std::make_index_sequence<16>());

}  // namespace

}  // namespace Vaziza::Lua
