#pragma once
#include "core/signals/VoiceSignals.h"

namespace Vaziza {

// Carries voices: the user's own into a channel, and to the user those of the others there. One channel at a time.
class IVoiceEngine {
 public:
  virtual ~IVoiceEngine() = default;
  // False if there is no way in, or if another channel or none is wanted meanwhile. The microphone is closed at first.
  virtual Task<bool> JoinAsync(std::string channelId, std::string userId, std::string token) = 0;
  virtual void Leave() = 0;

  virtual void SetMicrophoneOpen(bool isOpen) = 0;  // a closed one records nothing
  virtual void SetVolume(float volume) = 0;          // of everybody, from 0 to 1
  virtual void SetUserVolume(const std::string& userId, float volume) = 0;  // holds until it is set again

  Event<const std::string&> UserJoined;                     // somebody else is in the channel
  Event<const std::vector<SpeakingUser>&> SpeakersUpdated;  // some times a second, also if nobody is heard
  Event<> ConnectionLost;
};

}  // namespace Vaziza
