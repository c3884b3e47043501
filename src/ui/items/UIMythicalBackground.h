#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// The night behind the rarest items.
class UIMythicalBackground : public UIView {
  VIEW(UIMythicalBackground)
};

}  // namespace Vaziza::UI
