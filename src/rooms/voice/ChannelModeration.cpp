/*
 * Decides who may manage a room's channels, speakers and broadcasts, and sends such changes to the
 * server. The rules build on CanModerateChannels; CanManageVoiceUser adds the channel and the
 * other user's rank, and the narrower rules start from it. The calls that invite, remove or revoke
 * ask their rule again and return quietly if it says no, whereas UpdateChannel and
 * SendMemberChange check no rights. Channels and members change here once the server has answered
 * with their new state.
 */
#include "items/AskServer.h"
#include "net/ISession.h"
#include "net/WireRead.h"
#include "rooms/CurrentRoom.h"
#include "rooms/voice/RoomChannelManager.h"
#include "social/ILocalUser.h"
#include "social/User.h"
#include "social/UserStatus.h"
#include "world/IPlayer.h"
#include "world/Room.h"

// What hosts and moderators do with the channels of a room.
namespace Vaziza {

namespace service = fbs::networking::socket::room;
namespace wire = service::channel;

// --- Who may do what

bool RoomChannelManager::CanModerateChannels() const { return User::Local() && CanModerateChannels(*User::Local()); }

// One of three grounds is enough: the permission of the player in the room, owning the room, or
// CanModerate. Someone without a player here can still pass by the last two. Without a room the
// answer is no, which CanManageVoiceUser relies on when it dereferences Room().
bool RoomChannelManager::CanModerateChannels(const User& user) const {
  auto* room = Room();
  if (!room) return false;
  const auto* player = FindPlayer(user.Id);
  return (player && player->HasPermission(fbs::game::WorldPermission::AddRemoveVoice)) || room->IsOwner(&user) ||
         CanModerate(user, room);
}

bool RoomChannelManager::CanGoLive() const {
  const auto* user = Module::TryGet<ILocalUser>();
  return !LiveBroadcast() && CanModerateChannels() && user && user->IsAdult();
}

bool RoomChannelManager::CanManageLiveBroadcast() const { return LiveBroadcast() && CanModerateChannels(); }

bool RoomChannelManager::CanManageVoiceUser(const std::string& userId, const std::string& channelId) const {
  const auto channel = FindChannel(channelId);
  if (!User::Local() || userId == User::Local()->Id || !CanModerateChannels() || !channel ||
      !channel->IsVoiceChannel()) {
    return false;
  }
  const auto& room = *Room();
  if (room.IsOwner(User::Local().get())) return true;
  const auto* player = FindPlayer(userId);
  const auto* self = room.LocalPlayer();
  // Ranks are compared if both have a player in the room. Otherwise the user's record decides: a
  // moderator is off limits, and somebody who is not found may be managed.
  if (player && self) return self->CanManageVoiceSpeaker(*player, room);
  const auto user = User::Find(userId);
  return !user || !user->IsModerator;
}

bool RoomChannelManager::CanInviteUserToSpeak(const std::string& userId, const std::string& channelId) const {
  // The order matters: CanManageVoiceUser has made sure that the channel exists before the result
  // of FindChannel is dereferenced.
  return CanManageVoiceUser(userId, channelId) && FindChannel(channelId)->IsLiveBroadcast() &&
         !IsSpeaker(userId, channelId);
}

bool RoomChannelManager::CanRevokeSpeakerPrivileges(const std::string& userId, const std::string& channelId) const {
  return CanManageVoiceUser(userId, channelId) && FindChannel(channelId)->IsLiveBroadcast() &&
         IsSpeaker(userId, channelId);
}

bool RoomChannelManager::IsSpeaker(const std::string& userId, const std::string& channelId) const {
  const auto member = FindMember(userId);
  return member && member->ChannelId == channelId && member->IsSpeaker;
}

// Three answers: true or false for being on the list, nullopt where the question does not arise,
// as in a public channel or for a user whom one may not manage. nullopt equals neither true nor
// false, so then neither inviting nor removing is possible.
std::optional<bool> RoomChannelManager::IsAllowed(const std::string& userId, const std::string& channelId) const {
  if (!CanManageVoiceUser(userId, channelId)) return std::nullopt;
  const auto channel = FindChannel(channelId);
  if (channel->AccessPolicy == ChannelAccessPolicy::Public) return std::nullopt;
  return std::ranges::find(channel->AllowedUserIds, userId) != channel->AllowedUserIds.end();
}

bool RoomChannelManager::CanInviteUserToPrivateVoiceChannel(const std::string& userId,
                                                            const std::string& channelId) const {
  return IsAllowed(userId, channelId) == false;
}
bool RoomChannelManager::CanRemoveUserFromPrivateVoiceChannel(const std::string& userId,
                                                              const std::string& channelId) const {
  return IsAllowed(userId, channelId) == true;
}

// --- Channels and who is in them. The server acts whether somebody waits for it or not.

Task<> RoomChannelManager::UpdateChannel(std::string channelId, ChannelAccessPolicy policy,
                                         std::vector<std::string> invited, std::vector<std::string> removed,
                                         bool isEnabled) {
  return _changes.InTurn("channel " + channelId, [=, this]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(channelId);
    const auto [room, instance] = WriteRoom(builder);
    // FlatBuffers cannot nest: strings and vectors have to be finished before the table of the
    // request is begun, here and in the other requests.
    const auto added = builder->CreateVectorOfStrings(invited), gone = builder->CreateVectorOfStrings(removed);
    const auto request = wire::CreateUpdateChannelRequest(builder, room, instance, id, policy, added, gone, isEnabled);
    const auto answer = co_await _session->Send<wire::UpdateChannelResponse>(std::move(builder), request);
    if (answer->channel()) TakeInChannel(*answer->channel());
  });
}

