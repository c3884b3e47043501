/*
 * Plays pictures, sound or both from one place. A thread in Reading opens the place and decodes a
 * little ahead into a queue of pictures and an AudioStream; OnUpdate takes from them through
 * Advance and passes the events on to the listeners. What both sides use is guarded by Reading's
 * lock, apart from the atomic isDone, and changed wakes the thread. There Next picks the most
 * urgent step, and Do or Jump carries it out, locking just to hand over results. A seek empties
 * what is shared, and results still under way for the old place are dropped.
 */
#include "engine/video/VideoPlayer.h"

#include <condition_variable>
#include <thread>

#include "engine/EngineLog.h"
#include "engine/video/MediaInput.h"

namespace Vaziza::Engine {

// The thread that reads and decodes, a little ahead of what is shown, and what it shares with the player.
struct VideoPlayer::Reading {
  struct Frame {
    double time;
    Picture picture;
  };

  // _thread is the last member, so all the others exist before Run can touch them.
  Reading(std::string place, bool hasOutput)
      : _thread([this, place = std::move(place), hasOutput](std::stop_token stop) { Run(stop, place, hasOutput); }) {}
  void RequestStop() { _thread.request_stop(); }
  void Seek(double seconds) {
    std::lock_guard guard(lock);
    seekTo = seconds;
    frames.clear();
    sound.reset();
    end.reset();
    changed.notify_one();
  }

  std::mutex lock;
  std::condition_variable_any changed;
  std::optional<double> seekTo;
  bool isOpen = false, hasFailed = false, hasSound = false;
  double duration = 0;
  std::deque<Frame> frames;
  Ref<AudioStream> sound;
  std::optional<double> end;  // once all is decoded
  std::atomic<bool> isDone = false;

 private:
  struct Track {
    void Use(AVStream* use) {
      stream = use;
      if (use) decoder.emplace(*use);
    }
    AVStream* stream = nullptr;
    std::optional<MediaDecoder> decoder;
    std::deque<Media<AVPacket>> packets;  // read, but not needed yet
  };
  enum class Work { None, Jump, Frame, Sound, Read, Finish };

  void Run(std::stop_token stop, const std::string& place, bool hasOutput);
  void Open(std::stop_token stop, const std::string& place, bool hasOutput);
  Work Next() const;
  void Do(Work work);
  void Jump(double seconds);
  void Read();
  void DecodeNext(Track& track);
  void Decode(Track& track, const AVPacket* packet);
  void AddFrame(AVFrame& frame);
  void AddSound(AVFrame& frame);

  // Whole pictures at four bytes a pixel: three of 1920 x 1080 take about 25 MB.
  static constexpr size_t FramesAhead = 3;
  static constexpr double SoundAhead = 1;       // seconds
  static constexpr int64_t MostHeld = 64 << 20;  // bytes of packets, where sound and pictures lie far apart

  std::optional<MediaInput> _input;
  Track _video, _audio;
  std::optional<PictureConverter> _pictures;
  std::optional<SampleConverter> _samples;
  Ref<AudioStream> _sound;  // the player has it too, but for the moment after a jump
  // The bytes in both queues: Read adds, DecodeNext subtracts, Jump sets it to 0.
  int64_t _held = 0;
  bool _isAtEnd = false;
  double _from = 0;        // what comes before is left out
  Media<AVFrame> _passed;  // the last of it, unless something came after
  double _soundEnd = 0, _lastTime = 0;

