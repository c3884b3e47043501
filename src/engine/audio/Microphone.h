#pragma once
#include <future>

namespace Vaziza::Engine {

// What is spoken into the device's microphone: one channel, SampleRate times a second. It records as long as it exists;
// without a microphone there is silence. Main thread.
class Microphone {
 public:
  static constexpr int SampleRate = 48000;

  Microphone();
  ~Microphone();
  size_t Read(std::span<int16_t> samples);  // fills all or nothing
  bool IsMissing() const { return _isMissing; }  // there is none, or it may not be used

 private:
  struct Device;
  std::future<std::unique_ptr<Device>> _opening;  // sound servers take their time
  std::unique_ptr<Device> _device;
  bool _isMissing = false;
};

}  // namespace Vaziza::Engine