Task<> RoomChannelManager::SendMemberChange(std::string userId, std::string channelId, MemberChange change) {
  // A user who has left meanwhile is no member any more, and nothing is sent.
  if (_roomId.empty() || !FindMember(userId)) co_return;
  WireBuilder builder;
  // An unset value becomes offset 0, which FlatBuffers leaves out of the table. So unchanged
  // differs from false: {.isSpeaker = false} takes the right to speak away and says nothing of
  // mute or deafen.
  auto optional = [&](std::optional<bool> value) { return value ? fbs::misc::CreateNullableBool(builder, *value) : 0; };
  const auto channel = builder.Text(channelId), user = builder.Text(userId);
  const auto [room, instance] = WriteRoom(builder);
  const auto isSpeaker = optional(change.isSpeaker), isMuted = optional(change.isMuted),
             isDeafened = optional(change.isDeafened);
  const auto request =
      wire::CreateUpdateChannelUserRequest(builder, room, instance, channel, user, isSpeaker, isMuted, isDeafened);
  const auto answer = co_await _session->Send<wire::UpdateChannelUserResponse>(std::move(builder), request);
  if (answer->user()) TakeInMember(std::make_shared<RoomChannelUser>(*answer->user()));
}

Task<> RoomChannelManager::InviteUserToSpeakInLiveBroadcast(std::string userId, std::string channelId) {
  if (!CanInviteUserToSpeak(userId, channelId)) co_return;
  co_await SendMemberChange(userId, channelId, {.isSpeaker = true});
}

Task<> RoomChannelManager::RevokeSpeakerPrivilegesInLiveBroadcast(std::string userId, std::string channelId) {
  if (!CanRevokeSpeakerPrivileges(userId, channelId)) co_return;
  co_await SendMemberChange(userId, channelId, {.isSpeaker = false});
}

Task<> RoomChannelManager::InviteUserToPrivateVoiceChannel(std::string userId, std::string channelId) {
  if (!CanInviteUserToPrivateVoiceChannel(userId, channelId)) co_return;
  // The request carries the policy along with the lists, so the present one is passed back to keep
  // it.
  co_await UpdateChannel(channelId, FindChannel(channelId)->AccessPolicy, {userId}, {}, true);
}

Task<> RoomChannelManager::RemoveUserFromPrivateVoiceChannel(std::string userId, std::string channelId) {
  const auto usual = std::ranges::find_if(_channels, &RoomChannel::IsDefault);
  // Without a default channel there is nowhere to move the user, so nothing is done at all.
  if (!CanRemoveUserFromPrivateVoiceChannel(userId, channelId) || usual == _channels.end()) co_return;
  // Both steps, whether the page that asked is still there or not: otherwise the user goes on listening.
  co_await _changes.Once(fmt::format("remove {} {}", userId, channelId), [=, this, next = (*usual)->Id]() -> Task<> {
    // Off the list first, then out of the channel: the other way round the user could come
    // straight back. The id in next was copied before, as _channels may change in between.
    co_await UpdateChannel(channelId, FindChannel(channelId)->AccessPolicy, {}, {userId}, true);
    co_await SendMemberChange(userId, next, {.isSpeaker = false});
  });
}

Task<IRoomChannelManager::AllowedUsers> RoomChannelManager::GetAllowedUsersAsync(std::string channelId, int page) {
  if (_roomId.empty()) co_return AllowedUsers();
  WireBuilder builder;
  const auto channel = builder.Text(channelId);
  const auto [room, instance] = WriteRoom(builder);
  const auto request = wire::CreateGetChannelAllowedUsersRequest(builder, room, instance, channel, uint32_t(page));
  const auto answer = co_await _session->Send<wire::GetChannelAllowedUsersResponse>(std::move(builder), request);
  // The server says whether there are more pages. Entries that yield no user are skipped, so a
  // short or empty page need not be the last one.
  AllowedUsers allowed{.Users = {}, .HasMore = answer->has_more()};
  for (auto* status : Entries(answer->users())) {
    if (auto user = UserStatus::Read(*status).User) allowed.Users.push_back(std::move(user));
  }
  co_return allowed;
}

// --- Live broadcasts

Task<bool> RoomChannelManager::ExtendLiveBroadcastTimeAsync() {
  if (_roomId.empty() || !CanModerateChannels()) co_return false;
  co_await _spending.Once("live", [this]() -> Task<> {
    WireBuilder builder;
    const auto [room, instance] = WriteRoom(builder);
    const auto request = service::voice::CreateAddLiveTimeRequest(builder, room, instance);
    co_await AskServer<service::voice::AddLiveTimeResponse>(std::move(builder), request);
  });
  co_return true;
}

Task<bool> RoomChannelManager::EndLiveAsync() {
  return _changes.Once("end live", [this]() -> Task<bool> {
    // Asked inside Once, when the work runs, so a broadcast that is over by then is not ended
    // again. true means that the server answered; what the answer holds is not looked at.
    if (_roomId.empty() || !CanManageLiveBroadcast()) co_return false;
    WireBuilder builder;
    const auto [room, instance] = WriteRoom(builder);
    const auto request = service::voice::CreateEndLiveRequest(builder, room, instance);
    co_await _session->Send<service::voice::EndLiveResponse>(std::move(builder), request);
    co_return true;
  });
}

}  // namespace Vaziza
