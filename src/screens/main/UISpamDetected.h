#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

// Whoever writes too much has to wait a moment. It goes by itself, and only then.
class UISpamDetected : public UINavigationView {
  VIEW(UISpamDetected)

 public:
  static Ref<UISpamDetected> Instantiate(uint32_t secondsLeft);
  void CountDown(uint32_t secondsLeft);  // from now on

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _message);
  Countdown _countdown;
};

}  // namespace Vaziza::UI
