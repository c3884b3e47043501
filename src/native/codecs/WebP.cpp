/*
 * Decodes WebP data, still or animated, into RGBA pictures, one for each call of Next. The
 * constructor reads the header and, for an animation, the number of frames; the pixels and the
 * animation decoder come with the first Next, and later calls use them again. The reader keeps a
 * view of the bytes instead of a copy, so they must outlive it.
 */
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
    if (!features.has_animation) return;
    WebPData data{file.data(), file.size()};
    std::unique_ptr<WebPDemuxer, decltype(&WebPDemuxDelete)> parts(WebPDemux(&data), WebPDemuxDelete);
    if (!parts) throw Error("Invalid WebP animation");
    frameCount = int(WebPDemuxGetI(parts.get(), WEBP_FF_FRAME_COUNT));
    _moves = true;
  }

  const Picture& Next(int, int) override {
    if (!_picture.rgba) {  // not before: a reader may be asked for the size alone
      _picture = Picture(width, height);
      WebPData data{_file.data(), _file.size()};
      if (_moves) _frames.reset(WebPAnimDecoderNew(&data, nullptr));
      if (_moves && !_frames) throw Error("Invalid WebP animation");
    }
    // A still picture is decoded anew on each call, into rows of width * 4 bytes without padding.
    if (!_moves) {
      if (!WebPDecodeRGBAInto(_file.data(), _file.size(), _picture.rgba.get(), _picture.SizeInBytes(), width * 4)) {
        throw Error("Invalid WebP data");
      }
      return _picture;
    }
    uint8_t* rgba;
    int end;
    if (!WebPAnimDecoderGetNext(_frames.get(), &rgba, &end)) throw Error("Invalid WebP frame");
    // The decoder tells when a frame ends, counted from the start: ends of 100 and 250 give
    // durations of 100 and 150.
    duration = end - std::exchange(_end, end);
    // The decoder owns these pixels and overwrites them with later frames, hence the copy.
    std::memcpy(_picture.rgba.get(), rgba, _picture.SizeInBytes());
    return _picture;
  }

 private:
  struct Delete {
    void operator()(WebPAnimDecoder* frames) const { WebPAnimDecoderDelete(frames); }
  };

  std::span<const uint8_t> _file;
  bool _moves = false;
  std::unique_ptr<WebPAnimDecoder, Delete> _frames;
  int _end = 0;
  Picture _picture;
};

}  // namespace

std::unique_ptr<PictureReader> OpenWebP(std::span<const uint8_t> file) { return std::make_unique<WebPReader>(file); }

}  // namespace Vaziza::Codecs
