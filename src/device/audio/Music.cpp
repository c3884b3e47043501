/*
 * Takes a piece of music from request to end. PlayMusic only stores a request; ProcessMusicRequest
 * starts it when no piece holds _musicSource, and stops a different piece first. A stop leads to
 * FinishMusic, which gives the source back and clears the state for the next piece. Fades work on
 * the source or the radio, while settings, calls, ducking and the piece's own volume are
 * multiplied for the whole music group. The rest ducks the music for voices and measures its level
 * from the spectrum.
 */
#include "core/Log.h"
#include "device/IPerformanceManager.h"
#include "device/audio/AVManager.h"
#include "device/audio/IVoiceActivity.h"
#include "device/audio/Settings.h"
#include "engine/MissingArgument.h"
#include "engine/scene/Scene.h"

namespace Vaziza {

using Engine::AudioGroup;
using Engine::AudioSource;

namespace {

// Follows the target like a spring that does not swing.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float delta) {
  const float omega = 2 / std::max(smoothTime, 0.0001f), x = omega * delta;
  // Approximates exp(-x): with smoothTime 10 and delta 0.1, x is 0.02 and decay about 0.98, so one
  // frame changes little.
  const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  const float distance = current - target, step = (velocity + omega * distance) * delta;
  velocity = (velocity - omega * step) * decay;
  return target + (distance + step) * decay;
}

Tween FadeSource(AudioSource& source, float from, float to, float duration) {
  return TweenOf<&AudioSource::Volume, &AudioSource::SetVolume>(source, from, to)
      .Duration(duration)
      .EaseInOutQuadratic();
}

}  // namespace

void AVManager::PlayMusic(Ref<AudioShader> shader, float volume, bool fadeIn, bool loop, float startTime) {
  if (!shader) throw Engine::MissingArgument("shader");
  _musicRequest = MusicRequest{
      .Volume = volume, .Shader = std::move(shader), .FadeIn = fadeIn, .Loop = loop, .StartTime = startTime};
}

void AVManager::PlayMusic(std::string url, float volume, bool fadeIn) {
  if (url.empty()) throw Engine::MissingArgument("url");
  _musicRequest = MusicRequest{.Volume = volume, .Url = std::move(url), .FadeIn = fadeIn};
}

void AVManager::PlayMusic(MusicRequest request) {
  // If both are given the shader wins, since StartMusic turns to the radio only without one.
  if (!request.Shader && request.Url.empty()) throw Error("Invalid music request type");
  _musicRequest = std::move(request);
}

void AVManager::StopMusic(bool fadeOut, std::function<void()> done) {
  // A request still waiting would otherwise start in a later frame, after the stop.
  _musicRequest.reset();
  StopMusicInternal(fadeOut, std::move(done));
}

std::optional<AVManager::MusicRequest> AVManager::GetResumeMusicRequest(bool fadeIn) const {
  // A waiting request goes before the piece that plays and is returned as it is, with its own
  // FadeIn.
  if (_musicRequest || !_musicSource) return _musicRequest;
  return MusicRequest{.Volume = _musicMaxVolume,
                      .Url = _musicUrl,
                      .Shader = _music,
                      .FadeIn = fadeIn,
                      .Loop = _musicSource->IsLooping()};
}

void AVManager::ProcessMusicRequest() {
  // During a fade-out, or while the radio is stopping, the request waits and may still be replaced
  // by a later one.
  if (_musicStopping) return;
  // Only sounds are checked: a stream is not ended here for a source that is silent, as it may
  // still be loading.
  if (_music && !_musicSource->IsPlaying()) FinishMusic();  // it ended by itself
  if (!_musicRequest) return;
  if (!_musicSource) {
    StartMusic(*std::exchange(_musicRequest, std::nullopt));
  } else if (_musicRequest->Shader != _music || _musicRequest->Url != _musicUrl) {
    // The request stays stored and starts in a later call, when the source is free. One for the
    // piece that is already playing does not get here and waits for its end.
    StopMusicInternal(_musicRequest->FadeIn, nullptr);
  }
}

void AVManager::StartMusic(MusicRequest request) {
  auto& source = GetAudioSource(AudioGroup::Music);
  // Relies on GetAudioSource having added the source at the end of the list; music is tracked by
  // _musicSource instead.
  _activeAudioSources.pop_back();
  _musicSource = &source;
  _music = request.Shader;
  _musicUrl = request.Url;
  source.SetLooping(request.Loop);
  source.SetVolume(request.FadeIn ? 0 : 1);
  SetMusicVolume(request.Volume);
  if (_music) {
    source.SetClip(_music->GetRandomClip());
    source.SetPosition(request.StartTime);
    source.Play();
    if (request.FadeIn) FadeSource(source, 0, 1, _musicCrossFadeDuration).Play();
  } else if (_radio) {
    // Stations take their time: until then nothing shall be heard at full volume.
    std::function<void()> started;
    if (request.FadeIn) {
      started = [this] {
        // The stream may begin only after the music was stopped; a fade-in would then work against
        // the fade-out.
        if (!_musicSource || _musicStopping) return;
        _musicSource->SetVolume(1);
        FadeRadio(0, 1).Play();
      };
    }
    _radio->Play(_musicUrl, source, std::move(started));
  } else {
    Log::Error("AVManager.PlayMusic: there is no radio for streams");
    // Gives back the source taken above, which would otherwise count as playing music and hold up
    // later requests.
    FinishMusic();
  }
}

