#pragma once
#include "content/NativeImage.h"

namespace Vaziza {

// The frames of a GIF file, over and over. A worker decodes the next one while the last one is shown: two are in
// memory, however long the film is.
class GifDecoder {
 public:
  explicit GifDecoder(std::vector<uint8_t> file);

  // One frame with its duration. Throws for what is no GIF file, or is damaged. One call at a time.
  Task<NativeImage> GetNextFrameAsync();
  int FrameCount() const;  // 0 before the first frame

 private:
  struct State;
  Ref<State> _state;
};

}  // namespace Vaziza
