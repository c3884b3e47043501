/*
 * Keeps the local user's place in the room's channels in _connection, in line with what the user
 * asks and what the server says. A join asks the server, takes in the member it answers with and
 * then opens the voice; a move by the server comes through FollowServer, which starts the same
 * join for the new channel. Changes to mute and deafen hold at once and are reported afterwards.
 * Listeners hear of a change through SetConnection, which says nothing if all stays equal.
 */
#include "commands/Account.h"
#include "commands/Toasts.h"
#include "core/Log.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/Settings.h"
#include "rooms/voice/RoomChannelManager.h"
#include "rooms/voice/VoiceManager.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

namespace service = fbs::networking::socket::room;
namespace wire = service::channel;

namespace {

bool IsAdult() {
  const auto* user = Module::TryGet<ILocalUser>();
  return user && user->IsAdult();
}

bool MayHearAdults(const User& user) { return user.IsAgeVerifiedAbove18 || user.HasModPrivilege(); }

}  // namespace

// --- The user's part

void RoomChannelManager::FollowServer(const RoomChannelUser& self, bool isJoining) {
  if (!_isRoomLoaded) return;  // the user may turn back on the way in, and has no rights there yet
  const auto channel = FindChannel(self.ChannelId);
  // The server can mute the user but not unmute: false from it leaves _isMuted as it is. While an
  // own change is being reported its word is ignored, as it may be older than the user's.
  if (!_isReporting) _isMuted |= self.IsMuted;
  UserChannelConnection now{.ChannelId = channel ? channel->Id : "",
                            .VoiceChannelId = channel && channel->IsVoiceChannel() ? channel->VoiceChannelId : "",
                            .IsSpeaker = self.IsSpeaker && IsAdult(), .IsMuted = _isMuted,
                            .IsDeafened = _isReporting ? _connection.IsDeafened : self.IsDeafened};
  // Who may not hear adults is there to write, and so are all once a broadcast is over.
  const bool mayHear =
      channel && (!channel->VerifiedAdultsOnly() || MayHearAdults(*User::Local())) && !channel->HasEnded();
  if (!mayHear) now.VoiceChannelId.clear();
  now.IsVoiceChannelActive = _voice && _voice->IsActive() && _voice->ChannelId == now.VoiceChannelId;
  const bool isElsewhere = now.ChannelId != _connection.ChannelId || now.IsSpeaker != _connection.IsSpeaker ||
                           (now.VoiceChannelId != _connection.VoiceChannelId && !now.VoiceChannelId.empty());
  const bool onlyWatches = channel && channel->IsLiveBroadcast() && now.IsDeafened;
  SetConnection(now);
  // The state is taken in anyway, only the new voice connection is skipped. A join under way
  // brings its own key, and who watches a broadcast deafened needs none.
  if (!isElsewhere || isJoining || !_joining.expired() || onlyWatches) return;
  // Moved by the server, the user needs a key to the voices there.
  if (mayHear) FollowTo(now.ChannelId);
  else LeaveVoice();
}

void RoomChannelManager::SetConnection(UserChannelConnection connection) {
  if (connection == _connection) return;
  _connection = std::move(connection);
  if (_voice) {
    Module::Get<VoiceManager>().SetMuted(*_voice, _connection.IsMuted);
    Module::Get<VoiceManager>().SetDeafened(*_voice, _connection.IsDeafened);
  }
  Signal::Dispatch(Signals::RoomChannelsConnectionChanged{std::make_shared<UserChannelConnection>(_connection)});
}

void RoomChannelManager::SetOwnState(bool isMuted, bool isDeafened) {
  _isMuted = isMuted;
  // From here on FollowServer keeps the values set here, until ReportOwnState has sent them or
  // finds no voice channel to report to.
  _isReporting = true;
  auto connection = _connection;
  connection.IsMuted = isMuted;
  connection.IsDeafened = isDeafened;
  SetConnection(connection);
  _reportSoon.Start();
}

void RoomChannelManager::ReportOwnState() {
  const auto joined = JoinedChannel();
  if (!User::Local() || !joined || !joined->IsVoiceChannel()) {
    _isReporting = false;
    return;
  }
  (void)_changes.InTurn("own state", [this, channel = joined->Id]() -> Task<> {
    bool isMuted = false, isDeafened = false;
    // Reads the state at each attempt, so that a repeated one sends the newest. If the user mutes,
    // and unmutes before the answer is there, true was sent but false is current: _isReporting
    // stays true and the server's mute is not taken over.
    const auto report = [&]() -> Task<> {
      if (!User::Local() || _connection.ChannelId != channel) co_return;
      isMuted = _connection.IsMuted;
      isDeafened = _connection.IsDeafened;
      co_await SendMemberChange(User::Local()->Id, channel, {.isMuted = isMuted, .isDeafened = isDeafened});
    };
    try {
      co_await KeepAsking("RoomChannelManager.ReportOwnState", report);
    } catch (const Error& error) {
      Log::Error("RoomChannelManager: {}", error.what());
    }
    // Unless the user has changed it again meanwhile.
    if (isMuted == _connection.IsMuted && isDeafened == _connection.IsDeafened) _isReporting = false;
  });
}

