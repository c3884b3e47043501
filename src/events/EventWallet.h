#pragma once
#include "base/Clock.h"

namespace Vaziza::Events {

// Comes back by itself, one at a time.
class Energy {
 public:
  Energy() = default;
  explicit Energy(const fbs::events::Energy& table);
  int Amount() const { return _amount + Regained(); }  // now
  int Max() const { return _max; }
  std::optional<Clock::Utc> FullAt() const;  // none: it is, or nothing comes back
  Clock::Utc NextIncrementAt() const { return _nextIncrementAt + Regained() * _timePerIncrease; }

 private:
  int Regained() const;  // since the servers have told

  int _amount = 0, _max = 0;
  Clock::Utc _nextIncrementAt{};
  std::chrono::seconds _timePerIncrease{};
};

// What the user has in the running event.
class EventWallet {
 public:
  static Ref<EventWallet> Read(const fbs::events::EventWallet& table);

  int64_t LuckyTokens = 0;
  Events::Energy Energy{};
};

}  // namespace Vaziza::Events
