#pragma once
#include <future>

namespace Vaziza::Engine {

enum class AudioGroup { Sound, Music, Video, Voice };

// How fast something goes, evened out over a few frames. Whoever jumps arrives at rest.
class Motion {
 public:
  void Follow(Vector3 place, float seconds);
  const Vector3& Velocity() const { return _velocity; }

 private:
  std::optional<Vector3> _last;
  Vector3 _velocity;
};

// Where all sound comes together. Main thread only, as its sources are.
class AudioMixer {
 public:
  enum class Output {
    Device,  // silent until there is one; looks for another if it is lost
    Silent,  // everything plays, in the frames' time, and nobody hears it
  };
  static constexpr float Silence = -80;  // decibels, and whatever is below

  explicit AudioMixer(Output output = Output::Device);
  ~AudioMixer();
  static AudioMixer& Current();

  int SampleRate() const;
  void SetVolume(AudioGroup group, float decibels);
  float Gain(AudioGroup group) const { return _gains[static_cast<int>(group)]; }
  void SetListener(Vector3 position);
  void SetListener(Vector3 position, Quaternion rotation);
  const Vector3& Listener() const { return _listener; }
  const Vector3& ListenerVelocity() const { return _listening.Velocity(); }
  std::span<const float> LastFrame() const { return _lastFrame; }  // of the silent output: what it sounded like, stereo

 private:
  friend class AudioSource;
  void Use(Ref<struct AudioDevice> device);
  void Watch();
  void Render();
  void DeleteReleased();

  Ref<AudioDevice> _device;
  std::future<Ref<AudioDevice>> _opening;
  std::array<float, 4> _gains{1, 1, 1, 1};
  Vector3 _listener;
  Motion _listening;
  std::vector<float> _lastFrame;
  double _owed = 0;  // a part of a sample
  double _nextTry = 0, _pause = 0;  // before the first attempt has ended
  Connection _rendering, _watching, _releasing;
};

}  // namespace Vaziza::Engine