Task<> RoomChannelManager::ToggleMute() {
  return _changes.Once("voice", [this]() -> Task<> {
    const auto active = ActiveChannel();
    if (!active || !active->IsVoiceChannel() || (active->IsLiveBroadcast() && !_connection.IsSpeaker)) co_return;
    // Who is connected flips the microphone, who is not joins and starts unmuted. A refused join
    // leaves the mute state as it was.
    if (_connection.IsConnectedToVoice()) co_return SetOwnState(!_isMuted, false);
    if (co_await TryJoinAsync(active->Id)) SetOwnState(false, false);
  });
}

Task<> RoomChannelManager::ToggleDeafen() {
  return _changes.Once("voice", [this]() -> Task<> {
    const auto active = ActiveChannel();
    if (!active || !active->IsVoiceChannel()) co_return;
    const bool wasConnected = _connection.IsConnectedToVoice();
    _isMuted = true;  // before there is a microphone that could be open
    if (wasConnected) LeaveVoice();
    const auto chat = std::ranges::find(_channels, fbs::room::channel::ChannelType::Chat, &RoomChannel::Type);
    const bool staysAlone = wasConnected && chat == _channels.end();
    // Who was connected moves to the chat channel, or just leaves the voice if there is none, and
    // ends up muted and deafened. Who was not joins the active channel, muted but listening. The
    // id is copied because _channels may change during the join.
    const std::string next = wasConnected ? staysAlone ? "" : (*chat)->Id : active->Id;
    if (staysAlone || co_await TryJoinAsync(next)) SetOwnState(true, wasConnected);
  });
}

// --- Joining

void RoomChannelManager::JoinChannel(std::string channelId, bool force, ChannelJoinType type) {
  // A second join is ignored while one is under way. A forced one replaces the turn, so that the
  // answer to the first is dropped.
  if (!_joining.expired() && !force) return;
  Async::Run([this, channelId, type]() -> Task<> { co_await TryJoinAsync(channelId, type); });
}

// The user has not asked for it, and hears nobody until it goes well.
void RoomChannelManager::FollowTo(std::string channelId) {
  _following.Run([this, channelId] {
    return KeepAsking("RoomChannelManager.FollowTo", [this, channelId, isFirst = true]() mutable -> Task<> {
      // The first attempt goes ahead in any case, because _voice may still be that of the channel
      // left behind. Later ones do nothing once there is a voice again or the user is in another
      // channel.
      const bool isObsolete = _voice || _connection.ChannelId != channelId;
      if (std::exchange(isFirst, false) || !isObsolete) co_await TryJoinAsync(channelId, {});
    });
  });
}

// Turns a refusal into false and a message or log entry. Any other exception passes on to the
// caller, so KeepAsking in FollowTo sees no refusals.
Task<bool> RoomChannelManager::TryJoinAsync(std::string channelId, ChannelJoinType type) {
  try {
    co_await JoinChannelAsync(channelId, type);
    co_return true;
  } catch (const JoinChannelException& error) {
    using enum JoinChannelErrorCode;
    if (error.ErrorCode == NoPermission) {
      ScheduleCommand(ShowNoPermissionsToJoinChannelToast());
    } else if (error.ErrorCode == RequiresAgeVerification) {
      ScheduleCommand(OpenRequires18PlusMenu());
    } else {
      Log::Error("RoomChannelManager: Failed to join the channel. channelId=({}), roomId={}, instanceId={}", channelId,
                 _roomId, _instanceId);
    }
    co_return false;
  }
}

