#include "ui/images/WebPProvider.h"

#include "app/PerformanceManager.h"
#include "content/AnimatedWebPDecoder.h"
#include "content/IFileManager.h"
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
  for (uint64_t offset = 12; offset + 8 <= std::min(file.size(), HeaderSize);) {
    const auto tag = TagAt(file, offset);
    if (tag == "ANIM") return true;
    if (tag == "VP8X" && offset + 8 < file.size() && file[offset + 8] & 2) return true;
    uint64_t size = 0;
    for (int i = 3; i >= 0; --i) size = size << 8 | file[offset + 4 + i];
    offset += 8 + size + size % 2;
  }
  return false;
}

Task<bool> WebPProvider::IsAnimated(std::string path) {
  co_await Async::SwitchToWorkerThread();
  auto& files = Module::Get<IFileManager>();
  if (path.empty() || !files.DoesExist(path)) co_return false;
  const auto size = std::min<int64_t>(files.GetFileSize(path), HeaderSize);
  co_return IsAnimatedWebP(files.ReadBytes(path, 0, static_cast<int32_t>(size)));
}

Task<Ref<ImageAsset>> WebPProvider::LoadAssetAsync() {
  auto file = co_await ReadSourceAsync(_source);
  if (!IsAnimatedWebP(file)) co_return co_await ImageAsset::LoadAsync(std::move(file), WantedOptions());
  Async::ThrowIfCancelled();
  auto decoder = std::make_shared<AnimatedWebPDecoder>(std::move(file));
  const auto frame = decoder->GetNextFrame();
  if (!frame) co_return nullptr;
  auto texture = Engine::Texture2D::Create(decoder->Size().x, decoder->Size().y);
  texture->Upload(frame->pixels);
  AsyncContext::Cancel(_playback);
  _playback = Async::Run([self = std::static_pointer_cast<WebPProvider>(shared_from_this()), decoder, texture,
                          timestamp = frame->timestamp] { return self->PlayAsync(decoder, texture, timestamp); });
  co_return ImageAsset::CreateInstance(std::move(texture));
}

Task<> WebPProvider::PlayAsync(Ref<AnimatedWebPDecoder> decoder, Ref<Engine::Texture2D> texture, int timestamp) {
  const PerformanceRequirement requirement(PerformanceLevel::Animation);
  int delay = timestamp;
  while (true) {
    co_await Async::Delay(std::max(delay, 0));
    co_await Async::SwitchToWorkerThread();
    const auto frame = decoder->GetNextFrame();
    co_await Async::SwitchToMainThread();
    Async::ThrowIfCancelled();
    if (!frame) co_return;
    texture->Upload(frame->pixels);
    if (auto image = Image()) image->MarkDirtyRepaint();
    delay = frame->timestamp - std::exchange(timestamp, frame->timestamp);
  }
}

void WebPProvider::OnUnbind() { AsyncContext::Cancel(_playback); }

}  // namespace Vaziza::UI
