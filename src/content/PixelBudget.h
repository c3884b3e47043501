#pragma once
#include "base/Task.h"

namespace Vaziza {

// How many pixels pictures may have in memory at the same time. Some 100 bytes from another user can ask for a gigabyte,
// and a page shows many pictures at once. From any thread.
class PixelBudget {
 public:
  static PixelBudget& OfDecoding();  // for the moment of it
  static PixelBudget& OfPlaying();   // for as long as a picture moves, by the size of its canvas

  explicit PixelBudget(int64_t pixels) : _all(pixels), _left(pixels) {}

  // They are given back with the connection. Whoever asks for more than there is gets all of it.
  Task<Connection> Take(int64_t pixels);              // waits for its turn, or ends with the current context
  std::optional<Connection> TryTake(int64_t pixels);  // none while too few are left

 private:
  struct Waiting {
    int64_t pixels;
    TaskSource<> turn;
  };
  void GiveBack(int64_t pixels);

  const int64_t _all;
  std::mutex _lock;
  int64_t _left;
  std::deque<Waiting> _waiting;
};

}  // namespace Vaziza
