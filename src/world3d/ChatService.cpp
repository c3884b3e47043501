/*
 * Keeps the client's list of a world's channels and carries chat and voice state between the
 * server, the scripts and the screen. Once Follow has subscribed to a GameClient, Handle passes
 * each known message to a handler, which updates the shared state first and then tells scripts
 * through ScriptEvents or the app through Signals. What the user types goes out through
 * HandleSendChat and comes back as AddChat, and that is where it is shown or given to scripts.
 * Channels come from the server, except those for whispers, which are made here when first needed.
 */
#include "world3d/ChatService.h"

#include "core/signals/UserSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/audio/PlaySound.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "world/ChatEvent.h"
#include "world/Room.h"
#include "world2d/AvatarManager.h"
#include "world3d/ChatSignals.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

namespace game = fbs::game;
using VirtualWorld::ChatMessageType;

// --- A channel

bool ChannelInfo::IsPlayerInChannel(const Player* player) const {
  // The projection compares bare pointers, so no Ref has to be made for the lookup.
  return std::ranges::find(players, player, &Ref<Player>::get) != players.end();
}
bool ChannelInfo::IsPlayerActiveChannel(const Player* player) const {
  return std::ranges::find(activePlayers, player, &Ref<Player>::get) != activePlayers.end();
}
// With an id of 0x0000000700000003 the halves are 3 and 7: known 3 gives 7, and known 7 gives 3. A
// session in neither half gets the low one, so callers should pass one of the two.
uint32_t ChannelInfo::GetOtherId(uint32_t known) const {
  const auto low = uint32_t(ChannelId), high = uint32_t(ChannelId >> 32);
  return known == low ? high : low;
}

// --- All of them

ChatService::ChatService(Lua::ScriptWorld& world)
    : TextMessageReceivedHandler(world, "TextMessageReceivedHandler"),
      WhisperReceivedHandler(world, "WhisperReceivedHandler"),
      PlayerJoinedChannel(world, "PlayerJoinedChannel"),
      PlayerLeftChannel(world, "PlayerLeftChannel"),
      ChannelDestroyed(world, "ChannelDestroyed"),
      _world(world) {
  // The client is looked up at each signal and not kept, since the service is built from the world
  // alone. Speakers who have no player in this world are skipped.
  _listening.push_back(Signal::AddListener<Signals::VoiceSpeakersUpdated>([this](auto& signal) {
    auto* client = Client();
    for (auto& speaker : signal.Speakers) {
      const auto player = client ? client->FindPlayer(User::Find(speaker.Id).get()) : nullptr;
      if (player) player->SetVoiceVolume(speaker.NormalizedVolume());
    }
  }));
  // The signal only says whose state has changed. Which of the two events is sent depends on what
  // the player reports at that moment.
  _listening.push_back(Signal::AddListener<Signals::UserSpeakingChanged>([this](auto& signal) {
    auto* client = Client();
    const auto player = client ? client->FindPlayer(signal.User.get()) : nullptr;
    if (player) (player->IsSpeaking() ? player->StartedSpeaking : player->StoppedSpeaking).SendToAll(*player);
  }));
}

void ChatService::Follow(GameClient& client) {
  _listening.push_back(client.ChatMessage.Add([this](auto& message) { Handle(message); }));
  _listening.push_back(client.PlayerLeft.Add([this](auto& player) {
    // Holds the player for as long as the channels are gone through, even if their lists had the
    // last other references.
    const auto left = player.shared_from_this();
    // Goes through a copy, because HandleLeft erases whisper channels from _channels, which would
    // invalidate the iterators of a loop over the list itself.
    for (auto& channel : std::vector(_channels)) HandleLeft(channel->ChannelId, left);
  }));
}

