/*
 * Keeps the client's picture of the current room's channels and of who is in which, put together
 * from server messages and from the players that the room itself shows. A whole list, a single
 * channel or a single member replaces what was held under the same ids; the lists are changed
 * first, then FollowServer hears about the user's own member, and RoomChannelsUpdated goes out
 * last. Once the room has loaded, people who are not present are left out, while before that
 * whatever servers name is kept. Blocks and silencing are passed on to VoiceManager, and voice
 * statuses are turned into a count of speakers nearby.
 */
#include "rooms/voice/RoomChannelManager.h"

#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "net/ISession.h"
#include "net/WireRead.h"
#include "rooms/CurrentRoom.h"
#include "rooms/voice/VoiceManager.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(RoomChannelManager)

namespace service = fbs::networking::socket::room;
namespace wire = service::channel;
using VirtualWorld::IPlayer;
using VirtualWorld::PlayerStatus;

namespace {

// The pointer to a member lets the same code serve channels by Id and users by UserId.
template <class T>
auto IdsOf(const std::vector<Ref<T>>& all, std::string T::*id) {
  std::set<std::string> ids;
  for (auto& each : all) ids.insert((*each).*id);
  return ids;
}

// What is new, what was there before too, and what has gone.
template <class T>
void Compare(const std::vector<Ref<T>>& before, const std::vector<Ref<T>>& now, std::string T::*id,
             std::vector<Ref<T>>& added, std::vector<Ref<T>>& updated, std::vector<Ref<T>>& removed) {
  // Only ids are compared, so an entry that is in both lists counts as updated even if nothing in
  // it differs. With a and b before and b and c now, c is added, b is updated and a is removed;
  // the objects reported are the new ones, except for those removed.
  const auto old = IdsOf(before, id), present = IdsOf(now, id);
  for (auto& each : now) (old.contains((*each).*id) ? updated : added).push_back(each);
  for (auto& each : before) {
    if (!present.contains((*each).*id)) removed.push_back(each);
  }
}

}  // namespace

