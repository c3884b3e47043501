/*
 * Binds audio sources and clips for scripts, together with the base kinds that their type
 * hierarchy needs. Most properties map directly to the engine's source; the rest convert between
 * samples and seconds, or give fixed answers for features that have no counterpart here. Delayed
 * starts end up in PlayAt, which takes a moment on the clock of the frame loop, not a length of
 * time. Sounds without a source of their own get a temporary node that removes itself.
 */
#include "engine/audio/AudioSource.h"

#include "engine/FrameLoop.h"
#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

using Engine::AudioClip;
using Engine::AudioSource;

// These three structs are only tags: each gives scripts a separate type name, and Class says which
// C++ class stands behind it.
struct AudioBehaviourKind {  // "AudioBehaviour": sources and listeners
  using Class = Engine::Component;
};
struct AudioListenerKind {  // "AudioListener": the client hears from its camera, which no component says
  using Class = Engine::Component;
};
struct AudioResourceKind {  // "AudioResource": all that a source can play
  using Class = AudioClip;
};

// Turns a delay into a moment: with the clock at 12.0, a delay of 1.5 starts the sound at 13.5. A
// negative delay counts as 0, so the start is not put into the past.
void PlayDelayed(AudioSource& source, double seconds) {
  source.PlayAt(Engine::FrameLoop::Current().Time().now + std::max(seconds, 0.0));
}

// Plays a clip without a source of the caller's. All checks come before AddChild, so a failed call
// leaves no stray node in the scene, and the clip must not be null because its length is needed at
// the end.
void PlayClipAtPoint(Ref<AudioClip> clip, Vector3 position, float volume) {
  if (!clip) throw NullUse();
  auto& world = ScriptWorld::Here();
  RequireNodes(world, 1);
  if (!world.Active()) throw Error("there is no scene to play it in");
  auto& node = world.Active()->Root().AddChild("One shot audio");
  node.SetPosition(position);
  auto& source = node.Add<AudioSource>();
  source.SetRange(AudioSource::FarthestDistance);
  // Volume is set on the source, so PlayOneShot below is called without one.
  source.SetVolume(volume);
  source.PlayOneShot(clip);
  // The node has to outlast the sound, hence the small margin: a clip of 2 seconds keeps it for
  // 2.1. Nobody else removes it, as the script gets no handle to it.
  node.DestroyAfter(clip->Length() + 0.1f);
}

const Bound audioBehaviour = Bind<AudioBehaviourKind, BehaviourKind>("AudioBehaviour").Stored();
const Bound audioListener = Bind<AudioListenerKind, AudioBehaviourKind>("AudioListener").Stored();
const Bound audioResource = Bind<AudioResourceKind, AnyObject>("AudioResource").Stored();

// A clip is there as a whole, from the beginning.
const Bound audioClip = Bind<AudioClip, AudioResourceKind>("AudioClip")
    .Getter<"channels", &AudioClip::channels>().Getter<"frequency", &AudioClip::sampleRate>()
    .Getter<"samples", &AudioClip::SampleCount>().Getter<"length", &AudioClip::Length>()
    .Getter<"loadInBackground", [](AudioClip&) { return false; }>()
    .Getter<"preloadAudioData", [](AudioClip&) { return true; }>()
    .Method<"LoadAudioData", [](AudioClip&) { return true; }>()
    .Method<"UnloadAudioData", [](AudioClip&) { return false; }>()
    .Stored();

