#pragma once
#include "engine/Handle.h"
#include "ui/images/ImageProvider.h"
#include "ui/images/UIImage.h"

namespace Vaziza {

namespace Engine {
class Texture2D;
class VideoPlayer;
enum class VideoEvent;
}  // namespace Engine

namespace UI {

// Plays a film, and can be told to before that has begun to load.
class VideoProvider final : public ImageProvider {
 public:
  VideoProvider(std::string source, const ImageLoadOptions& options);
  std::function<void()> OnFailed;  // it can't be shown, or ends in the middle

  void PlayVideo();
  void PauseVideo();  // without sound
  void SetTimestamp(double seconds);
  double Timestamp() const;
  double VideoDuration() const;  // 0 if it is not known yet
  bool IsPaused() const { return !_playing; }
  bool HasAudio() const;

 private:
  std::string_view ClassName() const override { return "video"; }
  std::string ObjectName() const override { return _source; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override;
  void OnUnbind() override;
  void OnVideoEvent(Engine::VideoEvent event);
  void UpdateFrame();
  void StopPlayer();

  const std::string _source;
  const bool _looping;
  bool _playing;
  double _initialTimestamp;
  std::function<void()> _onLoaded, _onFinished;
  Engine::Handle<Engine::VideoPlayer> _player;
  std::optional<TaskSource<>> _firstFrame;  // while it is waited for
  Ref<Engine::Texture2D> _texture;
  int _frameNumber = -1;  // that the texture holds
  Connection _updates;
};

}  // namespace UI

}  // namespace Vaziza
