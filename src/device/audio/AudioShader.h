#pragma once
#include "device/Taptic.h"
#include "engine/DataAsset.h"

namespace Vaziza {

namespace Engine {
class AudioClip;
class AudioSource;
}  // namespace Engine

// A sound as a designer describes it: one of several clips, each time a little different. Clips in files are read when
// the first of them is played, unless somebody has prepared it.
class AudioShader final : public Engine::DataAsset {
 public:
  static Ref<AudioShader> Create(Ref<Engine::AudioClip> clip);

  float volume = 1, randomVolume = 0;  // the second: at most so much more or less
  float pitch = 1, randomPitch = 0;
  HapticFeedbackType hapticFeedback = HapticFeedbackType::None;  // comes with the sound
  bool isMuted = false;  // for scripts: nothing here asks for it

  Ref<Engine::AudioClip> GetRandomClip();  // none if there are none
  static Task<> PrepareAsync(Ref<AudioShader> shader);
  float SpatialRange() const { return _spatialRange; }  // world units
  std::vector<Ref<Engine::AudioClip>> Clips();
  void SetClips(std::vector<Ref<Engine::AudioClip>> clips);

  // Through the AVManager; nothing before that is loaded.
  void Play() { PlayWithVolumeAndPitch(1, 1); }
  void PlayWithVolume(float factor) { PlayWithVolumeAndPitch(factor, 1); }
  void PlayWithVolumeAndPitch(float volumeFactor, float pitchFactor);

 protected:
  void ReadFields(Engine::DataReader& fields) override;

 private:
  void ReadFiles();
  std::vector<std::string> _files;  // that are still to be read, below assets/
  std::vector<Ref<Engine::AudioClip>> _clips;
  float _spatialRange = 1;
};

// On any source, whatever else it plays. A loop takes the place of what plays there; other sounds overlap.
void Play(Engine::AudioSource& source, AudioShader& shader, float volume = 1, float pitch = 1, bool loop = false,
          bool spatialize = false);
inline void PlayOneShot(Engine::AudioSource& source, AudioShader& shader) { Play(source, shader); }
inline void PlayLooping(Engine::AudioSource& source, AudioShader& shader) { Play(source, shader, 1, 1, true); }

}  // namespace Vaziza