// "clip" and "resource" share the same getter and setter, so writing either one changes both.
const Bound audioSource = Bind<AudioSource, AudioBehaviourKind>("AudioSource")
    .Property<"clip", &AudioSource::Clip, &AudioSource::SetClip>()
    .Property<"resource", &AudioSource::Clip, &AudioSource::SetClip>()
    .Property<"loop", &AudioSource::IsLooping, &AudioSource::SetLooping>()
    .Property<"volume", &AudioSource::Volume, &AudioSource::SetVolume>()
    .Property<"pitch", &AudioSource::Pitch, &AudioSource::SetPitch>()
    .Property<"mute", &AudioSource::IsMuted, &AudioSource::SetMuted>()
    .Property<"panStereo", &AudioSource::Pan, &AudioSource::SetPan>()
    .Property<"playOnAwake", &AudioSource::PlaysAtOnce, &AudioSource::SetPlaysAtOnce>()
    .Property<"minDistance", &AudioSource::NearDistance, &AudioSource::SetNearDistance>()
    .Property<"maxDistance", &AudioSource::FarDistance, &AudioSource::SetFarDistance>()
    .Property<"spatialBlend", &AudioSource::SpatialBlend, &AudioSource::SetSpatialBlend>()
    .Property<"spread", &AudioSource::Spread, &AudioSource::SetSpread>()
    .Property<"dopplerLevel", &AudioSource::Doppler, &AudioSource::SetDoppler>()
    .Property<"priority", &AudioSource::Priority, &AudioSource::SetPriority>()
    .Property<"time", [](AudioSource& source) {
      // Sample 22050 of a clip at 44100 per second is 0.5. Both sides are made float first, as
      // whole numbers would cut that to 0; without a clip there is no rate to divide by, and the
      // answer is 0.
      return source.Clip() ? float(source.PositionInSamples()) / float(source.Clip()->sampleRate) : 0;
    }, [](AudioSource& source, float seconds) { source.SetPosition(std::max(seconds, 0.0f)); }>()
    .Property<"timeSamples", &AudioSource::PositionInSamples, [](AudioSource& source, int sample) {
      // The way back, since SetPosition takes seconds: sample 22050 at 44100 becomes 0.5. Negative
      // samples go to the beginning, and without a clip the call does nothing.
      if (source.Clip()) source.SetPosition(double(std::max(sample, 0)) / source.Clip()->sampleRate);
    }>()
    .Getter<"isPlaying", &AudioSource::IsPlaying>().Getter<"isVirtual", [](AudioSource&) { return false; }>()

    .Method<"Play", &AudioSource::Play, [](AudioSource& source, double samples) {
      // This form of Play counts its delay in samples: 44100 at a rate of 44100 waits one second,
      // and a fraction of a sample is dropped. Without a clip nothing is played.
      if (source.Clip()) PlayDelayed(source, std::trunc(samples) / source.Clip()->sampleRate);
    }>()
    .Method<"PlayDelayed", &PlayDelayed>().Method<"PlayScheduled", &AudioSource::PlayAt>()
    .Method<"SetScheduledStartTime", [](AudioSource& source, double time) {
      // Moves a start that is already planned; a source with none planned stays as it is, where
      // PlayAt alone would start it.
      if (source.IsScheduled()) source.PlayAt(time);
    }>().Method<"SetScheduledEndTime", &AudioSource::StopAt>()
    .Method<"PlayOneShot", [](AudioSource& source, Ref<AudioClip> clip) { source.PlayOneShot(clip); },
            [](AudioSource& source, Ref<AudioClip> clip, float volume) { source.PlayOneShot(clip, volume); }>()
    .Method<"Pause", &AudioSource::Pause>().Method<"UnPause", &AudioSource::UnPause>()
    .Method<"Stop", &AudioSource::Stop>()
    .Static<"PlayClipAtPoint", [](Ref<AudioClip> clip, Vector3 position) { PlayClipAtPoint(clip, position, 1); },
            &PlayClipAtPoint>()

    // Sounds have no effects here, and no spatializer of their own.
    .Method<"GetSpatializerFloat", [](AudioSource&, int) { return std::pair(false, 0.0f); }>()
    .Method<"SetSpatializerFloat", [](AudioSource&, int, float) { return false; }>()
    .Kept<"reverbZoneMix", 1.0f>()
    .Kept<"bypassEffects", false>().Kept<"bypassListenerEffects", false>().Kept<"bypassReverbZones", false>()
    .Kept<"ignoreListenerPause", false>().Kept<"ignoreListenerVolume", false>().Kept<"spatialize", false>()
    .Kept<"spatializePostEffects", false>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
