#pragma once
#include "base/Clock.h"

namespace Vaziza {

// Keeps who has spoken when in the voice channel in which the user is.
class VoiceScriber {
 public:
  struct Speaker {
    std::string Id, Name;  // the name may not be known
  };
  struct Entry {
    std::vector<Speaker> Speakers;  // none: it was quiet
    Clock::Utc Start, End;
  };

  void Reset(Clock::Utc time);  // in another channel
  void UpdateSpeakers(std::vector<Speaker> speakers, Clock::Utc time);
  const std::deque<Entry>& Log() const { return _log; }  // the latest, oldest first, up to the last update

 private:
  static constexpr size_t MostEntries = 100;
  std::deque<Entry> _log;
  std::vector<Speaker> _speakers;  // since the last update
  std::optional<Clock::Utc> _updated;
};

}  // namespace Vaziza
