/*
 * Works out on the device how much energy has come back since the servers told of it, so that
 * nobody has to ask them again. The stored amount never changes: Amount, FullAt and
 * NextIncrementAt all reckon from it and the clock.
 */
#include "events/EventWallet.h"

#include "net/WireRead.h"

namespace Vaziza::Events {

Energy::Energy(const fbs::events::Energy& table)
    : _amount(table.amount()),
      _max(table.max()),
      _nextIncrementAt(Clock::Current().UtcNow() + std::chrono::seconds(table.next_increment_in())),
      _timePerIncrease(table.seconds_per_increase()) {}

int Energy::Regained() const {
  const auto late = Clock::Current().UtcNow() - _nextIncrementAt;
  // An amount above the maximum lacks nothing, so it is neither raised nor cut.
  const int missing = std::max(_max - _amount, 0);
  if (late <= late.zero() || missing == 0) return 0;
  if (_timePerIncrease == _timePerIncrease.zero()) return missing;
  // A point counts just after its time, not at it. With 300 s per point, 300 s late gives 1 and
  // 301 s gives 2, but no more than are missing.
  return int(std::min<int64_t>((late - Clock::Utc::duration(1)) / _timePerIncrease + 1, missing));
}

std::optional<Clock::Utc> Energy::FullAt() const {
  if (Amount() >= _max || _timePerIncrease < std::chrono::seconds(1)) return std::nullopt;
  // The first missing point comes at _nextIncrementAt, so only the others take a full interval:
  // from 2 to 5 it is that time and two intervals.
  return _nextIncrementAt + _timePerIncrease * (_max - _amount - 1);
}

Ref<EventWallet> EventWallet::Read(const fbs::events::EventWallet& table) {
  auto wallet = std::make_shared<EventWallet>();
  wallet->LuckyTokens = table.lucky_tokens();
  wallet->Energy = Events::Energy(Needed(table.energy()));
  return wallet;
}

}  // namespace Vaziza::Events
