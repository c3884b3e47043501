/*
 * Makes photos and short films in a temporary folder, has them cropped, shrunk, turned or trimmed,
 * and judges the results by size, duration, rotation and a few pixels. Written pictures are
 * decoded again with ReadFirst, and in a Picture y counts from the bottom, so blue, which is
 * below, lies at small y. Colours are compared loosely because some of the formats lose detail.
 * Where something fails or is cancelled, an error has to come and no output may remain.
 */
#include "engine/TestMovie.h"
#include "engine/graphics/Picture.h"
#include "engine/video/MediaInput.h"
#include "engine/video/MediaProcessor.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

struct MediaTest : testing::Test {
  TemporaryFolder folder;
  std::string Path(std::string_view name) { return folder.path / name; }

  Picture ReadFirst(const std::string& file) {
    MediaInput input(file);
    auto* stream = input.Find(AVMEDIA_TYPE_VIDEO);
    MediaDecoder decoder(*stream);
    Media<AVPacket> packet(av_packet_alloc());
    Picture picture;
    auto take = [&](AVFrame& frame) { picture = PictureConverter(*stream).Convert(frame); };
    input.Read(*packet);
    decoder.Decode(packet.get(), take);
    // Null flushes the decoder. One that works with a delay hands out its picture only now, so
    // both calls need the same receiver.
    decoder.Decode(nullptr, take);
    return picture;
  }

  // Red at the top left, green at the top right, blue below.
  std::string Photo(int width, int height) {
    Picture picture{width, height, {}};
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        picture.pixels.push_back(y < height / 2 ? Color32{0, 0, 250} : x < width / 2 ? Color32{250} : Color32{0, 250});
      }
    }
    // FFmpeg takes %d in the names of pictures as a place for a number. Here it has to remain part
    // of the name, as does the space.
    picture.WritePng(Path("%d photo.png"));
    return Path("%d photo.png");
  }
};

// The differences of the three channels are added up: 10 in each passes, whereas red instead of
// green makes 500. Alpha is not compared.
bool IsNear(Color32 a, Color32 b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 40; }

}  // namespace

TEST_F(MediaTest, CropsPhotosAndMakesThumbnails) {
  auto photo = Photo(1200, 800);
  auto facts = ReadMediaFacts(photo);
  EXPECT_EQ(std::pair(facts.width, facts.height), std::pair(1200, 800));
  EXPECT_EQ(facts.duration, std::nullopt);
  for (auto name : {"out.webp", "out.png", "out %d.jpg"}) {
    SCOPED_TRACE(name);
    // 200 + 900 goes beyond the height of 800, so 600 rows remain. Red and green meet at x = 600,
    // which is 100 in the result, between the two points looked at.
    ProcessPhoto(photo, Path(name), {500, 200, 200, 900});
    auto out = ReadFirst(Path(name));
    ASSERT_EQ(std::pair(out.width, out.height), std::pair(200, 600));
    EXPECT_TRUE(IsNear(out.At(50, 550), {250, 0, 0}));
    EXPECT_TRUE(IsNear(out.At(150, 550), {0, 250, 0}));
    EXPECT_TRUE(IsNear(out.At(50, 50), {0, 0, 250}));
  }
  WriteThumbnail(photo, Path("small.webp"));
  EXPECT_EQ(ReadMediaFacts(Path("small.webp")).width, 512);
  // Begins right at the edge, so nothing of the photo would be left.
  EXPECT_THROW(ProcessPhoto(photo, Path("none.webp"), {1200, 0, 10, 10}), MediaError);
  // Twenty bytes end within the header of a PNG.
  WriteFile(Path("broken.png"), ReadFile(photo).substr(0, 20));
  EXPECT_THROW(ProcessPhoto(Path("broken.png"), Path("none.webp"), {0, 0, 10, 10}), MediaError);
  EXPECT_FALSE(std::filesystem::exists(Path("none.webp")));
}

