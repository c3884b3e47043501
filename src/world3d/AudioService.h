#pragma once
#include "device/audio/AVManager.h"
#include "rooms/RadioStation.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// The app's music and sounds for the scripts of one world, and the radio that a world may have. What a world has begun
// or changed ends with it.
class AudioService {
 public:
  explicit AudioService(ScriptWorld& world);
  ~AudioService();
  ScriptWorld& World() const { return _world; }

  void PlayMusic(Ref<AudioShader> shader, float volume, bool fadeIn, bool loop, float startTime);
  void PlayMusic(std::string url, float volume, bool fadeIn);
  void StopMusic(bool fadeOut);
  void SetMusicVolume(float volume);
  void DuckMusic(float duration, float duckOutDuration, float duckInDuration);

  // Scripts may keep these: they are destroyed when they have played, and never used for anything else. None without a
  // shader, a clip in it or an active target.
  Engine::AudioSource* PlaySound(const Ref<AudioShader>& shader, Engine::Node* target, float volume, float pitch,
                                 bool spatialize, bool loop);
  Engine::AudioSource* PlaySoundGlobal(const Ref<AudioShader>& shader, float volume, float pitch, bool loop);
  void StopAudioSource(Engine::AudioSource* source);  // one of these
  void SetListener(Vector3 position, Quaternion rotation);  // from then on the script says from where one hears
  void ListenFrom(Vector3 position, Quaternion rotation);   // where the user is, until it does

  // The world's script says which stations there are and who may choose. The room's page shows the station.
  using Stations = Fn<void(Ref<RadioStation>)>;
  void EnableRadio(bool isEnabled, Ref<RadioStation> station, Stations stationSelected, Fn<bool()> canModerate);
  void ChangeRadioStation(Ref<RadioStation> station);
  bool IsRadioEnabled() const { return _isRadioEnabled; }
  const Ref<RadioStation>& Station() const { return _station; }
  Event<> RadioStationChanged;
  template <class Player>
  bool CanPlayerModerateRadio(Player* player) const {
    auto* state = player ? _canModerate.GetState() : nullptr;
    if (!state || !_canModerate.Invoke(state, Convert<Player*>::Push(state, player), 1)) return false;
    const bool can = Convert<bool>::Get(state, -1);
    lm_Lua_Pop(state, 1);
    return can;
  }

 private:
  bool IsOwnMusicPlaying() const;
  void QuietenInCalls();

  ScriptWorld& _world;
  Ref<AudioShader> _music;
  std::string _musicUrl;
  std::optional<float> _earlierVolume;
  bool _hasDucked = false, _hasTurnedListener = false, _hasPlacedListener = false;
  std::vector<Engine::Handle<Engine::AudioSource>> _sounds, _quietened;
  Connection _calls;

  bool _isRadioEnabled = false;
  Ref<RadioStation> _station;
  Stations _stationSelected;
  ScriptFunction _canModerate;
};

}  // namespace Vaziza::Lua
