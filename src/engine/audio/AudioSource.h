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
  void SetVolume(float volume) { _volume = volume > 0 ? std::min(volume, 1.0f) : 0; }  // these reach what plays already
  float Volume() const { return _volume; }
  void SetPitch(float pitch) { _pitch = pitch; }
  float Pitch() const { return _pitch; }
  void SetLooping(bool looping) { _isLooping = looping; }
  bool IsLooping() const { return _isLooping; }
  bool IsMuted() const { return _isMuted; }
  void SetMuted(bool isMuted) { _isMuted = isMuted; }
  // Fades with the distance up to this one and no further; none: the same everywhere.
  void SetRange(std::optional<float> range);
  // The same for those who set each by itself. Up to the near distance it is as loud as at its place.
  float FarDistance() const { return _farDistance; }
  void SetFarDistance(float distance);
  float NearDistance() const { return _nearDistance; }
  void SetNearDistance(float distance) { _nearDistance = std::max(0.0f, distance); }
  float SpatialBlend() const { return _spatialBlend; }  // 0: the same everywhere, 1: all from its place
  void SetSpatialBlend(float blend);
  float Pan() const { return _pan; }  // of what is the same everywhere: -1 left, 1 right
  void SetPan(float pan) { _pan = pan > -1 ? std::min(pan, 1.0f) : -1; }
  float Spread() const { return _spread; }  // degrees, around the listener, that it comes from; 0: one point
  void SetSpread(float degrees) { _spread = degrees > 0 ? std::min(degrees, 360.0f) : 0; }
  float Doppler() const { return _doppler; }  // how much it sounds higher while it comes nearer; 1: as it is
  void SetDoppler(float level) { _doppler = level > 0 ? std::min(level, 5.0f) : 0; }
  // A device plays so many sounds and no more. Then those with the highest number make room, the oldest first. All but
  // the group of sounds stay.
  int Priority() const { return _priority; }
  void SetPriority(int priority) { _priority = priority; }

  void SetClip(Ref<AudioClip> clip);  // one at a time
  void SetStream(Ref<AudioStream> stream);  // in place of a clip; plays at once
  const Ref<AudioClip>& Clip() const { return _clip; }
  void Play();                             // the clip, from the position that was set
  void PlayOneShot(Ref<AudioClip> clip, float volume = 1);  // over whatever else plays here
  void Stop();                                                // everything
  void Pause();
  void UnPause();
  bool IsPlaying() const;  // or is going to, at a time that was set
  void PlayAt(double time);  // of the frame loop's clock
  bool IsScheduled() const { return _playAt.has_value(); }
  void StopAt(double time);
  // Of a source that comes with a scene: plays as soon as it is there.
  bool PlaysAtOnce() const { return _playsAtOnce; }
  void SetPlaysAtOnce(bool playsAtOnce) { _playsAtOnce = playsAtOnce; }

  int PositionInSamples() const;
  void SetPosition(double seconds);

  // What plays now by pitch, from 0 to half the mixer's sample rate in equal steps: the first channel, in a
  // Blackman-Harris window. A pure tone at full volume reads 1.
  static constexpr int SpectrumSize = 1024;
  static constexpr float FarthestDistance = 500;
  void ReadSpectrum(std::span<float, SpectrumSize> bands) const;

 private:
  struct Voice;
  void OnLateUpdate() override;
  void OnStart() override;
  void OnDisabled() override { Stop(); }
  void ReadFields(ComponentFields& fields) override;
  std::unique_ptr<Voice> MakeVoice();
  void StartClip(Voice& voice, Ref<AudioClip> clip);
  void Apply(const Voice& voice) const;
  void Place(const Voice& voice) const;
  void Feed();
  std::vector<float> Upcoming(size_t count) const;

  AudioGroup _group = AudioGroup::Sound;
  float _volume = 1, _pitch = 1;
  bool _isLooping = false, _isMuted = false, _isPaused = false, _playsAtOnce = false;
  float _nearDistance = 1, _farDistance = FarthestDistance, _spatialBlend = 0, _pan = 0, _spread = 0, _doppler = 1;
  int _priority = 128;
  Motion _motion;
  std::optional<float> _range;
  std::optional<double> _playAt, _stopAt;
  Ref<AudioClip> _clip;
  Ref<AudioStream> _stream;
  double _start = 0;
  std::unique_ptr<Voice> _main;                // the clip's or the stream's
  std::vector<std::unique_ptr<Voice>> _shots;
};

}  // namespace Vaziza::Engine
