/*
 * Plays a clip or a stream through one main voice, and any number of further clips as shots with a
 * voice each. Starting a clip uploads its samples, applies the settings and plays it; OnLateUpdate
 * then applies the settings again, follows timed starts and stops, recovers from a lost device and
 * feeds the stream. A voice holds its source's name only as long as nobody more deserving takes
 * it. With name 0 it is not heard, and reports that it isn't playing.
 */
#include "engine/audio/AudioSource.h"

#include <AL/alext.h>

#include <numbers>

#include "engine/audio/AudioDevice.h"
#include "engine/audio/Spectrum.h"
#include "engine/FrameLoop.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(AudioSource);

namespace {

constexpr int MostImportant = std::numeric_limits<int>::min();
constexpr double StreamAhead = 0.5;  // seconds that are with the device already: how long a frame may take

Ref<AudioBuffer> Upload(Ref<AudioBuffer>& kept, const Ref<AudioDevice>& device, std::span<const int16_t> samples,
                        int channels, int sampleRate) {
  // The buffer is kept with the clip, so all sources that play it share one upload. After a change
  // of device it is made anew.
  if (!kept || !kept->IsOn(*device)) {
    kept = std::make_shared<AudioBuffer>(*device, samples, channels, sampleRate);
  }
  return kept;
}

// Only sounds with one channel can come from a place.
std::vector<int16_t> MixDown(std::span<const int16_t> stereo) {
  std::vector<int16_t> mono(stereo.size() / 2);
  // The sum is an int and can't overflow: 32767 + 32767 is halved to 32767 again.
  for (size_t i = 0; i < mono.size(); ++i) mono[i] = static_cast<int16_t>((stereo[2 * i] + stereo[2 * i + 1]) / 2);
  return mono;
}

// The device takes the size of what sounds, and finds out by itself how much of the way around it fills.
float RadiusFor(float degrees, float distance) {
  constexpr float half = std::numbers::pi_v<float>;
  const float angle = degrees * DegreesToRadians;
  // Up to half a turn the listener is outside of the sound, beyond that inside. 90 degrees give
  // 0.71 of the distance, 180 the distance itself, 270 twice as much. Towards 360 the divisor
  // would reach 0, so it stops at 0.01.
  return angle < half ? distance * std::sin(angle / 2) : distance * half / std::max(2 * half - angle, 0.01f);
}

}  // namespace

// One sound on the device.
struct AudioSource::Voice {
  struct Queued {
    Ref<AudioBuffer> buffer;
    AudioStream::Piece piece;
  };

  Voice(Ref<AudioDevice> on, int priority) : device(std::move(on)), priority(priority) {
    if (!Begin() && MakeRoom()) Begin();  // otherwise this one is not heard
    s_all.push_back(this);
  }
  ~Voice() {
    // The source is deleted here, before the members go: OpenAL refuses to delete a buffer that a
    // source still uses.
    std::erase(s_all, this);
    End();
  }
  Voice(const Voice&) = delete;
  bool Begin() {
    // Clears an older error, so that the check below speaks of alGenSources alone.
    alGetError();
    alGenSources(1, &name);
    if (alGetError() != AL_NO_ERROR) name = 0;
    return name != 0;
  }
  void End() {
    // On another device the same name could belong to another sound. What is left there goes with
    // its context.
    if (name && device->IsCurrent()) alDeleteSources(1, &name);
    name = 0;
  }
  // Takes the source of the least important voice, which is the one with the highest number, but
  // of none more important than this one. Among equals the oldest goes: for priority 128 and
  // voices of 100, 128, 200 and 200, it is the first 200.
  bool MakeRoom() const {
    Voice* least = nullptr;
    for (auto* voice : s_all) {
      const bool isHeard = voice->name && voice->device == device;
      if (isHeard && voice->priority >= (least ? least->priority + 1 : priority)) least = voice;
    }
    if (least) least->End();
    return least != nullptr;
  }
  int Get(ALenum what) const {
    ALint value = 0;
    if (name && device->IsCurrent()) alGetSourcei(name, what, &value);
    return value;
  }
  bool IsPlaying() const { return Get(AL_SOURCE_STATE) == AL_PLAYING; }
  void Resume() const {
    // Only a paused source may be played here: a stopped one would begin again, and so would one
    // that is playing.
    if (Get(AL_SOURCE_STATE) == AL_PAUSED) alSourcePlay(name);
  }

