#pragma once
#include <atomic>
#include <cstddef>
#include <utility>

namespace Vaziza {

// Says how much somebody takes for a moment that may be half a gigabyte, and goes by itself: the pixels of a picture
// while it is read. Whoever asks whether the program has grown leaves that out. From any thread.
class PassingMemory {
 public:
  PassingMemory() = default;
  explicit PassingMemory(size_t bytes) : _bytes(bytes) { All += bytes; }
  PassingMemory(PassingMemory&& other) noexcept : _bytes(std::exchange(other._bytes, 0)) {}
  PassingMemory& operator=(PassingMemory&& other) noexcept {
    std::swap(_bytes, other._bytes);
    return *this;
  }
  ~PassingMemory() { All -= _bytes; }

  static inline std::atomic<size_t> All = 0;

 private:
  size_t _bytes = 0;
};

}  // namespace Vaziza
