#pragma once
#include "engine/audio/VoiceCodec.h"
#include "engine/scene/Scene.h"
#include "rooms/voice/IVoiceEngine.h"

namespace Vaziza {

namespace Engine {
class AudioSource;
class AudioStream;
}  // namespace Engine

namespace Signals {
struct MicrophoneFailed {};  // nobody hears the user, who wants to speak
}  // namespace Signals

// Takes voices to the voice server of the environment, which knows the channel by its token and passes them on to
// everybody there, and plays what comes from it. A message of the server begins with "J" and the id of somebody who is
// there, the user first, or with "V", the length of an id, the id, and a packet of that user's voice; the client sends
// packets alone.
class VoiceEngine final : public IVoiceEngine {
 public:
  // Reads what was recorded since the last time: all that is asked for, or nothing; none if there is no microphone that
  // one may use. It is open as long as the function exists.
  using Recording = std::function<std::optional<size_t>(std::span<int16_t>)>;

  explicit VoiceEngine(std::function<Recording()> openMicrophone = OpenMicrophone);
  ~VoiceEngine() override;
  static Recording OpenMicrophone();  // the device's

  Task<bool> JoinAsync(std::string channelId, std::string userId, std::string token) override;
  void Leave() override;
  void SetMicrophoneOpen(bool isOpen) override;
  void SetVolume(float volume) override;
  void SetUserVolume(const std::string& userId, float volume) override;

 private:
  struct Link;
  struct Speaker {
    Engine::VoiceDecoder decoder;
    Ref<Engine::AudioStream> stream;
    Engine::Handle<Engine::AudioSource> source;
    double heardAt = 0;
  };
  void Update();
  void Receive(std::string_view message);
  void Hear(const std::string& userId, std::string_view packet);
  void Record();
  void Measure(const std::string& userId, std::span<const int16_t> samples);
  void ForgetSilent(double now);
  void UpdateVolume(const std::string& userId, const Speaker& speaker);

  const std::function<Recording()> _openMicrophone;
  Recording _recording;  // none: the microphone is closed
  Engine::VoiceEncoder _encoder;
  Ref<Link> _link;  // none outside of channels
  std::string _userId;
  Engine::Scene _scene{"Voices"};
  std::map<std::string, Speaker> _speakers;  // others, by id
  std::map<std::string, float> _userVolumes;
  std::map<std::string, uint8_t> _levels;  // since the last report
  float _volume = 1;
  double _nextReport = 0;
  Connection _updating;
};

}  // namespace Vaziza
