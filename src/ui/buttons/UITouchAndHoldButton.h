#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza {

struct CurrencyCost;

namespace UI {

class UILabel;
class UIProgressButton;

// A button for what cannot be undone: it counts once it has been held long enough.
class UITouchAndHoldButton : public UIView {
  VIEW(UITouchAndHoldButton)

 public:
  Event<> OnTouchAndHold;

  void SetStyle(UIGenericMenu::ButtonType type, const std::string& className = {});
  void ShowCaption(bool show);
  void SetText(const std::string& text);  // in the user's language
  void SetCurrency(const std::optional<CurrencyCost>& cost);
  void SetProgress(float percent);
  void ResetProgress();

 protected:
  void Bind() override;
  void OnWillDispose() override;

 private:
  static constexpr float Duration = 2, CancelThreshold = 80;  // seconds, units

  BIND(UILabel, _caption);
  BIND(UIProgressButton, _progressButton);
  Tween _progressTween;
};

}  // namespace UI

}  // namespace Vaziza