// Inside this function the enumerators hide the ScriptEvent members of the same names, so
// PlayerJoinedChannel here is a type of message. Types without a case are ignored.
void ChatService::Handle(const game::GameMessage& message) {
  using enum game::AnyGameMessage;
  auto* client = Client();
  switch (message.content_type()) {
    case AddChat: return HandleAddChat(Needed(message.content_as_AddChat()));
    case ChannelCreated: return HandleChannelCreated(Needed(message.content_as_ChannelCreated()).channel_info());
    case ChannelDestroyed: return HandleChannelDestroyed(Needed(message.content_as_ChannelDestroyed()).channel_id());
    case PlayerJoinedChannel: return HandleJoined(Needed(message.content_as_PlayerJoinedChannel()));
    case PlayerLeftChannel: {
      auto& left = Needed(message.content_as_PlayerLeftChannel());
      // A session that is no longer known gives no player, and HandleLeft then does nothing.
      return HandleLeft(left.channel_id(), client->FindPlayer(left.session_id()));
    }
    case VoiceStateChanged: return HandleVoiceState(Needed(message.content_as_VoiceStateChanged()));
    case ChatStateChanged: return HandleChatState(Needed(message.content_as_ChatStateChanged()));
    default: return;
  }
}

ChatService::Channel ChatService::FindChannel(uint64_t id) const {
  const auto found = std::ranges::find(_channels, id, &ChannelInfo::ChannelId);
  return found == _channels.end() ? nullptr : *found;
}
// Of several channels with one name the earliest wins. The lambda names its return type because
// plain deduction would copy each string.
ChatService::Channel ChatService::GetChannel(std::string_view name) const {
  const auto found = std::ranges::find(_channels, name, [](auto& channel) -> std::string_view { return channel->name; });
  return found == _channels.end() ? nullptr : *found;
}
std::vector<ChatService::Channel> ChatService::JoinedChannels() const {
  // Filters a copy, so the service's own list stays whole. It goes by isMember, as isJoined may
  // have been changed by a script.
  auto joined = _channels;
  std::erase_if(joined, [](auto& channel) { return !channel->isMember; });
  return joined;
}

void ChatService::HandleChannelCreated(const game::ChannelInfo* info) {
  // A channel that is known already is left as it is, so a repeated message neither resets it nor
  // announces it again.
  if (!info || FindChannel(info->channel_id())) return;
  auto channel = std::make_shared<ChannelInfo>();
  channel->ChannelId = info->channel_id();
  channel->name = flatbuffers::GetString(info->name());
  channel->allowsText = info->allows_text();
  channel->allowsVoice = info->allows_voice();
  channel->priority = info->priority();
  channel->SetProximityChatDistance(info->max_volume_distance(), info->min_volume_distance());
  // Sessions without a known player are left out, so the list holds no null entries. Being listed
  // here does not yet make the user a member; HandleJoined does that.
  for (uint32_t id : Entries(info->session_ids())) {
    if (auto player = Client()->FindPlayer(id)) channel->players.push_back(std::move(player));
  }
  _channels.push_back(channel);
  RefreshDefaultTextChannel();  // the user may be in it already
  // Someone who only watches has no local player and gets the first channel that comes, 0 meaning
  // none yet. If 5 and then 9 are created, 5 becomes active and 9 changes nothing.
  if (!Client()->LocalPlayer() && _activeChannelId == 0) {
    SwapActiveChannel(channel->ChannelId);
    Signal::Dispatch(Signals::SpectatorChangedChannelEvent{0, _activeChannelId});
  }
  Signal::Dispatch(Signals::ChannelCreatedEvent{channel->ChannelId});
}

// The user may be listed there already, and joins all the same.
void ChatService::HandleJoined(const game::PlayerJoinedChannel& content) {
  const auto* info = content.channel_info();
  const auto player = Client()->FindPlayer(content.session_id());
  if (!info || !player) return;
  // The message brings the channel's description, so the user can join one that was never
  // announced. For other players an unknown channel is ignored.
  if (!FindChannel(info->channel_id()) && player->IsLocal()) HandleChannelCreated(info);
  const auto channel = FindChannel(info->channel_id());
  if (!channel) return;
  // Has to be asked after the creation above, which may just have listed the user from the session
  // ids. In that case the user is not added twice but still becomes a member below.
  const bool isThere = channel->IsPlayerInChannel(player.get());
  if (isThere && (!player->IsLocal() || channel->isMember)) return;
  // Must come before RefreshDefaultTextChannel, which looks at the list of players and not at
  // isMember.
  if (!isThere) channel->players.push_back(player);
  if (player->IsLocal()) {
    channel->isMember = channel->isJoined = true;
    RefreshDefaultTextChannel();
  }
  PlayerJoinedChannel.Fire(channel, player);
  Signal::Dispatch(Signals::PlayerJoinedChannelEvent{player->Id(), channel->ChannelId});
}

