#pragma once
#include "core/signals/VoiceSignals.h"
#include "l10n/LocalizedString.h"

// The channels of a room: people in one of them write to each other, in some they also speak.
namespace Vaziza {

using fbs::room::channel::ChannelAccessPolicy;
using fbs::room::channel::ChannelJoinType;

class RoomChannel {
 public:
  explicit RoomChannel(const fbs::room::channel::Channel& channel);

  std::string Id, Name;
  std::string VoiceChannelId;  // in the voice service; empty: none
  fbs::room::channel::ChannelType Type;
  fbs::room::channel::ChannelTint Tint;
  std::optional<Clock::Utc> EndsAt;  // of a live broadcast
  ChannelAccessPolicy AccessPolicy;
  std::vector<std::string> AllowedUserIds;  // in one that is private
  bool IsDefault, IsProximity, IsEnabled;   // proximity: who is far away is not heard

  bool IsVoiceChannel() const;
  bool IsLiveBroadcast() const;
  bool HasEnded() const { return IsLiveBroadcast() && EndsAt && *EndsAt < Clock::Current().UtcNow(); }
  bool VerifiedAdultsOnly() const { return IsVoiceChannel() && !IsLiveBroadcast(); }
  bool AdultSpeakersOnly() const { return IsVoiceChannel(); }
  std::string AccessPolicyDisplayName() const;
  int Order() const { return IsLiveBroadcast() ? 0 : IsVoiceChannel() ? 1 : 2; }  // which one is shown first
};

// Somebody in a channel.
class RoomChannelUser {
 public:
  RoomChannelUser(std::string userId, std::string channelId)
      : UserId(std::move(userId)), ChannelId(std::move(channelId)) {}
  explicit RoomChannelUser(const fbs::room::channel::ChannelUser& user);
  static std::vector<Ref<RoomChannelUser>> FromChannel(const fbs::room::channel::Channel& channel);

  std::string UserId, ChannelId;
  bool IsSpeaker = false;  // matters in live broadcasts
  bool IsMuted = false, IsDeafened = false;
};

// How the local user takes part.
struct UserChannelConnection {
  std::string ChannelId{}, VoiceChannelId{};  // empty: none
  bool IsSpeaker = false, IsMuted = false;
  bool IsDeafened = false;            // does not listen to anybody
  bool IsVoiceChannelActive = false;  // voices really come and go

  bool IsConnectedToVoice() const { return !VoiceChannelId.empty() && IsVoiceChannelActive && !IsDeafened; }
  friend bool operator==(const UserChannelConnection&, const UserChannelConnection&) = default;
};

}  // namespace Vaziza
