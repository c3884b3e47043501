#include "screens/main/UISpamDetected.h"

#include "l10n/strings/screens/main.h"

namespace Vaziza::UI {

VIEW_CLASS(UISpamDetected, UINavigationView)

Ref<UISpamDetected> UISpamDetected::Instantiate(uint32_t secondsLeft) {
  auto view = UIView::Instantiate<UISpamDetected>();
  view->_countdown.Start(*view->_message,
                         {.End = Clock::Current().UtcNow() + std::chrono::seconds(secondsLeft),
                          .Text = [](int seconds) {
                            return Strings::you_have_been_locked.Format(LocalizedValue::TimeLeft(seconds));
                          },
                          .OnEnd = [view = view.get()] { ClosePopupOrNavigateBack(*view); }});
  return view;
}

void UISpamDetected::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  RegisterBackCallback([] { return true; });
}

}  // namespace Vaziza::UI
