/*
 * Keeps one OpenAL context current for all sound, and swaps it when a device appears or is lost.
 * The mixer starts on a silent loopback device, so that sources can play at once, while a real
 * device is opened on another thread. Watch picks up the result on the main thread and hands it to
 * Use. At the end of each frame the listener's speed is measured and buffers that were let go of
 * are deleted.
 */
#include "engine/audio/AudioMixer.h"

#include <AL/alext.h>

#include "engine/EngineLog.h"
#include "engine/FrameLoop.h"
#include "engine/audio/AudioDevice.h"

namespace Vaziza::Engine {

namespace {

AudioMixer* s_current = nullptr;

// The loopback device hands over what it would play.
template <class F>
F Loopback(const char* name) {
  return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}
constexpr int SilentRate = 48000;

// The context is not made current here, because that would switch it for the whole process; Use
// does so later, on the main thread. If only the context fails, the destructor closes the device
// again.
Ref<AudioDevice> OpenDevice() {  // none if there is none; on any thread
  auto opened = std::make_shared<AudioDevice>();
  opened->device = alcOpenDevice(nullptr);
  if (opened->device) opened->context = alcCreateContext(opened->device, nullptr);
  return opened->context ? opened : nullptr;
}

}  // namespace

AudioDevice::~AudioDevice() {
  // A context has to be let go of before it is destroyed, and destroyed before its device can be
  // closed.
  if (alcGetCurrentContext() == context) alcMakeContextCurrent(nullptr);
  if (context) alcDestroyContext(context);
  if (device) alcCloseDevice(device);
}

bool AudioDevice::IsConnected() const {
  // Stays 1 if the query writes nothing, so a device that can't tell counts as connected.
  ALCint connected = 1;
  alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
  return connected != 0;
}

// OpenAL makes the buffer in the current context, so the device given here must be the current
// one.
AudioBuffer::AudioBuffer(const AudioDevice& device, std::span<const int16_t> samples, int channels, int sampleRate)
    : _releases(device.releases) {
  alGenBuffers(1, &name);
  alBufferData(name, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
               static_cast<ALsizei>(samples.size_bytes()), sampleRate);
}

// This may run on a thread that must not touch the context, so the name is only put on the list of
// its own device. Names of a lost device thus never reach the next one.
AudioBuffer::~AudioBuffer() {
  std::lock_guard guard(_releases->lock);
  _releases->buffers.push_back(name);
}

AudioMixer::AudioMixer(Output output) {
  Use(nullptr);
  if (output == Output::Device) {
    _opening = std::async(std::launch::async, OpenDevice);
    _watching = FrameLoop::Current().Add(Phase::Input, "SoundDevice", [this] { Watch(); });
  }
  _releasing = FrameLoop::Current().Add(Phase::EndOfFrame, "ReleasedSounds", [this] {
    _listening.Follow(_listener, FrameLoop::Current().Time().realDelta);
    DeleteReleased();
  });
  s_current = this;
}

void AudioMixer::Use(Ref<AudioDevice> device) {
  _rendering.Close();
  if (!device) {
    device = std::make_shared<AudioDevice>();
    device->device = Loopback<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY, SilentRate, 0};
    device->context = alcCreateContext(device->device, attributes);
    _rendering = FrameLoop::Current().Add(Phase::EndOfFrame, "SilentSound", [this] { Render(); });
  }
  // The new context is current before the old device is let go of, so the old one's destructor
  // leaves it alone. Voices may keep the old device alive for longer.
  alcMakeContextCurrent(device->context);
  _device = std::move(device);
}

// Headphones are unplugged, and sound servers started again. Asking for a device takes longer than a frame.
void AudioMixer::Watch() {
  constexpr double shortest = 5, longest = 60;  // seconds between two attempts: libraries complain of each
  const double now = FrameLoop::Current().Time().realNow;
  if (!_opening.valid()) {
    if (_rendering ? now >= _nextTry : !_device->IsConnected()) _opening = std::async(std::launch::async, OpenDevice);
  } else if (_opening.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
    auto found = _opening.get();
    if (!found && _nextTry == 0) LogInfo("There is no sound device: playing silently");
    // Failures in a row wait 5, 10, 20, 40 and then 60 seconds; a success sets the pause back to
    // 5.
    _pause = found ? shortest : std::clamp(_pause * 2, shortest, longest);
    _nextTry = now + _pause;
    // When nothing was found, a lost device is replaced by the silent one; if that is playing
    // already, it stays.
    if (found || !_rendering) Use(std::move(found));
  }
}

// A newer mixer may have become the current one, and then stays so. The future comes from
// std::async, so its destruction waits for an attempt that is still under way.
AudioMixer::~AudioMixer() {
  if (s_current == this) s_current = nullptr;
}

AudioMixer& AudioMixer::Current() {
  if (!s_current) throw Error("there is no audio mixer");
  return *s_current;
}

int AudioMixer::SampleRate() const {
  ALCint rate = 0;
  alcGetIntegerv(_device->device, ALC_FREQUENCY, 1, &rate);
  return rate;
}

void AudioMixer::SetVolume(AudioGroup group, float decibels) {
  // Decibels become a factor for the amplitude: -20 gives 0.1 and 0 gives 1.
  _gains[static_cast<int>(group)] = decibels <= Silence ? 0 : std::pow(10.0f, decibels / 20);
}

void AudioMixer::SetListener(Vector3 position, Quaternion rotation) {
  SetListener(position);
  const auto forward = rotation * Vector3{0, 0, 1}, up = rotation * Vector3{0, 1, 0};
  // OpenAL looks along negative z, so z changes its sign here and for places and velocities:
  // unrotated, the forward axis becomes (0, 0, -1).
  const ALfloat axes[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
  alListenerfv(AL_ORIENTATION, axes);
}

void AudioMixer::SetListener(Vector3 position) {
  _listener = position;
  alListener3f(AL_POSITION, position.x, position.y, -position.z);
}

void Motion::Follow(Vector3 place, float seconds) {
  constexpr float fastest = 50, evenedOver = 0.1f;  // a second, seconds
  const auto way = _last ? place - *_last : Vector3();
  _last = place;
  if (!(seconds > 0)) return;
  const auto now = way / seconds;
  // At 60 frames a second each frame goes a sixth of the way to the new velocity. At 50 or more
  // the move counts as a jump and the velocity drops to 0.
  _velocity = Length(now) < fastest ? _velocity + (now - _velocity) * std::min(seconds / evenedOver, 1.0f) : Vector3();
}

void AudioMixer::DeleteReleased() {
  std::vector<ALuint> buffers;
  {
    std::lock_guard guard(_device->releases->lock);
    buffers.swap(_device->releases->buffers);
  }
  for (ALuint buffer : buffers) alDeleteBuffers(1, &buffer);
}

void AudioMixer::Render() {
  static const auto render = Loopback<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
  // A frame of 0.0101 seconds owes 484.8 samples: 484 are rendered, and 0.8 is carried over, so
  // that rounding doesn't add up.
  _owed += static_cast<double>(FrameLoop::Current().Time().realDelta) * SilentRate;
  auto count = std::min(static_cast<int>(_owed), SilentRate);  // after a long pause nothing is made up for
  _owed -= std::floor(_owed);
  _lastFrame.resize(static_cast<size_t>(count) * 2);
  render(_device->device, _lastFrame.data(), count);
}

}  // namespace Vaziza::Engine
