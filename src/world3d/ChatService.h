#pragma once
#include "scripting/ScriptEvent.h"
#include "world3d/GameClient.h"
#include "world3d/ScriptRequests.h"

namespace Vaziza {

class AudioShader;

// A channel of a world, in which some of those who are there talk. Whispers have one for each two.
class ChannelInfo final : public std::enable_shared_from_this<ChannelInfo> {
 public:
  static constexpr uint64_t FirstWhisper = uint64_t(1) << 32;  // above it an id holds two sessions, one in each half

  uint64_t ChannelId = 0;
  std::string name;
  bool allowsText = false, allowsVoice = false;
  std::vector<Ref<Player>> players;        // in the order in which they came
  std::vector<Ref<Player>> activePlayers;  // scripts may ask for them; nobody tells who they are
  int priority = 0;                        // of channels for text: the highest one is the usual one
  float maxVolumeDistance = 0, minVolumeDistance = 0;
  bool isMember = false;  // the user
  bool isJoined = false;  // the same, until a script says otherwise
  bool isActive = false;

  bool IsWhisperChannel() const { return ChannelId >= FirstWhisper; }
  bool ProximityChatEnabled() const { return minVolumeDistance > 0; }
  bool IsPlayerInChannel(const Player* player) const;
  bool IsPlayerActiveChannel(const Player* player) const;
  uint32_t GetOtherId(uint32_t known) const;
  void SetProximityChatDistance(float maxVolume, float minVolume) { maxVolumeDistance = maxVolume, minVolumeDistance = minVolume; }
};

// Of a line or a bubble. What is left out is as scripts have set it, or as usual.
struct ChatLook {
  std::optional<Color> background{}, font{};
  std::optional<bool> overridesSound{};
  Ref<AudioShader> sound{};
};

// What is said in one world. Scripts may take the lines over, and say themselves what is shown.
class ChatService {
 public:
  using Channel = Ref<ChannelInfo>;
  using Look = ChatLook;

  explicit ChatService(Lua::ScriptWorld& world);
  void Follow(GameClient& client);  // whose server says what is said

  // --- What the user says. False: it can't be, and the text should stay.
  bool HandleSendChat(const std::string& message, const User* to);
  bool CanSendNow() const { return !_slowModeEnabled || SlowModeTimeLeft() <= 0; }
  bool SendTextMessage(const Channel& channel, const std::string& message);
  bool SendWhisper(const std::string& message, const Ref<Player>& from, const Ref<Player>& to);

  // --- Channels, in the order in which they came
  std::vector<Channel> AllChannels() const { return _channels; }
  std::vector<Channel> JoinedChannels() const;
  Channel FindChannel(uint64_t id) const;
  Channel GetChannel(std::string_view name) const;
  Channel ActiveChannel() const { return FindChannel(_activeChannelId); }
  uint64_t ActiveChannelId() const { return _activeChannelId; }
  void SetActiveChannel(uint64_t id);
  const Channel& DefaultTextChannel() const { return _defaultTextChannel; }  // where lines go; may be none

  // --- Voices
  bool IsDeafened = false;
  void UpdateMuteDeafen(bool mute, bool deafen);
  void SendOverrideVoiceStateRequest(uint32_t sessionId, uint64_t channelId, bool canSpeak);
  void InviteSpeaker(const User& user);
  void RemoveSpeaker(const User& user);
  void OverrideVoiceChannel(const Channel& channel, std::string voiceChannelId);
  std::string GetVoiceChannelId(const Channel& channel) const;
  std::optional<std::string> GetLiveVoiceChannelId() const;

  // --- Not too many lines at once
  bool SlowModeEnabled() const { return _slowModeEnabled; }
  float SlowModeTimeout() const { return _slowModeTimeout; }
  float SlowModeTimeLeft() const;

  // --- What scripts show
  void DisplayTextMessage(const Channel& channel, const Ref<Player>& from, const std::string& message,
                          const std::string& language, const Look& look = {}, const std::string& original = {});
  void DisplayChatBubble(Engine::Node* place, const std::string& message, const std::string& name = {}, const Look& look = {});
  void DisplayBotMessage(const std::string& name, const std::string& message, Engine::Node* place, const Ref<Player>& to);
  std::optional<Color> DefaultBackground, DefaultFont, SelfBackground, SelfFont;  // none: as usual
  bool OverrideChatBubbleSound = true;  // the next two take the place of the client's own, even if they are none
  Ref<AudioShader> ChatBubbleSound, ChatSentSound;

  Lua::ScriptEvent TextMessageReceivedHandler, WhisperReceivedHandler, PlayerJoinedChannel, PlayerLeftChannel,
      ChannelDestroyed;

 private:
  GameClient* Client() const { return GameClient::Of(_world); }
  void Handle(const fbs::game::GameMessage& message);
  void HandleAddChat(const fbs::game::AddChat& content);
  void HandleChannelCreated(const fbs::game::ChannelInfo* info);
  void HandleChannelDestroyed(uint64_t id);
  void HandleJoined(const fbs::game::PlayerJoinedChannel& content);
  void HandleLeft(uint64_t channelId, const Ref<Player>& player);
  void HandleVoiceState(const fbs::game::VoiceStateChanged& content);
  void HandleChatState(const fbs::game::ChatStateChanged& content);
  void RefreshDefaultTextChannel();
  void SwapActiveChannel(uint64_t id);
  void SendChangeVoiceStateRequest();
  Channel CreateWhisperChannel(uint64_t id, const Ref<Player>& other);
  std::optional<Ref<AudioShader>> SoundOf(const Look& look) const;

  Lua::ScriptWorld& _world;
  std::vector<Channel> _channels;
  Channel _defaultTextChannel;
  std::map<uint64_t, std::string> _voiceChannels;
  uint64_t _activeChannelId = 0;
  bool _slowModeEnabled = false;
  float _slowModeTimeout = 30;
  std::optional<double> _lastChatTime;
  ScriptRequests _botMessages{1};  // who they are has to be asked for, and each comes after the one before
  Ref<int> _life = std::make_shared<int>();
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
