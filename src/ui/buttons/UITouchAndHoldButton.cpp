/*
 * Sends OnTouchAndHold once a button has been held for 2 seconds, and shows the hold as a growing
 * fill. Touches are handled through BindPress, while HoldWithKeys turns keys into the same long
 * press events. The handlers in Bind start the fill when a hold begins and stop it when it ends: a
 * cancelled hold empties the fill, a completed one leaves it as it is until ResetProgress.
 */
#include "ui/buttons/UITouchAndHoldButton.h"

#include "device/gestures/GestureEvents.h"
#include "items/CurrencyCost.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UIProgressButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UITouchAndHoldButton, UIView)

static void EndHold(VisualElement& button, bool isCancelled) {
  const auto press = LongPressEndedEvent::GetPooled();
  press->Cancelled = isCancelled;
  press->Progress = isCancelled ? 0 : 1;
  button.SendEvent(*press);
}

// Return and the space bar are held like a finger.
static void HoldWithKeys(VisualElement& button, float duration) {
  // Shared by the handlers below. It is open just while a key is held and the time is not up.
  auto holding = std::make_shared<Connection>();
  button.RegisterCallback<Engine::KeyDownEvent>([&button, holding, duration](Engine::KeyDownEvent& event) {
    // A held key repeats, and each repeat would start the wait again.
    if (event.isRepeated || (event.key != Engine::Key::Enter && event.key != Engine::Key::Space)) return;
    auto succeed = [&button, weak = std::weak_ptr(holding)] {
      // Closed before the end is announced. With a key held for 2.5 seconds, the timer closes this
      // at 2, and the key-up finds nothing left to cancel; a key-up at 1.2 seconds does cancel.
      if (const auto held = weak.lock()) held->Close();
      EndHold(button, false);
    };
    *holding = button.Schedule(std::move(succeed), {.delay = duration});
    button.SendEvent(*LongPressBeganEvent::GetPooled());
  }).Keep();
  auto letGo = [&button, holding] {
    if (!*holding) return;
    holding->Close();
    EndHold(button, true);
  };
  button.RegisterCallback<Engine::KeyUpEvent>(letGo).Keep();
  // Once the focus is lost, the key-up may go to another element.
  button.RegisterCallback<Engine::BlurEvent>(letGo).Keep();
}

void UITouchAndHoldButton::Bind() {
  auto& button = *_progressButton->MainButton();
  button.RegisterCallback<LongPressBeganEvent>([this] {
    using Engine::Length;
    _progressTween = TweenStyle<Engine::StyleProperty::Width>(*_progressButton->ProgressElement(), Length::Percent(0),
                                                              Length::Percent(100));
    UIAnimation::Interactive(_progressTween).Duration(Duration).Play();
  }).Keep();
  button.RegisterCallback<LongPressEndedEvent>([this](LongPressEndedEvent& press) {
    // Stopped before the reset, or the tween would overwrite the width with its next step.
    _progressTween.Stop(false);
    if (press.Cancelled) _progressButton->ResetProgress();
  }).Keep();
  // The same Duration as the tween's, so the fill is complete when the press counts.
  BindPress(button, nullptr,
            {.onLongPress = [this] { OnTouchAndHold.Send(); },
             .effect = PressEffect::NONE,
             .longPressDuration = Duration,
             .longPressCancelThreshold = CancelThreshold});
  HoldWithKeys(button, Duration);
}

void UITouchAndHoldButton::OnWillDispose() { _progressTween.Stop(false); }

void UITouchAndHoldButton::SetStyle(UIGenericMenu::ButtonType type, const std::string& className) {
  _progressButton->RemoveFromClassList("button-primary");
  _progressButton->AddToClassList(UIGenericMenu::ButtonTypeToUss(type));
  _progressButton->AddToClassList(className);
}

void UITouchAndHoldButton::ShowCaption(bool show) { _caption->SetDisplay(show); }
void UITouchAndHoldButton::SetText(const std::string& text) { _progressButton->SetText(text); }
void UITouchAndHoldButton::SetCurrency(const std::optional<CurrencyCost>& cost) { _progressButton->SetCurrency(cost); }
void UITouchAndHoldButton::SetProgress(float percent) { _progressButton->SetProgress(percent); }

void UITouchAndHoldButton::ResetProgress() {
  _progressTween.Stop(false);
  _progressButton->ResetProgress();
}

}  // namespace Vaziza::UI
