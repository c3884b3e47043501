#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

namespace Engine {
class AudioSource;
}

// Plays the stream of a radio station through an audio source. A new station replaces the current one.
class RadioProvider : public Engine::DataAsset {
 public:
  float MaxVolume() const { return _maxVolume; }

  virtual float FadeVolume() const = 0;  // a factor of the volume, for fades
  virtual void SetFadeVolume(float volume) = 0;
  virtual void SetMusicVolume(float volume) = 0;
  virtual void Play(const std::string& url, Engine::AudioSource& source, std::function<void()> started) = 0;
  virtual void Stop(Engine::AudioSource& source, std::function<void()> stopped) = 0;

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(_maxVolume); }

 private:
  float _maxVolume = 1;
};

}  // namespace Vaziza
