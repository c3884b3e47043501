#pragma once
#include "device/audio/RadioProvider.h"
#include "engine/video/VideoPlayer.h"

namespace Vaziza {

// Plays stations with the player that plays videos.
class AudioStreamProvider final : public RadioProvider {
 public:
  float FadeVolume() const override { return _fadeVolume; }
  void SetFadeVolume(float volume) override;
  void SetMusicVolume(float volume) override;
  void Play(const std::string& url, Engine::AudioSource& source, std::function<void()> started) override;
  void Stop(Engine::AudioSource& source, std::function<void()> stopped) override;

 private:
  void UpdateVolume();

  Engine::Handle<Engine::VideoPlayer> _player;  // lives in the scene of the source
  float _volume = 1, _fadeVolume = 1;
};

}  // namespace Vaziza
