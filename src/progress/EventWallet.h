#pragma once
#include "base/Clock.h"

namespace Vaziza::Events {

// What most actions in an event cost. It comes back by itself, until there is no room for more.
class EventEnergy {
 public:
  explicit EventEnergy(const fbs::events::Energy& table);

  const int Max;
  int Amount() const { return _amount + Gained(); }
  Clock::Utc NextIncrementAt() const { return _nextIncrementAt + Gained() * _timePerIncrease; }  // in the past if it is full

 private:
  int Gained() const;  // since it was read

  const int _amount;
  const Clock::Utc _nextIncrementAt;
  const std::chrono::seconds _timePerIncrease;
};

// What the user has in the running event.
class EventWallet {
 public:
  EventWallet() = default;
  explicit EventWallet(const fbs::events::EventWallet& table);

  int64_t LuckyTokens = 0;
  Ref<const EventEnergy> Energy;  // none until it is known
};

}  // namespace Vaziza::Events
