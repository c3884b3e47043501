/*
 * Hands out pooled audio sources and video players, and keeps the volumes of the mixer's groups in
 * step with settings and voices. LoadAsync builds a scene with two pools and registers Update,
 * which takes back ended sounds at the end of each frame and sees to music and ducking. A sound
 * goes from PlaySound through GetAudioSource into _activeAudioSources, and leaves through
 * StopAudioSource and ReturnAudioSource. A video also has an entry that pairs its player with its
 * source; Update does not collect it, so it lasts until StopVideo or Unload.
 */
#include "device/audio/AVManager.h"

#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "core/signals/VoiceSignals.h"
#include "device/Screen.h"
#include "device/audio/Settings.h"
#include "engine/scene/Scene.h"

namespace Vaziza {

using Engine::AudioGroup;
using Engine::AudioMixer;
using Engine::AudioSource;
using Engine::Handle;
using Engine::VideoPlayer;

MODULE_CLASS(AVManager)

// Components on nodes of their own, disabled while they are idle.
template <class T>
class AVManager::Pool {
 public:
  Pool(Engine::Node& root, std::string name, int most) : _root(root), _name(std::move(name)), _most(most) {}

  T& Take() {
    while (!_idle.empty()) {
      auto component = _idle.back();
      _idle.pop_back();
      // The handle is empty if the component was destroyed while it lay idle.
      if (!component) continue;
      component->SetEnabled(true);
      return *component;
    }
    return _root.AddChild(_name).template Add<T>();
  }
  void Release(T& component) {
    // The limit is on idle components, not on those in use: with a limit of 2, five may play at
    // once, and when they are released two are kept and three destroyed.
    if (std::ssize(_idle) >= _most) return component.Owner().Destroy();
    component.SetEnabled(false);
    // Back under the pool's own node, or it would share the fate of the node it last played on.
    Place(component, _root);
    _idle.push_back(&component);
  }
  static void Place(T& component, Engine::Node& parent) {
    auto& node = component.Owner();
    node.SetParent(parent, false);
    node.SetLocalPosition({});
    node.SetLocalRotation({});
  }

 private:
  Engine::Node& _root;
  const std::string _name;
  const int _most;
  std::vector<Handle<T>> _idle;
};

// Defined here and not in the header, because the pointers to the pools need the whole Pool class
// to destroy it.
AVManager::AVManager() = default;
AVManager::~AVManager() = default;

// The pool sizes must be read before LoadAsync, which copies them into the pools.
void AVManager::ReadFields(Engine::DataReader& fields) {
  FIELDS(_audioSourcePoolSize, _videoPlayerPoolSize, _musicCrossFadeDuration, _musicDuckWhenSpeaking,
         _musicDuckWhenSpeakingInDuration, _musicDuckWhenSpeakingOutDuration, _musicIntensityTimeout,
         _musicIntensityDampen, _radio);
}

Task<> AVManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SoundVolumeChanged>([this](auto&) {
    // A change by the user cancels the factor that was set for a call.
    _soundCallVolume = 1;
    UpdateSoundVolume();
  });
  ListenWhileLoaded<Signals::MusicVolumeChanged>([this](auto&) {
    _musicCallVolume = 1;
    UpdateMusicVolume();
  });
  ListenWhileLoaded<Signals::VideoVolumeChanged>([this](auto&) {
    UpdateVideoVolume();
    UpdateMusicVolume();
  });
  ListenWhileLoaded<Signals::UserSpeakingChanged>([this](auto&) { UpdateSpeechDucking(); });
  ListenWhileLoaded<Signals::VoiceChannelUpdated>([this](auto& signal) {
    if (signal.DeafenedChanged()) UpdateSpeechDucking();
  });

