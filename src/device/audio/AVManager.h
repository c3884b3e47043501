#pragma once
#include "core/tween/Tween.h"
#include "device/audio/AudioShader.h"
#include "device/audio/RadioProvider.h"
#include "engine/video/VideoPlayer.h"

namespace Vaziza {

namespace Engine {
class Scene;
}

// Plays all that the client lets be heard, and its videos: sounds over each other, one piece of music at a time. Keeps
// the volumes as the user has set them. Sources and players are lent: whoever keeps one holds a Handle, and gives it
// back with StopAudioSource or StopVideo. A sound that ended by itself comes back by itself.
class AVManager final : public ModuleOf<AVManager> {
 public:
  AVManager();
  ~AVManager() override;

  // --- Sounds. Nothing plays, and there is no source, without a shader, a clip in it, or an active target.

  Engine::AudioSource* PlaySound(const Ref<AudioShader>& shader, float volume = 1, float pitch = 1, bool loop = false);
  Engine::AudioSource* PlaySound(const Ref<AudioShader>& shader, Engine::Node* target, float volume = 1,
                                 float pitch = 1, bool spatialize = true, bool loop = false);  // moves with the target
  Engine::AudioSource* PlayShader(const Ref<AudioShader>& shader);  // its own factors count twice
  void StopAudioSource(Engine::Handle<Engine::AudioSource> source);  // nothing for sources of others
  void Lend(Engine::AudioSource& source) { _lentSources.push_back(&source); }  // destroyed instead of used again

  // --- Videos

  Engine::VideoPlayer& PlayVideo(std::string url, bool looping, bool autoStart,
                                 std::function<void(Engine::VideoEvent)> onEvent = nullptr);
  void StopVideo(Engine::Handle<Engine::VideoPlayer> player);

  // --- Music: a sound or the stream of a station. What is asked for begins in the next frame, or once the piece before
  // it has ended; of several requests the last one counts.

  struct MusicRequest {
    float Volume = 1;
    std::string Url{};          // one of these two
    Ref<AudioShader> Shader{};
    bool FadeIn = false;  // and the piece before it out
    bool Loop = true;
    float StartTime = 0;  // seconds; of a sound
  };

  void PlayMusic(Ref<AudioShader> shader, float volume = 1, bool fadeIn = true, bool loop = true, float startTime = 0);
  void PlayMusic(std::string url, float volume = 1, bool fadeIn = true);
  void PlayMusic(MusicRequest request);
  void StopMusic(bool fadeOut, std::function<void()> done = nullptr);  // done: not if there is none to stop
  // To stop the music for a moment and play it again; a sound begins anew. None if there is no music.
  std::optional<MusicRequest> GetResumeMusicRequest(bool fadeIn) const;

  bool IsPlaying() const { return static_cast<bool>(_musicSource); }
  bool IsPlayingOrStarting() const { return IsPlaying() || _musicRequest; }
  const Ref<RadioProvider>& Radio() const { return _radio; }  // plays the streams
  void SetRadio(Ref<RadioProvider> radio) { _radio = std::move(radio); }  // while no music plays
  float MusicTime() const;  // seconds; this and the length are 0 for a stream
  float MusicLength() const;
  float MusicVolume() const { return _musicMaxVolume; }
  void SetMusicVolume(float volume);
  float MusicDuckVolume() const { return _musicDuckVolume; }  // a factor while something else has to be heard
  void SetMusicDuckVolume(float volume);
  void DuckMusic(float duration, float duckOutDuration, float duckInDuration);
  void EndDucking();  // but for those who speak
  // Music and sounds are half as loud in a call; not one that the user sets meanwhile.
  void SetIsInCall(bool isInCall);
  void SetIsInVoice(bool isInVoice);  // of a room: what the user has at full volume is less loud there

  // How loud the music is at this moment, from 0 to about 1. It is only measured for as long as somebody asks.
  float MusicIntensity();  // of its beat; falls slowly
  float GetMusicIntensity(float low, float high, bool normalizeVolume);  // between two frequencies

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  template <class T>
  class Pool;
  struct Video {
    Engine::Handle<Engine::VideoPlayer> player;
    Engine::Handle<Engine::AudioSource> source;
  };

  Engine::AudioSource& GetAudioSource(Engine::AudioGroup group);
  void ReturnAudioSource(Engine::AudioSource& source);
  void Update();
  static void SetGroupVolume(Engine::AudioGroup group, float volume);
  float BesideVoices(float volume) const;
  void UpdateSoundVolume();
  void UpdateVideoVolume();

  void ProcessMusicRequest();
  void StartMusic(MusicRequest request);
  void StopMusicInternal(bool fadeOut, std::function<void()> done);
  void FinishMusic();
  Tween FadeRadio(float from, float to) const;
  void UpdateMusicVolume();
  static bool IsAnyoneHeard();
  void UpdateSpeechDucking();
  Tween TweenDuckVolume(float to);
  void Duck(Tween tween);
  bool EnableMusicIntensity();
  void UpdateMusicIntensity();
  int ToBand(float frequency) const;
  float GetLevel(int firstBand, int lastBand, float norm) const;

  int _audioSourcePoolSize = 32, _videoPlayerPoolSize = 8;  // idle ones
  float _musicCrossFadeDuration = 1;                        // seconds, as all below
  float _musicDuckWhenSpeaking = 0.1f, _musicDuckWhenSpeakingInDuration = 5, _musicDuckWhenSpeakingOutDuration = 0.25f;
  float _musicIntensityTimeout = 5, _musicIntensityDampen = 10;
  Ref<RadioProvider> _radio;

  std::unique_ptr<Engine::Scene> _scene;
  std::unique_ptr<Pool<Engine::AudioSource>> _audioSourcePool;
  std::unique_ptr<Pool<Engine::VideoPlayer>> _videoPlayerPool;
  std::vector<Engine::Handle<Engine::AudioSource>> _activeAudioSources, _lentSources;
  std::vector<Video> _currentlyPlayingVideos;

  std::optional<MusicRequest> _musicRequest;
  Ref<AudioShader> _music;
  std::string _musicUrl;
  Engine::Handle<Engine::AudioSource> _musicSource;
  bool _musicStopping = false;
  std::function<void()> _musicStopped;
  float _musicMaxVolume = 1, _musicDuckVolume = 1;
  float _musicCallVolume = 1, _soundCallVolume = 1;
  bool _isInVoice = false;
  Tween _duckTween;
  bool _makesRoomForVoices = false;

  std::array<float, Engine::AudioSource::SpectrumSize> _musicSpectrumData{};
  float _musicIntensity = 0, _musicIntensityVelocity = 0;
  double _musicIntensityLastRequestTime = 0;
};

}  // namespace Vaziza
