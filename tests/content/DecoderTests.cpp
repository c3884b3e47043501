#include <random>

#include "content/AnimatedWebPDecoder.h"
#include "content/ContentFixture.h"
#include "content/GifDecoder.h"
#include "content/ImageUtils.h"
#include "content/LayeredSvg.h"
#include "content/Lzma.h"
#include "content/MediaMetadata.h"
#include "content/NativeZipArchive.h"
#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;

class GifTest : public ContentFixture {};

TEST_F(GifTest, RepeatsItsFramesAndFailsForWhoeverWaits) {
  GifDecoder gif(
      Gif(1, 1, std::array{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}, GifFrame{0, 0, 1, 1, "3", 1, 9}}));
  std::vector<Color32> colors;
  for (int i = 0; i < 4; ++i) {
    auto frame = Await([&] { return gif.GetNextFrameAsync(); });
    auto pixel = frame.Frame(0);
    colors.push_back({pixel[0], pixel[1], pixel[2], pixel[3]});
    EXPECT_EQ(frame.FrameDurations(), std::vector{i == 2 ? 90 : 50});
  }
  EXPECT_EQ(colors, (std::vector{Red, Green, Blue, Red}));
  EXPECT_EQ(gif.FrameCount(), 3);

  GifDecoder none({1, 2, 3});
  EXPECT_THROW(Await([&] { return none.GetNextFrameAsync(); }), InvalidDataException);
  auto cut = Gif(9, 9, std::array{GifFrame{0, 0, 1, 1, "1"}, GifFrame{0, 0, 1, 1, "2"}});
  cut.resize(cut.size() - 12);
  GifDecoder damaged(cut);  // dropped while its next frame fails: nobody is told
  Await([&] { return damaged.GetNextFrameAsync(); });
}

TEST(AnimatedWebP, StepsOnceThroughItsFrames) {
  AnimatedWebPDecoder webp(MovingWebP);
  EXPECT_EQ(webp.Size(), (Vector2Int{4, 2}));
  std::vector<int> times;
  Color32 bottomLeft;
  while (auto frame = webp.GetNextFrame()) {
    times.push_back(frame->timestamp);
    bottomLeft = {frame->pixels[0], frame->pixels[1], frame->pixels[2], frame->pixels[3]};
  }
  EXPECT_EQ(times, (std::vector{70, 100}));
  EXPECT_EQ(bottomLeft, Green);

  auto huge = MovingWebP;  // says that it has 16384 x 16384 pixels
  huge[24] = huge[27] = 0xFF;
  huge[25] = huge[28] = 0x3F;
  for (auto& file : {huge, Bytes{1, 2, 3}, Bytes()}) {
    AnimatedWebPDecoder none(file);
    EXPECT_EQ(none.Size(), Vector2Int());
    EXPECT_FALSE(none.GetNextFrame());
  }
}

TEST(NativeZipArchive, ReadsWhatIsThere) {
  NativeZipArchive archive(Zip), none((Bytes()));
  EXPECT_EQ(archive.ReadAllText("a/b.txt"), std::string(56, 'a'));
  EXPECT_EQ(archive.ReadAllBytes("empty"), Bytes());
  EXPECT_EQ(archive.ReadAllBytes("missing"), std::nullopt);
  EXPECT_EQ(none.ReadAllText("empty"), std::nullopt);
}

TEST(ImageUtils, MakesPicturesSmallEnoughToSend) {
  auto small = NativeImage::Load(ImageUtils::Encode(TurnedJpeg, ImageEncoding::WebP, 8));
  EXPECT_EQ(small.Width(), 4);
  EXPECT_EQ(small.Height(), 8);
  for (auto& [bytes, message] : std::map<Bytes, std::string>{
           {{1, 2, 3}, "Image is null or empty"},
           {{1, 2, 3, 0xAB}, "Failed to encode image: bytes:4 fourcc:010203AB: maxSize:8 encoding:WebP"}}) {
    try {
      ImageUtils::Encode(bytes, ImageEncoding::WebP, 8);
      ADD_FAILURE();
    } catch (const InvalidDataException& error) {
      EXPECT_EQ(error.Message(), message);
    }
  }
}

