/*
 * Keeps the channels of each room and who is in which of them, and answers the requests to join,
 * change or broadcast. A room comes into being with its two standing channels when its id is first
 * used, and a live channel is added and removed beside them. A member is in one channel at a time,
 * named by id, so the users of a channel are found by going through the members of the room.
 * Changes to a member go out through TellOthers, changes to the channels themselves through
 * TellAll.
 */
#include "loopback/town/Channels.h"

namespace Vaziza::Loopback {

namespace service = fbs::networking::socket::room;
using namespace fbs::room::channel;
using flatbuffers::GetString;

Channels::Channel& Channels::Find(Room& room, std::string_view id) {
  const auto found = std::ranges::find(room.channels, id, &Channel::id);
  if (found == room.channels.end()) throw Refusal{"There is no such channel"};
  return *found;
}

flatbuffers::Offset<ChannelUser> Channels::Write(Call& call, const std::string& userId, const Member& member) {
  return CreateChannelUser(call.out, call.Text(userId), call.Text(member.channel), member.isSpeaker, member.isMuted,
                           member.isDeafened);
}

// The vectors and strings are finished before ChannelBuilder begins, as a table cannot be built
// around others still being made.
flatbuffers::Offset<fbs::room::channel::Channel> Channels::Write(Call& call, const std::string& roomId,
                                                                 const Room& room, const Channel& channel) {
  std::vector<flatbuffers::Offset<ChannelUser>> users;
  for (auto& [id, member] : room.members) {
    if (member.channel == channel.id) users.push_back(Write(call, id, member));
  }
  // Room and channel joined by a hyphen, such as "r1-voice" for room "r1". JoinChannelRequest
  // makes its voice key for the same text, so both have to change together.
  const auto id = call.Text(channel.id), voices = channel.hasVoices ? call.Text(roomId + "-" + channel.id) : 0;
  const auto here = call.out.CreateVector(users);
  const auto allowed = call.out.CreateVectorOfStrings(std::vector(channel.allowed.begin(), channel.allowed.end()));
  const auto left =
      std::chrono::duration_cast<std::chrono::seconds>(channel.endsAt - Clock::Current().UtcNow()).count();
  // Held at zero, because a broadcast whose time is up stays listed until EndLive: minus five
  // seconds would turn into an enormous number as an unsigned one. Other channels have no end and
  // leave the field out.
  const auto endsIn =
      channel.isLive ? fbs::misc::CreateNullableUInt64(call.out, uint64_t(std::max<int64_t>(left, 0))) : 0;
  ChannelBuilder table(call.out);
  table.add_id(id);
  table.add_name(id);
  table.add_voice_channel_id(voices);
  table.add_channel_type(channel.hasVoices ? ChannelType::VoiceAndChat : ChannelType::Chat);
  table.add_access_policy(channel.policy);
  table.add_tint(channel.isLive ? ChannelTint::Live : channel.hasVoices ? ChannelTint::Voice : ChannelTint::Default);
  table.add_users(here);
  table.add_ends_in(endsIn);
  table.add_allowed_user_ids(allowed);
  table.add_is_default(!channel.hasVoices);
  table.add_is_proximity(channel.hasVoices && !channel.isLive);
  table.add_is_enabled(channel.isEnabled);
  return table.Finish();
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::room::channel::Channel>>> Channels::Enter(
    Call& call, const std::string& roomId) {
  // Taken out of every room first, so that somebody who enters is a member of one room only. The
  // fresh entry puts them into "chat" and forgets earlier settings; it is made before the channels
  // are written, so they find themselves in the list. Nobody is told from here.
  Leave(call.account->id);
  auto& room = _rooms[roomId];
  room.members[call.account->id] = {};
  std::vector<flatbuffers::Offset<fbs::room::channel::Channel>> channels;
  for (auto& channel : room.channels) channels.push_back(Write(call, roomId, room, channel));
  return call.out.CreateVector(channels);
}

void Channels::Admit(const std::string& roomId, const std::string& userId) {
  // try_emplace leaves an existing member untouched, so admitting somebody twice neither resets
  // their channel nor sends a second event.
  if (_rooms[roomId].members.try_emplace(userId, Member{.isMuted = true}).second) TellOthers(roomId, userId);
}

void Channels::Move(const std::string& roomId, const std::string& userId, const std::string& channel) {
  // The user must be a member already: at throws otherwise, where the brackets would quietly have
  // added them.
  _rooms[roomId].members.at(userId).channel = channel;
  TellOthers(roomId, userId);
}

// Goes through all rooms, since the caller does not say which one, and sends no event.
void Channels::Leave(const std::string& userId) {
  for (auto& [id, room] : _rooms) room.members.erase(userId);
}

void Channels::TellOthers(const std::string& roomId, const std::string& userId, const std::string& changedBy) {
  const auto& room = _rooms[roomId];
  for (auto& [id, member] : room.members) {
    // Whoever made the change is left out. If A mutes B, A is skipped and B is told; if B does it
    // alone, B is skipped.
    const bool knows = id == (changedBy.empty() ? userId : changedBy);
    auto* account = knows ? nullptr : _server.FindAccount(&Account::id, id);
    if (!account) continue;
    _server.PushTo(*account, [&](Call& call) {
      call.roomId = roomId;
      // Looks the member up again by id, so the user must still be in the room when this is
      // called.
      return service::channel::CreateChannelUserChangedEvent(call.out, Write(call, userId, room.members.at(userId)));
    });
  }
}

void Channels::TellAll(const std::string& roomId) {
  const auto& room = _rooms[roomId];
  for (auto& [id, member] : room.members) {
    auto* account = _server.FindAccount(&Account::id, id);
    if (!account) continue;
    // Written anew for each recipient, since offsets are good only in the buffer they were made
    // in.
    _server.PushTo(*account, [&](Call& call) {
      call.roomId = roomId;
      std::vector<flatbuffers::Offset<fbs::room::channel::Channel>> channels;
      for (auto& channel : room.channels) channels.push_back(Write(call, roomId, room, channel));
      return service::channel::CreateChannelsUpdatedEvent(call.out, call.out.CreateVector(channels));
    });
  }
}

// A room has one live channel at most. A second call prolongs it and leaves its host as they were:
// with 20 minutes left, another hour makes 80.
void Channels::GoLive(const std::string& roomId, const std::string& hostId, std::chrono::seconds length) {
  auto& channels = _rooms[roomId].channels;
  const auto live = std::ranges::find_if(channels, &Channel::isLive);
  if (live != channels.end()) {
    live->endsAt += length;
  } else {
    channels.push_back({.id = "live", .hasVoices = true, .isLive = true, .host = hostId,
                        .endsAt = Clock::Current().UtcNow() + length});
  }
  TellAll(roomId);
}

void Channels::EndLive(const std::string& roomId) {
  auto& room = _rooms[roomId];
  std::erase_if(room.channels, &Channel::isLive);
  // Members name their channel by id, so those still in "live" would appear in no channel at all
  // once it is gone. They are moved before TellAll sends the new lists.
  for (auto& [id, member] : room.members) {
    if (member.channel == "live") member.channel = "chat";
  }
  TellAll(roomId);
}

bool Channels::IsLive(const std::string& roomId) const {
  // Uses find, as the brackets would create a room merely by asking. A broadcast past its end
  // counts as over here, even while its channel is still listed.
  const auto room = _rooms.find(roomId);
  return room != _rooms.end() && std::ranges::any_of(room->second.channels, [](auto& channel) {
    return channel.isLive && channel.endsAt > Clock::Current().UtcNow();
  });
}

// Of a world there may be several.
static std::string IdOf(const auto& request) {
  return GetString(request.instance_id() ? request.instance_id() : request.room_id());
}

Channels::Channels(Server& server) : _server(server) {
  server.Answer([this](Call& call, const service::channel::JoinChannelRequest& request) {
    const auto id = IdOf(request);
    auto& room = _rooms[id];
    // Comes before the member is touched, so a refusal for an unknown channel changes nothing.
    const auto& channel = Find(room, request.channel_id()->string_view());
    const std::string& self = call.account->id;
    auto& member = room.members[self];
    member.channel = channel.id;
    const bool isInvited = channel.host == self || request.join_type() == ChannelJoinType::Speaker;
    // Everybody may speak in the ordinary channels. In a live one it is the host, or whoever joins
    // as a speaker, which is what the link of an invitation leads to; the others listen.
    member.isSpeaker = !channel.isLive || isInvited;
    member.isDeafened = false;
    TellOthers(id, self);
    const auto user = Write(call, self, member);
    // A channel without voices gets no key, and the field is left out.
    const auto key = channel.hasVoices ? call.Text(_server.MakeVoiceKey(id + "-" + channel.id, self)) : 0;
    return service::channel::CreateJoinChannelResponse(call.out, user, key);
  });
  server.Answer([this](Call& call, const service::channel::UpdateChannelUserRequest& request) {
    const auto id = IdOf(request);
    auto& room = _rooms[id];
    const auto found = room.members.find(request.user_id()->str());
    if (found == room.members.end()) throw Refusal{"Nobody of that name is here"};
    auto& member = found->second;
    member.channel = Find(room, request.channel_id()->string_view()).id;
    // These values are nullable: a null one means that the request leaves the setting alone, which
    // is different from false.
    const auto* speaks = request.is_speaker();
    // Making somebody else a speaker only sends them an invitation, and their flag stays as it is.
    // Taking the right away, or changing one's own, takes effect at once.
    if (speaks && speaks->value() && found->first != call.account->id) {  // who may say no
      const auto& speaker = *_server.FindAccount(&Account::id, found->first);
      PushNotice(_server, speaker, *call.account, {.text = "invites you to speak",
                                                   .link = "vaziza://channel?id=" + member.channel + "&invite-type=Speaker"});
    } else if (speaks) {
      member.isSpeaker = speaks->value();
    }
    if (request.is_muted()) member.isMuted = request.is_muted()->value();
    if (request.is_deafened()) member.isDeafened = request.is_deafened()->value();
    // Names the caller as the one who knows already, so the changed user gets the event when
    // somebody else has acted.
    TellOthers(id, found->first, call.account->id);
    return service::channel::CreateUpdateChannelUserResponse(call.out, Write(call, found->first, member));
  });
  server.Answer([this](Call& call, const service::channel::UpdateChannelRequest& request) {
    const auto id = IdOf(request);
    auto& channel = Find(_rooms[id], request.channel_id()->string_view());
    // Policy and enabled state are replaced with each request, while the allowed users are changed
    // by additions and removals. The removals come second, so an id in both lists ends up outside.
    channel.policy = request.access_policy();
    channel.isEnabled = request.is_enabled();
    for (unsigned i = 0; request.invited_user_ids() && i < request.invited_user_ids()->size(); ++i) {
      channel.allowed.insert(request.invited_user_ids()->Get(i)->str());
    }
    for (unsigned i = 0; request.removed_user_ids() && i < request.removed_user_ids()->size(); ++i) {
      channel.allowed.erase(request.removed_user_ids()->Get(i)->str());
    }
    TellAll(id);
    return service::channel::CreateUpdateChannelResponse(call.out, Write(call, id, _rooms[id], channel));
  });
  server.Answer([this](Call& call, const service::channel::GetChannelAllowedUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> users;
    for (auto& id : Find(_rooms[IdOf(request)], request.channel_id()->string_view()).allowed) {
      // Ids without an account are left out of the answer but remain in the list.
      if (auto* account = _server.FindAccount(&Account::id, id)) users.push_back(call.Status(*account));
    }
    return service::channel::CreateGetChannelAllowedUsersResponse(call.out, call.out.CreateVector(users));
  });
  server.Answer([this](Call& call, const service::voice::AddLiveTimeRequest& request) {
    constexpr auto length = std::chrono::hours(1);
    // Starts a broadcast of an hour, or adds an hour to the one that is running.
    GoLive(IdOf(request), call.account->id, length);
    return service::voice::CreateAddLiveTimeResponse(call.out, call.Wallet());
  });
  server.Answer([this](Call& call, const service::voice::EndLiveRequest& request) {
    EndLive(IdOf(request));
    return service::voice::CreateEndLiveResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