void ChatService::HandleLeft(uint64_t channelId, const Ref<Player>& player) {
  const auto channel = FindChannel(channelId);
  // Erasing nothing means the player was not there or has been removed before. So when a player
  // leaves both the channel and the world, scripts hear of it once.
  if (!channel || !player || std::erase(channel->players, player) == 0) return;
  if (player->IsLocal()) {
    channel->isMember = channel->isJoined = false;
    RefreshDefaultTextChannel();
  }
  PlayerLeftChannel.Fire(channel, player);
  Signal::Dispatch(Signals::PlayerLeftChannelEvent{player->Id(), channelId});
  // Comes last, so the channel is still in _channels while the two events above are sent.
  if (channel->IsWhisperChannel()) std::erase(_channels, channel);  // nobody else will answer there
}

void ChatService::HandleChannelDestroyed(uint64_t id) {
  const auto channel = FindChannel(id);
  if (!channel) return;
  // Taken out first, so that neither the new default nor a spectator's next channel can be this
  // one. The local reference keeps it alive for the scripts' event.
  std::erase(_channels, channel);
  channel->isMember = channel->isJoined = false;
  if (_defaultTextChannel == channel) RefreshDefaultTextChannel();
  ChannelDestroyed.Fire(channel);
  if (!Client()->LocalPlayer() && _activeChannelId == id) {
    // Falls back to the oldest channel left, or to 0, which lets HandleChannelCreated choose the
    // next one that comes.
    SwapActiveChannel(_channels.empty() ? 0 : _channels.front()->ChannelId);
    Signal::Dispatch(Signals::SpectatorChangedChannelEvent{id, _activeChannelId});
  }
  Signal::Dispatch(Signals::ChannelDestroyedEvent{id});
}

// Prefers the channel the user is active in, if it takes text. Otherwise it is the one with the
// highest priority among the text channels that list the user, whispers aside.
void ChatService::RefreshDefaultTextChannel() {
  const auto player = Client()->LocalPlayer();
  if (!player) return;
  const auto active = FindChannel(player->ActiveChannelId);
  _defaultTextChannel = active && active->allowsText ? active : nullptr;
  if (_defaultTextChannel) return;
  for (auto& channel : _channels) {
    if (channel->IsWhisperChannel() || !channel->allowsText || !channel->IsPlayerInChannel(player.get())) continue;
    // The comparison is strict, so the earlier channel wins a tie: with priorities 1, 3 and 3 it
    // is the second.
    if (!_defaultTextChannel || channel->priority > _defaultTextChannel->priority) _defaultTextChannel = channel;
  }
}

void ChatService::SwapActiveChannel(uint64_t id) {
  // The old channel may have been destroyed already, hence the check. The new id is kept even if
  // no channel has it, and ActiveChannel then returns none.
  if (const auto old = FindChannel(_activeChannelId)) old->isActive = false;
  _activeChannelId = id;
  if (const auto now = FindChannel(id)) now->isActive = true;
}

// A player's choice goes to the server as part of the voice state, while a spectator's stays in
// the app as a signal. The default text channel is not chosen anew here but when the server's
// VoiceStateChanged arrives.
void ChatService::SetActiveChannel(uint64_t id) {
  const auto old = _activeChannelId;
  SwapActiveChannel(id);
  auto* client = Client();
  if (const auto player = client ? client->LocalPlayer() : nullptr) {
    player->ActiveChannelId = id;
    SendChangeVoiceStateRequest();
  } else {
    Signal::Dispatch(Signals::SpectatorChangedChannelEvent{old, id});
  }
}

// --- Voices

void ChatService::HandleVoiceState(const game::VoiceStateChanged& content) {
  const auto player = Client()->FindPlayer(content.session_id());
  if (!player) return;
  // The server has the last word: this overwrites what SetActiveChannel and UpdateMuteDeafen have
  // set ahead of its answer.
  player->CanSpeakInChannel = content.can_speak();
  player->ActiveChannelId = content.active_channel_id();
  player->IsMuted = content.is_muted();
  player->IsDeafened = content.is_deafened();
  if (player->IsLocal()) {
    IsDeafened = content.is_deafened();
    // The default depends on ActiveChannelId, which has just been set.
    RefreshDefaultTextChannel();
  }
  Signal::Dispatch(Signals::VoiceStateChangedEvent{player->Id()});
}