void AVManager::StopMusicInternal(bool fadeOut, std::function<void()> done) {
  // A stop during another one changes nothing: the fade is not cut short, and the new callback is
  // not kept.
  if (!_musicSource || _musicStopping) return;
  _musicStopping = true;
  _musicStopped = std::move(done);
  if (!fadeOut) return FinishMusic();
  Tween fade;
  if (_music) {
    // Ends a fade-in that may still run, so that the two don't both set the volume. The fade-out
    // goes on from there, for example from 0.5 and not from 1.
    Tween::Stop(*_musicSource);
    fade = FadeSource(*_musicSource, _musicSource->Volume(), 0, _musicCrossFadeDuration);
  } else {
    fade = FadeRadio(_radio->FadeVolume(), 0);
  }
  fade.OnStop([this] { FinishMusic(); }).Play();
}

void AVManager::FinishMusic() {
  auto finish = [this] {
    ReturnAudioSource(*std::exchange(_musicSource, nullptr));
    _music.reset();
    _musicUrl.clear();
    _musicStopping = false;
    // Called last, when the state is cleared, so the callback finds no music playing and may ask
    // for the next piece.
    if (auto stopped = std::exchange(_musicStopped, nullptr)) stopped();
  };
  if (_music || !_radio) return finish();
  Tween::Stop(_radio, 0, false);
  // A provider may call back later. Until then the flag holds back the next request and a second
  // stop.
  _musicStopping = true;
  _radio->Stop(*_musicSource, finish);
}

Tween AVManager::FadeRadio(float from, float to) const {
  Tween::Stop(_radio);
  return TweenOf<&RadioProvider::FadeVolume, &RadioProvider::SetFadeVolume>(_radio, from, to)
      .Duration(_musicCrossFadeDuration)
      .EaseInOutQuadratic();
}

float AVManager::MusicTime() const {
  auto* clip = _musicSource ? _musicSource->Clip().get() : nullptr;
  // Samples to seconds: position 88200 at a rate of 44100 is 2.
  return clip ? static_cast<float>(_musicSource->PositionInSamples()) / static_cast<float>(clip->sampleRate) : 0;
}
float AVManager::MusicLength() const {
  auto* clip = _musicSource ? _musicSource->Clip().get() : nullptr;
  return clip ? clip->Length() : 0;
}

void AVManager::SetMusicVolume(float volume) {
  _musicMaxVolume = volume;
  UpdateMusicVolume();
}
void AVManager::SetMusicDuckVolume(float volume) {
  _musicDuckVolume = volume;
  UpdateMusicVolume();
}

// Videos have no event for each way in which they may begin or fall silent: they are looked at in every frame.
void AVManager::UpdateMusicVolume() {
  // Before there is a scene the setters only keep their values.
  if (!_scene) return;
  bool isAnyPlaying = false, isAnyHeard = false;
  for (auto& [player, source] : _currentlyPlayingVideos) {
    if (!player || !player->IsPlaying()) continue;
    isAnyPlaying = true;
    isAnyHeard |= player->HasSound() && !Settings::AreVideosMuted();
  }
  if (isAnyPlaying) {
    if (auto* performance = Module::TryGet<IPerformanceManager>()) {
      performance->SetRequirement(PerformanceLevel::Animation);
    }
  }
  float volume = 0;
  if (!isAnyHeard) {
    // One video that is heard silences the music; otherwise all factors multiply. A setting of 0.8
    // outside voice, 0.5 for a call and 0.1 for ducking give 0.04, if the others are 1.
    volume = BesideVoices(Settings::MusicVolume.Get()) * _musicCallVolume * _musicDuckVolume * _musicMaxVolume *
             (_radio ? _radio->MaxVolume() : 1);
  }
  if (_radio) _radio->SetMusicVolume(volume);
  SetGroupVolume(AudioGroup::Music, volume);
}

void AVManager::SetIsInCall(bool isInCall) {
  _musicCallVolume = _soundCallVolume = isInCall ? 0.5f : 1;
  UpdateMusicVolume();
  UpdateSoundVolume();
}

void AVManager::SetIsInVoice(bool isInVoice) {
  if (std::exchange(_isInVoice, isInVoice) == isInVoice) return;
  UpdateSoundVolume();
  UpdateMusicVolume();
}
float AVManager::BesideVoices(float volume) const {
  // The comparison is exact: a user who chose any other volume keeps it.
  return _isInVoice && volume == Settings::DefaultVolume ? Settings::ReducedVolume : volume;
}

