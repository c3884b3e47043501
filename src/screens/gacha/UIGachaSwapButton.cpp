/*
 * Turns a hold of one second into a single swap and spins until there is an answer. The hold fills
 * the ring, and giving it up empties it again. A full hold lets Swap leave the Initial state,
 * which the hold handlers and Update require, then send OnSwap. Spin repeats until SetAnswered was
 * called, and then asks for a tap.
 */
#include "screens/gacha/UIGachaSwapButton.h"

#include "device/gestures/GestureEvents.h"
#include "l10n/strings/screens/gacha.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/RadialProgress.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaSwapButton, UIView)

void UIGachaSwapButton::Bind() {
  _tap->SetDisplay(false);
  _swap->RegisterCallback<LongPressBeganEvent>([this] { BeginHold(); }).Keep();
  _swap->RegisterCallback<LongPressContinueEvent>([this](LongPressContinueEvent& press) {
    if (_state == SwapState::Initial) _progress->SetProgress(100 * press.Progress);
  }).Keep();
  _swap->RegisterCallback<LongPressEndedEvent>([this](LongPressEndedEvent& press) {
    if (press.Cancelled) ResetProgress();
  }).Keep();
  BindPress(*_swap, nullptr,
            {.onLongPress = [this] { Swap(); },
             .effect = PressEffect::NONE,
             .longPressDuration = 1,
             .longPressCancelThreshold = 55});
}

void UIGachaSwapButton::OnWillDispose() {
  for (auto& tween : {_stateTransition, _captionPulse, _tapPulse, _spinning}) Tween(tween).Stop(false);
}

void UIGachaSwapButton::Update(bool canSwap) {
  // _canSwap begins empty, so the first call sets the caption even when it passes false. Later
  // calls with the same value would only restart the animations.
  if (_state != SwapState::Initial || _canSwap == canSwap) return;
  _canSwap = canSwap;
  _caption->SetText(canSwap ? Strings::touch_and_hold_to_swap_items : Strings::select_the_items_you_want_to_swap);
  _stateTransition.Stop(false);
  _captionPulse.Stop(false);
  _swap->SetEnabled(canSwap);
  // The pulse may have stopped half-way, so its scale is cleared.
  _caption->Style().SetScale(Engine::StyleKeyword::Null);
  if (canSwap) {
    _stateTransition = UIAnimation::Interactive(UIAnimation::AnimatePopIn(*_swap)).Play();
  } else {
    _captionPulse = TweenScale(*_caption, 1, 1.05f).Duration(1).PingPong().Loop().Play();
  }
}

// --- The hold

void UIGachaSwapButton::BeginHold() {
  if (_state != SwapState::Initial || !_canSwap.value_or(false)) return;
  _stateTransition.Stop();
  UIAnimation::Interactive(TweenScale(*_swapContainer, 1, 1.2f)).Duration(0.1f).Play();
  UIAnimation::FadeOut(*_caption, 0.1f).Play();
}

void UIGachaSwapButton::ResetProgress() {
  // Also called whenever the sheet moves, so it does nothing unless there is progress to undo.
  if (_state != SwapState::Initial || _progress->Progress() == 0) return;
  _progress->SetProgress(0);
  UIAnimation::Interactive(TweenScale(*_swapContainer, 1)).Duration(0.1f).Play();
  UIAnimation::FadeIn(*_caption, 0.1f).Play();
}

void UIGachaSwapButton::Swap() {
  if (_state != SwapState::Initial || !_canSwap.value_or(false)) return;
  _state = SwapState::Spinning;
  _progress->SetProgress(100);
  Spin();
  OnSwap.Send();
}

void UIGachaSwapButton::Spin() {
  // Ten full turns in three seconds. An answer is looked at only when a round ends: one that comes
  // after four seconds is shown after six.
  _spinning = UIAnimation::Interactive(UIAnimation::Rotate(*_swap, 0, 3600, 3)).EaseOutCubic().OnStop([this] {
    if (!_isAnswered) return Spin();
    _state = SwapState::Spun;
    UIAnimation::FadeOut(*_swapContainer, 0.1f).OnStop([this] { _swapContainer->SetDisplay(false); }).Play();
    _tap->SetDisplay(true);
    _tapPulse = TweenScale(*_tap, 1, 1.2f).Duration(1).PingPong().Loop().Play();
  }).Play();
}

void UIGachaSwapButton::SetAnswered() { _isAnswered = true; }

}  // namespace Vaziza::UI
