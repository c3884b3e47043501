#pragma once
#include <future>

namespace Vaziza::Engine {

// What is spoken into the device's microphone: one channel, SampleRate times a second. It records as long as it exists.
// Main thread.
class Microphone {
 public:
  static constexpr int SampleRate = 48000;

  Microphone();
  ~Microphone();
  std::optional<size_t> Read(std::span<int16_t> samples);  // fills all or nothing; none: there is none that we may use

 private:
  struct Device;
  std::future<std::unique_ptr<Device>> _opening;  // sound servers take their time
  std::unique_ptr<Device> _device;
};

}  // namespace Vaziza::Engine
