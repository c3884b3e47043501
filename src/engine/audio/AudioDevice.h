#pragma once
#include <AL/al.h>
#include <AL/alc.h>

namespace Vaziza::Engine {

// Lives as long as anything that plays on it. One at a time is current: after it was lost, another. Names of sources and
// buffers mean something else there.
struct AudioDevice {
  ~AudioDevice();
  bool IsCurrent() const { return alcGetCurrentContext() == context; }
  bool IsConnected() const;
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
