#pragma once
#include "core/Newest.h"
#include "core/OpenModule.h"
#include "core/Timers.h"
#include "device/audio/IVoiceActivity.h"
#include "rooms/voice/IVoiceEngine.h"
#include "rooms/voice/VoiceScriber.h"

namespace Vaziza {

enum class VoiceChannelType { VoiceCall, VW };  // calls come before rooms and worlds

struct VoiceChannelSettings {
  std::string ChannelId;  // in the voice service
  VoiceChannelType Type = VoiceChannelType::VW;
  bool IsEnabled = true, IsSpeaker = true, IsMuted = false;
  int Priority = 0;  // among those of a type
  std::string Token{};
  bool IsProximity = false;  // others are heard as far as they are near
};

// Somewhere the user could speak. Whoever adds one removes it; of all that there are one is active.
class VoiceChannel : public VoiceChannelSettings, public std::enable_shared_from_this<VoiceChannel> {
 public:
  explicit VoiceChannel(VoiceChannelSettings settings) : VoiceChannelSettings(std::move(settings)) {}
  VoiceChannel(const VoiceChannel&) = delete;

  bool IsActive() const { return _isActive; }
  bool IsDeafened() const { return _isDeafened; }
  Event<> Activated, Deactivated;
  Event<const std::string&> UserJoined;  // somebody else, while it is active

 private:
  friend class VoiceManager;
  bool _isActive = false, _isDeafened = false;
};

// Connects the user to the one voice channel that matters most, and decides alone when the microphone is open.
class VoiceManager final : public OpenModuleOf<VoiceManager, IVoiceActivity> {
 public:
  VoiceManager() = default;
  explicit VoiceManager(std::unique_ptr<IVoiceEngine> engine) : _engine(std::move(engine)) {}

  Ref<VoiceChannel> AddVoiceChannel(VoiceChannelSettings settings);
  void RemoveChannel(const Ref<VoiceChannel>& channel);
  const Ref<VoiceChannel>& ActiveChannel() const { return _active; }  // may still be connecting
  bool HasEnabledVoiceChannel(VoiceChannelType type) const;
  bool IsConnected() const { return _isConnected; }
  bool IsConnecting() const { return _active && !_isConnected; }
  bool IsAnyoneHeard() const override;
  const VoiceScriber& Scriber() const { return _scriber; }

  void SetMuted(VoiceChannel& channel, bool isMuted);
  void SetDeafened(VoiceChannel& channel, bool isDeafened);
  void SilenceUser(const std::string& userId, bool isSilenced);  // wherever they are heard
  void UpdateActiveChannelVolume();                              // after a change of the settings

  // Worlds may ask for pictures of who speaks. There is no camera to take any.
  std::vector<std::string> WebcamDeviceNames() const { return {}; }
  std::string SelectedWebcamDeviceName() const { return {}; }
  void SelectWebcamDevice(const std::string&) {}
  int DefaultVideoFrameRate() const { return 0; }
  Vector2 DefaultLandscapeResolution() const { return {}; }
  void EnableVideo(bool) {}
  void ShowPreview(bool) {}
  void Broadcast(bool) {}

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  std::vector<Ref<VoiceChannel>> OrderedChannels() const;
  void Refresh();
  void Activate(Ref<VoiceChannel> channel);
  void Leave();
  Task<> ConnectAsync(Newest::Turn turn, Ref<VoiceChannel> channel);
  void SetConnected(bool isConnected);
  void UpdateMicrophone();
  void UpdateProximity();
  void UpdateUserVolume(const std::string& userId);
  void OnSpeakers(const std::vector<SpeakingUser>& speakers);

  std::unique_ptr<IVoiceEngine> _engine;
  std::vector<Connection> _engineEvents;
  std::vector<Ref<VoiceChannel>> _channels;  // in the order in which they came
  Ref<VoiceChannel> _active;
  Newest _connecting;
  RepeatingTimer _proximity{0.05f};
  Connection _proximityTicks;
  std::set<std::string> _silenced;
  std::map<std::string, float> _distanceVolumes;  // of users who are not at the full one
  VoiceScriber _scriber;
  double _lastHeard = 0;
  bool _isConnected = false, _isPaused = false;
};

}  // namespace Vaziza
