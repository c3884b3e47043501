/*
 * Plays the stream of a station with one video player, whose sound goes to the source that Play is
 * given. The player is made at the first Play and used again, as Stop closes it but leaves it in
 * its scene. The fade and the volume of the music are two factors kept here, so both can be set
 * while there is no player.
 */
#include "device/audio/AudioStreamProvider.h"

#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "engine/scene/Scene.h"

namespace Vaziza {

using Engine::DataAsset;
DATA_CLASS(AudioStreamProvider)

void AudioStreamProvider::UpdateVolume() {
  if (_player) _player->SetVolume(_fadeVolume * _volume);
}
void AudioStreamProvider::SetFadeVolume(float volume) {
  _fadeVolume = volume;
  UpdateVolume();
}
void AudioStreamProvider::SetMusicVolume(float volume) {
  _volume = volume;
  UpdateVolume();
}

void AudioStreamProvider::Play(const std::string& url, Engine::AudioSource& source, std::function<void()> started) {
  // The owner of a room names the station for all its guests: it must not reach their files.
  auto scheme = ToLowerAscii(url.substr(0, url.find(':')));
  if (scheme != "http" && scheme != "https") return Log::Error("AudioStreamProvider.Play: {} is no station", url);
  if (!_player) _player = &source.Owner().GetScene().AddNode("RadioPlayer").Add<Engine::VideoPlayer>();
  // Otherwise the callbacks of the station before would also hear the events of this one.
  _player->RemoveAllListeners();
  _player
      ->AddListener([started = std::move(started), url](Engine::VideoEvent event) {
        if (event == Engine::VideoEvent::Started && started) started();
        if (event == Engine::VideoEvent::Error) Signal::Dispatch(Signals::RadioError{url + " can't be played"});
      })
      .Keep();
  _player->SetLooping(source.IsLooping());
  _player->SetOutput(&source);
  // This also hands a new player the music volume that was set before it existed.
  SetFadeVolume(1);
  _player->Open(url, true);
}

void AudioStreamProvider::Stop(Engine::AudioSource&, std::function<void()> stopped) {
  if (_player) {
    _player->RemoveAllListeners();
    _player->Close();  // a stream that is only paused would go on loading
    _player->SetOutput(nullptr);
  }
  // Called before Stop returns, and also if there was no player.
  if (stopped) stopped();
}

}  // namespace Vaziza