Task<> RoomChannelManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<wire::ChannelUserChangedEvent>>([this](auto& message) {
    if (message.Content->user()) TakeInMember(std::make_shared<RoomChannelUser>(*message.Content->user()));
  });
  ListenWhileLoaded<ServerMessage<wire::ChannelsUpdatedEvent>>([this](auto& message) {
    if (message.Content->channels()) TakeInChannels(*message.Content->channels());
  });
  ListenWhileLoaded<Signals::VoiceChannelUpdated>([this](auto& signal) {  // also without a microphone
    // Works in one direction only: a voice channel that got muted mutes the user's own state, but
    // one that got unmuted changes nothing here. That is how the mute set by VoiceManager after a
    // failed microphone arrives.
    if (_voice && signal.Channel == _voice && _voice->IsMuted && !_connection.IsMuted) {
      SetOwnState(true, _connection.IsDeafened);
    }
  });
  ListenWhileLoaded<Signals::RoomUnloading>([this](auto&) { Disconnect(); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    Disconnect();
    // After a session that ended in another way, the mute and the known blocks are kept for the
    // next one.
    if (signal.UserLeft()) _blockedBy.clear(), _isMuted = false;
  });
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto& signal) {
    std::vector<std::string> ids;
    for (auto* player : signal.Room->Players()) {
      if (player->User()) ids.push_back(player->User()->Id);
    }
    // The presence has to be complete before the flag is set and the members are filtered by it,
    // because from then on all news about people is held against it.
    _present = {ids.begin(), ids.end()};
    _isRoomLoaded = true;
    std::erase_if(_members, [this](auto& member) { return !_present.contains(member->UserId); });
    AddMissing(ids);
    // Comes after AddMissing, which may only just have made the user's own member.
    if (const auto self = FindSelf()) FollowServer(*self, false);
    for (auto& id : ids) UpdateSilenced(id);
  });
  ListenWhileLoaded<Signals::PlayerJoinedRoom>([this](auto& signal) {
    const auto user = signal.Player->User();
    // Whoever joins earlier needs no entry here, as RoomLoaded reads all players of the room at
    // once.
    if (!user || !_isRoomLoaded) return;
    _present.insert(user->Id);
    // Before AddMissing, so that somebody without a member gets the right volume but no update
    // signal ahead of the one that adds them.
    UpdateSilenced(user->Id);
    AddMissing({user->Id});
  });
  ListenWhileLoaded<Signals::PlayerLeftRoom>([this](auto& signal) {
    const auto user = signal.Player->User();
    if (!user || !_isRoomLoaded) return;
    // Goes first, so that a server message about this user that comes late is dropped by
    // TakeInMember instead of bringing the member back.
    _present.erase(user->Id);
    user->SetSpeaking(false);
    if (_nearbySpeakers.erase(user->Id)) CountNearbySpeakers();
    const auto member = FindMember(user->Id);
    if (!member) return;
    std::erase(_members, member);
    Signal::Dispatch(Signals::RoomChannelsUpdated{.RemovedUsers = {member}});
  });
  ListenWhileLoaded<Signals::RoomBoosted>([this](auto&) {
    const auto self = FindSelf();
    // Nothing in the member has changed; the signal makes listeners look at it again.
    if (self) Signal::Dispatch(Signals::RoomChannelsUpdated{.UpdatedUsers = {self}});
  });
  ListenWhileLoaded<Signals::RoomVoiceUserClicked>([this](auto& signal) {
    const auto active = ActiveChannel();
    // A click on somebody else's voice is taken as the wish to hear it, so it joins the active
    // channel unless that is the joined one already.
    if (!signal.User || signal.User->IsLocal() || !active || !active->IsVoiceChannel() || active == JoinedChannel()) {
      return;
    }
    JoinChannel(active->Id, false, {});
  });
  ListenWhileLoaded<Signals::UserUpdated>([this](auto& signal) {
    if (Has(signal.Properties, UserProperty::Silenced) || Has(signal.Properties, UserProperty::Blocked)) {
      UpdateSilenced(signal.User->Id);
    }
  });
  ListenWhileLoaded<Signals::UserBlocked>([this](auto& signal) {
    // Blocks by the local user are not noted here, as IsUserBlocked reads them from the User, and
    // UserUpdated reports them.
    if (!signal.Blocker || !signal.User || signal.Blocker->IsLocal()) return;
    if (signal.Blocked) _blockedBy.insert(signal.Blocker->Id);
    else _blockedBy.erase(signal.Blocker->Id);
    UpdateSilenced(signal.Blocker->Id);
  });
  ListenWhileLoaded<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    if (signal.Channel != _voice || !Room()) return;
    for (auto& speaker : signal.Speakers) {
      const auto* player = FindPlayer(speaker.Id);
      // The user's own level is passed over while muted, so that nobody sees themselves speaking
      // to no one.
      if (player && !(player->IsLocal() && signal.IsLocalUserMuted)) player->User()->SetSpeaking(true);
    }
  });
  ListenWhileLoaded<Signals::PlayerStatusChanged>([this](auto& signal) {
    const auto active = ActiveChannel();
    const auto user = signal.Player->User();
    const bool isSpeaking = signal.NewStatus == PlayerStatus::Voice;
    // Only a change into or out of Voice matters; one between two other statuses says nothing
    // about speaking.
    if (!isSpeaking && signal.OldStatus != PlayerStatus::Voice) return;
    if (!active || !active->IsProximity || !user || user->IsLocal() || !Room()) return;
    if (isSpeaking) _nearbySpeakers.insert(user->Id);
    else _nearbySpeakers.erase(user->Id);
    // Of whom one hears oneself, the status only follows that, which ends by itself.
    if (user->IsSpeaking() != isSpeaking) user->SetSpeaking(isSpeaking, false);
    CountNearbySpeakers();
  });
  _reportSoon.OnReady = [this] { ReportOwnState(); };
  _broadcastTicks = _broadcastEnd.OnTick.Add([this] {
    // Looked up at each tick, because news from servers replaces the channel objects and with them
    // the time at which they end.
    const auto joined = JoinedChannel();
    if (joined && joined->HasEnded()) LeaveVoice();
  });
  co_return;
}