void AVManager::UpdateSpeechDucking() {
  _makesRoomForVoices = IsAnyoneHeard();
  const float volume = _makesRoomForVoices ? _musicDuckWhenSpeaking : 1;
  if (!_musicSource) {  // the next piece begins as it has to be by now
    _duckTween.Stop();
    return SetMusicDuckVolume(volume);
  }
  // With the default values the music falls to 0.1 within 0.25 seconds and takes 5 seconds to come
  // back to 1.
  Duck(TweenDuckVolume(volume)
           .Duration(_makesRoomForVoices ? _musicDuckWhenSpeakingOutDuration : _musicDuckWhenSpeakingInDuration)
           .EaseInQuadratic());
}

bool AVManager::IsAnyoneHeard() {
  const auto* voices = Module::TryGet<IVoiceActivity>();
  return voices && voices->IsAnyoneHeard();
}

void AVManager::DuckMusic(float duration, float duckOutDuration, float duckInDuration) {
  if (!_scene) return;
  auto& target = _scene->Root();
  // The wait is what the two fades leave of the duration: 3 seconds with fades of 0.5 and 1 wait
  // 1.5. It is at least 0.1, so 1 second with two fades of 0.5 takes 1.1 in all.
  Duck(Tween::Sequence(target)
           .Element(TweenDuckVolume(0).Duration(duckOutDuration).EaseInQuadratic())
           .Element(Tween::Wait(target, std::max(0.1f, duration - duckOutDuration - duckInDuration)))
           .Element(TweenDuckVolume(1).Duration(duckInDuration).EaseOutQuadratic()));
}

void AVManager::EndDucking() {
  _duckTween.Stop(false);
  SetMusicDuckVolume(1);
  // If somebody is still heard, this lowers the music again from the full volume just set.
  UpdateSpeechDucking();
}

Tween AVManager::TweenDuckVolume(float to) {
  return TweenOf<&AVManager::MusicDuckVolume, &AVManager::SetMusicDuckVolume>({_scene->Root(), *this}, to);
}

void AVManager::Duck(Tween tween) {
  // Speech and DuckMusic share one tween, as two would both write the duck volume; the latest
  // wins.
  _duckTween.Stop();
  _duckTween = tween.Play();
}

bool AVManager::EnableMusicIntensity() {
  const double now = Clock::Current().Seconds();
  if (!_musicSource) {
    _musicIntensity = 0;
    // Dated back beyond the timeout, so the first question once music plays counts as new: at 100
    // with a timeout of 5 this is 94.
    _musicIntensityLastRequestTime = now - _musicIntensityTimeout - 1;
    _musicSpectrumData.fill(0);
    return false;
  }
  const bool isNew = now >= _musicIntensityLastRequestTime + _musicIntensityTimeout;
  // Has to be set before UpdateMusicIntensity, which would otherwise see the timeout as passed and
  // measure nothing.
  _musicIntensityLastRequestTime = now;
  if (isNew) {
    _musicIntensity = 0;
    UpdateMusicIntensity();
  }
  return true;
}

void AVManager::UpdateMusicIntensity() {
  if (!_musicSource || Clock::Current().Seconds() > _musicIntensityLastRequestTime + _musicIntensityTimeout) {
    _musicIntensity = 0;
    return;
  }
  _musicSource->ReadSpectrum(_musicSpectrumData);
  const float target = GetLevel(ToBand(60), ToBand(1000), 1);
  // A louder beat is taken over at once; only the fall is damped, and each rise clears the speed
  // of the fall before it.
  if (target > _musicIntensity) {
    _musicIntensity = target;
    _musicIntensityVelocity = 0;
  } else {
    _musicIntensity = SmoothDamp(_musicIntensity, target, _musicIntensityVelocity, _musicIntensityDampen,
                                 Engine::FrameLoop::Current().Time().delta);
  }
}

float AVManager::MusicIntensity() { return EnableMusicIntensity() ? _musicIntensity : 0; }

float AVManager::GetMusicIntensity(float low, float high, bool normalizeVolume) {
  if (!EnableMusicIntensity()) return 0;
  const float norm = normalizeVolume ? _musicSource->Volume() : 1;
  return GetLevel(ToBand(std::min(low, high)), ToBand(std::max(low, high)), norm);
}

// Bands divide the range from 0 to half the sample rate evenly: at 48000, a frequency of 6000 lies
// a quarter of the way up. Frequencies outside get the first or last band.
int AVManager::ToBand(float frequency) const {
  const float highest = static_cast<float>(Engine::AudioMixer::Current().SampleRate()) / 2;
  return std::clamp(SaturateRounded<int>(frequency / highest * AudioSource::SpectrumSize), 0,
                    AudioSource::SpectrumSize - 1);
}

float AVManager::GetLevel(int firstBand, int lastBand, float norm) const {
  // The source's volume is 0 when a fade-in begins, and must not become a divisor.
  if (norm <= 0) return 0;
  float sum = 0;
  for (int i = firstBand; i <= lastBand; ++i) sum += std::abs(_musicSpectrumData[i]);
  // Root of the mean magnitude: four bands with a sum of 0.16 and norm 1 give 0.2. firstBand must
  // not be above lastBand, which is why GetMusicIntensity sorts its frequencies.
  return std::sqrt(sum / norm / static_cast<float>(lastBand - firstBand + 1));
}

}  // namespace Vaziza
