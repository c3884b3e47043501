/*
 * Lets FFmpeg, which reads by blocking calls, draw its bytes from HTTP requests that are
 * coroutines. Open asks for all bytes from a position on, Read hands them out piece by piece, and
 * Seek opens a new request when the position changes. The first two go through Wait, which runs a
 * task on the calling thread until it ends. MakeContext wraps Read and Seek as C callbacks that
 * turn exceptions into error codes.
 */
#include "engine/video/HttpInput.h"

#include <condition_variable>

#include "engine/video/MediaError.h"

extern "C" {
#include <libavformat/avformat.h>
}

namespace Vaziza::Engine {

namespace {

// Goes on here with the tasks that are awaited here.
class Waiting final : public Scheduler {
 public:
  Waiting() : _before(Current()) { SetCurrent(this); }
  ~Waiting() override { SetCurrent(_before); }
  void Post(std::function<void()> action) override {
    const std::lock_guard guard(_lock);
    _actions.push_back(std::move(action));
    _changed.notify_one();
  }
  // The wait ends after 20 ms even if nothing was posted, so that Wait can look for an
  // interruption. The actions are taken out under the lock but run without it, because one that
  // posts again needs the same lock.
  void RunSome() {
    std::unique_lock guard(_lock);
    _changed.wait_for(guard, std::chrono::milliseconds(20), [this] { return !_actions.empty(); });
    const auto actions = std::exchange(_actions, {});
    guard.unlock();
    for (auto& action : actions) action();
  }

 private:
  Scheduler* const _before;
  std::mutex _lock;
  std::condition_variable _changed;
  std::vector<std::function<void()>> _actions;
};

}  // namespace

HttpInput::HttpInput(std::string address, std::function<bool()> isInterrupted)
    : _address(std::move(address)), _isInterrupted(std::move(isInterrupted)) {
  Open(0);
}

// The coroutine refers to locals of this call, so the loop goes on until isDone even after an
// interruption: that only requests a stop, and the work has to end by itself. Its exception is
// kept and thrown again here.
void HttpInput::Wait(const std::function<Task<>()>& work) {
  Waiting here;
  bool isDone = false;
  std::exception_ptr error;
  const auto run = [&]() -> Task<> {
    try {
      co_await work();
    } catch (...) {
      error = std::current_exception();
    }
    isDone = true;
  };
  const auto running = run();
  while (!isDone) {
    here.RunSome();
    if (_isInterrupted()) _stop.request_stop();
  }
  if (error) std::rethrow_exception(error);
}

void HttpInput::Open(int64_t position) {
  // Players close without waiting for their threads: one that begins late may find no network any more.
  if (_isInterrupted()) throw MediaError(_address + " isn't wanted any more");
  _stream.reset();
  _piece.clear();
  _used = 0;
  Wait([&]() -> Task<> {
    HttpRequest request;
    request.address = _address;
    request.headers = {{"Range", fmt::format("bytes={}-", position)}};
    request.largestBody = std::numeric_limits<int64_t>::max();  // stations never end
    _stream = co_await HttpClient::Current().Open(std::move(request), _stop.get_token());
  });
  const auto& head = _stream->Head();
  _hasParts = head.status == 206;
  if (head.status != 200 && !_hasParts) throw MediaError(fmt::format("{}: status {}", _address, head.status));
  if (position > 0 && !_hasParts) throw MediaError(_address + " can only be read from its beginning");
  // The length counts from the position on: 4000 bytes from position 1000 make a size of 5000.
  if (head.contentLength > 0) _size = position + int64_t(head.contentLength);
  if (const auto place = FindHeader(head.headers, "Content-Location"); place.starts_with("http")) _address = place;
  _position = position;
}

int HttpInput::Read(uint8_t* buffer, int size) {
  // A new piece is fetched only when the old one is used up, so a call may return less than size:
  // with 900 of 1000 bytes used it gives at most 100. A piece that is still empty after fetching
  // means the end.
  if (_used == _piece.size()) {
    Wait([this]() -> Task<> { _piece = co_await _stream->Read(); });
    _used = 0;
  }
  const size_t count = std::min(size_t(size), _piece.size() - _used);
  std::copy_n(_piece.data() + _used, count, buffer);
  _used += count;
  _position += int64_t(count);
  return count > 0 ? int(count) : AVERROR_EOF;
}

int64_t HttpInput::Seek(int64_t offset, int whence) {
  if (whence & AVSEEK_SIZE) return _size >= 0 ? _size : AVERROR(ENOSYS);
  whence &= ~AVSEEK_FORCE;
  if (whence == SEEK_END && _size < 0) return AVERROR(ENOSYS);
  const int64_t position = offset + (whence == SEEK_CUR ? _position : whence == SEEK_END ? _size : 0);
  if (position < 0) return AVERROR(EINVAL);
  if (position != _position) Open(position);
  return position;
}

// FFmpeg is written in C, and hears no more than that it failed.
template <class R>
static R OrFailure(const std::function<R()>& call) {
  try {
    return call();
  } catch (const std::exception&) {
    return AVERROR(EIO);
  }
}

AVIOContext* HttpInput::MakeContext() {
  const auto read = [](void* self, uint8_t* buffer, int size) {
    return OrFailure<int>([&] { return static_cast<HttpInput*>(self)->Read(buffer, size); });
  };
  const auto seek = [](void* self, int64_t offset, int whence) {
    return OrFailure<int64_t>([&] { return static_cast<HttpInput*>(self)->Seek(offset, whence); });
  };
  constexpr int bufferSize = 32768;
  auto* buffer = static_cast<uint8_t*>(av_malloc(bufferSize));
  // Without a seek callback FFmpeg treats the input as one that can only be read onward.
  return avio_alloc_context(buffer, bufferSize, 0, this, read, nullptr, _hasParts ? +seek : nullptr);
}

}  // namespace Vaziza::Engine