  std::jthread _thread;  // ends before what it uses
};

void VideoPlayer::Reading::Run(std::stop_token stop, const std::string& place, bool hasOutput) {
  try {
    Open(stop, place, hasOutput);
    std::unique_lock guard(lock);
    // A stop ends the wait too, and with work at hand wait still returns true, hence the second
    // test.
    while (changed.wait(guard, stop, [this] { return Next() != Work::None; }) && !stop.stop_requested()) {
      auto work = Next();
      // Taken out under the lock, so that a seek during the jump sets it again and leads to
      // another one.
      auto target = work == Work::Jump ? *std::exchange(seekTo, std::nullopt) : 0;
      guard.unlock();
      work == Work::Jump ? Jump(target) : Do(work);
      guard.lock();
    }
  } catch (...) {
    // Once a stop was asked for, nobody is told of an exception. The guard in the try block has
    // let go of the lock by now, so it can be taken again.
    if (!stop.stop_requested()) {
      LogException(std::current_exception());
      std::lock_guard guard(lock);
      hasFailed = true;
    }
  }
  isDone = true;
}

void VideoPlayer::Reading::Open(std::stop_token stop, const std::string& place, bool hasOutput) {
  _input.emplace(place, stop);
  auto* video = _input->Find(AVMEDIA_TYPE_VIDEO);
  auto* audio = _input->Find(AVMEDIA_TYPE_AUDIO);
  bool isThere = audio != nullptr;
  // Without an output the demuxer is told to drop the sound, while isThere still lets hasSound
  // tell that there is some.
  if (audio && !hasOutput) std::exchange(audio, nullptr)->discard = AVDISCARD_ALL;
  if (!video && !audio) throw MediaError("There is nothing to play in it");
  _video.Use(video);
  _audio.Use(audio);
  if (video) _pictures.emplace(*video);
  if (audio) {
    _samples.emplace(*audio);
    _sound = std::make_shared<AudioStream>(_samples->channels, _samples->sampleRate);
  }
  std::lock_guard guard(lock);
  isOpen = true;
  hasSound = isThere;
  duration = _input->Duration();
  sound = _sound;
}

// Called with the lock held. Packets already read come before reading more, and with enough
// decoded the thread sleeps. If _held reaches its limit, nothing more is read until decoding has
// freed some. After the end only a jump is work.
VideoPlayer::Reading::Work VideoPlayer::Reading::Next() const {
  if (seekTo) return Work::Jump;
  if (end) return Work::None;
  bool wantsFrame = _video.stream && frames.size() < FramesAhead;
  bool wantsSound = _audio.stream && _sound->SecondsWaiting() < SoundAhead;
  if (wantsFrame && !_video.packets.empty()) return Work::Frame;
  if (wantsSound && !_audio.packets.empty()) return Work::Sound;
  if (!_isAtEnd) return (wantsFrame || wantsSound) && _held < MostHeld ? Work::Read : Work::None;
  return _video.packets.empty() && _audio.packets.empty() ? Work::Finish : Work::None;
}

void VideoPlayer::Reading::Do(Work work) {
  if (work == Work::Frame) return DecodeNext(_video);
  if (work == Work::Sound) return DecodeNext(_audio);
  if (work == Work::Read) return Read();
  for (auto* track : {&_video, &_audio}) {
    if (track->stream) Decode(*track, nullptr);
  }
  std::optional<Frame> last;  // after a jump to the very end nothing else is left to be shown
  if (auto passed = std::exchange(_passed, nullptr)) last = Frame{_from, _pictures->Convert(*passed)};
  std::lock_guard guard(lock);
  // Seek has already reset end for the new place; setting it now would keep Next from finding any
  // work after the jump.
  if (seekTo) return;
  if (last) frames.push_back(std::move(*last));
  end = _lastTime;
}

void VideoPlayer::Reading::Jump(double seconds) {
  if (!_input->Seek(seconds)) {  // a live stream: it goes on
    // With 0 the target does not make AddFrame and AddSound leave out what comes next.
    seconds = 0;
  } else {
    for (auto* track : {&_video, &_audio}) {
      track->packets.clear();
      if (track->stream) track->decoder->Forget();
    }
    _held = 0;
    _isAtEnd = false;
  }
  _from = _soundEnd = _lastTime = seconds;
  _passed.reset();
  if (!_audio.stream) return;
  _sound = std::make_shared<AudioStream>(_samples->channels, _samples->sampleRate);
  std::lock_guard guard(lock);
  // A newer seek has dropped the sound again; this stream would be for a place no longer wanted.
  if (!seekTo) sound = _sound;
}

void VideoPlayer::Reading::Read() {
  Media<AVPacket> packet(av_packet_alloc());
  if (!_input->Read(*packet)) {
    _isAtEnd = true;
    return;
  }
  for (auto* track : {&_video, &_audio}) {
    if (track->stream && packet->stream_index == track->stream->index) {
      _held += packet->size;
      track->packets.push_back(std::move(packet));
      return;
    }
  }
}

void VideoPlayer::Reading::DecodeNext(Track& track) {
  auto packet = std::move(track.packets.front());
  track.packets.pop_front();
  _held -= packet->size;
  Decode(track, packet.get());
}

void VideoPlayer::Reading::Decode(Track& track, const AVPacket* packet) {
  track.decoder->Decode(packet, [&](AVFrame& frame) { &track == &_video ? AddFrame(frame) : AddSound(frame); });
}

void VideoPlayer::Reading::AddFrame(AVFrame& frame) {
  double time = _input->TimeOf(*_video.stream, frame);
  auto rate = av_q2d(_video.stream->avg_frame_rate);
  double length = rate > 0 ? 1 / rate : 0.04;
  _lastTime = std::max(_lastTime, time + length);
  // A jump lands at or before the target, so pictures that end by then are decoded but not
  // converted. At 25 a second and a target of 10.03, the one at 9.96 ends at 10.00 and is passed
  // over, the one at 10.00 ends at 10.04 and is queued. _passed keeps the last for Do, in case
  // nothing later comes.
  if (time + length <= _from) {
    _passed.reset(av_frame_clone(&frame));
    return;
  }
  _passed.reset();
  auto picture = _pictures->Convert(frame);
  std::lock_guard guard(lock);
  if (!seekTo) frames.push_back({time, std::move(picture)});
}

void VideoPlayer::Reading::AddSound(AVFrame& frame) {
  AudioStream::Piece piece;
  piece.time = _input->TimeOf(*_audio.stream, frame);
  _samples->Convert(frame, piece.samples);
  double length = _sound->SecondsOf(piece.samples.size());
  _lastTime = std::max(_lastTime, piece.time + length);
  if (piece.time + length <= _from) return;
  // Pictures follow the sound: where it pauses, silence keeps them going.
  if (double gap = piece.time - _soundEnd; gap > 0.05 && gap < 10) {
    // From 2.0 to a piece at 2.5, in stereo at 48000, that is 24000 * 2 = 48000 zeros, and the
    // piece then starts at 2.0. Channels are multiplied after the rounding, so that they stay in
    // step.
    auto silence = static_cast<size_t>(gap * _sound->sampleRate) * _sound->channels;
    piece.samples.insert(piece.samples.begin(), silence, 0);
    piece.time = _soundEnd;
  }
  _soundEnd = piece.time + _sound->SecondsOf(piece.samples.size());
  _sound->Write(std::move(piece));
}

VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() { Close(); }

void VideoPlayer::Open(std::string place, bool plays) {
  Close();
  _isPlaying = plays;
  // Whether sound is decoded is settled here: an output that is set later gets none from this
  // Reading.
  _reading = std::make_unique<Reading>(std::move(place), static_cast<bool>(_output));
}

void VideoPlayer::Close() {
  if (!_reading) return;
  // A thread that was told to end may take a moment, for the look-up of a name, say. Only the program's end waits.
  static std::vector<std::unique_ptr<Reading>> s_ending;
  // The thread sets isDone as its last step, so joining these hardly waits. Close belongs on one
  // thread, as the list has no lock.
  std::erase_if(s_ending, [](auto& reading) { return reading->isDone.load(); });
  _reading->RequestStop();
  s_ending.push_back(std::move(_reading));
  if (_output) _output->SetStream(nullptr);
  _frame = {};
  _frameNumber = 0;
  _time = 0;
  _isPlaying = _hasStarted = _hasFinished = false;
  _needsFrame = true;
}

void VideoPlayer::Play() {
  if (_hasFinished) Seek(0);
  _isPlaying = true;
}

void VideoPlayer::Stop() {
  Pause();
  Seek(0);
}

void VideoPlayer::Seek(double seconds) {
  if (!_reading) return;
  const double duration = Duration();
  // With an unknown length, 0, there is no upper bound. Duration frees the lock again before
  // Reading::Seek takes it, as the mutex cannot be locked twice.
  _time = std::clamp(seconds, 0.0, duration > 0 ? duration : std::numeric_limits<double>::max());
  _reading->Seek(_time);
  if (_output) _output->SetStream(nullptr);
  _lastHeard = -1;
  // Lets the next picture be shown whatever its time, even while paused.
  _needsFrame = true;
  _hasFinished = false;
}

double VideoPlayer::Duration() const {
  if (!_reading) return 0;
  std::lock_guard guard(_reading->lock);
  return _reading->isOpen ? _reading->duration : 0;
}

bool VideoPlayer::HasSound() const {
  if (!_reading) return false;
  std::lock_guard guard(_reading->lock);
  return _reading->isOpen && _reading->hasSound;
}

void VideoPlayer::OnUpdate() {
  if (!_reading) return;
  Handle<VideoPlayer> self(this);
  auto* reading = _reading.get();
  // Advance has let go of the lock by the time the listeners run, so they may call Seek or
  // Duration, which take it.
  for (auto event : Advance()) {
    if (event == VideoEvent::Finished && _isLooping) {
      Play();
      continue;
    }
    // A copy, as a listener may add or remove others while the loop runs.
    auto listeners = _listeners;
    for (auto& [id, listener] : listeners) {
      if (_listeners.contains(id)) listener(event);
      if (!self || _reading.get() != reading) return;  // destroyed, closed, or playing something else
    }
  }
}

std::vector<VideoEvent> VideoPlayer::Advance() {
  std::vector<VideoEvent> events;
  auto& reading = *_reading;
  std::lock_guard guard(reading.lock);
  if (reading.hasFailed && !std::exchange(_hasFinished, true)) {
    _isPlaying = false;
    return {VideoEvent::Error};
  }
  if (!reading.isOpen) return {};

  double heard = -1;
  bool isReady = !reading.frames.empty();
  if (reading.sound && _output && _output->IsActive()) {
    _output->SetStream(reading.sound);
    reading.sound->volume = _isMuted ? 0 : _volume;
    reading.sound->isPaused = !_isPlaying;
    heard = reading.sound->heard;
    if (heard < 0 && reading.sound->SecondsWaiting() > 0) isReady = false;  // pictures wait for the sound
  } else if (reading.sound) {  // whoever let it be heard is gone or disabled
    isReady |= reading.sound->SecondsWaiting() > 0;
    reading.sound->Skip(_time);
  }
  if (_isPlaying) {
    // The place heard leads the clock. Between its steps realDelta is added, up to 0.1 beyond:
    // with 5.0 heard the clock stops at 5.1 until the next step. With nothing decoded and no end
    // it stands, so a slow source delays the playing instead of skipping parts.
    if (heard >= 0 && heard != _lastHeard) {
      _time = heard;
    } else if (reading.end || isReady) {
      _time += FrameLoop::Current().Time().realDelta;
      // Devices begin late, and tell their place in steps: pictures don't run away meanwhile.
      if (heard >= 0 && heard < reading.sound->End()) _time = std::min(_time, heard + 0.1);
    }
    _lastHeard = heard;
  }

  // All that are due are taken and the last one stays: at 1.0, with pictures for 0.92, 0.96 and
  // 1.04, the one for 0.96 is shown. The first picture differs in size from an empty _frame, so
  // ResolutionChanged comes before FirstFrameReady.
  while (!reading.frames.empty() && (_needsFrame || reading.frames.front().time <= _time)) {
    auto picture = std::move(reading.frames.front().picture);
    reading.frames.pop_front();
    if (picture.width != _frame.width || picture.height != _frame.height) {
      events.push_back(VideoEvent::ResolutionChanged);
    }
    _frame = std::move(picture);
    if (++_frameNumber == 1) events.push_back(VideoEvent::FirstFrameReady);
    _needsFrame = false;
  }
  if (_isPlaying && !_hasStarted && (_frameNumber > 0 || heard >= 0)) {
    _hasStarted = true;
    events.push_back(VideoEvent::Started);
  }
  if (_isPlaying && reading.end && reading.frames.empty() && _time >= *reading.end) {
    _isPlaying = false;
    _hasFinished = true;
    _time = *reading.end;  // a long frame, or a late decoder, lets it run further
    events.push_back(VideoEvent::Finished);
  }
  // Besides Seek this is what wakes the thread, so without updates it sleeps once it is ahead.
  reading.changed.notify_one();
  return events;
}

void VideoPlayer::OnDisabled() {
  if (!_reading) return;
  std::lock_guard guard(_reading->lock);
  if (_reading->sound) _reading->sound->isPaused = true;
}

Connection VideoPlayer::AddListener(std::function<void(VideoEvent)> listener) {
  _listeners.emplace(_nextListener, std::move(listener));
  // Ids count up, so an old connection does not remove a newer listener, and the handle covers a
  // player that is gone.
  return Connection([self = Handle<VideoPlayer>(this), id = _nextListener++] {
    if (self) self->_listeners.erase(id);
  });
}

}  // namespace Vaziza::Engine
