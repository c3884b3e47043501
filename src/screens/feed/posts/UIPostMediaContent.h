#pragma once
#include "core/tween/Tween.h"
#include "screens/feed/posts/UIPostContent.h"
#include "ui/pages/UICarousel.h"

namespace Vaziza::UI {

class UIMuteVideosButton;

// The pictures and films of a post. Where somebody has come with them is kept by the post, and goes on elsewhere.
class UIPostMediaContent : public UIView, private ICarouselDataSource {
  VIEW(UIPostMediaContent)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  void BindPost(Ref<MediaPost> post, ScreenContext context);
  void Unload();
  UIPostContent& Media() const { return *_media; }
  std::function<void(int page)> OnPageChange;
  void ForgetCallbacks() override;

  // --- For whoever decides which film of a list plays. One that the user has paused stays so.
  bool HasVideo() const { return _post && _post->Type == PostType::Video; }
  void PlayVideo();
  void PauseVideo();

  bool IsOnVideo() const;   // whether what one sees is a film, also if that hasn't come yet
  void TogglePauseVideo();  // by the user, who also has one loaded again that failed

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnWillDispose() override { Unload(); }

 private:
  int ImageCount() override;
  void LoadImage(int index, UIImage& image) override;
  void OnCarouselPageChanged(int newPageIndex, std::span<const Ref<UIImage>> pages) override;

  void ShowMedia();
  void SavePlace() const;
  Ref<UIImage> CurrentImage() const;  // none before there is a post
  void StartVideo();
  void Load(int index, UIImage& image, bool plays);
  void OnVideoFailed(UIImage& image);
  void UpdateMuteButton();
  void Splash(std::string_view icon, bool stays = false);  // otherwise for a moment
  void HideSplash();

  BIND(UIPostContent, _media);
  BIND(Engine::VisualElement, _lookIndicator);
  BIND(UIMuteVideosButton, _muteButton);
  BIND(Engine::VisualElement, _splash);
  BIND(Engine::VisualElement, _splashIcon);
  Ref<MediaPost> _post;
  std::vector<std::string> _shownUrls;
  Ref<UIImage> _single;  // one of these; a film lies on its still
  Ref<UICarousel> _carousel;
  bool _isWanted = false, _isPausedByUser = false;
  Tween _splashing;
};

}  // namespace Vaziza::UI
