#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Opens the menu, and tells that something new is in it.
class UIHamburgerButton : public UIView {
  VIEW(UIHamburgerButton)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(VisualElement, _unseen);
};

}  // namespace Vaziza::UI
