/*
 * Picks the loudest of the reported speakers in one pass.
 */
#include "core/signals/VoiceSignals.h"

namespace Vaziza::Signals {

const SpeakingUser* VoiceSpeakersUpdated::LoudestSpeaker(
    const std::function<bool(const std::string& userId)>& isMuted) const {
  const SpeakingUser* loudest = nullptr;
  for (auto& speaker : Speakers) {
    // Muting is asked last, just for those who would win. The result points into Speakers.
    if (!speaker.IsSpeaking() || (loudest && speaker.Volume <= loudest->Volume) || isMuted(speaker.Id)) continue;
    loudest = &speaker;
  }
  return loudest;
}

}  // namespace Vaziza::Signals
