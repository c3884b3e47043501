#pragma once
#include "ui/images/PictureProviders.h"

namespace Vaziza {

class AnimatedWebPDecoder;

namespace Engine {
class Texture2D;
}

namespace UI {

// A still WebP picture, or one that moves: that plays once and stays at its end. Files without an extension come here
// too, whatever they hold.
class WebPProvider final : public FileImageProvider {
 public:
  using FileImageProvider::FileImageProvider;

  static bool IsAnimatedWebP(std::span<const uint8_t> file);  // its first 32 bytes are enough

 private:
  std::string_view ClassName() const override { return "webp"; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  void OnUnbind() override;
  Task<> PlayAsync(Ref<AnimatedWebPDecoder> decoder, Ref<Engine::Texture2D> texture, int timestamp);

  Ref<AsyncContext> _playback;
  std::optional<Connection> _room;  // in memory, for its frames
};

}  // namespace UI

}  // namespace Vaziza
