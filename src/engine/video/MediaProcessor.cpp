/*
 * Makes changed copies of media files: a cropped and smaller picture, a cropped video, a shortened
 * sound. Packets go from MediaInput through ForEachPacket to a MediaDecoder, whose frames a small
 * handler passes on. ReadFirst tells the upright size from a decoded picture, and Limit fits the
 * wanted crop into it before a MediaOutput is opened. Each MediaOutput ends with Finish, and an
 * exception before that leaves no file.
 */
#include "engine/video/MediaProcessor.h"

#include <filesystem>

#include "engine/video/MediaOutput.h"

namespace Vaziza::Engine {

namespace {

// About 67 million pixels, four times what MediaDecoder takes by default; at 16 bytes each they
// come to 1 GiB.
constexpr int64_t LargestPhoto = 1 << 26;  // pixels: each takes up to 16 bytes while it is made smaller
constexpr int ThumbnailSize = 512;

// The handler returns false to end early. The packet is emptied after each turn, as the next Read
// fills it anew.
void ForEachPacket(MediaInput& input, std::stop_token stop, const std::function<bool(const AVPacket&)>& handler) {
  Media<AVPacket> packet(av_packet_alloc());
  while (input.Read(*packet)) {
    if (stop.stop_requested()) throw OperationCancelled();
    if (!handler(*packet)) return;
    av_packet_unref(packet.get());
  }
}

// The first picture, or none in what is sound alone.
struct First {
  Picture picture;
  int turns = 0;
};
std::optional<First> ReadFirst(MediaInput& input) {
  auto* stream = input.Find(AVMEDIA_TYPE_VIDEO);
  if (!stream) return std::nullopt;
  MediaDecoder decoder(*stream, LargestPhoto);
  PictureConverter converter(*stream);
  std::optional<First> first;
  auto take = [&](AVFrame& frame) {
    if (!first) first = First{converter.Convert(frame), QuarterTurns(*stream, &frame)};
  };
  ForEachPacket(input, {}, [&](const AVPacket& packet) {
    decoder.Decode(&packet, take);
    return !first;
  });
  // A decoder may hold a picture back until it is told that nothing more comes, even if it is the
  // only one.
  if (!first) decoder.Decode(nullptr, take);
  return first;
}

// The sums are made in 64 bits, so that x + width cannot overflow. {-10, 20, 100, 50} in 80 x 60
// becomes {0, 20, 80, 40}; a negative size or a place outside leaves nothing and throws.
RectInt Limit(std::optional<RectInt> asked, int width, int height) {
  auto crop = asked.value_or(RectInt{0, 0, width, height});
  int left = std::clamp(crop.x, 0, width), top = std::clamp(crop.y, 0, height);
  int64_t right = std::clamp<int64_t>(int64_t(crop.x) + crop.width, left, width);
  int64_t bottom = std::clamp<int64_t>(int64_t(crop.y) + crop.height, top, height);
  if (right == left || bottom == top) throw MediaError("Nothing of the picture would be left");
  return {left, top, static_cast<int>(right) - left, static_cast<int>(bottom) - top};
}

// At most 1, so nothing is enlarged: 512 for 2048 x 1024 gives 0.25. Limit has ruled out a side of
// 0.
double ScaleTo(int largest, RectInt crop) {
  return std::min(1.0, static_cast<double>(largest) / std::max(crop.width, crop.height));
}
int Scaled(int length, double scale) { return PictureConverter::Scaled(length, scale); }

void WritePicture(const std::string& from, const std::string& to, std::optional<RectInt> asked, int largest) {
  MediaInput input(from);
  auto first = ReadFirst(input);
  if (!first) throw MediaError("There is no picture in it");
  auto crop = Limit(asked, first->picture.width, first->picture.height);
  const double scale = ScaleTo(largest, crop);
  MediaOutput output(to);
  output.AddPictures(Scaled(crop.width, scale), Scaled(crop.height, scale));
  output.Write(first->picture, crop, 0);
  output.Finish();
}

}  // namespace

MediaFacts ReadMediaFacts(const std::string& file) {
  MediaInput input(file);
  MediaFacts facts;
  if (auto first = ReadFirst(input)) {
    facts.width = first->picture.width;
    facts.height = first->picture.height;
    // Turns that are needed become turns that were made: 1 gives 3 * 90 = 270, and 0 gives 4 % 4 =
    // 0.
    facts.rotation = (4 - first->turns) % 4 * 90;
  }
  if (!input.IsPhoto()) facts.duration = input.Duration();
  return facts;
}

void WriteThumbnail(const std::string& from, const std::string& to, std::optional<RectInt> crop) {
  WritePicture(from, to, crop, ThumbnailSize);
}

void ProcessPhoto(const std::string& from, const std::string& to, RectInt crop) {
  if (to.ends_with(".gif")) {
    std::filesystem::copy_file(from, to, std::filesystem::copy_options::overwrite_existing);
  } else {
    WritePicture(from, to, crop, std::numeric_limits<int>::max());
  }
}

void ProcessVideo(const std::string& from, const std::string& to, RectInt asked, std::stop_token stop, int largest) {
  MediaInput preview(from, stop);
  auto first = ReadFirst(preview);
  if (!first) throw MediaError("There is no picture in it");
  auto crop = Limit(asked, first->picture.width, first->picture.height);
  // Made smaller at once, as all that follows takes its time for each pixel.
  const double scale = ScaleTo(largest, crop);
  const int width = Scaled(first->picture.width, scale), height = Scaled(first->picture.height, scale);
  // At 0.5 a crop of {100, 0, 1000, 1000} in 1920 x 1080 becomes {50, 0, 500, 500} in 960 x 540.
  // Place and size are rounded apart and may reach a pixel too far, which the second Limit cuts
  // off.
  crop = Limit(RectInt{SaturateRounded<int>(crop.x * scale), SaturateRounded<int>(crop.y * scale),
                       Scaled(crop.width, scale), Scaled(crop.height, scale)}, width, height);

  // Opened anew, as ReadFirst has used up the first packets of the preview.
  MediaInput input(from, stop);
  auto* video = input.Find(AVMEDIA_TYPE_VIDEO);
  auto* audio = input.Find(AVMEDIA_TYPE_AUDIO);
  MediaDecoder pictures(*video);
  std::optional<MediaDecoder> sound;
  MediaOutput output(to);
  output.AddPictures(std::max(2, crop.width & ~1), std::max(2, crop.height & ~1));  // encoders want even sizes
  if (audio) {
    sound.emplace(*audio);
    output.AddSound(std::min(audio->codecpar->ch_layout.nb_channels, 2), audio->codecpar->sample_rate);
  }
  PictureConverter converter(*video, scale);
  auto takePicture = [&](AVFrame& frame) {
    auto picture = converter.Convert(frame);
    // The crop was made for the first picture's size; in a smaller one Write could read outside
    // the pixels, so pictures of another size are left out.
    bool fits = picture.width == width && picture.height == height;
    if (fits) output.Write(picture, crop, std::max(0.0, input.TimeOf(*video, frame)));
  };
  auto takeSound = [&](AVFrame& frame) { output.Write(frame, input.TimeOf(*audio, frame)); };
  ForEachPacket(input, stop, [&](const AVPacket& packet) {
    if (packet.stream_index == video->index) pictures.Decode(&packet, takePicture);
    if (audio && packet.stream_index == audio->index) sound->Decode(&packet, takeSound);
    return true;
  });
  pictures.Decode(nullptr, takePicture);
  if (audio) sound->Decode(nullptr, takeSound);
  output.Finish();
}

void TrimAudio(const std::string& from, const std::string& to, double mostSeconds, std::stop_token stop) {
  MediaInput input(from, stop);
  auto* audio = input.Find(AVMEDIA_TYPE_AUDIO);
  if (!audio) throw MediaError("There is no sound in it");
  MediaDecoder decoder(*audio);
  MediaOutput output(to);
  output.AddSound(std::min(audio->codecpar->ch_layout.nb_channels, 2), audio->codecpar->sample_rate);
  auto left = Saturate<int64_t>(mostSeconds * audio->codecpar->sample_rate);
  auto take = [&](AVFrame& frame) {
    // With 300 samples left a frame of 1024 passes on 300. After that frames come to 0 and are not
    // written, even those that the draining below still gives.
    frame.nb_samples = static_cast<int>(std::min<int64_t>(frame.nb_samples, left));
    left -= frame.nb_samples;
    if (frame.nb_samples) output.Write(frame, 0);
  };
  ForEachPacket(input, stop, [&](const AVPacket& packet) {
    decoder.Decode(&packet, take);
    return left > 0;
  });
  decoder.Decode(nullptr, take);
  output.Finish();
}

}  // namespace Vaziza::Engine
