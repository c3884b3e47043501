#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// A spinner: in lists while they load, or over other content.
class UILoadingCell : public UIView {
  VIEW(UILoadingCell)

 public:
  static Ref<UILoadingCell> Create();
  static Ref<UILoadingCell> LoadingOverlay();  // covers its parent

 protected:
  void OnCreated() override;
};

Connection ShowLoading(Engine::VisualElement& over);  // until it is closed

}  // namespace Vaziza::UI
