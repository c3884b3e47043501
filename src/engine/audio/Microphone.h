#pragma once
#include <future>

namespace Vaziza::Engine {

// What is spoken into the device's microphone: one channel, SampleRate times a second. It records as long as it exists;
// without a microphone, or if the system lets nobody use it, there is silence. Main thread.
class Microphone {
 public:
  static constexpr int SampleRate = 48000;

  explicit Microphone(std::function<void()> onRefused = nullptr);  // there is one, but not for us
  ~Microphone();
  size_t Read(std::span<int16_t> samples);  // fills all or nothing

 private:
  struct Device;
  std::future<std::unique_ptr<Device>> _opening;  // sound servers take their time
  std::unique_ptr<Device> _device;
  const std::function<void()> _onRefused;
};

}  // namespace Vaziza::Engine
