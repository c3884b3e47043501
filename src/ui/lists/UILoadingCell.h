#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIProgressBar;

// A spinner: in lists while they load, or over other content.
class UILoadingCell : public UIView {
  VIEW(UILoadingCell)

 public:
  static Ref<UILoadingCell> Create();
  static Ref<UILoadingCell> LoadingOverlay();  // covers its parent

 protected:
  void OnCreated() override;
};

// Until it is closed. The bar tells how far it is, where somebody knows.
Connection ShowLoading(Engine::VisualElement& over, const Ref<UIProgressBar>& progress = nullptr);
// The same after a second, if it still goes on then. Meanwhile one may go on with something else.
Connection ShowLoadingSoon(Engine::VisualElement& over);
// Over the whole screen, for what takes its time: the user may cancel it, while nothing else takes input.
Connection ShowLoading(std::function<void()> cancel, const Ref<UIProgressBar>& progress = nullptr);

}  // namespace Vaziza::UI
