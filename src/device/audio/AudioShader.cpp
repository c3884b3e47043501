/*
 * Turns the description of a sound into something that a source plays. File names are kept until
 * clips are needed, then decoded and replaced by the clips; this happens either on demand in
 * ReadFiles or ahead of time in PrepareAsync, and whoever empties _files first decides which clips
 * stay. Play then picks one clip at random and gives the source its volume, pitch and range.
 */
#include "device/audio/AudioShader.h"

#include <filesystem>

#include "base/Resources.h"
#include "core/Async.h"
#include "device/audio/AVManager.h"
#include "engine/EngineLog.h"
#include "engine/Random.h"

namespace Vaziza {

namespace {

float Jitter(float most) { return Engine::RandomBetween(-most, most); }

// A file that fails with an Error is logged and left out, so the result may be shorter than the
// list of files, or empty.
std::vector<Ref<Engine::AudioClip>> ReadClips(std::string_view shader, const std::vector<std::string>& files) {
  std::vector<Ref<Engine::AudioClip>> clips;
  for (auto& file : files) {
    try {
      clips.push_back(Engine::AudioClip::Decode(ReadResource("assets/" + file), std::filesystem::path(file).stem()));
    } catch (const Error& error) {
      Engine::LogError(fmt::format("{}: {}: {}", shader, file, error.Message()));
    }
  }
  return clips;
}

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

void AudioShader::ReadFiles() {
  // The names are taken out before decoding, so a file that failed is not tried again at each
  // play.
  if (!_files.empty()) _clips = ReadClips(Name(), std::exchange(_files, {}));
}

std::vector<Ref<Engine::AudioClip>> AudioShader::Clips() {
  ReadFiles();
  return _clips;
}

void AudioShader::SetClips(std::vector<Ref<Engine::AudioClip>> clips) {
  _files.clear();
  _clips = std::move(clips);
}

Ref<Engine::AudioClip> AudioShader::GetRandomClip() {
  ReadFiles();
  return _clips.empty() ? nullptr : _clips[Engine::RandomIndex(_clips.size())];
}

Task<> AudioShader::PrepareAsync(Ref<AudioShader> shader) {
  const auto name = shader->Name();
  // Copied on the main thread, since a play or SetClips may change the shader while the worker
  // decodes.
  const auto files = shader->_files;
  co_await Async::SwitchToWorkerThread();
  auto clips = ReadClips(name, files);
  co_await Async::SwitchToMainThread();
  if (!std::exchange(shader->_files, {}).empty()) shader->_clips = std::move(clips);  // not played meanwhile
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
  // The jitter is added after the factor and not scaled by it: volume 0.5, factor 0.5 and
  // randomVolume 0.1 give 0.15 to 0.35.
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