Task<> RoomChannelManager::JoinChannelAsync(std::string channelId, ChannelJoinType type) {
  using enum JoinChannelErrorCode;
  const auto channel = FindChannel(channelId);
  if (!User::Local()) throw JoinChannelException(Unknown, channelId);
  if (!channel) throw JoinChannelException(InvalidChannel, channelId);
  // Comes before CanJoinChannel, which refuses the same user: after it the reason would be
  // NoPermission, and the user would get a toast instead of the age menu.
  if (channel->VerifiedAdultsOnly() && !MayHearAdults(*User::Local())) {
    throw JoinChannelException(RequiresAgeVerification, channelId);
  }
  if (!CanJoinChannel(channelId, false, type)) throw JoinChannelException(NoPermission, channelId);

  // Only this coroutine owns the turn, _joining merely watches it. However the join ends, by
  // return or exception, _joining expires by itself, and a newer join makes the comparison below
  // fail.
  const auto turn = std::make_shared<int>();
  _joining = turn;
  // Comes after the turn is taken, so that a FollowServer meanwhile starts no second join.
  LeaveVoice();
  WireBuilder builder;
  const auto player = builder.Text(User::Local()->Id), id = builder.Text(channelId);
  const auto [room, instance] = WriteRoom(builder);
  const auto request = wire::CreateJoinChannelRequest(builder, player, id, room, instance, type);
  const auto answer = co_await _session->Send<wire::JoinChannelResponse>(std::move(builder), request);
  if (turn != _joining.lock()) throw AsyncCancelException();  // the user is on the way elsewhere
  if (!answer->user()) co_return;
  // JoinVoice reads the joined channel and VoiceChannelId, which LeaveVoice has emptied, so the
  // member has to be taken in first.
  TakeInMember(std::make_shared<RoomChannelUser>(*answer->user()), true);
  JoinVoice(flatbuffers::GetString(answer->voice_token()));
}

void RoomChannelManager::JoinVoice(std::string token) {
  const auto channel = JoinedChannel();
  if (!channel || _connection.VoiceChannelId.empty()) return;
  if (!channel->IsLiveBroadcast()) MarkVoiceTutorialShown();
  else _broadcastEnd.Start();
  _voice = Module::Get<VoiceManager>().AddVoiceChannel({.ChannelId = _connection.VoiceChannelId,
                                                      .IsSpeaker = _connection.IsSpeaker,
                                                      .IsMuted = _isMuted,
                                                      .Token = std::move(token),
                                                      .IsProximity = channel->IsProximity});
  // Changes just the active flag in the current state. It is called once by hand after
  // subscribing, since the voice may already be active by then.
  auto follow = [this] {
    auto connection = _connection;
    connection.IsVoiceChannelActive = _voice && _voice->IsActive();
    SetConnection(connection);
  };
  _voiceEvents.push_back(_voice->Activated.Add(follow));
  _voiceEvents.push_back(_voice->Deactivated.Add(follow));
  follow();
}

void RoomChannelManager::LeaveVoice() {
  // The handlers go before the channel, so that its removal does not call follow. ChannelId stays:
  // without voices the user is still in the channel and can write.
  _voiceEvents.clear();
  _broadcastEnd.Stop();
  if (const auto voice = std::exchange(_voice, nullptr)) Module::Get<VoiceManager>().RemoveChannel(voice);
  auto connection = _connection;
  connection.VoiceChannelId.clear();
  connection.IsVoiceChannelActive = false;
  SetConnection(connection);
}

bool RoomChannelManager::CanJoinChannel(const std::string& channelId, bool skipAgeCheck, ChannelJoinType type) const {
  const auto channel = FindChannel(channelId);
  if (!User::Local() || !channel) return false;
  // Only channels with voices have age rules. In a live broadcast VerifiedAdultsOnly is false, so
  // a user who is no adult may join to listen, but not as Speaker.
  if (!skipAgeCheck && channel->IsVoiceChannel()) {
    if (channel->VerifiedAdultsOnly() && !MayHearAdults(*User::Local())) return false;
    if (type == ChannelJoinType::Speaker && !IsAdult()) return false;
  }
  return CanUserJoinChannel(User::Local()->Id, channelId);
}

bool RoomChannelManager::CanUserJoinChannel(const std::string& userId, const std::string& channelId) const {
  const auto channel = FindChannel(channelId);
  const auto user = User::Find(userId);
  if (!user || !channel) return false;
  if (CanModerateChannels(*user) || channel->AccessPolicy == ChannelAccessPolicy::Public) return true;
  // _isFriendsWithOwner tells about the local user alone. Anybody else has to be on the list, even
  // a friend of the owner.
  if (channel->AccessPolicy == ChannelAccessPolicy::PrivateAndFriends && _isFriendsWithOwner && user->IsLocal()) {
    return true;
  }
  return std::ranges::find(channel->AllowedUserIds, userId) != channel->AllowedUserIds.end();
}

static std::string AddressOfRoom() {
  const auto* room = VirtualWorld::Room::Current();
  return room && room->Info() ? room->Info()->Address.Value : std::string();
}

bool RoomChannelManager::IsVoiceTutorialShown() const {
  const auto shown = Settings::VoiceHintShownAddresses.Get();
  return !Room() || std::ranges::find(shown, AddressOfRoom()) != shown.end();
}

void RoomChannelManager::MarkVoiceTutorialShown() {
  // Keeps an address from being stored twice, and an empty one from being stored at all.
  if (IsVoiceTutorialShown() || AddressOfRoom().empty()) return;
  auto shown = Settings::VoiceHintShownAddresses.Get();
  shown.push_back(AddressOfRoom());
  Settings::VoiceHintShownAddresses.Set(shown);
}

}  // namespace Vaziza
