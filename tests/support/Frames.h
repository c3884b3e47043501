#pragma once
#include "engine/FrameLoop.h"

namespace Vaziza {

// The harness of all tests that need frames: a loop that is stepped by hand, with a clock of its own, and the errors
// that were reported meanwhile.
class Frames {
 public:
  Frames();
  ~Frames();  // errors that the test did not take make it fail

  void Run(int count = 1, double secondsEach = 1 / 60.0);
  bool RunUntil(const std::function<bool()>& condition, int most = 5000);  // for work on other threads: waits for it
  std::vector<std::string> TakeErrors();

 private:
  struct Installed {
    explicit Installed(Frames& frames);
    ~Installed();
  };

 public:
  ManualClock clock;

 private:
  Installed _installed{*this};
  std::mutex _lock;
  std::vector<std::string> _errors;

 public:
  Engine::FrameLoop loop;
};

}  // namespace Vaziza
