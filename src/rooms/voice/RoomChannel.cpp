/*
 * Copies channels and their members out of FlatBuffers messages into objects of their own, and
 * derives from type, tint and voice id what kind of channel each one is.
 */
#include "rooms/voice/RoomChannel.h"

#include "l10n/strings/rooms/voice.h"
#include "net/WireRead.h"

namespace Vaziza {

using fbs::room::channel::ChannelTint;
using fbs::room::channel::ChannelType;
using flatbuffers::GetString;

RoomChannel::RoomChannel(const fbs::room::channel::Channel& channel)
    : Id(GetString(channel.id())),
      Name(GetString(channel.name())),
      VoiceChannelId(GetString(channel.voice_channel_id())),
      Type(channel.channel_type()),
      Tint(channel.tint()),
      AccessPolicy(channel.access_policy()),
      AllowedUserIds(Texts(channel.allowed_user_ids())),
      IsDefault(channel.is_default()),
      IsProximity(channel.is_proximity()),
      IsEnabled(channel.is_enabled()) {
  // The message gives the time left, which becomes a point in time here. More than 31,536,000
  // seconds, a year, is cut to that, because a huge count could overflow when added to the clock.
  constexpr uint64_t most = 365 * 24 * 3600;  // seconds that the clock can count
  if (channel.ends_in()) {
    EndsAt = Clock::Current().UtcNow() + std::chrono::seconds(std::min(channel.ends_in()->value(), most));
  }
}

// The type is not enough: without an id in the voice service the channel is one for writing, and
// so no live broadcast either, whatever its tint.
bool RoomChannel::IsVoiceChannel() const { return Type == ChannelType::VoiceAndChat && !VoiceChannelId.empty(); }
bool RoomChannel::IsLiveBroadcast() const { return IsVoiceChannel() && Tint == ChannelTint::Live; }

std::string RoomChannel::AccessPolicyDisplayName() const {
  switch (AccessPolicy) {
    case ChannelAccessPolicy::Private:
    case ChannelAccessPolicy::PrivateAndFriends: return Strings::_private;
    case ChannelAccessPolicy::Public: return Strings::everyone;
  }
  // Reached by a policy value that none of the cases above names.
  return {};
}

RoomChannelUser::RoomChannelUser(const fbs::room::channel::ChannelUser& user)
    : UserId(GetString(user.user_id())),
      ChannelId(GetString(user.channel_id())),
      IsSpeaker(user.is_speaker()),
      IsMuted(user.is_muted()),
      IsDeafened(user.is_deafened()) {}

std::vector<Ref<RoomChannelUser>> RoomChannelUser::FromChannel(const fbs::room::channel::Channel& channel) {
  std::vector<Ref<RoomChannelUser>> users;
  for (auto* user : Entries(channel.users())) users.push_back(std::make_shared<RoomChannelUser>(*user));
  return users;
}

}  // namespace Vaziza
