#pragma once
#include "engine/audio/AudioSource.h"
#include "engine/graphics/Picture.h"

namespace Vaziza::Engine {

enum class VideoEvent {
  Started,
  ResolutionChanged,  // before the first frame, too
  FirstFrameReady,
  Finished,  // never while it loops
  Error,
};

// Plays files and addresses, also those that are sound alone. Frames are there to be shown, sound goes to an audio
// source; the pictures follow the sound.
class VideoPlayer final : public Behaviour {
 public:
  VideoPlayer();
  ~VideoPlayer() override;

  void SetOutput(Handle<AudioSource> output) { _output = output; }  // before Open; none: no sound
  void Open(std::string place, bool plays);  // a path, or an address that begins with http:// or https://
  void Play();  // from the beginning if it had come to the end
  void Pause() { _isPlaying = false; }
  void Stop();  // pauses at the beginning
  void Close();
  void Seek(double seconds);
  void SetLooping(bool looping) { _isLooping = looping; }
  void SetMuted(bool muted) { _isMuted = muted; }
  void SetVolume(float volume) { _volume = volume; }

  bool IsPlaying() const { return _isPlaying; }
  double CurrentTime() const { return _time; }  // seconds
  double Duration() const;                       // 0 if it is not known
  bool HasSound() const;
  const Picture& Frame() const { return _frame; }  // rows from the bottom up; empty before the first
  int FrameNumber() const { return _frameNumber; }  // changes with the frame

  Connection AddListener(std::function<void(VideoEvent)> listener);
  void RemoveAllListeners() { _listeners.clear(); }

 private:
  struct Reading;
  void OnUpdate() override;
  void OnDisabled() override;
  std::vector<VideoEvent> Advance();

  Handle<AudioSource> _output;
  std::unique_ptr<Reading> _reading;
  bool _isPlaying = false, _isLooping = false, _isMuted = false;
  float _volume = 1;

  double _time = 0;
  double _lastHeard = -1;
  bool _hasStarted = false, _hasFinished = false, _needsFrame = true;
  Picture _frame;
  int _frameNumber = 0;

  std::map<int, std::function<void(VideoEvent)>> _listeners;
  int _nextListener = 0;
};

}  // namespace Vaziza::Engine
