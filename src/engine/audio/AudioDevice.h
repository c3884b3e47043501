#pragma once
#include <AL/al.h>
#include <AL/alc.h>

namespace Vaziza::Engine {

// Lives as long as anything that plays on it. One at a time.
struct AudioDevice {
  ~AudioDevice();
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
};

// Samples on the device. Goes with the last clip or source that uses it, on whatever thread.
struct AudioBuffer {
  AudioBuffer(Weak<AudioDevice> device, std::span<const int16_t> samples, int channels, int sampleRate);
  ~AudioBuffer();
  const Weak<AudioDevice> device;
  ALuint name = 0;
};

}  // namespace Vaziza::Engine
