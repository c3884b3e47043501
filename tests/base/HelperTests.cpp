/*
 * Pins down how small helpers behave at their edges: rounding, distances, rectangles, colours,
 * text, bytes and identifiers. The tests share no state and can be read one by one.
 */
#include "base/ByteReader.h"
#include "base/ByteWriter.h"
#include "base/ColorExtensions.h"
#include "base/DistinctBy.h"
#include "base/Guid.h"
#include "base/MathExtensions.h"
#include "base/Pattern.h"
#include "base/SearchText.h"
#include "base/Transform2D.h"

namespace Vaziza {

TEST(MathExtensions, FollowTheGrid) {
  // Halves go to the even neighbour: 2.5 becomes 2, but 3.5 becomes 4.
  EXPECT_EQ(Snap(2.5f, 1), 2);
  EXPECT_EQ(Snap(3.5f, 1), 4);
  EXPECT_EQ(Snap(7, 5), 5);
  EXPECT_EQ(RoundToInt({-0.5f, 0.5f, 1.5f}), (Vector3Int{0, 0, 2}));
  EXPECT_EQ(ToGridUnits({1, 1, 4}, {2, 2, 2}), (Vector3Int{2, 2, 2}));
  EXPECT_EQ(SnapToGrid({0.74f, 0, 0}, {2, 1, 1}), (Vector3{0.5f, 0, 0}));
  // Full quarter turns are counted, not the nearest: 359 is still 3. Five quarters, 450, come back
  // as 1, and a negative angle keeps its sign.
  for (auto [angle, increment] :
       {std::pair(44.6f, 0), {89.5f, 1}, {450.0f, 1}, {359.0f, 3}, {360.0f, 0}, {-90.0f, -1}}) {
    EXPECT_EQ(AngleToCardinalIncrement(angle), increment) << angle;
  }
  EXPECT_EQ(OddFloor(-3), -4);
  // Halves are cut towards zero, so -3 gives -1 and not -2.
  EXPECT_EQ(Half(Vector3Int{-3, 3, 4}), (Vector3Int{-1, 1, 2}));
}

TEST(MathExtensions, MeasureAndTurn) {
  EXPECT_EQ(DistanceToSegmentClamp({1, 1, 0}, {0, 0, 0}, {2, 0, 0}), 1);
  // Beyond the ends of the segment the result is the largest float, not the distance to the nearer
  // end; a segment without length gives the same.
  EXPECT_EQ(DistanceToSegmentClamp({3, 0, 0}, {0, 0, 0}, {2, 0, 0}), std::numeric_limits<float>::max());
  EXPECT_EQ(DistanceToSegmentClamp({3, 0, 0}, {2, 0, 0}, {2, 0, 0}), std::numeric_limits<float>::max());
  EXPECT_LT(Length(Transform2D::TRS({}, 90, {1, 1})({1, 0}) - Vector2{0, -1}), 1e-6f);
}

TEST(RectInt, ConvertsAndGrows) {
  // A width of -2 from x = 5 covers 3 to 5, so the union ends at 5.
  EXPECT_EQ(Encapsulate(RectInt{0, 0, 2, 2}, RectInt{5, 1, -2, 1}), (RectInt{0, 0, 5, 2}));
  // Numbers are held between 0 and 1, then scaled: -0.2 becomes 0, 1.5 becomes 100, and 0.25 of
  // 200 is 50.
  EXPECT_EQ(FractionalToRectInt({0.5f, -0.2f, 1.5f, 0.25f}, 100, 200), (RectInt{50, 0, 100, 50}));
  EXPECT_EQ(ToBoundsInt({{0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f}}, 0.01f), (BoundsInt{{0, 0, 0}, {1, 1, 1}}));
  Rect r;
  // An empty r takes the new rectangle as it is; a union would have reached to the origin.
  EncapsulateOrSet(r, {1, 1, 2, 2});
  EXPECT_EQ(r, (Rect{1, 1, 2, 2}));
}

TEST(ColorExtensions, PackAndCompose) {
  EXPECT_EQ(ToColor(0x00FF0000), (Color{1, 0, 0, 0}));
  EXPECT_EQ(uint32_t(ToInt(Color{1, 0.5f, -3, 7})), 0xFFFF7F00);  // never into the neighbouring channels
  // ToUInt has red in the lowest byte, whereas ToInt above has blue there and red below alpha.
  EXPECT_EQ(ToUInt(Color{1, 0, 0, 1}), 0xFF0000FF);
  EXPECT_EQ(ToColor32(ToUInt(Color32{1, 2, 3, 4})), (Color32{1, 2, 3, 4}));
  EXPECT_EQ(ToTextState(Color::White().WithAlpha(0.4f)), "text-light");
  EXPECT_EQ(ToTextState({0.7f, 0.7f, 0.7f, 1}), "text-dark");
  EXPECT_EQ(ComposeWith(Color::Clear(), Color::Clear()), Color::Clear());
  // The second colour lies on top, so opaque black hides the white.
  EXPECT_EQ(ComposeWith(Color::White(), Color::Black()), Color::Black());
}

TEST(Pattern, FindsPartsOfTheText) {
  Pattern link(R"((\w+)://(\w*)(!)?)");
  std::string text = "žluť http://abc, ftp://";
  // The whole match comes first, then the groups; a group that took no part is empty.
  EXPECT_EQ(link.Find(text), (Pattern::Match{"http://abc", "http", "abc", ""}));
  EXPECT_EQ(link.FindAll(text).size(), 2u);
  EXPECT_EQ(link.Replace(text, [](auto& match) { return std::string(match[1]); }), "žluť http, ftp");
  EXPECT_FALSE(link.Matches("nothing"));
  // Nested stars can split the letters in countless ways, and without a b each would have to be
  // tried.
  EXPECT_FALSE(Pattern("(a*)*b").Matches(std::string(100000, 'a')));  // gives up
  EXPECT_THROW(Pattern("("), Error);
}

TEST(SearchText, IsFoundWithoutItsAccents) {
  // Name and typed text are folded alike, so an e with a separate combining accent meets the
  // composed letter, and ß meets ss.
  constexpr std::pair<std::string_view, std::string_view> names[] = {
      {"Skrzydła pokojowe", "skrzydla"}, {"Café", "CAFE"},        {"Straße", "strasse"}, {"Rømø", "romo"},
      {"IŞIK", "ışık"},                  {"Ёлка", "елка"},        {"e\u0301te\u0301", "été"}, {"がっこう", "がっ"},
      {"شجرة", "شجرة"},                  {"Żółta łódź", "żółta"},
  };
  for (auto& [name, typed] : names) EXPECT_TRUE(ToSearchText(name).contains(ToSearchText(typed))) << name;
  EXPECT_FALSE(ToSearchText("Lampa").contains(ToSearchText("łapa")));
}

TEST(ByteReader, ReadsBothOrdersAndStopsAtTheEnd) {
  const uint8_t bytes[] = {0x12, 0x34, 0, 0, 0x80, 0x3f, 7};
  ByteReader reader(bytes);
  EXPECT_EQ(reader.ReadBigEndian<uint16_t>(), 0x1234);
  // The bytes 00 00 80 3F, lowest first, are 0x3F800000, which is 1. One byte is left then, too
  // few for the next read.
  EXPECT_EQ(reader.Read<float>(), 1);
  EXPECT_THROW(reader.Read<uint16_t>(), Error);
}

TEST(ByteWriter, WritesMatricesByRows) {
  ByteWriter writer;
  const auto matrix = Matrix4x4::Translate({1, 2, 3});
  writer.WriteMatrix(matrix);
  // A matrix is 16 floats, 64 bytes. The x of the translation ends the first row, so it is the
  // fourth float, at byte 12.
  EXPECT_EQ(ByteReader(ByteReader(writer.Bytes()).Take(64).subspan(12)).Read<float>(), 1);
  EXPECT_EQ(ByteReader(writer.Bytes()).ReadMatrix(), matrix);
}

TEST(Guid, HasTheUsualText) {
  // The first three groups are stored lowest byte first, so 33 22 11 00 reads 00112233; the last
  // eight bytes keep their order.
  Guid guid{{0x33, 0x22, 0x11, 0x00, 0x55, 0x44, 0x77, 0x66, 0x88, 0x99, 0xaa, 0xbb, 0xcc, 0xdd, 0xee, 0xff}};
  EXPECT_EQ(guid.ToString(), "00112233-4455-6677-8899-aabbccddeeff");
  // Character 14 is the version digit, and 4 marks a random identifier.
  EXPECT_EQ(Guid::New().ToString()[14], '4');
}

TEST(DistinctBy, KeepsTheFirstOfEachKey) {
  using Pair = std::pair<char, int>;
  EXPECT_EQ(DistinctBy(std::vector<Pair>{{'a', 1}, {'b', 1}, {'c', 2}}, &Pair::second),
            (std::vector<Pair>{{'a', 1}, {'c', 2}}));
}

}  // namespace Vaziza
