/*
 * Decodes a WebP animation frame by frame into one buffer that is used again for each frame. If
 * the constructor gives up, there is no decoder and GetNextFrame returns nothing from the start.
 */
#include "content/AnimatedWebPDecoder.h"

#include <webp/demux.h>

namespace Vaziza {

namespace {

constexpr int64_t MaxPixels = 1 << 26;  // the file says how many it has

}  // namespace

AnimatedWebPDecoder::AnimatedWebPDecoder(std::vector<uint8_t> file)
    : _file(std::move(file)), _decoder(nullptr, WebPAnimDecoderDelete) {
  int width = 0, height = 0;
  // Multiplied in 64 bits, as the product of two ints could overflow. 8192 x 8192 is exactly the
  // limit and still passes.
  if (!WebPGetInfo(_file.data(), _file.size(), &width, &height) || int64_t(width) * height > MaxPixels) return;
  WebPAnimDecoderOptions options;
  if (!WebPAnimDecoderOptionsInit(&options)) return;
  options.color_mode = MODE_RGBA;
  options.use_threads = 1;
  // This refers to the bytes in _file without copying them, so _file must stay unchanged while the
  // decoder lives.
  WebPData data{_file.data(), _file.size()};
  _decoder.reset(WebPAnimDecoderNew(&data, &options));
  if (_decoder) _size = {width, height};
}

std::optional<AnimatedWebPDecoder::Frame> AnimatedWebPDecoder::GetNextFrame() {
  if (!_decoder || !WebPAnimDecoderHasMoreFrames(_decoder.get())) return std::nullopt;
  uint8_t* canvas = nullptr;
  int timestamp = 0;
  if (!WebPAnimDecoderGetNext(_decoder.get(), &canvas, &timestamp)) return std::nullopt;
  // Into memory of our own: the decoder draws the next frame over its canvas.
  size_t row = static_cast<size_t>(_size.x) * 4;
  _pixels.resize(row * _size.y);
  // Turns the picture over: canvas row 0 goes to the last row of _pixels.
  for (int y = 0; y < _size.y; ++y) std::copy_n(canvas + y * row, row, _pixels.end() - (y + 1) * row);
  return Frame{_pixels, timestamp};
}

}  // namespace Vaziza
