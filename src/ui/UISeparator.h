#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UISeparator : public UIView {
  VIEW(UISeparator)

 public:
  static Ref<UISeparator> Instantiate();
  void SetHeight(int height) { Style().SetHeight(static_cast<float>(height)); }  // otherwise the style sheet decides

 protected:
  void OnCreated() override;
};

}  // namespace Vaziza::UI
