#pragma once
#include "ui/texts/Countdown.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// Counts by itself: for dialogs, whose content nobody else looks after.
class UICountdownLabel final : public UILabel {
  ELEMENT(UICountdownLabel)

 public:
  void Start(Countdown::Options options) { _countdown.Start(*this, std::move(options)); }

 private:
  Countdown _countdown;
};

}  // namespace Vaziza::UI
