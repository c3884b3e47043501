/*
 * Checks loading, scaling, cropping and encoding of pictures and the playing of GIFs, with tiny
 * files whose colours tell which part ended up where. Results are held by Loaded, whose At counts
 * rows from the top. Lossless files are compared exactly, the JPEG through Near.
 */
#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;

namespace {

// JPEG alters colours slightly, so each channel may be off by up to 11; alpha must match.
bool Near(Color32 a, Color32 b) {
  return std::abs(a.r - b.r) < 12 && std::abs(a.g - b.g) < 12 && std::abs(a.b - b.b) < 12 && a.a == b.a;
}

}  // namespace

TEST(Pictures, ComeBottomRowFirstWithStraightAlpha) {
  Loaded image = Load(Png);
  ASSERT_EQ(image.Size(), (Vector2Int{3, 2}));
  EXPECT_EQ(image->frameDurations, nullptr);
  // Read without At, which would hide the order of rows: memory starts with the lower left pixel,
  // yellow.
  EXPECT_EQ((Color32{image->rgba[0], image->rgba[1], image->rgba[2], image->rgba[3]}), (Color32{255, 255, 0, 255}));
  EXPECT_EQ(image.At(0, 0), Red);
  EXPECT_EQ(image.At(2, 0), Blue);
  // Multiplied by its alpha, this cyan would be 0, 128, 128.
  EXPECT_EQ(image.At(1, 1), (Color32{0, 255, 255, 128}));
}

TEST(Pictures, PhotosStandUpright) {
  for (Vector2Int size : {Vector2Int{8, 16}, {4, 8}}) {  // the smaller one is decoded smaller
    Loaded image = Load(TurnedJpeg, size.x, size.y, ImageResizeMode::ScaleToFit);
    ASSERT_EQ(image.Size(), size);
    // A quarter turn clockwise brings the stored left side, red, to the top and the darker lower
    // half to the left.
    EXPECT_TRUE(Near(image.At(size.x - 1, 0), {240, 0, 0, 255}));
    EXPECT_TRUE(Near(image.At(0, 0), {120, 0, 0, 255}));
    EXPECT_TRUE(Near(image.At(size.x - 1, size.y - 1), {0, 0, 240, 255}));
  }
}

TEST(Pictures, AreScaledAndCroppedToTheSizeWanted) {
  using enum ImageResizeMode;
  using Area = ImageCropArea;
  // Scaling comes first, then the area crops. ScaleToFitHeight to 1 x 8 halves the picture to 4 x
  // 8 and, unless the area is Full, keeps one of the 4 columns. Without allowUpscale the factor
  // stays at 1 or below; -1 or 0 sets no limit.
  struct {
    ImageResizeMode mode;
    Area area;
    Vector2Int wanted;
    bool allowUpscale;
    Vector2Int size;
  } cases[] = {  // of a picture of 8 x 16
      {None, Area::Center, {2, 2}, true, {8, 16}},
      {ScaleToFit, Area::Center, {4, 4}, false, {2, 4}},
      {ScaleToFit, Area::Center, {32, 32}, false, {8, 16}},
      {ScaleToFit, Area::Center, {32, 32}, true, {16, 32}},
      {ScaleToFit, Area::Center, {4, -1}, false, {4, 8}},
      {ScaleToFit, Area::Center, {0, 0}, true, {8, 16}},
      {ScaleToFitWidth, Area::Full, {4, 4}, false, {4, 8}},
      {ScaleToFitWidth, Area::Top, {4, 4}, false, {4, 4}},
      {ScaleToFitHeight, Area::Full, {1, 8}, false, {4, 8}},
      {ScaleToFitHeight, Area::Center, {1, 8}, false, {1, 8}},
      {ScaleToFill, Area::Center, {4, 4}, false, {4, 4}},
      {ScaleToFill, Area::Center, {16, 16}, false, {8, 16}},
      {ScaleToFit, Area::Full, {1, 1}, false, {1, 1}},
  };
  for (auto& [mode, area, wanted, allowUpscale, size] : cases) {
    EXPECT_EQ(Load(TurnedJpeg, wanted.x, wanted.y, mode, area, allowUpscale).Size(), size)
        << int(mode) << ' ' << wanted.x;
  }

  // Red above blue, bright on the right.
  auto crop = [](Area area) { return Load(TurnedJpeg, 4, 4, ScaleToFill, area).At(3, 0); };
  // Filling 4 x 4 scales to 4 x 8, so only rows are cut off: top or bottom decides the colour,
  // left or right changes nothing.
  EXPECT_TRUE(Near(crop(Area::Top), {240, 0, 0, 255}));
  EXPECT_TRUE(Near(crop(Area::TopRight), {240, 0, 0, 255}));
  EXPECT_TRUE(Near(crop(Area::BottomLeft), {0, 0, 240, 255}));
  Loaded left = Load(TurnedJpeg, 4, 16, ScaleToFitHeight, Area::Left),
         right = Load(TurnedJpeg, 4, 16, ScaleToFitHeight, Area::Right);
  // These are columns 3 and 4 of the 8, on either side of the middle, so a crop reaching past it
  // would show the other shade.
  EXPECT_TRUE(Near(left.At(3, 0), {120, 0, 0, 255}));
  EXPECT_TRUE(Near(right.At(0, 0), {240, 0, 0, 255}));
}

