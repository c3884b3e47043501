#pragma once

namespace Vaziza::Engine {

// A sound that is there as a whole. It never changes, and may be made, shared and let go of on any thread.
class AudioClip {
 public:
  AudioClip(std::vector<int16_t> samples, int channels, int sampleRate, std::string name = "")
      : name(std::move(name)), channels(channels), sampleRate(sampleRate), _samples(std::move(samples)) {}
  // Any common format; throws MediaError. Takes a while.
  static Ref<AudioClip> Decode(std::string_view bytes, std::string name = "");

  const std::string name;
  const int channels, sampleRate;  // one or two channels
  std::span<const int16_t> Samples() const { return _samples; }  // interleaved
  int SampleCount() const { return static_cast<int>(_samples.size() / channels); }  // of each channel
  float Length() const { return static_cast<float>(SampleCount()) / static_cast<float>(sampleRate); }  // seconds

 private:
  friend class AudioSource;
  const std::vector<int16_t> _samples;
  Ref<struct AudioBuffer> _buffer, _monoBuffer;  // on the device, once played; main thread only
};

}  // namespace Vaziza::Engine
