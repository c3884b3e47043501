/*
 * Plays a GIF by writing one decoded frame after another into a single texture that the element
 * keeps showing. LoadAssetAsync reads the file, takes room to play it and shows the first frame;
 * PlayAsync then waits, decodes and overwrites the texture in a loop. Without room the file
 * becomes a still picture and no decoder is made.
 */
#include "ui/images/GifProvider.h"

#include "content/GifDecoder.h"
#include "core/Async.h"
#include "core/Log.h"
#include "engine/graphics/Texture.h"
#include "ui/images/PictureProviders.h"

namespace Vaziza::UI {

namespace {

// Empty if the file is damaged.
Task<NativeImage> GetNextFrameAsync(Ref<GifDecoder> decoder, std::string source) {
  try {
    co_return co_await decoder->GetNextFrameAsync();
  } catch (const OperationCancelled&) {
    throw;
  } catch (const std::exception& error) {
    Log::Error("Failed to decode GIF: {}: {}", source.substr(0, source.find('?')), error.what());
    co_return NativeImage();
  }
}

}  // namespace

Task<Ref<ImageAsset>> GifProvider::LoadAssetAsync() {
  auto file = co_await ReadSourceAsync(_source);
  auto room = TakeRoomToPlay(file);
  if (!room) co_return co_await LoadStillAsync(std::move(file));
  auto decoder = std::make_shared<GifDecoder>(std::move(file));
  const auto frame = co_await GetNextFrameAsync(decoder, _source);
  Async::ThrowIfCancelled();
  if (!frame.IsCreated()) ImageAsset::ForgetDownload(_source);
  _room = std::move(room);
  _decoder = std::move(decoder);
  _texture = std::dynamic_pointer_cast<Engine::Texture2D>(frame.ToTexture());
  if (!_texture) co_return nullptr;
  const auto durations = frame.FrameDurations();
  // The first frame is shown by this load, so its own duration is the wait before the second.
  if (!durations.empty()) Play(durations[0]);
  co_return ImageAsset::CreateInstance(_texture);
}

void GifProvider::Play() {
  _loops = 0;
  Play(0);
}

void GifProvider::Play(int delay) {
  // Only one playback may run, as two would take frames from the same decoder.
  AsyncContext::Cancel(_playback);
  _isPlaying = true;
  _playback = Async::Run([self = std::static_pointer_cast<GifProvider>(shared_from_this()), delay] {
    return self->PlayAsync(delay);
  });
}

Task<> GifProvider::PlayAsync(int delay) {
  std::optional<PerformanceRequirement> requirement;
  while (true) {
    co_await WaitForNextFrameAsync(delay, requirement);
    auto decoder = _decoder;
    if (!decoder) break;
    if (_isLooping && decoder->FrameCount() == 1) co_return;  // there is nothing to see
    const auto frame = co_await GetNextFrameAsync(decoder, _source);
    Async::ThrowIfCancelled();
    if (!frame.IsCreated()) break;
    _currentFrame = (_currentFrame + 1) % std::max(decoder->FrameCount(), 1);
    // With 3 frames _currentFrame goes 1, 2, 0, and each 0 counts a loop. The third 0 ends
    // playback before the texture is updated, so the last frame stays.
    if (!_isLooping && _currentFrame == 0 && ++_loops > 2) break;
    frame.UpdateTexture(*_texture);
    if (IsImageDisplayed()) Image()->MarkDirtyRepaint();
    const auto durations = frame.FrameDurations();
    delay = durations.empty() ? 0 : durations[0];
  }
  _isPlaying = false;
  // Called through a copy, because the callback may lead to OnUnbind, which clears the member.
  if (auto finished = _onFinished) finished();
}

void GifProvider::OnUnbind() {
  AsyncContext::Cancel(_playback);
  _isPlaying = false;
  _decoder.reset();
  _room.reset();
  _texture.reset();
  _onFinished = nullptr;
}

}  // namespace Vaziza::UI
