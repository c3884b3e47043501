#pragma once
#include "ui/UIView.h"

// Empty, as high as what the system covers at that end of the screen.
namespace Vaziza::UI {

class UISafeAreaTop : public UIView {
  VIEW(UISafeAreaTop)

 protected:
  void OnCreated() override;
};

class UISafeAreaBottom : public UIView {
  VIEW(UISafeAreaBottom)

 protected:
  void OnCreated() override;
};

}  // namespace Vaziza::UI
