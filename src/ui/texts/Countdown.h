#pragma once
#include "base/Clock.h"

namespace Vaziza::UI {

class UILabel;

// Tells in a label how much time is left, for as long as it lives:
//
//   _countdown.Start(*_timeLeft, {.End = sale.EndsAt, .Text = [](int seconds) {
//     return Strings::expires_in.Format(LocalizedValue::TimeLeft(seconds));
//   }});
//
// The label may leave the screen and come back: the clock decides, not what was counted.
class Countdown {
 public:
  struct Options {
    std::optional<Clock::Utc> End{};    // the seconds that are left until then, at last 0
    std::optional<Clock::Utc> Since{};  // or those that have passed since then
    double Period = 1;                  // seconds between two texts
    std::function<std::string(int32_t seconds)> Text{};  // none: "2m 5s"
    std::function<void()> OnEnd{};      // once, also if the end has passed already: then in the next frame
  };

  void Start(UILabel& label, Options options);  // in place of what it told before
  void Stop() { _ticking.clear(); }

 private:
  void Tick(UILabel& label, Ref<const Options> options);

  std::vector<Connection> _ticking;
};

}  // namespace Vaziza::UI