  static inline std::vector<Voice*> s_all;  // the oldest first
  const Ref<AudioDevice> device;
  const int priority;
  ALuint name = 0;
  Ref<AudioBuffer> buffer;     // a clip's
  std::deque<Queued> queue;  // a stream's
  std::optional<int> place;  // of a clip that plays, in samples: where it goes on if the device is lost
  float volume = 1;
};

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

std::unique_ptr<AudioSource::Voice> AudioSource::MakeVoice() {
  // Music, video and voice take the lowest number there is, so only their like can push them out.
  const int priority = _group == AudioGroup::Sound ? _priority : MostImportant;
  return std::make_unique<Voice>(AudioMixer::Current()._device, priority);
}

void AudioSource::SetClip(Ref<AudioClip> clip) {
  _main.reset();
  _stream.reset();
  _clip = std::move(clip);
  _start = 0;
}

void AudioSource::SetStream(Ref<AudioStream> stream) {
  // Setting the same stream again must not cut it off. A new one needs no Play, since OnLateUpdate
  // feeds whatever stream is there.
  if (_stream == stream) return;
  SetClip(nullptr);
  _stream = std::move(stream);
}

void AudioSource::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  fields.Read("volume, pitch, loop, mute, playOnAwake, minDistance, maxDistance, spatialBlend, panStereo", _volume,
              _pitch, _isLooping, _isMuted, _playsAtOnce, _nearDistance, _farDistance, _spatialBlend, _pan);
  fields.Keep(_clip, _group, _range, _spread, _doppler, _priority);
}

void AudioSource::OnStart() {
  if (_spatialBlend > 0) SetRange(_farDistance);
  if (_playsAtOnce && !IsPlaying()) Play();
}

void AudioSource::SetRange(std::optional<float> range) {
  _range = range;
  _spatialBlend = range ? 1 : 0;
  if (range) _farDistance = *range;
}
void AudioSource::SetFarDistance(float distance) {
  _farDistance = std::max(0.0f, distance);
  if (_range) _range = _farDistance;
}
void AudioSource::SetSpatialBlend(float blend) {
  _spatialBlend = blend > 0 ? std::min(blend, 1.0f) : 0;
  // The setters keep a range exactly while the blend is above 0; StartClip and Place go by the
  // range alone.
  _range = _spatialBlend > 0 ? std::optional(_farDistance) : std::nullopt;
}

void AudioSource::Play() {
  // Cleared even if nothing can be played, so that a timed start is tried just once.
  _playAt.reset();
  if (!_clip || !IsActive()) return;
  _main = MakeVoice();
  StartClip(*_main, _clip);
}

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volume) {
  if (!clip || !IsActive()) return;
  auto& shot = *_shots.emplace_back(MakeVoice());
  shot.volume = volume > 0 ? std::min(volume, 1.0f) : 0;
  StartClip(shot, std::move(clip));
}

void AudioSource::PlayAt(double time) { _playAt = time; }
void AudioSource::StopAt(double time) { _stopAt = time; }

void AudioSource::Pause() {
  _isPaused = true;
  if (_main && _main->IsPlaying()) alSourcePause(_main->name);
  for (auto& shot : _shots) {
    if (shot->IsPlaying()) alSourcePause(shot->name);
  }
}
void AudioSource::UnPause() {
  _isPaused = false;
  if (_main) _main->Resume();
  for (auto& shot : _shots) shot->Resume();
}

void AudioSource::StartClip(Voice& voice, Ref<AudioClip> clip) {
  // Chosen once, at the start: a stereo sound that is playing keeps its two channels if it gets a
  // range or a pan later.
  if ((_range || _pan != 0) && clip->channels == 2) {
    voice.buffer = Upload(clip->_monoBuffer, voice.device, MixDown(clip->Samples()), 1, clip->sampleRate);
  } else {
    voice.buffer = Upload(clip->_buffer, voice.device, clip->Samples(), clip->channels, clip->sampleRate);
  }
  alSourcei(voice.name, AL_BUFFER, static_cast<ALint>(voice.buffer->name));
  // The start is used up by this, and the next Play begins at 0 again. Shots never take it.
  if (&voice == _main.get()) alSourcef(voice.name, AL_SEC_OFFSET, static_cast<float>(std::exchange(_start, 0)));
  Apply(voice);
  alSourcePlay(voice.name);
}