  // The scene comes first, since the pools keep references to its nodes.
  _scene = std::make_unique<Engine::Scene>("AVManager");
  _audioSourcePool =
      std::make_unique<Pool<AudioSource>>(_scene->AddNode("AudioSources"), "SpatialAudioSource", _audioSourcePoolSize);
  _videoPlayerPool =
      std::make_unique<Pool<VideoPlayer>>(_scene->AddNode("MediaPlayers"), "MediaPlayer", _videoPlayerPoolSize);
  // The signals tell only of changes, so the kept settings are applied once here.
  UpdateSoundVolume();
  UpdateMusicVolume();
  UpdateVideoVolume();
  WhileLoaded(Engine::FrameLoop::Current().Add(Engine::Phase::EndOfFrame, "AVManager", [this] { Update(); }));
  co_return;
}

void AVManager::Unload() {
  // Must run while the pools exist, as ReturnAudioSource gives the sources back to them. It also
  // takes the outputs off the players of videos.
  while (!_activeAudioSources.empty()) {
    auto source = _activeAudioSources.back();
    _activeAudioSources.pop_back();
    if (source) ReturnAudioSource(*source);
  }
  _musicRequest.reset();
  if (_musicSource) Tween::Stop(*_musicSource);  // a fade that is under way ends with what was to follow it
  if (_radio) Tween::Stop(_radio);
  StopMusicInternal(false, nullptr);
  _duckTween.Stop(false);
  _musicMaxVolume = _musicDuckVolume = 1;
  _currentlyPlayingVideos.clear();
  // The pools go before the scene whose nodes they refer to.
  _videoPlayerPool.reset();
  _audioSourcePool.reset();
  _scene.reset();
}

void AVManager::Update() {
  // Backwards, because entries are erased on the way: erasing index 1 of 3 moves only index 2,
  // which has been seen.
  for (auto i = _activeAudioSources.size(); i-- > 0;) {
    auto source = _activeAudioSources[i];
    // A source placed on another node can be destroyed along with it; then there is nothing to
    // give back.
    if (!source) {
      _activeAudioSources.erase(_activeAudioSources.begin() + static_cast<ptrdiff_t>(i));
    } else if (source->Group() == AudioGroup::Sound && !source->IsPlaying()) {
      StopAudioSource(source);
    }
  }
  if (IsAnyoneHeard() != _makesRoomForVoices) UpdateSpeechDucking();  // who leaves in the middle of a word says no more
  ProcessMusicRequest();
  UpdateMusicIntensity();
  UpdateMusicVolume();
}

void AVManager::SetGroupVolume(AudioGroup group, float volume) {
  // From a linear factor to decibels: 1 gives 0 dB, 0.5 about -6 and 0.1 gives -20. Zero has no
  // logarithm, hence Silence.
  AudioMixer::Current().SetVolume(group, volume > 0 ? 20 * std::log10(volume) : AudioMixer::Silence);
}
void AVManager::UpdateSoundVolume() {
  SetGroupVolume(AudioGroup::Sound, BesideVoices(Settings::SoundVolume.Get()) * _soundCallVolume);
}
// Whoever switches the sound on wants to hear it, even if the slider stands at nothing.
void AVManager::UpdateVideoVolume() {
  SetGroupVolume(AudioGroup::Video, Settings::AreVideosMuted() ? 0 : Settings::ToAudible(Settings::VideoVolume.Get()));
}

AudioSource& AVManager::GetAudioSource(AudioGroup group) {
  auto& source = _audioSourcePool->Take();
  // A pooled source still has the settings of its last use, so each one is set anew.
  source.SetLooping(false);
  source.SetGroup(group);
  source.SetRange(std::nullopt);
  source.SetPitch(1);
  source.SetVolume(1);
  source.SetDoppler(0);  // the camera of a room goes faster than anybody
  // From here on Update takes back a source of the Sound group that is not playing, so it must be
  // started before the frame ends.
  _activeAudioSources.push_back(&source);
  return source;
}

