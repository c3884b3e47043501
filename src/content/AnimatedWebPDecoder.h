#pragma once

struct WebPAnimDecoder;

namespace Vaziza {

// Steps once through the frames of an animated WebP file. Any thread may use it, one at a time.
class AnimatedWebPDecoder {
 public:
  struct Frame {
    std::span<const uint8_t> pixels;  // rows for a texture, the bottom one first; they stay until the next call
    int timestamp;                    // when the frame ends, in milliseconds from the start
  };

  explicit AnimatedWebPDecoder(std::vector<uint8_t> file);
  Vector2Int Size() const { return _size; }  // none for what cannot be read
  std::optional<Frame> GetNextFrame();       // none after the last one

 private:
  std::vector<uint8_t> _file;
  std::unique_ptr<WebPAnimDecoder, void (*)(WebPAnimDecoder*)> _decoder;
  Vector2Int _size;
  std::vector<uint8_t> _pixels;
};

}  // namespace Vaziza
