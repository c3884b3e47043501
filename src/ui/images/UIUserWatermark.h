#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Over what users have made; all of it is in the markup.
class UIUserWatermark : public UIView {
  VIEW(UIUserWatermark)
};

}  // namespace Vaziza::UI
