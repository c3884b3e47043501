#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioStream.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Lets sounds be heard, from the place of its node if it is told to. Falls silent when it is disabled.
class AudioSource final : public Behaviour {
 public:
  AudioSource();
  ~AudioSource() override;

  void SetGroup(AudioGroup group) { _group = group; }
  AudioGroup Group() const { return _group; }
  void SetVolume(float volume) { _volume = std::clamp(volume, 0.0f, 1.0f); }  // these reach what already plays
  float Volume() const { return _volume; }
  void SetPitch(float pitch) { _pitch = pitch; }
  float Pitch() const { return _pitch; }
  void SetLooping(bool looping) { _isLooping = looping; }
  bool IsLooping() const { return _isLooping; }
  // Fades with the distance up to this one and no further; none: the same everywhere.
  void SetRange(std::optional<float> range) { _range = range; }

  void SetClip(Ref<AudioClip> clip);  // one at a time
  void SetStream(Ref<AudioStream> stream);  // in place of a clip; plays at once
  const Ref<AudioClip>& Clip() const { return _clip; }
  void Play();                             // the clip, from the position that was set
  void PlayOneShot(Ref<AudioClip> clip);  // over whatever else plays here
  void Stop();                             // everything
  bool IsPlaying() const;

  int PositionInSamples() const;
  void SetPosition(double seconds);

  // What plays now by pitch, from 0 to half the mixer's sample rate in equal steps: the first channel, in a
  // Blackman-Harris window. A pure tone at full volume reads 1.
  static constexpr int SpectrumSize = 1024;
  void ReadSpectrum(std::span<float, SpectrumSize> bands) const;

 private:
  struct Voice;
  void OnLateUpdate() override;
  void OnDisabled() override { Stop(); }
  std::unique_ptr<Voice> MakeVoice();
  void StartClip(Voice& voice, Ref<AudioClip> clip);
  void Apply(const Voice& voice) const;
  void Feed();
  std::vector<float> Upcoming(size_t count) const;

  AudioGroup _group = AudioGroup::Sound;
  float _volume = 1, _pitch = 1;
  bool _isLooping = false;
  std::optional<float> _range;
  Ref<AudioClip> _clip;
  Ref<AudioStream> _stream;
  double _start = 0;
  std::unique_ptr<Voice> _main;                // the clip's or the stream's
  std::vector<std::unique_ptr<Voice>> _shots;
};

}  // namespace Vaziza::Engine
