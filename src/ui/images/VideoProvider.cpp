/*
 * Shows a film by copying the frames of a player into a texture. LoadAssetAsync starts the player,
 * waits for the first frame, applies the wanted position and play state, then schedules
 * UpdateFrame to follow the film. The player's events end that wait and call the owner's
 * callbacks; OnUnbind drops the callbacks and the player.
 */
#include "ui/images/VideoProvider.h"

#include "core/Async.h"
#include "device/audio/AVManager.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::UI {

using Engine::VideoEvent;

VideoProvider::VideoProvider(std::string source, const ImageLoadOptions& options)
    : _source(std::move(source)),
      _looping(options.videoLooping),
      _playing(options.autoPlay),
      _initialTimestamp(options.timestamp),
      _onLoaded(options.onLoaded),
      _onFinished(options.onVideoFinished) {}

Task<Ref<ImageAsset>> VideoProvider::LoadAssetAsync() {
  auto* manager = AVManager::Instance();
  if (!manager) co_return nullptr;
  StopPlayer();
  // Must exist before the player starts, as an event that finds no _firstFrame wakes nobody.
  auto firstFrame = _firstFrame.emplace();
  _player = &manager->PlayVideo(_source, _looping, _playing, [this](VideoEvent event) { OnVideoEvent(event); });
  co_await Async::Wait(firstFrame.GetTask());
  _firstFrame.reset();
  // StopPlayer may have emptied the handle during the wait.
  if (!_player) co_return nullptr;
  // Applies what was asked for before there was a player: SetTimestamp, PlayVideo and PauseVideo
  // store their values even without one.
  SetTimestamp(_initialTimestamp);
  if (_playing) PlayVideo();
  else PauseVideo();
  // Creates the texture that the asset below is made of.
  UpdateFrame();
  if (!_texture) co_return nullptr;
  _updates = Image()->Schedule([this] { UpdateFrame(); }, {.every = 0});
  co_return ImageAsset::CreateInstance(_texture);
}

void VideoProvider::OnVideoEvent(VideoEvent event) {
  if (event == VideoEvent::FirstFrameReady) {
    if (_firstFrame) _firstFrame->Finish();
    // Called through a copy, since the callback may lead to OnUnbind, which clears the member
    // while it would be running.
    if (auto loaded = _onLoaded) loaded();
  } else if (event == VideoEvent::Finished) {
    // Pauses first, so IsPaused is already true when the owner hears of the end.
    PauseVideo();
    if (auto finished = _onFinished) finished();
  } else if (event == VideoEvent::Error) {
    // Copied before the wait fails, because whoever resumes may unbind this provider.
    const auto failed = OnFailed;
    if (_firstFrame) _firstFrame->Fail(std::make_exception_ptr(AsyncCancelException()));
    if (failed) failed();
  }
}

void VideoProvider::UpdateFrame() {
  if (!_player || _player->FrameNumber() == _frameNumber) return;
  const auto& frame = _player->Frame();
  if (frame.pixels.empty()) return;
  if (!_texture || _texture->Size() != Vector2Int{frame.width, frame.height}) {
    _texture = Engine::Texture2D::Create(frame.width, frame.height);  // streams change their resolution
    // Before loading is done there is nothing to replace; LoadAssetAsync hands over the first
    // texture itself.
    if (IsLoaded()) Image()->SetTexture(_texture);
  }
  _texture->Upload({reinterpret_cast<const uint8_t*>(frame.pixels.data()), frame.pixels.size() * sizeof(Color32)});
  // Noted after the upload, so a frame that had no pixels yet is tried again.
  _frameNumber = _player->FrameNumber();
  if (auto image = Image()) image->MarkDirtyRepaint();
}

void VideoProvider::PlayVideo() {
  _playing = true;
  if (!_player) return;
  _player->Play();
  _player->SetMuted(false);
}

void VideoProvider::PauseVideo() {
  _playing = false;
  if (!_player) return;
  _player->Pause();
  _player->SetMuted(true);
}

void VideoProvider::SetTimestamp(double seconds) {
  _initialTimestamp = seconds;
  if (_player) _player->Seek(seconds);
}

double VideoProvider::Timestamp() const { return _player ? _player->CurrentTime() : _initialTimestamp; }
double VideoProvider::VideoDuration() const { return _player ? _player->Duration() : 0; }
bool VideoProvider::HasAudio() const { return _player && _player->HasSound(); }

void VideoProvider::StopPlayer() {
  _updates.Close();
  _texture.reset();
  // Keeps the next player's frame from being taken for one that is already in the texture.
  _frameNumber = -1;
  if (auto* manager = AVManager::Instance(); manager && _player) manager->StopVideo(_player);
  _player = {};
}

void VideoProvider::OnUnbind() {
  _playing = false;
  _onLoaded = _onFinished = OnFailed = nullptr;
  StopPlayer();
}

}  // namespace Vaziza::UI
