#pragma once
#include "ui/UIView.h"

namespace Vaziza {

struct CurrencyCost;

namespace UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;

// A button with a fill that grows over it. What is on the button is there twice: the other look shows within the fill.
class UIProgressButton : public UIView {
  VIEW(UIProgressButton)

 public:
  const Ref<UIButton>& MainButton() const { return _button.Get(); }
  const Ref<VisualElement>& ProgressElement() const { return _progress.Get(); }

  void SetText(const std::string& text);  // in the user's language
  void SetCurrency(const std::optional<CurrencyCost>& cost);
  void SetIcon(const std::string& className);  // empty: none
  void SetProgress(float percent);
  void ResetProgress() { SetProgress(0); }

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _button);
  BIND(VisualElement, _buttonTop);
  BIND(UILabel, _label);
  BIND(UILabel, _labelTop);
  BIND(UICurrency, _currency);
  BIND(UICurrency, _currencyTop);
  BIND(UIImage, _icon);
  BIND(UIImage, _iconTop);
  BIND(VisualElement, _progress);
  std::string _iconClass;
};

}  // namespace UI

}  // namespace Vaziza