TEST_F(MediaTest, PicturesThatWouldFillTheMemoryAreRefused) {
  // The length is given because the text contains zeros and would end at the first of them.
  std::string gif("GIF89a\x71\x74\x20\x20\x81\0\0\0\0\0\xff\0\0\0\xff\0\0\0\xff"
                  ",\0\0\0\0\3\0\2\0\0\2\4\x8c\xb8\x50\x2b\0;", 43);
  WriteFile(Path("huge.gif"), gif);  // 29,809 x 8,224 pixels
  EXPECT_THROW(WriteThumbnail(Path("huge.gif"), Path("none.webp")), MediaError);
  // Only the size is replaced. That this one can be read shows that the other was refused for its
  // size and for nothing else.
  gif.replace(6, 4, "\3\0\2\0", 4);
  WriteFile(Path("small.gif"), gif);
  EXPECT_EQ(ReadMediaFacts(Path("small.gif")).width, 3);
}

TEST_F(MediaTest, TurnsPhotosUpright) {
  ProcessPhoto(Photo(64, 32), Path("lying.jpg"), {0, 0, 64, 32});
  auto jpeg = ReadFile(Path("lying.jpg"));
  // Says that it has to be turned clockwise by 90 degrees.
  std::string exif("\xff\xe1\0\x22" "Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0", 36);
  // The note goes right behind the two bytes that begin a JPEG, and the rest follows unchanged.
  WriteFile(Path("turned.jpg"), jpeg.substr(0, 2) + exif + jpeg.substr(2));
  auto facts = ReadMediaFacts(Path("turned.jpg"));
  // Facts tell the size as it is seen, already turned. The quarter turn clockwise is counted the
  // other way round, hence 270.
  EXPECT_EQ(std::pair(facts.width, facts.height), std::pair(32, 64));
  EXPECT_EQ(facts.rotation, 270);
  ProcessPhoto(Path("turned.jpg"), Path("upright.png"), {0, 0, 32, 64});
  auto upright = ReadFirst(Path("upright.png"));
  ASSERT_EQ(std::pair(upright.width, upright.height), std::pair(32, 64));
  // Turning clockwise brings the left to the top and the bottom to the left: red moves to the top
  // right, green to the bottom right and blue to the left.
  EXPECT_TRUE(IsNear(upright.At(24, 56), {250, 0, 0}));
  EXPECT_TRUE(IsNear(upright.At(24, 8), {0, 250, 0}));
  EXPECT_TRUE(IsNear(upright.At(8, 32), {0, 0, 250}));
  // The pixels themselves have been turned. If the file still said so, it would be turned twice.
  EXPECT_EQ(ReadMediaFacts(Path("upright.png")).rotation, 0);
}

TEST_F(MediaTest, CropsVideosAndTrimsSound) {
  WriteFile(Path("movie.avi"), MakeMovie(10, true, 64, 32));
  EXPECT_NEAR(ReadMediaFacts(Path("movie.avi")).duration.value_or(0), 1, 0.01);
  ProcessVideo(Path("movie.avi"), Path("out.mp4"), {10, 0, 33, 16});
  auto facts = ReadMediaFacts(Path("out.mp4"));
  // Sides come out even: 33 becomes 32, and below the limit of 37 gives 36 with a height of 36 / 2
  // = 18.
  EXPECT_EQ(std::pair(facts.width, facts.height), std::pair(32, 16));
  EXPECT_NEAR(facts.duration.value_or(0), 1, 0.15);
  EXPECT_TRUE(IsNear(ReadFirst(Path("out.mp4")).At(5, 5), {0, 0, 0}));
  ProcessVideo(Path("movie.avi"), Path("small.mp4"), {0, 0, 64, 32}, {}, 37);
  facts = ReadMediaFacts(Path("small.mp4"));
  EXPECT_EQ(std::pair(facts.width, facts.height), std::pair(36, 18));

  for (auto name : {"out.wav", "out.m4a", "out.mp3", "out.ogg"}) {
    SCOPED_TRACE(name);
    // The source is a film, of which just the sound is taken.
    TrimAudio(Path("movie.avi"), Path(name), 0.5);
    EXPECT_NEAR(ReadMediaFacts(Path(name)).duration.value_or(0), 0.5, 0.15);
  }
  std::stop_source stop;
  // Stopped before it begins, so the order has to be noticed however short the work is.
  stop.request_stop();
  EXPECT_THROW(TrimAudio(Path("movie.avi"), Path("none.wav"), 1, stop.get_token()), OperationCancelled);
  EXPECT_FALSE(std::filesystem::exists(Path("none.wav")));
}

}  // namespace Vaziza::Engine