// Called for a room that unloads, a session that ends and the module's own unloading, which may
// follow one another. A repeated call finds both lists empty and returns before the signal.
void RoomChannelManager::Disconnect() {
  _roomId.clear();
  _instanceId.clear();
  _joining.reset();
  _following.Cancel();
  _isReporting = false;
  _reportSoon.Stop();
  _broadcastEnd.Stop();
  LeaveVoice();
  _connection = {};
  _present.clear();
  _isRoomLoaded = _isFriendsWithOwner = false;
  _nearbySpeakers.clear();
  _nearbyCount = 0;
  // The lists are emptied before the signal, so a listener that asks for channels gets none, while
  // the signal still carries what has gone.
  const auto channels = std::exchange(_channels, {});
  const auto members = std::exchange(_members, {});
  if (channels.empty() && members.empty()) return;
  Signal::Dispatch(Signals::RoomChannelsUpdated{.RemovedChannels = channels, .RemovedUsers = members});
}

// --- What there is

VirtualWorld::Room* RoomChannelManager::Room() { return VirtualWorld::Room::Current(); }

IPlayer* RoomChannelManager::FindPlayer(const std::string& userId) {
  const auto user = User::Find(userId);
  return user ? TryGetPlayer(*user) : nullptr;
}

RoomChannelManager::RoomIds RoomChannelManager::WriteRoom(WireBuilder& builder) const {
  // FlatBuffers leaves out a field whose offset is 0, so a room without an instance sends no such
  // field instead of an empty text. Strings must be written before the table that refers to them
  // is begun, which is why offsets are returned.
  return {builder.Text(_roomId), _instanceId.empty() ? 0 : builder.Text(_instanceId)};
}

RoomChannelManager::Channel RoomChannelManager::FindChannel(const std::string& id) const {
  const auto found = std::ranges::find(_channels, id, &RoomChannel::Id);
  return found == _channels.end() ? nullptr : *found;
}

RoomChannelManager::Channel RoomChannelManager::DefaultChannel() const {
  // The first channel marked as default wins; without one, the first public channel stands in.
  // With neither the result is null, and AddMissing then adds nobody.
  auto found = std::ranges::find_if(_channels, &RoomChannel::IsDefault);
  if (found == _channels.end()) {
    found = std::ranges::find(_channels, ChannelAccessPolicy::Public, &RoomChannel::AccessPolicy);
  }
  return found == _channels.end() ? nullptr : *found;
}

RoomChannelManager::Channel RoomChannelManager::LiveBroadcast() const {
  const auto found = std::ranges::find_if(_channels, &RoomChannel::IsLiveBroadcast);
  return found == _channels.end() ? nullptr : *found;
}

RoomChannelManager::Member RoomChannelManager::FindMember(const std::string& userId) const {
  const auto found = std::ranges::find(_members, userId, &RoomChannelUser::UserId);
  return found == _members.end() ? nullptr : *found;
}

RoomChannelManager::Member RoomChannelManager::FindSelf() const {
  return User::Local() ? FindMember(User::Local()->Id) : nullptr;
}

std::vector<RoomChannelManager::Channel> RoomChannelManager::GetChannels() const {
  // Sorts a copy, so _channels keeps the order in which it came. The sort is stable: with the
  // orders 2, 1, 1 the two ones come first, in the sequence they had.
  std::vector<Channel> channels;
  std::ranges::copy_if(_channels, std::back_inserter(channels), &RoomChannel::IsEnabled);
  std::ranges::stable_sort(channels, {}, &RoomChannel::Order);
  return channels;
}

std::vector<Ref<RoomChannelUser>> RoomChannelManager::GetUsers(const std::string& channelId) const {
  Members members;
  std::ranges::copy_if(_members, std::back_inserter(members),
                       [&](auto& member) { return member->ChannelId == channelId; });
  return members;
}

