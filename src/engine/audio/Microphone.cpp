/*
 * Records one channel of 16-bit sound through OpenAL's capture interface. The constructor has a
 * second thread open the device, and Read takes it over once it is there. From then on Read hands
 * out a whole span or nothing.
 */
#include "engine/audio/Microphone.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace Vaziza::Engine {

struct Microphone::Device {
  explicit Device(ALCdevice* device) : device(device) { alcCaptureStart(device); }
  ~Device() {
    alcCaptureStop(device);
    alcCaptureCloseDevice(device);
  }
  ALCdevice* const device;
  const std::chrono::steady_clock::time_point begin = std::chrono::steady_clock::now();
  int64_t read = 0;  // samples
};

Microphone::Microphone() {
  _opening = std::async(std::launch::async, []() -> std::unique_ptr<Device> {
    // The last argument is the device's buffer: half a second, 24,000 samples.
    auto* device = alcCaptureOpenDevice(nullptr, SampleRate, AL_FORMAT_MONO16, SampleRate / 2);
    return device ? std::make_unique<Device>(device) : nullptr;
  });
}
Microphone::~Microphone() = default;

std::optional<size_t> Microphone::Read(std::span<int16_t> samples) {
  if (_opening.valid()) {
    if (_opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return 0;
    // get() leaves the future invalid, so this happens once. If opening failed, _device stays null
    // and later calls end at the next check.
    _device = _opening.get();
  }
  if (!_device) return std::nullopt;
  // Some devices never run dry: nobody says more than there is time for.
  const std::chrono::duration<double> open = std::chrono::steady_clock::now() - _device->begin;
  // One second after opening, reading stops above 1.1 * 48,000 = 52,800 samples.
  if (double(_device->read) > (open.count() + 0.1) * SampleRate) return 0;
  ALCint isConnected = ALC_TRUE, there = 0;
  alcGetIntegerv(_device->device, ALC_CONNECTED, 1, &isConnected);
  if (!isConnected) return std::nullopt;
  alcGetIntegerv(_device->device, ALC_CAPTURE_SAMPLES, 1, &there);
  if (size_t(there) < samples.size()) return 0;
  alcCaptureSamples(_device->device, samples.data(), ALCsizei(samples.size()));
  _device->read += int64_t(samples.size());
  return samples.size();
}

}  // namespace Vaziza::Engine