void ChatService::UpdateMuteDeafen(bool mute, bool deafen) {
  // Set before looking for a player, so that spectators can deafen themselves too. Muting means
  // nothing for them and is dropped.
  IsDeafened = deafen;
  auto* client = Client();
  const auto player = client ? client->LocalPlayer() : nullptr;
  if (!player) return Signal::Dispatch(Signals::SpectatorToggledDeafenedEvent());
  player->IsDeafened = deafen;
  player->IsMuted = mute;
  SendChangeVoiceStateRequest();
}

// Sends the whole state as it stands on the local player, so callers have to change the player's
// fields first.
void ChatService::SendChangeVoiceStateRequest() {
  auto* client = Client();
  const auto player = client ? client->LocalPlayer() : nullptr;
  if (!player) return;
  WireBuilder builder;
  const auto request =
      game::CreateChangeVoiceStateRequest(builder, player->ActiveChannelId, player->IsMuted, player->IsDeafened);
  client->Send(std::move(builder), request);
}

void ChatService::SendOverrideVoiceStateRequest(uint32_t sessionId, uint64_t channelId, bool canSpeak) {
  auto* client = Client();
  if (!client) return;
  WireBuilder builder;
  const auto request = game::CreateOverrideVoiceStateRequest(builder, sessionId, channelId, canSpeak);
  client->Send(std::move(builder), request);
}

void ChatService::InviteSpeaker(const User& user) {
  const auto player = Client() ? Client()->FindPlayer(&user) : nullptr;
  // Asks only if something would change, and for the channel in which that player is active now.
  if (player && !player->IsSpeaker()) SendOverrideVoiceStateRequest(player->Id(), player->ActiveChannelId, true);
}
void ChatService::RemoveSpeaker(const User& user) {
  const auto player = Client() ? Client()->FindPlayer(&user) : nullptr;
  if (player && player->IsSpeaker()) SendOverrideVoiceStateRequest(player->Id(), player->ActiveChannelId, false);
}

void ChatService::OverrideVoiceChannel(const Channel& channel, std::string voiceChannelId) {
  if (channel) _voiceChannels[channel->ChannelId] = std::move(voiceChannelId);
}

std::string ChatService::GetVoiceChannelId(const Channel& channel) const {
  const auto* room = VirtualWorld::Room::Current();
  if (!channel || !room) return {};
  const auto& address = room->Info()->Address;
  const auto instance = address.InstanceId.value_or("");
  // Worlds below API 1.14.0 get an id made of names, such as "Park (abc): Lobby", and overrides
  // have no effect on them. Later ones get the override or else instance and channel id, so "abc"
  // and 5 give "abc5".
  if (!_world.IsAPIVersionOrLater({1, 14, 0})) return fmt::format("{} ({}): {}", address.Name, instance, channel->name);
  const auto own = _voiceChannels.find(channel->ChannelId);
  return own == _voiceChannels.end() ? fmt::format("{}{}", instance, channel->ChannelId) : own->second;
}

std::optional<std::string> ChatService::GetLiveVoiceChannelId() const {
  const auto* channels = Module::TryGet<IRoomChannelManager>();
  const auto joined = channels ? channels->JoinedChannel() : nullptr;
  return joined && joined->IsLiveBroadcast() ? std::optional(joined->VoiceChannelId) : std::nullopt;
}

// --- What the user says

bool ChatService::HandleSendChat(const std::string& message, const User* to) {
  auto* client = Client();
  const auto from = client ? client->LocalPlayer() : nullptr;
  // Slow mode is checked here only. SendTextMessage and SendWhisper do not look at it when called
  // directly.
  if (!from || !CanSendNow()) return false;
  const auto receiver = to ? client->FindPlayer(to) : nullptr;
  if (to && !receiver) return false;  // it is not for the others
  if (!(receiver ? SendWhisper(message, from, receiver) : SendTextMessage(_defaultTextChannel, message))) return false;
  // With the override on and no ChatSentSound, sending is silent and does not fall back to the
  // client's own sound.
  const auto sound = OverrideChatBubbleSound ? ChatSentSound : VirtualWorld::AvatarManager::Settings().chatSentSound;
  if (sound) UI::PlaySound(sound);
  return true;
}