void AudioSource::Apply(const Voice& voice) const {
  float gain = _isMuted ? 0 : _volume * voice.volume * AudioMixer::Current().Gain(_group);
  if (&voice == _main.get() && _stream) gain *= _stream->volume;
  alSourcef(voice.name, AL_GAIN, gain);
  alSourcef(voice.name, AL_PITCH, _pitch);
  // A looping shot would never end and never be removed, and the buffers of a looping stream would
  // never count as processed.
  alSourcei(voice.name, AL_LOOPING, _isLooping && &voice == _main.get() && !_stream);
  Place(voice);
}

void AudioSource::Place(const Voice& voice) const {
  // Without a range the place is relative to the listener, on a circle of radius 1: a pan of 0.6
  // gives (0.6, 0, 0.8). The pan has to lie between -1 and 1 for the root to exist.
  auto place = _range ? Owner().Position() : Vector3{_pan, 0, _pan == 0 ? 0 : std::sqrt(1 - _pan * _pan)};
  float near = 1, radius = 0;
  Vector3 velocity;
  if (_range) {
    auto& mixer = AudioMixer::Current();
    near = std::max(_nearDistance, 0.01f);
    // Less blend widens the sound until it comes from all around: with a spread of 0, a blend of 1
    // gives 0 degrees and a blend of 0.5 gives 180. The radius depends on the distance, so it has
    // to follow every move.
    radius = RadiusFor(360 + (_spread - 360) * _spatialBlend, Length(place - mixer.Listener()));
    // The source carries the whole difference in speed, so _doppler scales all of the effect, and
    // 0 turns it off.
    velocity = (_motion.Velocity() - mixer.ListenerVelocity()) * _doppler;
  }
  alSourcei(voice.name, AL_SOURCE_RELATIVE, !_range);
  alSource3f(voice.name, AL_POSITION, place.x, place.y, -place.z);
  alSource3f(voice.name, AL_VELOCITY, velocity.x, velocity.y, -velocity.z);
  alSourcef(voice.name, AL_SOURCE_RADIUS, radius);
  alSourcef(voice.name, AL_ROLLOFF_FACTOR, _range ? _spatialBlend : 1);
  alSourcef(voice.name, AL_REFERENCE_DISTANCE, near);
  alSourcef(voice.name, AL_MAX_DISTANCE, std::max(_range.value_or(1), near));
}

void AudioSource::OnLateUpdate() {
  _motion.Follow(Owner().Position(), FrameLoop::Current().Time().realDelta);
  const double now = FrameLoop::Current().Time().now;
  // If both times are due in the same frame, the stop comes last and wins.
  if (_playAt && now >= *_playAt) Play();
  if (_stopAt && now >= *_stopAt) Stop();
  // A clip goes on from its last known place: sample 24000 at a rate of 48000 becomes a start at
  // 0.5 seconds. A stream gets its new voice in Feed.
  if (_main && !_main->device->IsCurrent()) {
    const auto lost = std::move(_main);
    if (_clip && lost->place) {
      _start = double(*lost->place) / _clip->sampleRate;
      Play();
    }
  }
  // Paused shots aren't playing either, and would be lost here.
  if (!_isPaused) std::erase_if(_shots, [](auto& shot) { return !shot->IsPlaying(); });
  for (auto& shot : _shots) Apply(*shot);
  if (_stream) Feed();
  if (!_main) return;
  Apply(*_main);
  if (_main->IsPlaying()) {
    _main->place = _main->Get(AL_SAMPLE_OFFSET);
  } else if (_main->device->IsConnected()) {
    _main->place.reset();
  }
}

