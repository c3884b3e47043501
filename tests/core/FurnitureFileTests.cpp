/*
 * Checks the parts that read furniture files: packing rectangles into a sheet, unpacking textures,
 * copying pieces of them and reading a sheet's list of sprites. Ccz and Pvr build files in memory,
 * so a test can set a single header field wrong. Sizes that a file claims are held against its
 * real data, even where adding or multiplying them would overflow.
 */
#include <zlib.h>

#include "core/BinPacker.h"
#include "core/CompressedTexture.h"
#include "core/TexturePackerParser.h"

namespace Vaziza {

using Method = BinPacker::Method;

TEST(BinPacker, LeavesABorderAndFillsTheRest) {
  BinPacker small(10, 10, Method::BestAreaFit);
  // One pixel at each edge stays free, so 10 by 10 offers 8 by 8: a width of 9 fails, and one 8 by
  // 8 fills it.
  EXPECT_EQ(small.TryInsert({9, 1}), std::nullopt);
  EXPECT_EQ(small.TryInsert({8, 8}), 0);
  EXPECT_EQ(small.GetRect(0), (RectInt{1, 1, 8, 8}));
  EXPECT_EQ(small.TryInsert({1, 1}), std::nullopt);

  BinPacker rows(66, 66, Method::BottomLeftRule);
  for (int i = 0; i < 4; ++i) EXPECT_EQ(rows.TryInsert({32, 32}), i);
  EXPECT_EQ(rows.GetRect(1), (RectInt{33, 1, 32, 32}));
  EXPECT_EQ(rows.GetRect(2), (RectInt{1, 33, 32, 32}));
  EXPECT_EQ(rows.TryInsert({32, 32}), std::nullopt);

  BinPacker wrapped(64, 64, Method::BestAreaFit);
  EXPECT_EQ(wrapped.ShrinkWrap(true), (Vector2Int{0, 0}));
  wrapped.TryInsert({30, 20});
  // 30 and 20 plus the border of 1 end at 31 and 21; with true, both are rounded up to 32.
  EXPECT_EQ(wrapped.ShrinkWrap(false), (Vector2Int{31, 21}));
  EXPECT_EQ(wrapped.ShrinkWrap(true), (Vector2Int{32, 32}));
}

TEST(BinPacker, NeverOverlaps) {
  for (auto method : {Method::BestShortSideFit, Method::BestLongSideFit, Method::BestAreaFit, Method::BottomLeftRule,
                      Method::ContactPointRule}) {
    BinPacker packer(256, 256, method);
    std::vector<RectInt> placed;
    for (int i = 0; i < 200; ++i) {
      // Sides run from 5 to 44 in a mixed order that is the same on each run: for i = 1, 42 by 18.
      auto index = packer.TryInsert({5 + i * 37 % 40, 5 + i * 53 % 40});
      if (!index) continue;
      auto& rect = packer.GetRect(*index);
      EXPECT_TRUE((RectInt{1, 1, 254, 254}).Contains(rect));
      for (auto& other : placed) EXPECT_FALSE(rect.Overlaps(other));
      placed.push_back(rect);
    }
    // Without a lower bound, a packer that places almost nothing would pass too.
    EXPECT_GT(placed.size(), 70u);
  }
}

namespace {

std::vector<uint8_t> Ccz(std::vector<uint8_t> content, uint32_t length, uint8_t type = 0, uint8_t version = 2) {
  std::vector<uint8_t> file{'C', 'C', 'Z', '!', 0, type, 0, version, 0, 0, 0, 0};
  // The claimed length is written highest byte first and need not match the content, so tests can
  // make the two disagree.
  for (int shift : {24, 16, 8, 0}) file.push_back(uint8_t(length >> shift));
  auto size = compressBound(content.size());
  file.resize(16 + size);
  compress(file.data() + 16, &size, content.data(), content.size());
  file.resize(16 + size);
  return file;
}

std::vector<uint8_t> Pvr(std::initializer_list<std::pair<int, uint32_t>> words, size_t pixels) {
  std::vector<uint8_t> file(52 + pixels);
  for (auto [index, word] : words) std::memcpy(file.data() + index * 4, &word, 4);
  return Ccz(file, uint32_t(file.size()));
}

}  // namespace

TEST(CompressedTexture, ReadsItsContainer) {
  EXPECT_EQ(DecompressCCZ(Ccz({1, 2, 3}, 5)), (std::vector<uint8_t>{1, 2, 3, 0, 0}));
  EXPECT_THROW(DecompressCCZ(Ccz({1}, 1, 1)), Error);
  EXPECT_THROW(DecompressCCZ(Ccz({1}, 1, 0, 3)), Error);
  EXPECT_THROW(DecompressCCZ(Ccz({1}, 0xFFFFFFFF)), Error);
  auto broken = Ccz({1, 2, 3}, 3);
  // Byte 18 is the first after the 16 of the header and the 2 that open a zlib stream. 0xFF there
  // names a block type that deflate does not have.
  broken[18] = 0xFF;
  EXPECT_THROW(DecompressCCZ(broken), Error);
}

TEST(CompressedTexture, ChecksTheHeaderAgainstTheFile) {
  constexpr uint32_t legacy = 0x21525650, version3 = 0x03525650;
  // This layout has height and width in words 1 and 2: 3 by 2 at 4 bytes a pixel makes 24.
  auto texture = PVRImporter::Load(Pvr({{0, 999}, {1, 2}, {2, 3}, {11, legacy}}, 24));
  EXPECT_EQ(texture.Width, 3);
  EXPECT_EQ(texture.Height, 2);
  EXPECT_EQ(texture.Pixels().size(), 24u);
  // Word 12 is the length of extra data before the pixels: 52 + 15 = 67, which leaves 4 of the 19
  // bytes for the one pixel.
  EXPECT_EQ(PVRImporter::Load(Pvr({{0, version3}, {6, 1}, {7, 1}, {12, 15}}, 19)).DataOffset, 67u);
  EXPECT_THROW(PVRImporter::Load(Pvr({}, 24)), Error);
  // 2^31 by 2^31 by 4 bytes is 2^64, which wraps to 0 in 64 bits and would seem to fit.
  EXPECT_THROW(PVRImporter::Load(Pvr({{1, 0x80000000}, {2, 0x80000000}, {11, legacy}}, 24)), Error);
  // Added to 52 in 32 bits, this length would wrap round to 36.
  EXPECT_THROW(PVRImporter::Load(Pvr({{0, version3}, {6, 1}, {7, 1}, {12, 0xFFFFFFF0}}, 24)), Error);
}

TEST(CompressedTexture, CopiesRectanglesWithinBothSides) {
  std::vector<uint8_t> source(64), target(16);
  for (size_t i = 0; i < source.size(); ++i) source[i] = uint8_t(i);
  // Rows are 16 bytes, 4 pixels of 4. The rectangle starts at 1 * 16 + 1 * 4 = 20 and takes 8
  // bytes, then 8 more from 36.
  CopyTexture(source, 16, {1, 1, 2, 2}, target, 8, {0, 0});
  EXPECT_EQ(target, (std::vector<uint8_t>{20, 21, 22, 23, 24, 25, 26, 27, 36, 37, 38, 39, 40, 41, 42, 43}));
  // Columns 3 and 4 pass the end of a row of 4, although the bytes would still lie inside the
  // buffer.
  EXPECT_THROW(CopyTexture(source, 16, {3, 1, 2, 2}, target, 8, {0, 0}), Error);
  EXPECT_THROW(CopyTexture(source, 16, {1, 1, 2, 2}, target, 8, {0, 1}), Error);
  EXPECT_THROW(CopyTexture(source, 16, {0, 0x7FFFFFFF, 1, 2}, target, 8, {0, 0}), Error);
}

TEST(TexturePackerParser, ReadsFrames) {
  // A missing number, as in {10,}, reads as 0, but the space in {{1, 2},{3,4}} leaves the whole
  // frame empty. An entry that is no dict is passed over.
  auto sprites = TexturePackerParser::Parse(R"(<?xml version="1.0"?><!DOCTYPE plist SYSTEM "x.dtd">
    <plist version="1.0"><dict><key>format</key><integer>2</integer><!-- sheet --><key>frames</key><dict>
      <key>a.png</key><dict><key>frame</key><string>{{-2,.5},{10,}}</string><key>rotated</key><false/>
        <key>sourceScale</key><integer>2</integer></dict>
      <key>skipped</key><string>x</string>
      <key>b.png</key><dict><key>frame</key><string>{{1, 2},{3,4}}</string><key>offset</key><string>{3,4}</string>
        <key>sourceScale</key><string>x</string></dict>
    </dict></dict></plist>)");
  ASSERT_EQ(sprites.size(), 2u);
  EXPECT_EQ(sprites[0].Name, "a.png");
  EXPECT_EQ(sprites[0].Frame, (Rect{-2, 0.5f, 10, 0}));
  EXPECT_EQ(sprites[0].SourceScale, 2);
  EXPECT_EQ(sprites[1].Frame, Rect());
  EXPECT_EQ(sprites[1].Offset, (Vector2{3, 4}));
  EXPECT_EQ(sprites[1].SourceScale, 0);
  for (auto other : {"", "<x/>", "<plist><array/></plist>", "<plist><dict><key>frames</key><string/></dict></plist>"}) {
    EXPECT_TRUE(TexturePackerParser::Parse(other).empty()) << other;
  }
}

}  // namespace Vaziza