bool ChatService::SendTextMessage(const Channel& channel, const std::string& message) {
  auto* client = Client();
  // Whoever holds a Ref may still have a channel that was destroyed, so it must also be found in
  // the list.
  if (!client || !channel || !FindChannel(channel->ChannelId) || message.empty()) return false;
  WireBuilder builder;
  const auto request = game::CreateChatRequest(builder, builder.Text(message), channel->ChannelId);
  client->Send(std::move(builder), request);
  return true;
}

bool ChatService::SendWhisper(const std::string& message, const Ref<Player>& from, const Ref<Player>& to) {
  if (!from || !to) return false;
  // Both session ids make up the channel's id, so a later whisper to the same player finds the
  // channel again.
  const auto id = uint64_t(Lua::lm_Game_CreatePairedId(from->Id(), to->Id()));
  auto channel = FindChannel(id);
  if (!channel) channel = CreateWhisperChannel(id, to);
  return SendTextMessage(channel, message);
}

// Made on this side alone, without events, and isMember stays false, so JoinedChannels leaves it
// out. Without a local player there is none, and callers have to expect that.
ChatService::Channel ChatService::CreateWhisperChannel(uint64_t id, const Ref<Player>& other) {
  const auto self = Client() ? Client()->LocalPlayer() : nullptr;
  if (!self || !other) return nullptr;
  auto channel = std::make_shared<ChannelInfo>();
  channel->ChannelId = id;
  channel->name = "Whisper: " + other->Name();
  channel->allowsText = true;
  // Both are listed, so HandleLeft notices when either goes and removes the channel.
  channel->players = {other, self};
  _channels.push_back(channel);
  return channel;
}

// --- What is said

void ChatService::HandleAddChat(const game::AddChat& content) {
  const auto from = Client()->FindPlayer(content.from_session_id());
  if (!from || (from->IsBlocked() && !from->IsLocal())) return;  // scripts don't hear them either
  if (auto* character = from->Character()) character->PlaySpeakingAnimation();
  // Slow mode counts from the moment the user's line comes back from the server, not from when it
  // was sent.
  if (from->IsLocal()) _lastChatTime = Clock::Current().Seconds();
  auto channel = FindChannel(content.channel_id());
  const bool isWhisper = content.channel_id() >= ChannelInfo::FirstWhisper;
  // The first whisper from somebody arrives before there is a channel for it.
  if (!channel && isWhisper) channel = CreateWhisperChannel(content.channel_id(), from);
  if (!channel) return;
  const auto self = Client()->LocalPlayer();
  // Players see only lines of channels that list them. Spectators have no player of their own and
  // are not held back here.
  if (!isWhisper && self && !channel->IsPlayerInChannel(self.get())) return;
  const auto message = flatbuffers::GetString(content.message()), language = flatbuffers::GetString(content.language()),
             original = flatbuffers::GetString(content.original_message());
  // A connected handler takes the line over, and nothing is shown unless the script does so. Each
  // handler counts for its own kind: with only the one for text, whispers are still displayed as
  // usual.
  if (isWhisper && WhisperReceivedHandler.HasConnections()) {
    WhisperReceivedHandler.Fire(channel, from, message, language);
  } else if (!isWhisper && TextMessageReceivedHandler.HasConnections()) {
    TextMessageReceivedHandler.Fire(channel, from, message, language, original);
  } else {
    DisplayTextMessage(channel, from, message, language, {}, original);
  }
}

// An empty result leaves the client's own sound, while a result holding a null shader replaces it
// with silence. A look that says true brings its own sound, one that says false gives an empty
// result, and one that says nothing follows OverrideChatBubbleSound and ChatBubbleSound.
std::optional<Ref<AudioShader>> ChatService::SoundOf(const Look& look) const {
  const bool overrides = look.overridesSound.value_or(OverrideChatBubbleSound);
  return overrides ? std::optional(look.overridesSound ? look.sound : ChatBubbleSound) : std::nullopt;
}

