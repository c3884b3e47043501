/*
 * Loads a WebP file and plays it if it is animated and there is room for its frames. Still files
 * go to the base class, and animated ones without room are shown as a still. Otherwise the first
 * frame becomes the asset, and PlayAsync uploads the later ones into the same texture until the
 * decoder has no more or OnUnbind cancels it.
 */
#include "ui/images/WebPProvider.h"

#include "content/AnimatedWebPDecoder.h"
#include "core/Async.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::UI {

namespace {

constexpr size_t HeaderSize = 32;

std::string_view TagAt(std::span<const uint8_t> file, size_t offset) {
  return {reinterpret_cast<const char*>(file.data()) + offset, 4};
}

}  // namespace

bool WebPProvider::IsAnimatedWebP(std::span<const uint8_t> file) {
  if (file.size() < 16 || TagAt(file, 0) != "RIFF" || TagAt(file, 8) != "WEBP") return false;
  // Chunks start at byte 12, after "RIFF", the file size and "WEBP". The 64-bit offset can't
  // overflow by adding a 32-bit size.
  for (uint64_t offset = 12; offset + 8 <= std::min(file.size(), HeaderSize);) {
    const auto tag = TagAt(file, offset);
    if (tag == "ANIM") return true;
    if (tag == "VP8X" && offset + 8 < file.size() && file[offset + 8] & 2) return true;
    uint64_t size = 0;
    // The size is little-endian, so the highest byte is read first: 0A 00 00 00 gives 10.
    for (int i = 3; i >= 0; --i) size = size << 8 | file[offset + 4 + i];
    // Chunks are padded to an even length: 5 bytes of content at offset 12 lead to 12 + 8 + 5 + 1
    // = 26.
    offset += 8 + size + size % 2;
  }
  return false;
}

Task<Ref<ImageAsset>> WebPProvider::LoadAssetAsync() {
  auto file = co_await ReadSourceAsync(_source);
  Async::ThrowIfCancelled();
  if (!IsAnimatedWebP(file)) co_return co_await FileImageProvider::LoadAssetAsync();  // all who show it share it
  auto room = TakeRoomToPlay(file);
  if (!room) co_return co_await LoadStillAsync(std::move(file));
  auto decoder = std::make_shared<AnimatedWebPDecoder>(std::move(file));
  const auto frame = decoder->GetNextFrame();
  if (!frame) {
    ImageAsset::ForgetDownload(_source);
    co_return nullptr;
  }
  // Kept only once a first frame exists; until then the local variable gives the room back on
  // return.
  _room = std::move(room);
  auto texture = Engine::Texture2D::Create(decoder->Size().x, decoder->Size().y);
  texture->Upload(frame->pixels);
  AsyncContext::Cancel(_playback);
  // Holds a reference to the provider, so it outlives the playback.
  _playback = Async::Run([self = std::static_pointer_cast<WebPProvider>(shared_from_this()), decoder, texture,
                          timestamp = frame->timestamp] { return self->PlayAsync(decoder, texture, timestamp); });
  co_return ImageAsset::CreateInstance(std::move(texture));
}

Task<> WebPProvider::PlayAsync(Ref<AnimatedWebPDecoder> decoder, Ref<Engine::Texture2D> texture, int timestamp) {
  std::optional<PerformanceRequirement> requirement;
  int delay = timestamp;
  while (true) {
    co_await WaitForNextFrameAsync(std::max(delay, 0), requirement);
    // Decoding runs off the main thread; the upload and the members wait until it is back there.
    co_await Async::SwitchToWorkerThread();
    const auto frame = decoder->GetNextFrame();
    co_await Async::SwitchToMainThread();
    Async::ThrowIfCancelled();
    // The last picture stays in the texture, and the room is given back.
    if (!frame) co_return _room.reset();
    texture->Upload(frame->pixels);
    if (IsImageDisplayed()) Image()->MarkDirtyRepaint();
    // Timestamps count from the start, waits from frame to frame: 100 and then 250 give waits of
    // 100 and 150.
    delay = frame->timestamp - std::exchange(timestamp, frame->timestamp);
  }
}

void WebPProvider::OnUnbind() {
  AsyncContext::Cancel(_playback);
  _room.reset();
}

}  // namespace Vaziza::UI
