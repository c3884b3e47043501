/*
 * Turns snapshots of who speaks into a log of spans: an update logs the speakers set before it, up
 * to its own time.
 */
#include "rooms/voice/VoiceScriber.h"

namespace Vaziza {

void VoiceScriber::Reset(Clock::Utc time) {
  _log.clear();
  _speakers.clear();
  _updated = time;
}

void VoiceScriber::UpdateSpeakers(std::vector<Speaker> speakers, Clock::Utc time) {
  if (!_updated || time - *_updated <= std::chrono::milliseconds(1)) return;
  // The same speakers in the same order stretch the last entry.
  const bool goOn = !_log.empty() && std::ranges::equal(_log.back().Speakers, _speakers, {}, &Speaker::Id, &Speaker::Id);
  if (goOn) _log.back().End = time;
  else _log.push_back({std::move(_speakers), *_updated, time});
  if (_log.size() > MostEntries) _log.pop_front();
  _speakers = std::move(speakers);
  _updated = time;
}

}  // namespace Vaziza
