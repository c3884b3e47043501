#pragma once
#include <AL/al.h>
#include <AL/alc.h>

namespace Vaziza::Engine {

// Buffers that nobody needs any more. The mixer deletes them in the next frame, on the main thread.
struct AudioReleases {
  std::mutex lock;
  std::vector<ALuint> buffers;
};

// Lives as long as anything that plays on it. One at a time is current: after it was lost, another. Names of sources
// and buffers mean something else there.
struct AudioDevice {
  ~AudioDevice();
  bool IsCurrent() const { return alcGetCurrentContext() == context; }
  bool IsConnected() const;
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  const Ref<AudioReleases> releases = std::make_shared<AudioReleases>();
};

// Samples on the device. Goes with the last clip or source that uses it, on whatever thread.
struct AudioBuffer {
  AudioBuffer(const AudioDevice& device, std::span<const int16_t> samples, int channels, int sampleRate);
  ~AudioBuffer();
  bool IsOn(const AudioDevice& device) const { return _releases == device.releases; }
  ALuint name = 0;

 private:
  const Ref<AudioReleases> _releases;
};

}  // namespace Vaziza::Engine
