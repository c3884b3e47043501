/*
 * Decodes a GIF frame by frame on worker threads and keeps one frame ahead. GetNextFrameAsync
 * takes the frame that the call before has set up, or starts one, and sets up the next before it
 * returns. File holds its reader without a lock, so calls have to come one after the other.
 */
#include "content/GifDecoder.h"

#include "content/IFileManager.h"
#include "core/Async.h"

namespace Vaziza {

namespace {

struct Frame {
  NativeImage image;
  std::exception_ptr error;  // for whoever asks for the frame, if anybody does
};

struct File {
  explicit File(std::vector<uint8_t> file) : bytes(std::move(file)) {}

  const std::vector<uint8_t> bytes;
  // Zero until the first decode; atomic because FrameCount may read it while a worker sets it.
  std::atomic<int> frameCount = 0;

  NativeImage DecodeNext() {
    if (!_reader) {
      frameCount = GetGifFrameCount(bytes.data(), bytes.size());
      _reader.reset(GifOpen(bytes.data(), bytes.size()));
      if (!_reader || frameCount < 1) throw InvalidDataException("Invalid GIF data: Unable to get frame count");
    }
    auto* frame = GifNextFrame(_reader.get());
    if (!frame) throw InvalidDataException(fmt::format("Invalid GIF data: Unable to decode frame {}", _index));
    // Serves only to name the frame in the error: with 3 frames it goes 0, 1, 2, 0.
    _index = (_index + 1) % frameCount;
    return NativeImage(frame);
  }

 private:
  std::unique_ptr<GifReader, decltype(&GifClose)> _reader{nullptr, GifClose};
  int _index = 0;
};

// The file stays until its frame is decoded, even if nobody wants that any more.
Task<Frame> Decode(Ref<File> file) {
  co_await Async::SwitchToWorkerThread();
  Frame frame;
  try {
    frame.image = file->DecodeNext();
  } catch (...) {
    frame.error = std::current_exception();
  }
  co_return frame;
}

}  // namespace

struct GifDecoder::State {
  Ref<File> file;
  Task<Frame> next;
};

GifDecoder::GifDecoder(std::vector<uint8_t> file)
    : _state(std::make_shared<State>(std::make_shared<File>(std::move(file)))) {}

int GifDecoder::FrameCount() const { return _state->file->frameCount; }

Task<NativeImage> GifDecoder::GetNextFrameAsync() {
  auto state = _state;
  // If this frame fails, next stays empty, and the following call starts a new decode.
  auto next = std::exchange(state->next, {});
  if (!next) next = Decode(state->file);
  auto frame = co_await std::move(next);
  if (frame.error) std::rethrow_exception(frame.error);
  state->next = Decode(state->file);
  co_return std::move(frame.image);
}

}  // namespace Vaziza
