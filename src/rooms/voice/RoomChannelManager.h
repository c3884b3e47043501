/*
 * Declares the module that holds one room's channels, the people in them and the user's own
 * connection. Queries read the held lists, while news from servers comes in through UpdateChannels
 * and the TakeIn methods. The connection names its channel by id, so it has to be looked up in the
 * current list each time. Disconnect ends the connection and empties what belongs to the room, but
 * leaves the user's mute and the known blocks alone.
 */
#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "items/Spending.h"
#include "net/Changes.h"
#include "rooms/voice/IRoomChannelManager.h"

namespace Vaziza {

class ISession;
class VoiceChannel;
class WireBuilder;

namespace VirtualWorld {
class Room;
}

// Channels and members are shared objects that the TakeIn methods replace as a whole. A pointer
// kept from earlier therefore shows old values; keep the id and look it up again. The lists have
// no lock, so they belong to a single thread.
class RoomChannelManager final : public ModuleOf<RoomChannelManager, IRoomChannelManager> {
 public:
  void UpdateChannels(const WireChannels* channels, std::string roomId, std::string instanceId,
                      bool isFriendsWithOwner) override;
  void Disconnect() override;

  std::vector<Channel> GetChannels() const override;
  // Empty for an id that is not known, just as for a channel without people.
  std::vector<Ref<RoomChannelUser>> GetUsers(const std::string& channelId) const override;
  Channel ActiveChannel() const override;
  Channel VoiceChannel() const override;
  // Null if nothing is joined, but also if the latest list no longer has the joined channel, so
  // callers have to check even while connected.
  Channel JoinedChannel() const override { return FindChannel(_connection.ChannelId); }
  Channel GetUserChannel(const std::string& userId) const override;
  const UserChannelConnection& ConnectionState() const override { return _connection; }
  bool IsConnectedToVoice() const override;
  // False for everybody until the room has loaded, as the presence is not known before.
  bool IsUserInRoom(const std::string& userId) const override { return _present.contains(userId); }

  void JoinChannel(std::string channelId, bool force, ChannelJoinType type) override;
  Task<> ToggleMute() override;
  Task<> ToggleDeafen() override;
  bool CanJoinChannel(const std::string& channelId, bool skipAgeCheck, ChannelJoinType type) const override;
  bool CanUserJoinChannel(const std::string& userId, const std::string& channelId) const override;
  bool IsVoiceTutorialShown() const override;
  void MarkVoiceTutorialShown() override;

  bool CanSilenceUser(const std::string& userId) const override;
  void SilenceUser(const Ref<User>& user, bool isSilenced) override;
  bool IsUserSilenced(const std::string& userId) const override;
  bool IsUserBlocked(const std::string& userId) const override;

  bool CanModerateChannels() const override;
  Task<> UpdateChannel(std::string channelId, ChannelAccessPolicy policy, std::vector<std::string> invited,
                       std::vector<std::string> removed, bool isEnabled) override;
  Task<AllowedUsers> GetAllowedUsersAsync(std::string channelId, int page) override;
  bool CanInviteUserToPrivateVoiceChannel(const std::string& userId, const std::string& channelId) const override;
  Task<> InviteUserToPrivateVoiceChannel(std::string userId, std::string channelId) override;
  bool CanRemoveUserFromPrivateVoiceChannel(const std::string& userId, const std::string& channelId) const override;
  Task<> RemoveUserFromPrivateVoiceChannel(std::string userId, std::string channelId) override;

  bool CanGoLive() const override;
  bool CanManageLiveBroadcast() const override;
  Task<bool> ExtendLiveBroadcastTimeAsync() override;
  Task<bool> EndLiveAsync() override;
  bool CanInviteUserToSpeak(const std::string& userId, const std::string& channelId) const override;
  Task<> InviteUserToSpeakInLiveBroadcast(std::string userId, std::string channelId) override;
  bool CanRevokeSpeakerPrivileges(const std::string& userId, const std::string& channelId) const override;
  Task<> RevokeSpeakerPrivilegesInLiveBroadcast(std::string userId, std::string channelId) override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  // The same as leaving a room, so listeners still learn which channels and members have gone.
  void Unload() override { Disconnect(); }

 private:
  using Member = Ref<RoomChannelUser>;
  using Members = std::vector<Member>;
  // An empty field is not the same as false: it leaves that property out of the change. With
  // isMuted set to true and the others empty, only the mute is spoken of.
  struct MemberChange {
    std::optional<bool> isSpeaker{}, isMuted{}, isDeafened{};
  };

