#include <webp/decode.h>
#include <webp/demux.h>

#include "native/codecs/Picture.h"

namespace Vaziza::Codecs {

namespace {

class WebPReader : public PictureReader {
 public:
  explicit WebPReader(std::span<const uint8_t> file) : _file(file) {
    WebPBitstreamFeatures features;
    if (WebPGetFeatures(file.data(), file.size(), &features) != VP8_STATUS_OK) throw Error("Invalid WebP header");
    width = features.width;
    height = features.height;
    _picture = Picture(width, height);
    if (!features.has_animation) return;
    WebPData data{file.data(), file.size()};
    _frames.reset(WebPAnimDecoderNew(&data, nullptr));
    WebPAnimInfo info;
    if (!_frames || !WebPAnimDecoderGetInfo(_frames.get(), &info)) throw Error("Invalid WebP animation");
    frameCount = int(info.frame_count);
  }

  const Picture& Next(int, int) override {
    if (!_frames) {
      if (!WebPDecodeRGBAInto(_file.data(), _file.size(), _picture.rgba.get(), _picture.SizeInBytes(), width * 4)) {
        throw Error("Invalid WebP data");
      }
      return _picture;
    }
    uint8_t* rgba;
    int end;
    if (!WebPAnimDecoderGetNext(_frames.get(), &rgba, &end)) throw Error("Invalid WebP frame");
    duration = end - std::exchange(_end, end);
    std::memcpy(_picture.rgba.get(), rgba, _picture.SizeInBytes());
    return _picture;
  }

 private:
  struct Delete {
    void operator()(WebPAnimDecoder* frames) const { WebPAnimDecoderDelete(frames); }
  };

  std::span<const uint8_t> _file;
  std::unique_ptr<WebPAnimDecoder, Delete> _frames;
  int _end = 0;
  Picture _picture;
};

}  // namespace

std::unique_ptr<PictureReader> OpenWebP(std::span<const uint8_t> file) { return std::make_unique<WebPReader>(file); }

}  // namespace Vaziza::Codecs