void AudioSource::Feed() {
  if (!_main || !_main->name) _main = MakeVoice();
  if (!_main->name) return;  // until another sound has ended
  auto& voice = *_main;
  for (int done = voice.Get(AL_BUFFERS_PROCESSED); done > 0 && !voice.queue.empty(); --done) {
    ALuint name;
    // The buffer has to leave the source before the queue lets go of it.
    alSourceUnqueueBuffers(voice.name, 1, &name);
    auto& piece = voice.queue.front().piece;
    // If this was the last piece, the position stays at its end until more arrives.
    _stream->heard = piece.time + _stream->SecondsOf(piece.samples.size());
    voice.queue.pop_front();
  }
  double ahead = 0;
  for (auto& queued : voice.queue) ahead += _stream->SecondsOf(queued.piece.samples.size());
  // Pieces of 0.2 seconds are taken until 0.6 are queued. This also goes on while the stream is
  // paused.
  while (ahead < StreamAhead) {
    auto piece = _stream->Take();
    if (!piece) break;
    ahead += _stream->SecondsOf(piece->samples.size());
    auto buffer =
        std::make_shared<AudioBuffer>(*voice.device, piece->samples, _stream->channels, _stream->sampleRate);
    alSourceQueueBuffers(voice.name, 1, &buffer->name);
    voice.queue.push_back({std::move(buffer), std::move(*piece)});
  }
  if (_stream->isPaused) {
    alSourcePause(voice.name);
  } else if (!voice.queue.empty()) {
    if (!voice.IsPlaying()) alSourcePlay(voice.name);  // the first time, and when it had run dry
    // The offset counts from the front of the queue: a piece that begins at 3 seconds, 12000
    // samples in at a rate of 48000, gives 3.25.
    _stream->heard = voice.queue.front().piece.time + double(voice.Get(AL_SAMPLE_OFFSET)) / _stream->sampleRate;
  }
}

// The clip stays and can be played again, but a stream is let go of and has to be set anew.
void AudioSource::Stop() {
  _isPaused = false;
  _playAt.reset();
  _stopAt.reset();
  _main.reset();
  _shots.clear();
  _stream.reset();
}

bool AudioSource::IsPlaying() const {
  // A start that is still to come counts as playing.
  if (_playAt || (_main && _main->IsPlaying())) return true;
  return std::ranges::any_of(_shots, [](auto& shot) { return shot->IsPlaying(); });
}

int AudioSource::PositionInSamples() const { return _main && _clip ? _main->Get(AL_SAMPLE_OFFSET) : 0; }

void AudioSource::SetPosition(double seconds) {
  if (_main && _clip && _main->IsPlaying()) {
    alSourcef(_main->name, AL_SEC_OFFSET, static_cast<float>(seconds));
  } else {
    // Kept for the next start of the main voice.
    _start = seconds;
  }
}

// The first channel from the playing position on.
std::vector<float> AudioSource::Upcoming(size_t count) const {
  std::vector<float> result;
  auto append = [&](std::span<const int16_t> samples, int channels, size_t from) {
    for (auto i = from * channels; i < samples.size() && result.size() < count; i += channels) {
      result.push_back(static_cast<float>(samples[i]) / 32768);
    }
  };
  auto from = static_cast<size_t>(_main->Get(AL_SAMPLE_OFFSET));
  if (_clip) {
    // A loop is filled up from its beginning: 10 samples from place 3 of a clip of 4 are 1 + 4 + 4
    // + 1. An empty clip is left out, as it would never fill anything.
    append(_clip->Samples(), _clip->channels, from);
    while (_isLooping && _clip->SampleCount() && result.size() < count) append(_clip->Samples(), _clip->channels, 0);
  } else {
    for (auto& [buffer, piece] : _main->queue) {
      append(piece.samples, _stream->channels, from);
      // The offset runs across all pieces: at 1500, with pieces of 1000, the first gives nothing
      // and the second is read from 500 on.
      from -= std::min(from, piece.samples.size() / _stream->channels);
    }
  }
  // What is missing after the end becomes silence, so the caller can count on the full length.
  result.resize(count);
  return result;
}

void AudioSource::ReadSpectrum(std::span<float, SpectrumSize> bands) const {
  std::ranges::fill(bands, 0.0f);
  if (!_main || !_main->IsPlaying()) return;
  constexpr int Count = SpectrumSize * 2;
  // As the mixer plays it: at its own rate, and with the pitch.
  double step = double(_pitch) * (_clip ? _clip->sampleRate : _stream->sampleRate) / AudioMixer::Current().SampleRate();
  // Two more than the window spans, because each value below also reads the sample after its
  // place.
  auto samples = Upcoming(static_cast<size_t>(Count * step) + 2);
  std::array<float, Count> window;
  for (int i = 0; i < Count; ++i) {
    auto place = static_cast<size_t>(i * step);
    // With a step of 0.75, value 2 lies at 1.5: halfway between samples 1 and 2.
    auto part = static_cast<float>(i * step - static_cast<double>(place));
    window[i] = samples[place] + (samples[place + 1] - samples[place]) * part;
  }
  Analyse(window, bands);
  for (auto& band : bands) band *= _volume;
}

}  // namespace Vaziza::Engine