TEST(Pictures, MovingOnesBringAllFrames) {
  Loaded image = Load(MovingWebP, 100, 100, ImageResizeMode::ScaleToFit, ImageCropArea::Full, true);
  ASSERT_EQ(image.Size(), (Vector2Int{4, 2}));  // never enlarged
  ASSERT_EQ(image->frameCount, 2);
  EXPECT_EQ(image->frameDurations[0], 70);
  EXPECT_EQ(image->frameDurations[1], 30);
  EXPECT_EQ(image.At(0, 0, 0), Red);
  EXPECT_EQ(image.At(0, 0, 1), Blue);
  EXPECT_EQ(image.At(0, 1, 1), Green);
}

TEST(Pictures, AreEncodedWithinTheSizeAllowed) {
  // The limit holds for the longer side: 16 becomes 8, and 8 becomes 4 to keep the shape.
  for (auto [maxSize, size] : {std::pair(-1, Vector2Int{8, 16}), {8, Vector2Int{4, 8}}}) {
    EncodedImage* encoded = EncodeImage(TurnedJpeg.data(), TurnedJpeg.size(), maxSize, ImageEncoding::WebP);
    ASSERT_TRUE(encoded);
    Loaded again =
        ImageLoadSized(encoded->data, encoded->size, -1, -1, ImageResizeMode::None, ImageCropArea::Full, false);
    EXPECT_EQ(again.Size(), size);
    EncodeFree(encoded);
  }
  EXPECT_EQ(EncodeImage(Zip.data(), Zip.size(), 8, ImageEncoding::WebP), nullptr);
  EncodeFree(nullptr);
}

TEST(Pictures, GifFramesAreComposed) {
  // The picture stays; a frame that vanishes; one that leaves a hole; an interlaced one reaching over the edge.
  GifFrame frames[] = {{0, 0, 2, 3, "112233"},
                       {0, 0, 2, 1, "03", 3},
                       {0, 1, 2, 1, "11", 2, 0},
                       {1, 0, 2, 3, "102030", 1, 7, true}};
  Bytes file = Gif(2, 3, frames);
  ASSERT_EQ(GetGifFrameCount(file.data(), file.size()), 4);
  GifReader* gif = GifOpen(file.data(), file.size());
  constexpr Color32 Nothing{0, 0, 0, 0};
  // The second frame's '0' lets red through, and afterwards the top row is red again. The third
  // has delay 0, shown as 100 ms, and leaves row 1 empty. The last begins at column 1, so its
  // second column falls outside; its rows are stored as 0, 2, 1, and column 1 reads red, blue,
  // green from the top.
  struct {
    int duration;
    Color32 pixels[6];
  } shown[] = {{50, {Red, Red, Green, Green, Blue, Blue}},
                {50, {Red, Blue, Green, Green, Blue, Blue}},
                {100, {Red, Red, Red, Red, Blue, Blue}},
                {70, {Red, Red, Nothing, Blue, Blue, Green}}};
  for (int i = 0; i < 9; ++i) {  // twice round
    auto& expected = shown[i % 4];
    // A frame decoded by its number must look the same as when the file is played up to it.
    Loaded next = GifNextFrame(gif), single = DecodeGifFrame(file.data(), file.size(), i % 4);
    for (const Loaded* image : {&next, &single}) {
      ASSERT_EQ(image->Size(), (Vector2Int{2, 3}));
      EXPECT_EQ((*image)->frameDurations[0], expected.duration);
      for (int pixel = 0; pixel < 6; ++pixel) {
        EXPECT_EQ(image->At(pixel % 2, pixel / 2), expected.pixels[pixel]) << i << ' ' << pixel;
      }
    }
  }
  GifClose(gif);
  EXPECT_EQ(DecodeGifFrame(file.data(), file.size(), 4), nullptr);
  EXPECT_EQ(GetGifFrameCount(Png.data(), Png.size()), 0);
  // Drops the trailer, the end mark of the data and 3 of the 4 bytes of pixel data.
  file.resize(file.size() - 5);  // in the middle of the last frame
  EXPECT_EQ(GetGifFrameCount(file.data(), file.size()), 3);
}

TEST(Pictures, CutOffOrOversizedFilesAreNone) {
  for (const Bytes& file : {Png, TurnedJpeg, MovingWebP}) {
    for (size_t length : {size_t(0), size_t(3), size_t(20), file.size() / 2, file.size() - 20}) {
      EXPECT_FALSE(Load(Bytes(file.begin(), file.begin() + long(length)))) << length;
    }
  }
  EXPECT_EQ(ImageLoadSized(nullptr, 0, -1, -1, ImageResizeMode::None, ImageCropArea::Full, false), nullptr);
  // A file of under a hundred bytes whose picture would need 65535 * 65535 * 4 bytes, about 17 GB.
  EXPECT_FALSE(Load(Gif(65535, 65535, std::array{GifFrame{0, 0, 1, 1, "1"}})));
  EXPECT_FALSE(Load(Png, 1 << 30, 1 << 30, ImageResizeMode::ScaleToFill, ImageCropArea::Full, true));
}

}  // namespace Vaziza
