#pragma once
#include "ui/images/ImageProvider.h"
#include "ui/images/UIImage.h"

namespace Vaziza {

class GifDecoder;

namespace Engine {
class Texture2D;
}

namespace UI {

// Plays a GIF file while a worker decodes it: for ever, or three times.
class GifProvider final : public ImageProvider {
 public:
  GifProvider(std::string source, const ImageLoadOptions& options)
      : _source(std::move(source)), _isLooping(options.gifLooping), _onFinished(options.onGifFinished) {}

  bool IsPlaying() const { return _isPlaying; }
  void Play();  // three times again

 private:
  std::string_view ClassName() const override { return "gif"; }
  std::string ObjectName() const override { return _source; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  void OnUnbind() override;
  void Play(int delay);
  Task<> PlayAsync(int delay);

  const std::string _source;
  const bool _isLooping;
  std::function<void()> _onFinished;
  Ref<GifDecoder> _decoder;
  Ref<Engine::Texture2D> _texture;
  Ref<AsyncContext> _playback;
  bool _isPlaying = false;
  int _currentFrame = 0, _loops = 0;
};

}  // namespace UI

}  // namespace Vaziza
