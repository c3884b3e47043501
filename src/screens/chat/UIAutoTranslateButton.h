#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// Whether what others say is translated, and the way to change it.
class UIAutoTranslateButton : public UIView {
  VIEW(UIAutoTranslateButton)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SetUp();
  BIND(UILabel, _statusLabel);
};

}  // namespace Vaziza::UI
