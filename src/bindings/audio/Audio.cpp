/*
 * Gives scripts one service for music, sounds, the listener and the radio. Commands go to the
 * bound AudioService, while the state of the music is read from the AVManager, so a musicVolume
 * set through the one is read back through the other. Optional arguments get their defaults here,
 * before the service sees them. The binding is built during static initialisation, but the manager
 * is looked up at each call.
 */
#include "scripting/Binding.h"
#include "world3d/AudioService.h"

namespace Vaziza::Lua {

namespace {

using Flag = std::optional<bool>;

// Looked up anew at each use, so no binding holds on to a manager; without an instance the script
// gets a NullUse error instead of a null dereference.
AVManager& Manager() {
  if (auto* manager = AVManager::Instance()) return *manager;
  throw NullUse();
}

const Bound audio = Bind<AudioService>("Audio").Class("AudioService").Service()
    .Method<"PlayMusic", [](AudioService& self, Ref<AudioShader> shader, float volume, Flag fadeIn, Flag loop,
                            std::optional<float> startTime) {
      // Leaving out the last three means a fade-in, a loop and a start at 0. An explicit false is
      // kept, since value_or replaces only a missing value.
      self.PlayMusic(std::move(shader), volume, fadeIn.value_or(true), loop.value_or(true), startTime.value_or(0));
    }>()
    .Method<"PlayMusicURL", [](AudioService& self, std::string url, float volume, Flag fadeIn) {
      self.PlayMusic(std::move(url), volume, fadeIn.value_or(true));
    }>()
    .Method<"StopMusic", &AudioService::StopMusic>().Method<"DuckMusic", &AudioService::DuckMusic>()
    .Method<"GetMusicIntensity", [](AudioService&, float low, float high, bool normalizeVolume) {
      return Manager().GetMusicIntensity(low, high, normalizeVolume);
    }>()
    .Getter<"isPlaying", [](AudioService&) { return Manager().IsPlaying(); }>()
    .Getter<"musicIntensity", [](AudioService&) { return Manager().MusicIntensity(); }>()
    .Getter<"musicLength", [](AudioService&) { return Manager().MusicLength(); }>()
    .Getter<"musicTime", [](AudioService&) { return Manager().MusicTime(); }>()
    .Property<"musicVolume", [](AudioService&) { return Manager().MusicVolume(); }, &AudioService::SetMusicVolume>()

    .Method<"PlayShader", [](AudioService& self, Ref<AudioShader> shader) {
      // A null shader is passed over without an error; otherwise its own volume and pitch go
      // along.
      if (shader) self.PlaySoundGlobal(shader, shader->volume, shader->pitch, false);
    }>()
    .Method<"PlaySound", &AudioService::PlaySound>().Method<"PlaySoundGlobal", &AudioService::PlaySoundGlobal>()
    .Method<"StopAudioSource", &AudioService::StopAudioSource>()
    .Method<"SetListenerPositionAndRotation", [](AudioService& self, WorldPosition position, Quaternion rotation) {
      self.SetListener(position, rotation);
    }>()

    .Method<"EnableRadioSupport", &AudioService::EnableRadio>()
    .Getter<"radioEnabled", &AudioService::IsRadioEnabled>().Getter<"radioStation", &AudioService::Station>()
    .Getter<"canModerateRadio", [](AudioService&) -> OrNil<bool> { throw Error("'canModerateRadio' can't be read"); }>()
    .Getter<"onRadioStationChanged", [](AudioService&) -> OrNil<bool> {
      throw Error("'onRadioStationChanged' can't be read");
    }>()
    .Getter<"client", &AudioService::World>()
    .Text<[](AudioService&) { return "Vaziza.Client.AudioService"; }>();

}  // namespace

}  // namespace Vaziza::Lua
