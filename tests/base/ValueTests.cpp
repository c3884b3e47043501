/*
 * Checks the value types that the rest builds on: rotations and matrices, conversions of numbers,
 * text encodings and colours. Expected geometry is compared within a small distance because it
 * comes from floating point. Input that can't be converted gives an empty result, a limit of the
 * type or a replacement character, depending on the function.
 */
namespace Vaziza {

namespace {

void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT(Length(a - b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

}  // namespace

TEST(Geometry, RotationsTurnTheStatedWay) {
  ExpectNear(Quaternion::Euler({0, 90, 0}) * Vector3{0, 0, 1}, {1, 0, 0});   // seen from above: clockwise
  ExpectNear(Quaternion::Euler({90, 0, 0}) * Vector3{0, 0, 1}, {0, -1, 0});  // looking down
  // Turning by x first takes (0, 1, 0) to (0, 0, 1), and y then takes that to (1, 0, 0). In the
  // other order the result would be (0, 0, 1).
  ExpectNear(Quaternion::Euler({90, 90, 0}) * Vector3{0, 1, 0}, {1, 0, 0});  // x before y
  for (Vector3 angles : {Vector3{10, 20, 30}, {80, 350, 5}, {90, 40, 0}, {300, 10, 170}}) {
    auto rotation = Quaternion::Euler(angles);
    // A quaternion and its negative are the same rotation, hence the absolute value. The angles
    // themselves aren't compared, since several sets of them can describe one rotation, as at 90
    // degrees around x.
    EXPECT_GT(std::abs(Dot(Quaternion::Euler(rotation.EulerAngles()), rotation)), 0.9999f);
    auto looked = Quaternion::LookRotation(rotation * Vector3{0, 0, 1}, rotation * Vector3{0, 1, 0});
    EXPECT_GT(std::abs(Dot(looked, rotation)), 0.9999f);
  }
}

TEST(Geometry, InverseMatrixUndoesTheMatrix) {
  auto matrix = Matrix4x4::TRS({1, 2, 3}, Quaternion::Euler({10, 20, 30}), {2, -1, 0.5f});
  ExpectNear(matrix.Inverse()->MultiplyPoint(matrix.MultiplyPoint({4, 5, 6})), {4, 5, 6});
  // A scale of 0 flattens space, which can't be undone, so there is no inverse.
  EXPECT_FALSE(Matrix4x4::Scale({1, 0, 1}).Inverse());
}

TEST(Numbers, SaturateAndRoundHalvesToEven) {
  EXPECT_EQ(SaturateRounded<int>(2.5), 2);
  EXPECT_EQ(SaturateRounded<int>(3.5), 4);
  EXPECT_EQ(Saturate<int>(1e20), std::numeric_limits<int>::max());
  EXPECT_EQ(Saturate<int64_t>(1e30), std::numeric_limits<int64_t>::max());
  EXPECT_EQ(Saturate<uint8_t>(-1), 0);
  EXPECT_EQ(Saturate<int>(NAN), 0);
  for (auto wrong : {"", "12x", "+-5", "nan", "inf", "1e999"}) EXPECT_FALSE(Parse<float>(wrong)) << wrong;
  EXPECT_EQ(Parse<float>("1.5"), 1.5f);
}

TEST(Text, ConvertsBetweenEncodings) {
  for (std::string text : {"", "abc", "žluťoučký", "😀 ok"}) EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
  EXPECT_EQ(Utf16Length("😀a"), 3u);
  // The stray byte and the sequence that is cut off after its first byte each become one
  // replacement character.
  EXPECT_EQ(ToUtf8(ToUtf16("a\xff\xc3")), "a\uFFFD\uFFFD");
  EXPECT_EQ(ToUtf8(std::u16string{u'a', 0xD800}), "a\uFFFD");
}

TEST(Color, ReadsHexadecimalForms) {
  EXPECT_EQ(ToHex(ToColor32(*ParseHexColor("#1a2B3c"))), "1A2B3CFF");
  for (auto wrong : {"", "#12", "#12345g", "123456789"}) EXPECT_FALSE(ParseHexColor(wrong)) << wrong;
}

}  // namespace Vaziza