RoomChannelManager::Channel RoomChannelManager::ActiveChannel() const {
  // It is the enabled channel with the lowest Order, whether or not the user has joined it.
  const auto channels = GetChannels();
  return channels.empty() ? nullptr : channels.front();
}

RoomChannelManager::Channel RoomChannelManager::VoiceChannel() const {
  // Searches _channels and not GetChannels, so a disabled channel is found too.
  const auto found = std::ranges::find_if(_channels, &RoomChannel::VerifiedAdultsOnly);
  return found == _channels.end() ? nullptr : *found;
}

RoomChannelManager::Channel RoomChannelManager::GetUserChannel(const std::string& userId) const {
  const auto member = FindMember(userId);
  return member ? FindChannel(member->ChannelId) : nullptr;
}

bool RoomChannelManager::IsConnectedToVoice() const {
  const auto joined = JoinedChannel();
  // The voice ids have to agree as well: if a new list gives the joined channel another voice id,
  // the user does not count as connected until the connection follows.
  return joined && joined->IsVoiceChannel() && joined->VoiceChannelId == _connection.VoiceChannelId &&
         _connection.IsVoiceChannelActive;
}

// --- What servers tell

void RoomChannelManager::UpdateChannels(const WireChannels* channels, std::string roomId, std::string instanceId,
                                        bool isFriendsWithOwner) {
  // Stored before the channels are taken in, so that whatever that sets off finds the new room
  // already. Without a list the held channels stay as they are.
  _roomId = std::move(roomId);
  _instanceId = std::move(instanceId);
  _isFriendsWithOwner = isFriendsWithOwner;
  if (channels) TakeInChannels(*channels);
}

void RoomChannelManager::TakeInChannels(const WireChannels& tables) {
  std::vector<Channel> channels;
  Members members;
  for (auto* table : tables) {
    channels.push_back(std::make_shared<RoomChannel>(*table));
    std::ranges::move(RoomChannelUser::FromChannel(*table), std::back_inserter(members));
  }
  if (_isRoomLoaded) std::erase_if(members, [this](auto& member) { return !_present.contains(member->UserId); });
  Signals::RoomChannelsUpdated changes;
  Compare(_channels, channels, &RoomChannel::Id, changes.AddedChannels, changes.UpdatedChannels,
          changes.RemovedChannels);
  // Has to run before the moves below, as it needs both the old and the new lists.
  Compare(_members, members, &RoomChannelUser::UserId, changes.AddedUsers, changes.UpdatedUsers, changes.RemovedUsers);
  _channels = std::move(channels);
  _members = std::move(members);
  if (const auto self = FindSelf()) FollowServer(*self, false);
  Signal::Dispatch(changes);
}

void RoomChannelManager::TakeInChannel(const fbs::room::channel::Channel& table) {
  const auto channel = std::make_shared<RoomChannel>(table);
  const auto held = std::ranges::find(_channels, channel->Id, &RoomChannel::Id);
  // An update for a channel that is not held is ignored rather than added.
  if (held == _channels.end()) return;
  *held = channel;
  const auto before = GetUsers(channel->Id);
  auto now = RoomChannelUser::FromChannel(table);
  if (_isRoomLoaded) std::erase_if(now, [this](auto& member) { return !_present.contains(member->UserId); });
  Signals::RoomChannelsUpdated changes{.UpdatedChannels = {channel}};
  // Compared with the former users of this channel alone, so somebody who comes over from another
  // one is reported as added, not as updated.
  Compare(before, now, &RoomChannelUser::UserId, changes.AddedUsers, changes.UpdatedUsers, changes.RemovedUsers);
  // Keeps one member for each user: it removes this channel's former users and also the entries
  // that its new ones still have elsewhere. If a user was in A and is now listed in B, the entry
  // for A goes.
  std::erase_if(_members, [&](auto& member) {
    return member->ChannelId == channel->Id ||
           std::ranges::find(now, member->UserId, &RoomChannelUser::UserId) != now.end();
  });
  _members.insert(_members.end(), now.begin(), now.end());
  if (const auto self = FindSelf()) FollowServer(*self, false);
  Signal::Dispatch(changes);
}

