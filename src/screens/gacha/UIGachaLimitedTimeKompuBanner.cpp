/*
 * Shows the limited-time reward of a gacha while its time runs. Update stores the reward, and
 * Tick, ten times a second while displayed, compares whether it is live with whether the banner is
 * in, slides it on a change and writes the time left.
 */
#include "screens/gacha/UIGachaLimitedTimeKompuBanner.h"

#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaLimitedTimeKompuBanner, UIView)

std::string UIGachaLimitedTimeKompuBanner::TimerText(std::chrono::seconds left) {
  // Hours don't turn into days: 176709 seconds give "49:05:09". A time already past counts as
  // zero.
  const auto seconds = std::max<int64_t>(left.count(), 0);
  return fmt::format("{}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void UIGachaLimitedTimeKompuBanner::Bind() {
  _content->SetDisplay(false);
  BindPress(*_content, [this] {
    if (OnPress) OnPress();
  });
}

void UIGachaLimitedTimeKompuBanner::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _rotation = UIAnimation::Rotate360(*_rotatingContainer, 8).Loop().Play();
  if (_kompu) LoadItemImage(*_itemImage, *_kompu->Rewards.front());
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.1}));
}

void UIGachaLimitedTimeKompuBanner::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _rotation.Stop(false);
  _itemImage->Unload();
}

void UIGachaLimitedTimeKompuBanner::OnWillDispose() {
  _rotation.Stop(false);
  _sliding.Stop(false);
}

void UIGachaLimitedTimeKompuBanner::Update(std::optional<Shop::GachaLimitedTimeKompu> kompu) {
  _kompu = std::move(kompu);
  // Dropping an invalid reward makes Tick see nothing live, so a banner that is in slides out.
  if (!_kompu || !_kompu->IsValid()) {
    _kompu.reset();
    return Tick();
  }
  const auto& item = _kompu->Rewards.front();
  SetRarityClass(*this, item->Rarity);
  _effectsIcon->SetDisplay(item->HasEffects());
  if (IsDisplayed()) LoadItemImage(*_itemImage, *item);
  Tick();
}

void UIGachaLimitedTimeKompuBanner::Tick() {
  const bool isLive = _kompu && _kompu->IsLive();
  if (isLive != _isIn) Slide(isLive);
  if (!isLive) return;
  _remainingTimeLabel->SetPrelocalizedText(
      TimerText(std::chrono::duration_cast<std::chrono::seconds>(_kompu->ExpirationTime - Clock::Current().UtcNow())));
}

void UIGachaLimitedTimeKompuBanner::Slide(bool isIn) {
  _isIn = isIn;
  _sliding.Stop(false);
  _content->SetDisplay(true);
  _sliding = isIn ? UIAnimation::SlideInLeft(*_content, 1) : UIAnimation::SlideOutLeft(*_content, 1);
  // The content has to stay displayed while it slides out, so it is hidden only when the slide
  // stops. The callback reads _isIn at that moment, not the direction it began with.
  _sliding.OnStop([this] { _content->SetDisplay(_isIn); });
  UIAnimation::Interactive(_sliding).Play();
}

}  // namespace Vaziza::UI
