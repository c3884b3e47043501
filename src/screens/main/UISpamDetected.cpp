/*
 * Shows how long the user is still locked out, and closes itself when the countdown ends.
 */
#include "screens/main/UISpamDetected.h"

#include "l10n/strings/screens/main.h"

namespace Vaziza::UI {

VIEW_CLASS(UISpamDetected, UINavigationView)

Ref<UISpamDetected> UISpamDetected::Instantiate(uint32_t secondsLeft) {
  auto view = UIView::Instantiate<UISpamDetected>();
  view->CountDown(secondsLeft);
  return view;
}

void UISpamDetected::CountDown(uint32_t secondsLeft) {
  // The end is fixed as a moment in time: with 90 seconds left, it is now plus 90 seconds. The
  // text is formatted anew from the seconds it is given.
  _countdown.Start(*_message, {.End = Clock::Current().UtcNow() + std::chrono::seconds(secondsLeft),
                               .Text = [](int seconds) {
                                 return Strings::you_have_been_locked.Format(LocalizedValue::TimeLeft(seconds));
                               },
                               .OnEnd = [this] { ClosePopupOrNavigateBack(*this); }});
}

void UISpamDetected::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  RegisterBackCallback([] { return true; });
}

}  // namespace Vaziza::UI