void RoomChannelManager::TakeInMember(Member member, bool isJoining) {
  if (_isRoomLoaded && !_present.contains(member->UserId)) return;
  const auto held = std::ranges::find(_members, member->UserId, &RoomChannelUser::UserId);
  Signals::RoomChannelsUpdated change;
  if (held == _members.end()) {
    _members.push_back(member);
    change.AddedUsers = {member};
  } else {
    *held = member;
    change.UpdatedUsers = {member};
  }
  if (User::Local() && member->UserId == User::Local()->Id) FollowServer(*member, isJoining);
  Signal::Dispatch(change);
}

void RoomChannelManager::AddMissing(const std::vector<std::string>& userIds) {
  // Gives a place to people in the room whom no server message has put into a channel.
  const auto channel = DefaultChannel();
  if (!channel) return;
  Signals::RoomChannelsUpdated change;
  for (auto& id : userIds) {
    if (!FindMember(id)) change.AddedUsers.push_back(std::make_shared<RoomChannelUser>(id, channel->Id));
  }
  if (change.AddedUsers.empty()) return;
  _members.insert(_members.end(), change.AddedUsers.begin(), change.AddedUsers.end());
  Signal::Dispatch(change);
}

// --- Others

bool RoomChannelManager::IsUserBlocked(const std::string& userId) const {
  const auto user = User::Find(userId);
  // Holds in both directions, and a block by somebody else counts even if no User is known for the
  // id.
  return (user && user->IsBlocked) || _blockedBy.contains(userId);
}

bool RoomChannelManager::IsUserSilenced(const std::string& userId) const {
  const auto user = User::Find(userId);
  return (user && user->IsSilenced) || IsUserBlocked(userId);
}

void RoomChannelManager::SilenceUser(const Ref<User>& user, bool isSilenced) {
  // Changes only the User; VoiceManager learns of it when UserUpdated names the property and
  // UpdateSilenced runs.
  if (IsUserInRoom(user->Id)) user->UpdateSilenced(isSilenced);
}

void RoomChannelManager::UpdateSilenced(const std::string& userId) {
  // Passes on the result of all reasons together, so somebody who is unblocked but still silenced
  // stays quiet.
  Module::Get<VoiceManager>().SilenceUser(userId, IsUserSilenced(userId));
  if (const auto member = FindMember(userId)) Signal::Dispatch(Signals::RoomChannelsUpdated{.UpdatedUsers = {member}});
}

bool RoomChannelManager::CanSilenceUser(const std::string& userId) const {
  // Only speakers in the voice channel that the user has joined can be silenced, and never the
  // user.
  const auto joined = JoinedChannel();
  const auto member = FindMember(userId);
  return User::Local() && userId != User::Local()->Id && joined && joined->IsVoiceChannel() && member &&
         member->ChannelId == joined->Id && member->IsSpeaker;
}

void RoomChannelManager::CountNearbySpeakers() {
  const auto* room = Room();
  const auto* self = room ? room->LocalPlayer() : nullptr;
  if (!self) return;
  // Leaves out whoever is silenced or farther away than the distance at which VoiceManager has
  // turned the volume down to 0, so the count is of those whom one could hear after joining.
  const auto count = std::ranges::count_if(_nearbySpeakers, [&](auto& id) {
    const auto* player = FindPlayer(id);
    return player && !player->IsLocal() && !player->IsSilenced() &&
           Length(player->VoicePosition() - self->VoicePosition()) <= room->ProximityChatMinVolumeDistance;
  });
  // Announces a count only when it differs from the last one.
  if (std::exchange(_nearbyCount, int(count)) != count) {
    Signal::Dispatch(Signals::ProximityVoiceSpeakersCountUpdated{int(count)});
  }
}

}  // namespace Vaziza
