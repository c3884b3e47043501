#pragma once
#include "rooms/voice/RoomChannel.h"

namespace Vaziza {

// The channels of the room in which the user is, and who is in them. Changes are told by RoomChannelsUpdated, those of
// the user's own part by RoomChannelsConnectionChanged.
class IRoomChannelManager {
 public:
  using WireChannels = flatbuffers::Vector<flatbuffers::Offset<fbs::room::channel::Channel>>;
  using Channel = Ref<RoomChannel>;

  virtual ~IRoomChannelManager() = default;
  // Of a room that the user has just joined. Worlds have instances.
  virtual void UpdateChannels(const WireChannels* channels, std::string roomId, std::string instanceId = {},
                              bool isFriendsWithOwner = false) = 0;
  virtual void Disconnect() = 0;  // the user is in no room any more, or turned back on the way into it

  // --- What there is. Channels may be none.
  virtual std::vector<Channel> GetChannels() const = 0;  // that are offered: live ones first, then those with voices
  virtual std::vector<Ref<RoomChannelUser>> GetUsers(const std::string& channelId) const = 0;
  virtual Channel ActiveChannel() const = 0;  // the first of those that are offered: what screens show
  virtual Channel VoiceChannel() const = 0;   // that is no live broadcast, offered or not
  virtual Channel JoinedChannel() const = 0;
  virtual Channel GetUserChannel(const std::string& userId) const = 0;
  virtual const UserChannelConnection& ConnectionState() const = 0;
  virtual bool IsConnectedToVoice() const = 0;
  virtual bool IsUserInRoom(const std::string& userId) const = 0;

  // --- The user's part. Who may not join is told why.
  virtual void JoinChannel(std::string channelId, bool force = false, ChannelJoinType type = {}) = 0;
  virtual Task<> ToggleMute() = 0;    // who has not joined joins, and is heard
  virtual Task<> ToggleDeafen() = 0;  // who has not joined joins, and listens
  virtual bool CanJoinChannel(const std::string& channelId, bool skipAgeCheck, ChannelJoinType type = {}) const = 0;
  virtual bool CanUserJoinChannel(const std::string& userId, const std::string& channelId) const = 0;
  virtual bool IsVoiceTutorialShown() const = 0;  // in this room
  virtual void MarkVoiceTutorialShown() = 0;

  // --- Others, for the user alone
  virtual bool CanSilenceUser(const std::string& userId) const = 0;
  virtual void SilenceUser(const Ref<User>& user, bool isSilenced) = 0;
  virtual bool IsUserSilenced(const std::string& userId) const = 0;  // for whatever reason
  virtual bool IsUserBlocked(const std::string& userId) const = 0;   // by the user, or the other way round

  // --- What hosts and moderators do. Nothing happens where the rule that stands before it says no.
  virtual bool CanModerateChannels() const = 0;
  virtual Task<> UpdateChannel(std::string channelId, ChannelAccessPolicy policy, std::vector<std::string> invited,
                               std::vector<std::string> removed, bool isEnabled) = 0;
  struct AllowedUsers {
    std::vector<Ref<User>> Users;
    bool HasMore = false;
  };
  virtual Task<AllowedUsers> GetAllowedUsersAsync(std::string channelId, int page) = 0;
  virtual bool CanInviteUserToPrivateVoiceChannel(const std::string& userId, const std::string& channelId) const = 0;
  virtual Task<> InviteUserToPrivateVoiceChannel(std::string userId, std::string channelId) = 0;
  virtual bool CanRemoveUserFromPrivateVoiceChannel(const std::string& userId, const std::string& channelId) const = 0;
  virtual Task<> RemoveUserFromPrivateVoiceChannel(std::string userId, std::string channelId) = 0;

  virtual bool CanGoLive() const = 0;
  virtual bool CanManageLiveBroadcast() const = 0;
  virtual Task<bool> ExtendLiveBroadcastTimeAsync() = 0;  // also the first time; false: the user may not
  virtual Task<bool> EndLiveAsync() = 0;
  virtual bool CanInviteUserToSpeak(const std::string& userId, const std::string& channelId) const = 0;
  virtual Task<> InviteUserToSpeakInLiveBroadcast(std::string userId, std::string channelId) = 0;
  virtual bool CanRevokeSpeakerPrivileges(const std::string& userId, const std::string& channelId) const = 0;
  virtual Task<> RevokeSpeakerPrivilegesInLiveBroadcast(std::string userId, std::string channelId) = 0;
};

}  // namespace Vaziza
