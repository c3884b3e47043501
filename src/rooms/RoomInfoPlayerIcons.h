#pragma once
#include "rooms/voice/RoomChannel.h"

namespace Vaziza {

// How the icons beside somebody in a room look: they tell whether that person can be heard.
enum class RoomInfoPlayerIconsTint { SpeakingLive, SpeakingVoice, Silenced, CanSpeakLive, Default };
enum class RoomInfoPlayerMicrophoneIcon { Disabled, Muted, Unmuted };

// Somebody's part in the channel that the room shows.
struct PlayerVoice {
  const RoomChannelUser& User;
  bool IsLocal = false;
  bool IsAway = false;      // in another channel
  bool IsSilenced = false;  // for the local user
  bool IsLive = false;      // the channel is a live broadcast
  bool CanJoin = true;

  bool IsHidden() const { return IsSilenced && !IsLocal; }
  bool CanSpeak() const { return !IsHidden() && (User.IsSpeaker || !IsLive); }
  RoomInfoPlayerIconsTint Tint() const;
  RoomInfoPlayerMicrophoneIcon MicrophoneIcon() const;
};

// Their style classes
std::string_view UssClassName(RoomInfoPlayerIconsTint tint);
std::string_view UssClassName(RoomInfoPlayerMicrophoneIcon icon);
Color TintColor(RoomInfoPlayerIconsTint tint);

}  // namespace Vaziza
