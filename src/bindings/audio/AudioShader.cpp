/*
 * Lets scripts create, read, change and play AudioShader objects, and reach the app's stock sounds
 * by name. Reads go straight to the object, while the setters bound here pass through one
 * ownership check that asks the current world. Stock sounds are fetched when a script reads them,
 * not when the bindings are built.
 */
#include "device/audio/AudioShader.h"

#include "device/audio/Sounds.h"
#include "engine/audio/AudioClip.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Engine::AudioClip;

// The sounds of the app are everybody's: scripts play them, and change only their own.
AudioShader& Changeable(AudioShader& shader) {
  if (!ScriptWorld::Here().MayChange(&shader)) throw Error("a sound of the app can't be changed");
  return shader;
}
// The check comes first, so a refused write leaves the field as it was.
template <auto field, class V>
void Set(AudioShader& shader, V value) { Changeable(shader).*field = value; }

template <auto sound>
Ref<AudioShader> Get() {
  // Asked at each read, because a script may name a sound before the sounds are loaded.
  if (!Sounds::IsLoaded()) throw NullUse();
  return sound();
}

const Bound haptics = BindEnum<HapticFeedbackType>("HapticFeedbackType");

const Bound audioShader = Bind<AudioShader, ScriptableObjectKind>("AudioShader")
    .New<[](Ref<AudioClip> clip) {
      auto shader = AudioShader::Create(std::move(clip));
      // Hands the new sound to the world that runs the script, the same world that Changeable asks
      // before a setter writes.
      ScriptWorld::Here().TakeOver(shader.get());
      return shader;
    }>()
#define SETTING(Type, field) \
  .Property<#field, &AudioShader::field, &Set<&AudioShader::field, Type>>()
    SETTING(float, volume) SETTING(float, randomVolume) SETTING(float, pitch) SETTING(float, randomPitch)
    SETTING(HapticFeedbackType, hapticFeedback) SETTING(bool, isMuted)
#undef SETTING
    .Getter<"spatialRange", &AudioShader::SpatialRange>()
    .Property<"clips", &AudioShader::Clips, [](AudioShader& shader, Array<Ref<AudioClip>> clips) {
      // The size has to be read before the array is moved away below, and a list that is too long
      // changes nothing.
      RequireAtMost(double(clips.size()), Limits::LinePoints, "clips of a sound");
      Changeable(shader).SetClips(std::move(clips));
    }>()
    .Method<"GetRandomClip", &AudioShader::GetRandomClip>()
    .Method<"Play", &AudioShader::Play>().Method<"PlayWithVolume", &AudioShader::PlayWithVolume>()
    .Method<"PlayWithVolumeAndPitch", &AudioShader::PlayWithVolumeAndPitch>()
    .Stored();

// The macro makes the script name from the C++ one, so a new entry needs a function of exactly
// that name in Sounds.
const Bound sounds = Bind<Sounds, Module>("Sounds")
#define SOUND(Name) .StaticProperty<#Name, &Get<&Sounds::Name>>()
    SOUND(Alert) SOUND(BlindboxCardFlip) SOUND(BlindboxPurchase) SOUND(BlindboxRewardFlipComplete) SOUND(ButtonClick)
    SOUND(CardFlip) SOUND(DrumRoll) SOUND(GachaSpin10x) SOUND(GachaSpin1x) SOUND(HapticsLight) SOUND(HapticsSlider)
    SOUND(JoinRoom) SOUND(Like) SOUND(LongPressComplete) SOUND(NonWalkable) SOUND(PullToRefresh) SOUND(ReadyToRefresh)
    SOUND(Screenshot) SOUND(Toast) SOUND(ToggleOff) SOUND(ToggleOn) SOUND(TradeLocked) SOUND(Walkable);
#undef SOUND

}  // namespace

}  // namespace Vaziza::Lua
