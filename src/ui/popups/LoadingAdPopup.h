#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Shows while a video advertisement loads. Whoever opened it closes it.
struct LoadingAdPopup {
  static Ref<UIView> Open(std::function<void()> onCancel);
};

}  // namespace Vaziza::UI
