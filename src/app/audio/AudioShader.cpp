/*
 * Plays one clip at random out of a set, with volume and pitch varied a little each time.
 * ReadFields notes only the file names; GetRandomClip decodes them when a clip is first wanted,
 * and Play sets up the audio source with the result.
 */
#include "app/audio/AudioShader.h"

#include "app/audio/AVManager.h"
#include "base/Resources.h"
#include "engine/EngineLog.h"
#include "engine/Random.h"

namespace Vaziza {

namespace {

float Jitter(float most) { return Engine::RandomBetween(-most, most); }

}  // namespace

Ref<AudioShader> AudioShader::Create(Ref<Engine::AudioClip> clip) {
  auto shader = DataAsset::Create<AudioShader>();
  if (clip) shader->_clips.push_back(std::move(clip));
  return shader;
}

void AudioShader::ReadFields(Engine::DataReader& fields) {
  std::vector<std::string> clips;
  FIELDS(clips, volume, randomVolume, pitch, randomPitch, _spatialRange, hapticFeedback);
  _files = std::move(clips);
}

Ref<Engine::AudioClip> AudioShader::GetRandomClip() {
  // The exchange empties the list, so each file is tried once. One that fails is logged and left
  // out, while the others can still be chosen; with no clips at all the result is null.
  for (auto& file : std::exchange(_files, {})) {
    try {
      _clips.push_back(Engine::AudioClip::Decode(ReadResource("assets/" + file)));
    } catch (const Error& error) {
      Engine::LogError(fmt::format("{}: {}: {}", Name(), file, error.Message()));
    }
  }
  return _clips.empty() ? nullptr : _clips[Engine::RandomIndex(_clips.size())];
}

void AudioShader::PlayWithVolumeAndPitch(float volumeFactor, float pitchFactor) {
  if (auto* manager = AVManager::Instance()) {
    manager->PlaySound(std::static_pointer_cast<AudioShader>(shared_from_this()), volumeFactor, pitchFactor);
  }
}

void Play(Engine::AudioSource& source, AudioShader& shader, float volume, float pitch, bool loop, bool spatialize) {
  auto clip = shader.GetRandomClip();
  if (!clip) return;
  source.SetRange(spatialize ? std::optional(shader.SpatialRange()) : std::nullopt);
  // A volume of 0.8 with a randomVolume of 0.1 and a factor of 1 ends between 0.7 and 0.9.
  source.SetVolume(shader.volume * volume + Jitter(shader.randomVolume));
  source.SetPitch(std::clamp(shader.pitch * pitch + Jitter(shader.randomPitch), 0.01f, 2.0f) * pitch);
  source.SetLooping(loop);
  if (loop) {
    source.SetClip(std::move(clip));
    source.Play();
  } else {
    source.PlayOneShot(std::move(clip));
  }
}

}  // namespace Vaziza