void ChatService::DisplayTextMessage(const Channel& channel, const Ref<Player>& from, const std::string& message,
                                     const std::string& language, const Look& look, const std::string& original) {
  auto* client = Client();
  if (!from || !client) return;
  const bool isWhisper = channel && channel->IsWhisperChannel(), isSelf = from->IsLocal();
  // The receiver is the other half of the whisper's id, and null if that player is gone.
  const auto to = isWhisper ? client->FindPlayer(channel->GetOtherId(from->Id())) : nullptr;
  const auto user = from->User();
  auto type = ChatMessageType::Default;
  // Being oneself comes before any rank, so staff see their own lines as Self.
  if (isSelf) type = ChatMessageType::Self;
  else if (user->IsStaff()) type = ChatMessageType::Staff;
  else if (user->Badge == fbs::user::UserBadge::Moderator) type = ChatMessageType::Moderator;
  Signal::Dispatch(VirtualWorld::ChatEvent{
      .From = from.get(), .FromName = from->Name(), .To = to.get(), .ToName = to ? to->Name() : std::string(), .Type = type,
      .Message = message, .ReceivedAt = Clock::Current().UtcNow(), .IsWhisper = isWhisper, .Language = language,
      .OriginalMessage = original,
      .BackgroundColorOverride = look.background ? look.background : isSelf ? SelfBackground : DefaultBackground,
      .FontColorOverride = look.font ? look.font : isSelf ? SelfFont : DefaultFont, .SoundOverride = SoundOf(look)});
}

// A bubble belongs to a place and not to a player, so the colours for the user's own lines are
// never used.
void ChatService::DisplayChatBubble(Engine::Node* place, const std::string& message, const std::string& name,
                                    const Look& look) {
  Signal::Dispatch(VirtualWorld::ChatBubbleEvent{
      .Name = name, .Message = message, .ReceivedAt = Clock::Current().UtcNow(), .Transform = place,
      .BackgroundColorOverride = look.background ? look.background : DefaultBackground,
      .FontColorOverride = look.font ? look.font : DefaultFont, .SoundOverride = SoundOf(look)});
}

void ChatService::DisplayBotMessage(const std::string& name, const std::string& message, Engine::Node* place,
                                    const Ref<Player>& to) {
  // Texts are captured as copies because the lookup outlasts this call. The node is held by a
  // handle, and _life is watched weakly so that a waiting request does not keep it alive.
  _botMessages.Ask([this, life = std::weak_ptr(_life), name, message, place = Engine::Handle(place), to]() -> Task<> {
    const auto bot = co_await Module::Get<UserManager>().GetUserByNameAsync(name);
    // The service may have ended during the lookup, and the lines below still use its members.
    if (life.expired()) co_return;
    Signal::Dispatch(VirtualWorld::BotChatEvent{.From = bot, .To = to.get(), .Message = message,
                                                .ReceivedAt = Clock::Current().UtcNow(), .IsWhisper = to != nullptr,
                                                .Transform = place, .BackgroundColorOverride = DefaultBackground,
                                                .FontColorOverride = DefaultFont, .SoundOverride = SoundOf({})});
  });
}

// --- Slow mode

void ChatService::HandleChatState(const game::ChatStateChanged& content) {
  // Stored in any case, so a new length counts for SlowModeTimeLeft even if slow mode was on
  // before.
  _slowModeTimeout = content.slow_mode_timeout();
  if (std::exchange(_slowModeEnabled, content.slow_mode_enabled()) == _slowModeEnabled) return;
  Signal::Dispatch(Signals::SlowModeChangedEvent{_slowModeEnabled});
}

float ChatService::SlowModeTimeLeft() const {
  if (!_lastChatTime) return 0;
  // With a timeout of 30, a line sent 12 seconds ago leaves 18, and one sent 45 seconds ago gives
  // -15, which is raised to 0. Whether slow mode is on at all is for CanSendNow to check.
  return std::max(_slowModeTimeout - float(Clock::Current().Seconds() - *_lastChatTime), 0.0f);
}

}  // namespace Vaziza
