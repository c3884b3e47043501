/*
 * Puts a box that must be torn open before the dealing of the cards. Begin drops the box, and the
 * swipe panel appears only when it has landed. The gestures share _way: Swipe turns it into torn
 * strip and darkness, EndSwipe opens the box or takes everything back, and OpenBox makes it
 * negative, so that later input is ignored. Once the box is gone, Deal of the base class takes
 * over.
 */
#include "screens/gacha/cards/UIBlindboxGachaAnimation.h"

#include "commands/PopupCommands.h"
#include "device/gestures/FollowDrag.h"
#include "l10n/RightToLeft.h"
#include "screens/gacha/cards/GachaBox.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

using Localization::RightToLeft;

constexpr float Darkness = 0.5f;  // behind a box that is nearly open

VIEW_CLASS(UIBlindboxGachaAnimation, UICardRewardReveal)

Ref<UIBlindboxGachaAnimation> UIBlindboxGachaAnimation::Instantiate(GameItems items, Ref<const Shop::Gacha> gacha,
                                                                    Ref<IRepeatGachaSpinHandler> repeatHandler) {
  auto page = UIView::Instantiate<UIBlindboxGachaAnimation>();
  page->_repeatHandler = std::move(repeatHandler);
  page->SetUp(std::move(items), {.Gacha = std::move(gacha)});
  return page;
}

void UIBlindboxGachaAnimation::Bind() {
  UICardRewardReveal::Bind();
  _openBoxSwipePanel->SetDisplay(false);
  RegisterGesture(*_openBoxSwipePanel, std::make_shared<DragGesture>(5.0f));
  FollowDrag(*_openBoxSwipePanel, {.move = [this](auto& drag) { Swipe(drag.DeltaPosition.x); },
                                   .end = [this](auto&) { EndSwipe(); }});
  BindPress(*_openBoxSwipePanel, [this] { OpenBox(); });  // for who has no finger
}

const std::string& UIBlindboxGachaAnimation::SceneName() const { return Scenes::Instance()->grabBoxAnimation; }
GachaBox* UIBlindboxGachaAnimation::Box() const { return dynamic_cast<GachaBox*>(Deck()); }

void UIBlindboxGachaAnimation::Begin() {
  auto* box = Box();
  // A scene whose deck is no GachaBox goes straight to the cards.
  if (!box) return Deal();
  box->OnInvitation = [this] { Invite(); };
  box->OnSwing = [this](Vector2 way) {
    using Engine::Length;
    // In the panel y grows downwards, in the scene upwards, hence the minus. A way of 0.045
    // becomes 4.5 percent.
    _backgroundImage->Style().SetTranslate(Engine::Translate{Length::Percent(100 * way.x), Length::Percent(-100 * way.y)});
  };
  box->Drop(Gacha()->Blindbox.value_or(Shop::GachaBlindBox()), [this] {
    _openBoxSwipePanel->SetDisplay(true);
    UIAnimation::FadeIn(*_openBoxSwipePanel, 0.25f).Play();
  });
}

// --- The strip

float UIBlindboxGachaAnimation::WholeWay() const {
  // Others divide by this, so it is at least 1, even before there is a layout or when the knob
  // fills the panel.
  return std::max(_openBoxSwipePanel->Layout().width - _knob->Layout().width - 8, 1.0f);
}

void UIBlindboxGachaAnimation::Swipe(float way) {
  if (!Box() || _way < 0) return;
  // _way grows in the direction of reading: from right to left, a finger's -10 counts as 10, and
  // the knob is moved by -_way.
  const float ahead = RightToLeft::IsEnabled() ? -1 : 1;
  _way = std::clamp(_way + ahead * way, 0.0f, WholeWay());
  _knob->Style().SetTranslate(Engine::Translate{ahead * _way, 0});
  Box()->SetSwipe(_way / WholeWay());
  _darkenPanel->Style().SetOpacity(Darkness * _way / WholeWay());
  if (_way >= WholeWay()) OpenBox();
}

void UIBlindboxGachaAnimation::EndSwipe() {
  // After a drag that has opened the box _way is -1, so its end does nothing more.
  if (!Box() || _way <= 0) return;
  if (_way >= WholeWay() / 2) return OpenBox();
  // The fade starts from the darkness that the drag had reached, 0.125 for a quarter of the way,
  // while _way is already set back to 0.
  UIAnimation::Fade(*_darkenPanel, Darkness * std::exchange(_way, 0) / WholeWay(), 0, 0.2f).Play();
  TweenTranslate(*_knob, Vector3()).Duration(0.2f).EaseOutCubic().Play();
  Box()->CancelSwipe();
}

// The knob goes ahead a little, as a finger would take it.
void UIBlindboxGachaAnimation::Invite() {
  if (_way != 0) return;
  const float ahead = RightToLeft::IsEnabled() ? -20 : 20;
  TweenTranslate(*_knob, Vector3(), Vector3{ahead, 0, 0}).Duration(0.7f).PingPong().EaseInOutCubic().Play();
}

void UIBlindboxGachaAnimation::OpenBox() {
  // The end of the way, a release beyond the middle and a press all lead here; the first one wins.
  if (!Box() || std::exchange(_way, -1) < 0) return;  // once
  _openBoxSwipePanel->SetDisplay(false);
  ItemRarity highest{};
  for (auto& item : Items()) highest = std::max(highest, item->Rarity);
  TweenOpacity(*_darkenPanel, Darkness).Duration(0.2f).Play();
  Box()->Open(highest, [this] {
    TweenOpacity(*_darkenPanel, 0).Duration(0.4f).Play();
    Deal();
  });
}

// --- The end

void UIBlindboxGachaAnimation::Finish() {
  // A single reward needs no summary, so the handler is told here. Otherwise the summary is given
  // the handler.
  if (FinalRewards().size() < 2) {
    if (_repeatHandler) _repeatHandler->SpinSequenceFinished();
    return Close();
  }
  _sceneRenderImage->SetDisplay(false);
  ScheduleCommand(OpenModal{.View = UIRewardsSummary::Instantiate(FinalRewards(), {.Gacha = Gacha(),
                                                                                   .OnFinished = WhileThere(*this, [this] { Close(); }),
                                                                                   .RepeatHandler = _repeatHandler}),
                            .Animation = PopupAnimation::FadeIn,
                            .CloseOnBackgroundClick = false});
}

}  // namespace Vaziza::UI
