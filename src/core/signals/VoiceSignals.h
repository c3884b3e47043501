/*
 * Holds the signals of voice channels with a little logic on top: flags tell which properties of a
 * channel changed, and the raw volume of a user decides whether they count as speaking.
 */
#pragma once
#include "base/Flags.h"
#include "core/signals/Types.h"

namespace Vaziza {

// Single bits, so that one signal can report several changes: 5 is Active and Muted. All sets
// every bit but the sign, those without a name included.
enum class VoiceChannelProperty : int32_t {
  Active = 1, Enabled = 2, Muted = 4, Priority = 8, Speaker = 16, Deafened = 32, All = 2147483647,
};
FLAGS(VoiceChannelProperty)

struct SpeakingUser {
  std::string Id;       // of the user
  uint8_t Volume = 0;

  // A volume of 13 is still silence, 14 is speech.
  bool IsSpeaking() const { return Volume > 13; }
  // 255 becomes 1, and 51 becomes 0.2.
  float NormalizedVolume() const { return Volume / 255.0f; }
  friend bool operator==(const SpeakingUser&, const SpeakingUser&) = default;
};

}  // namespace Vaziza

// Voice channels and who speaks in them.
namespace Vaziza::Signals {

struct RoomChannelsUpdated {
  std::vector<Ref<RoomChannel>> UpdatedChannels{}, AddedChannels{}, RemovedChannels{};
  std::vector<Ref<RoomChannelUser>> UpdatedUsers{}, AddedUsers{}, RemovedUsers{};
};
struct RoomChannelsConnectionChanged {  // the local user's
  Ref<const UserChannelConnection> Connection;
};
struct ProximityVoiceSpeakersCountUpdated {
  int Count;
};
struct VoiceConnectionChanged {
  bool IsConnected;
};
struct LeftVoiceProviderChannel {};
struct VoiceSpeakersUpdated {
  std::vector<SpeakingUser> Speakers;
  bool IsLocalUserMuted;
  Ref<VoiceChannel> Channel;

  // Of those that speak and are not muted; the first of equals, none if nobody is left.
  const SpeakingUser* LoudestSpeaker(const std::function<bool(const std::string& userId)>& isMuted) const;
};
struct VoiceChannelsUpdated {
  std::vector<Ref<VoiceChannel>> EnabledChannels;
};
struct VoiceChannelUpdated {
  Ref<VoiceChannel> Channel;
  VoiceChannelProperty Properties;  // what changed

  // These tell that a property was touched, not what it is now; the channel comes along for that.
  bool EnabledChanged() const { return Has(Properties, VoiceChannelProperty::Enabled); }
  bool MuteChanged() const { return Has(Properties, VoiceChannelProperty::Muted); }
  bool PriorityChanged() const { return Has(Properties, VoiceChannelProperty::Priority); }
  bool SpeakerChanged() const { return Has(Properties, VoiceChannelProperty::Speaker); }
  bool DeafenedChanged() const { return Has(Properties, VoiceChannelProperty::Deafened); }
};

}  // namespace Vaziza::Signals