TEST(LayeredSvg, DrawsEachLayerInItsOwnColours) {
  auto page = [](std::string_view shapes) {
    return std::make_shared<Vaziza::Svg>(fmt::format(R"(<svg viewBox="0 0 40 1"><!--4.0-->{}</svg>)", shapes));
  };
  // More colours than any fixed room for them would hold.
  std::string dots;
  for (int i = 0; i < 40; ++i) {
    dots += fmt::format(R"(<rect x="{}" width="1" height="1" fill="#0000{:02x}"/>)", i, i + 1);
  }
  auto many = page(dots), one = page(R"(<rect width="1" height="1" fill="#FF0000"/>)");
  LayeredSvg picture;
  auto& ground = picture.AddLayer(many);
  auto& corner = picture.AddLayer(one);
  for (int i = 0; i < 40; ++i) ground.ReplaceColor({0, 0, uint8_t(i + 1)}, {0, uint8_t(200 + i), 0});
  corner.ReplaceColor(Red, Green).ReplaceColor(Red, Blue);
  EXPECT_EQ(corner.palette.size(), 1u);
  auto image = picture.Rasterize(40, 1, 1, 0);
  auto pixels = image.Frame(0);
  EXPECT_EQ(pixels[2], 255);
  for (int i = 1; i < 40; ++i) EXPECT_EQ(pixels[i * 4 + 1], 200 + i);
  EXPECT_THROW(Vaziza::Svg("no art"), InvalidDataException);
  EXPECT_THROW(picture.AddLayer(nullptr), Error);
}

TEST(MediaMetadata, TellsKindsAndRotationsApart) {
  using enum MediaMetadata::MediaType;
  auto type = [](std::string_view id, float duration) {
    return MediaMetadata::MakeMetadata(id, 1, 1, {}, duration).Type;
  };
  EXPECT_EQ(type("clip.gif", 3), Gif);
  EXPECT_EQ(type("clip", 0.05f), Image);
  EXPECT_EQ(type("clip", 0.051f), Video);
  EXPECT_EQ(MediaMetadata::MakeRotation(450), MediaRotation::Clockwise90);
  EXPECT_EQ(MediaMetadata::MakeRotation(-90), MediaRotation::Clockwise270);
  EXPECT_EQ(MediaMetadata::MakeRotation(45), MediaRotation::None);
  EXPECT_EQ(MediaMetadata::MakeRotation({}), MediaRotation::Unknown);
}

// Whatever the bytes are, nothing crashes, hangs or takes all memory. tests/native does the same to the codecs.
TEST(ContentMutations, NoDecoderFails) {
  constexpr int Rounds = 300;  // for each kind of file; more of them when a decoder changes
  struct {
    Bytes file;
    void (*decode)(const Bytes&);
  } kinds[] = {{MovingWebP,
                [](const Bytes& file) {
                  AnimatedWebPDecoder webp(file);
                  for (int i = 0; i < 5 && webp.GetNextFrame(); ++i) {
                  }
                }},
               {FromHex("5d00008000ffffffffffffffff00341949ee8de94f7f35c5a3ffff78a40000"), [](const Bytes& file) {
                  size_t size = 0;
                  LzmaDecoder lzma([&](std::string_view bytes) { size += bytes.size(); });
                  try {
                    lzma.Write({reinterpret_cast<const char*>(file.data()), file.size()});
                    lzma.Finish();
                  } catch (const InvalidDataException&) {
                  }
                }}};
  std::minstd_rand random(1);
  for (auto& [original, decode] : kinds) {
    decode(original);
    for (int round = 0; round < Rounds; ++round) {
      Bytes file = original;
      for (size_t i = 0, count = 1 + random() % 4; i < count; ++i) file[random() % file.size()] = uint8_t(random());
      if (random() % 8 == 0) file.resize(random() % file.size());
      decode(file);
    }
  }
}

}  // namespace Vaziza
