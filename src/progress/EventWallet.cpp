/*
 * Works out energy from the clock whenever it is asked, starting from an amount and times that
 * were read once, so nothing here has to tick.
 */
#include "progress/EventWallet.h"

#include "core/Dates.h"
#include "net/WireRead.h"

namespace Vaziza::Events {

EventEnergy::EventEnergy(const fbs::events::Energy& table)
    : Max(table.max()),
      _amount(table.amount()),
      _nextIncrementAt(ToDateTimeRelative(table.next_increment_in())),
      _timePerIncrease(table.seconds_per_increase()) {}

int EventEnergy::Gained() const {
  const auto late = Clock::Current().UtcNow() - _nextIncrementAt;
  const int room = std::max(Max - _amount, 0);
  if (late <= Clock::Utc::duration()) return 0;
  if (_timePerIncrease.count() == 0) return room;
  // With 60 seconds per increase, being 60 seconds late gives 1 and 61 seconds gives 2; room then
  // caps the result.
  const auto whole = (late - Clock::Utc::duration(1)) / _timePerIncrease;  // not yet what comes at this moment
  return int(std::min<int64_t>(whole + 1, room));
}

EventWallet::EventWallet(const fbs::events::EventWallet& table)
    : LuckyTokens(table.lucky_tokens()), Energy(std::make_shared<const EventEnergy>(Needed(table.energy()))) {}

}  // namespace Vaziza::Events
