#pragma once
#include "ui/images/PictureProviders.h"

namespace Vaziza {

class GifDecoder;

namespace Engine {
class Texture2D;
}

namespace UI {

// Plays a GIF file while a worker decodes it: for ever, or three times.
class GifProvider final : public FileImageProvider {
 public:
  GifProvider(std::string source, const ImageLoadOptions& options)
      : FileImageProvider(std::move(source), options),
        _isLooping(options.gifLooping),
        _onFinished(options.onGifFinished) {}

  bool IsPlaying() const { return _isPlaying; }
  void Play();  // three times again

 private:
  std::string_view ClassName() const override { return "gif"; }
  Ref<ImageAsset> FindAsset() override { return nullptr; }
  bool NeedsReloadOnRootGeometryChange() const override { return false; }  // it plays in its own size
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  void OnUnbind() override;
  void Play(int delay);
  Task<> PlayAsync(int delay);

  const bool _isLooping;
  std::function<void()> _onFinished;
  Ref<GifDecoder> _decoder;
  Ref<Engine::Texture2D> _texture;
  Ref<AsyncContext> _playback;
  std::optional<Connection> _room;  // in memory, for its frames
  bool _isPlaying = false;
  int _currentFrame = 0, _loops = 0;
};

}  // namespace UI

}  // namespace Vaziza