void AVManager::ReturnAudioSource(AudioSource& source) {
  Tween::Stop(source, 0, false);  // a fade would go on with whoever gets it next
  // The player loses its output before the source can go to somebody else. The entry itself stays
  // for StopVideo to remove.
  for (auto& video : _currentlyPlayingVideos) {
    if (video.source != &source) continue;
    if (video.player) video.player->SetOutput(nullptr);
    video.source = nullptr;
  }
  source.SetClip(nullptr);
  source.Stop();
  // A source that was lent out is destroyed and not used again.
  if (std::erase_if(_lentSources, [&](auto& lent) { return !lent || lent == &source; }) > 0) {
    source.Owner().Destroy();
  } else {
    _audioSourcePool->Release(source);
  }
}

AudioSource* AVManager::PlaySound(const Ref<AudioShader>& shader, float volume, float pitch, bool loop) {
  return _scene ? PlaySound(shader, &_scene->Root(), volume, pitch, false, loop) : nullptr;
}

// Null if nothing is played. The source returns to the pool once Update finds that it has stopped,
// so the pointer is good only while the sound plays.
AudioSource* AVManager::PlaySound(const Ref<AudioShader>& shader, Engine::Node* target, float volume, float pitch,
                                  bool spatialize, bool loop) {
  if (!_scene || !shader || !target || !target->IsActiveInHierarchy()) return nullptr;
  // Comes before the test for a clip, so a shader without clips can still be felt.
  Taptic::PlayHapticFeedback(shader->hapticFeedback);
  if (!shader->GetRandomClip()) return nullptr;
  auto& source = GetAudioSource(AudioGroup::Sound);
  // On the target's node the source moves along with it; for the root it stays under the pool's
  // node.
  if (target != &_scene->Root()) Pool<AudioSource>::Place(source, *target);
  Play(source, *shader, volume, pitch, loop, spatialize);
  return &source;
}

AudioSource* AVManager::PlayShader(const Ref<AudioShader>& shader) {
  return shader ? PlaySound(shader, shader->volume, shader->pitch) : nullptr;
}

void AVManager::StopAudioSource(Handle<AudioSource> source) {
  auto found = std::ranges::find(_activeAudioSources, source);
  // A source that is gone or already returned is ignored, so stopping twice does not put it into
  // the pool twice.
  if (!source || found == _activeAudioSources.end()) return;
  _activeAudioSources.erase(found);
  ReturnAudioSource(*source);
}

// Needs the pools, so it may be called only between LoadAsync and Unload.
VideoPlayer& AVManager::PlayVideo(std::string url, bool looping, bool autoStart,
                                  std::function<void(Engine::VideoEvent)> onEvent) {
  auto& player = _videoPlayerPool->Take();
  auto& source = GetAudioSource(AudioGroup::Video);
  _currentlyPlayingVideos.push_back({&player, &source});
  player.SetLooping(looping);
  player.SetMuted(false);
  player.SetVolume(1);
  // The sound of the video runs through the source, and so obeys the volume of the Video group.
  player.SetOutput(&source);
  // Added before Open, so that events from the opening are heard too.
  if (onEvent) player.AddListener(std::move(onEvent)).Keep();
  player.Open(std::move(url), autoStart);
  return player;
}

void AVManager::StopVideo(Handle<VideoPlayer> player) {
  auto found = std::ranges::find(_currentlyPlayingVideos, player, &Video::player);
  if (!player || found == _currentlyPlayingVideos.end()) return;
  // The source goes first, while the entry still exists: ReturnAudioSource finds the player by it
  // and takes its output off.
  StopAudioSource(found->source);
  _currentlyPlayingVideos.erase(std::ranges::find(_currentlyPlayingVideos, player, &Video::player));
  player->Close();
  // Otherwise the listeners would hear the events of the next video that gets this player.
  player->RemoveAllListeners();
  _videoPlayerPool->Release(*player);
}

}  // namespace Vaziza
