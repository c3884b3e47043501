/*
 * Gives a script music, sounds, a listener and a radio. Music and sounds go through the one
 * AVManager, so the service notes what it has started or changed, and its destructor uses these
 * notes to stop or restore it. Looping sounds are muted while a voice call lasts. The radio merely
 * keeps the station here and tells others of a change.
 */
#include "world3d/AudioService.h"

#include "engine/scene/Scene.h"
#include "rooms/calls/VoiceCallManager.h"
#include "scripting/WorldScene.h"
#include "social/inbox/VoiceCall.h"

namespace Vaziza::Lua {

namespace {

// For calls from a script, which fail without a manager. The destructor asks for the instance
// itself, as it must not throw.
AVManager& Manager() {
  if (auto* manager = AVManager::Instance()) return *manager;
  throw NullUse();
}

}  // namespace

AudioService::AudioService(ScriptWorld& world)
    : _world(world),
      _calls(Signal::AddListener<Signals::ActiveVoiceCallChanged>([this](auto&) { QuietenInCalls(); })) {}

AudioService::~AudioService() {
  auto* manager = AVManager::Instance();
  if (!manager) return;
  for (auto& sound : _sounds) manager->StopAudioSource(sound);
  if (_hasDucked) manager->EndDucking();
  // Music that somebody else has started since then plays on, at the volume from before the script
  // changed it.
  if (IsOwnMusicPlaying()) manager->StopMusic(true);
  else if (_earlierVolume) manager->SetMusicVolume(*_earlierVolume);
  if (_hasPlacedListener) Engine::AudioMixer::Current().SetListener({}, {});
}

bool AudioService::IsOwnMusicPlaying() const {
  const auto playing = AVManager::Instance()->GetResumeMusicRequest(false);
  // One of the two must be set, or a request with neither would pass for ours. Both must match,
  // and each PlayMusic clears the one it doesn't use.
  return playing && (_music || !_musicUrl.empty()) && playing->Shader == _music && playing->Url == _musicUrl;
}

void AudioService::PlayMusic(Ref<AudioShader> shader, float volume, bool fadeIn, bool loop, float startTime) {
  Manager().PlayMusic(shader, volume, fadeIn, loop, startTime);
  _music = std::move(shader);
  _musicUrl.clear();
}

void AudioService::PlayMusic(std::string url, float volume, bool fadeIn) {
  Manager().PlayMusic(url, volume, fadeIn);
  _music = nullptr;
  _musicUrl = std::move(url);
}

void AudioService::StopMusic(bool fadeOut) { Manager().StopMusic(fadeOut); }

void AudioService::SetMusicVolume(float volume) {
  if (!std::isfinite(volume)) throw Error("a volume needs a finite number");
  // Noted at the first change alone: after 0.8, 0.5 and 0.2 it still holds 0.8.
  if (!_earlierVolume) _earlierVolume = Manager().MusicVolume();
  Manager().SetMusicVolume(volume);
}

void AudioService::DuckMusic(float duration, float duckOutDuration, float duckInDuration) {
  _hasDucked = true;
  Manager().DuckMusic(duration, duckOutDuration, duckInDuration);
}

Engine::AudioSource* AudioService::PlaySound(const Ref<AudioShader>& shader, Engine::Node* target, float volume,
                                             float pitch, bool spatialize, bool loop) {
  // Handles of sounds that are gone are empty. They are dropped first, so that they don't count
  // towards the limit.
  std::erase_if(_sounds, [](auto& sound) { return !sound; });
  // One less, as another is about to join: with a limit of 8, at most 7 may be there.
  RequireAtMost(double(_sounds.size()), Limits::Sounds - 1, "sounds at once");
  auto* source = Manager().PlaySound(shader, target, volume, pitch, spatialize, loop);
  if (!source) return nullptr;
  Manager().Lend(*source);
  _sounds.emplace_back(source);
  // A loop that starts during a call is muted at once.
  if (loop) QuietenInCalls();
  return source;
}

// A call is heard instead of the place: what goes on by itself there waits for its end.
void AudioService::QuietenInCalls() {
  const auto* calls = Inbox::VoiceCallManager::Instance();
  if (!calls || !calls->CurrentCall()) {
    // Just those muted here are heard again; what was muted before the call stays so.
    for (auto& sound : std::exchange(_quietened, {})) {
      if (sound) sound->SetMuted(false);
    }
    return;
  }
  for (auto& sound : _sounds) {
    // Skipping muted ones also keeps a sound from being listed twice if the signal comes again
    // during a call.
    if (!sound || !sound->IsLooping() || sound->IsMuted()) continue;
    sound->SetMuted(true);
    _quietened.push_back(sound);
  }
}

Engine::AudioSource* AudioService::PlaySoundGlobal(const Ref<AudioShader>& shader, float volume, float pitch,
                                                   bool loop) {
  return PlaySound(shader, &_world.Global().Root(), volume, pitch, false, loop);
}

void AudioService::StopAudioSource(Engine::AudioSource* source) {
  // A source that this service didn't start is left alone.
  if (source && std::ranges::find(_sounds, source, &Engine::Handle<Engine::AudioSource>::Get) != _sounds.end()) {
    Manager().StopAudioSource(source);
  }
}

void AudioService::SetListener(Vector3 position, Quaternion rotation) {
  if (!Engine::Pose{position, rotation}.IsFinite()) throw Error("a place needs finite numbers");
  // From now on the script decides: ListenFrom no longer moves the listener.
  _hasTurnedListener = _hasPlacedListener = true;
  Engine::AudioMixer::Current().SetListener(position, rotation);
}

void AudioService::ListenFrom(Vector3 position, Quaternion rotation) {
  if (_hasTurnedListener || !AVManager::Instance()) return;
  _hasPlacedListener = true;
  Engine::AudioMixer::Current().SetListener(position, rotation);
}

void AudioService::EnableRadio(bool isEnabled, Ref<RadioStation> station, Stations stationSelected,
                               Fn<bool()> canModerate) {
  if (!stationSelected || !canModerate) throw Error("the radio needs both functions");
  _isRadioEnabled = isEnabled;
  _canModerate = std::move(canModerate);
  // Empty during the change, so that neither the earlier function nor the new one is called;
  // RadioStationChanged is still sent.
  _stationSelected = {};
  ChangeRadioStation(std::move(station));  // which the script knows already
  _stationSelected = std::move(stationSelected);
}

void AudioService::ChangeRadioStation(Ref<RadioStation> station) {
  // Set first, so that whoever is told finds the new station here.
  _station = std::move(station);
  if (_stationSelected) _stationSelected(_station);
  RadioStationChanged.SendToAll();
}

}  // namespace Vaziza::Lua