  // These give null if nothing fits. They return the shared pointer itself, so the result stays
  // valid even if the list is replaced meanwhile.
  Channel FindChannel(const std::string& id) const;
  Channel DefaultChannel() const;
  Channel LiveBroadcast() const;
  Member FindMember(const std::string& userId) const;
  Member FindSelf() const;
  static VirtualWorld::Room* Room();  // may be none, as whom the next one looks for
  static VirtualWorld::IPlayer* FindPlayer(const std::string& userId);
  struct RoomIds {
    flatbuffers::Offset<flatbuffers::String> Room, Instance;
  };
  RoomIds WriteRoom(WireBuilder& builder) const;  // that a request is about

  // Three sizes of news: the whole list, one channel with its people, and one person. Each of them
  // stores it, calls FollowServer if it concerns the user, and then dispatches a single signal.
  void TakeInChannels(const WireChannels& channels);
  void TakeInChannel(const fbs::room::channel::Channel& table);
  // The flag only matters for the local user's member, for whom it is handed on to FollowServer;
  // news that the server sends by itself comes without it.
  void TakeInMember(Member member, bool isJoining = false);
  // Unlike the methods above, this does not call FollowServer, so a caller that may have added the
  // user has to do that afterwards.
  void AddMissing(const std::vector<std::string>& userIds);
  void FollowServer(const RoomChannelUser& self, bool isJoining);
  void FollowTo(std::string channelId);
  void SetConnection(UserChannelConnection connection);
  void SetOwnState(bool isMuted, bool isDeafened);
  void ReportOwnState();

  Task<bool> TryJoinAsync(std::string channelId, ChannelJoinType type = {});  // tells the user why not
  Task<> JoinChannelAsync(std::string channelId, ChannelJoinType type);
  void JoinVoice(std::string token);
  void LeaveVoice();
  Task<> SendMemberChange(std::string userId, std::string channelId, MemberChange change);

  bool CanManageVoiceUser(const std::string& userId, const std::string& channelId) const;
  bool CanModerateChannels(const User& user) const;
  bool IsSpeaker(const std::string& userId, const std::string& channelId) const;
  std::optional<bool> IsAllowed(const std::string& userId,
                                const std::string& channelId) const;  // none: no private channel
  void UpdateSilenced(const std::string& userId);
  void CountNearbySpeakers();

  INJECT(ISession, _session);
  // In the order in which they came and with the disabled ones, which GetChannels leaves out.
  std::vector<Channel> _channels;
  // One for each user, in whatever channel; FindMember returns the first match and relies on that.
  Members _members;
  std::string _roomId, _instanceId;  // empty: there is no room
  bool _isFriendsWithOwner = false;
  std::set<std::string> _present;  // who is in the room; known once it has loaded
  bool _isRoomLoaded = false;

  // Holds ids instead of pointers, so it outlasts the replacement of the channel objects.
  UserChannelConnection _connection;
  // Compared by identity with the channel in VoiceManager's signals, so that news of other voice
  // channels is passed over.
  Ref<Vaziza::VoiceChannel> _voice;  // the user's place in the voice service
  std::vector<Connection> _voiceEvents;
  // The user opens the microphone, nobody else. Servers may close it, but not by what they knew before they were told.
  bool _isMuted = false, _isReporting = false;
  // Expires by itself when its holder is done, whether it succeeded or failed, so there is no flag
  // that has to be set back.
  std::weak_ptr<int> _joining;  // held by the join under way
  // Cancelled by Disconnect, so that nothing goes on following into a room that was left.
  Newest _following;
  Changes _changes;
  Spending _spending;
  // Gathers changes in quick succession into one ReportOwnState; Disconnect stops it, so that none
  // is sent for a room that was left.
  CallsDebouncer _reportSoon{0.3f};
  RepeatingTimer _broadcastEnd{1};
  Connection _broadcastTicks;

  // Ids that outlast a change of room.
  std::set<std::string> _blockedBy;        // who does not want to be heard by the user
  std::set<std::string> _nearbySpeakers;  // by what the server tells those who don't listen
  // The count that was last announced. It may be smaller than the set above, which also has people
  // who are silenced or too far away.
  int _nearbyCount = 0;
};

}  // namespace Vaziza
