#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

// A page with a wheel of numbers, the chosen one larger than those beside it. Markup and style sheets make all of it.
class UINumberWheel : public UINavigationView {
  VIEW(UINumberWheel)

 public:
  static constexpr std::string_view UssCellPrimary = "primary-cell";
  static constexpr std::string_view UssCellSecondary = "secondary-cell";
  static constexpr int WheelOffset = 3;
  static constexpr float AnimationDuration = 0.1f;  // seconds
  static constexpr float FontDefault = 20, FontSecondary = 26, FontPrimary = 30;
};

class UINumberWheelCell : public UIView {
  VIEW(UINumberWheelCell)
};

}  // namespace Vaziza::UI
