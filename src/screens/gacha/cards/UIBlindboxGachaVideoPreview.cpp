#include "screens/gacha/cards/UIBlindboxGachaVideoPreview.h"

#include "device/Screen.h"
#include "device/Settings.h"
#include "shop/Gacha.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaVideoPreview, UIView)

static std::string VideoOf(const Shop::Gacha& gacha) {
  return gacha.Blindbox ? gacha.Blindbox->IntroVideo(Screen::IsLandscape()) : std::string();
}

bool UIBlindboxGachaVideoPreview::IsDue(const Shop::Gacha& gacha) {
  const auto video = VideoOf(gacha);
  return !video.empty() && Settings::GetGachaVideoSeen(gacha.Id) != video;
}

Ref<UIBlindboxGachaVideoPreview> UIBlindboxGachaVideoPreview::Instantiate(Ref<const Shop::Gacha> gacha,
                                                                          std::function<void(Watched)> onWatched) {
  auto view = UIView::Instantiate<UIBlindboxGachaVideoPreview>();
  view->_isFirstTime = IsDue(*gacha);
  view->_gacha = std::move(gacha);
  view->_onWatched = std::move(onWatched);
  view->_image->Load(VideoOf(*view->_gacha), {.isVideo = true, .onVideoFinished = [view = view.get()] { ClosePopupOrNavigateBack(*view); }});
  return view;
}

void UIBlindboxGachaVideoPreview::Bind() {
  BindPress(*_skipButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UIBlindboxGachaVideoPreview::Notify() {
  if (!_gacha) return;
  Settings::SetGachaVideoSeen(_gacha->Id, VideoOf(*_gacha));
  if (const auto watched = std::exchange(_onWatched, nullptr)) {
    watched({_image->VideoTimestamp(), _image->VideoDuration(), _isFirstTime});
  }
}

}  // namespace Vaziza::UI
