/*
 * Plays the intro video of a blind box until it ends or is skipped. What is remembered for a gacha
 * is which video was seen, so a new one is due again; OnWillDispose stores that and logs how long
 * it was watched.
 */
#include "screens/gacha/cards/UIBlindboxGachaVideoPreview.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "base/Numbers.h"
#include "device/Screen.h"
#include "screens/gacha/Settings.h"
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

Ref<UIBlindboxGachaVideoPreview> UIBlindboxGachaVideoPreview::Instantiate(Ref<const Shop::Gacha> gacha) {
  auto view = UIView::Instantiate<UIBlindboxGachaVideoPreview>();
  // This must be asked before the gacha is moved away, and before OnWillDispose marks the video as
  // seen.
  view->_isFirstTime = IsDue(*gacha);
  view->_gacha = std::move(gacha);
  // The callback takes a plain pointer, since a Ref would let the view's own image keep the view
  // alive.
  view->_image->Load(VideoOf(*view->_gacha), {.isVideo = true, .onVideoFinished = [view = view.get()] { ClosePopupOrNavigateBack(*view); }});
  return view;
}

void UIBlindboxGachaVideoPreview::Bind() {
  BindPress(*_skipButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UIBlindboxGachaVideoPreview::OnWillDispose() {
  if (!_gacha) return;
  Settings::SetGachaVideoSeen(_gacha->Id, VideoOf(*_gacha));
  const auto milliseconds = [](double seconds) { return SaturateRounded<int>(seconds * 1000); };
  const int time = milliseconds(_image->VideoTimestamp()), duration = milliseconds(_image->VideoDuration());
  // The share is a fraction: 3000 of 12000 milliseconds give 0.25. A duration of 0 gives 0 instead
  // of a division by zero.
  Analytics::Log(Analytics::WatchedGachaIntro{.gacha_id = _gacha->Id,
                                              .is_first_time_video = _isFirstTime,
                                              .watch_time_ms = time,
                                              .video_duration_ms = duration,
                                              .watch_percentage = duration < 1 ? 0 : double(time) / duration});
}

}  // namespace Vaziza::UI
