/*
 * Puts the test's clock and error handler in place for the whole process, steps clock and loop
 * together, and gathers reported errors under a lock, because worker threads may report them too.
 */
#include "support/Frames.h"

#include <thread>

namespace Vaziza {

Frames::Installed::Installed(Frames& frames) {
  Clock::SetCurrent(&frames.clock);
  SetErrorHandler([&frames](std::exception_ptr error) {
    std::lock_guard guard(frames._lock);
    frames._errors.push_back(Describe(error));
  });
}

Frames::Installed::~Installed() {
  SetErrorHandler(nullptr);
  Clock::SetCurrent(nullptr);
}

Frames::Frames() = default;
Frames::~Frames() {
  for (auto& error : TakeErrors()) ADD_FAILURE() << "reported: " << error;
}

void Frames::Run(int count, double secondsEach) {
  while (count-- > 0) {
    clock.Advance(secondsEach);
    loop.RunFrame();
  }
}

bool Frames::RunUntil(const std::function<bool()>& condition, int most) {
  for (int i = 0; i < most && !condition(); ++i) {
    Run();
    // The first 100 rounds sleep 100 microseconds, later ones 5 milliseconds: quick work is
    // noticed quickly, and 5000 rounds give slow work about 24.5 seconds.
    if (!condition()) std::this_thread::sleep_for(std::chrono::microseconds(i < 100 ? 100 : 5000));
  }
  return condition();
}

std::vector<std::string> Frames::TakeErrors() {
  std::lock_guard guard(_lock);
  return std::exchange(_errors, {});
}

}  // namespace Vaziza
