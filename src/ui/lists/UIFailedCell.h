#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;

// Stands where something could not be loaded, and offers to try again.
class UIFailedCell : public UIView {
  VIEW(UIFailedCell)

 public:
  static Ref<UIFailedCell> Instantiate(std::function<void()> retry);

 private:
  BIND(UIButton, _retry);
};

}  // namespace Vaziza::UI
