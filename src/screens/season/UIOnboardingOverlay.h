#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Leads a finger to something on the screen, which it finds by its class: all else is shaded and takes no input.
class UIOnboardingOverlay : public UIView {
  VIEW(UIOnboardingOverlay)

 public:
  struct Options {
    std::string_view TargetClass{};
    bool AllowMultipleTargets = false;  // with a ring around each of them
    bool ShowPointer = true;            // otherwise a tap anywhere will do
    bool PointUp = false;
  };
  // Until it has been tapped. The target may need a while to come; false: it didn't. Lies below its sibling.
  static Task<bool> Show(Ref<VisualElement> sibling, Options options);
  static bool CanShow(VisualElement& sibling, const Options& options);  // it is there already

 protected:
  void OnDisplayBegin() override;

 private:
  void PointAt(std::vector<Ref<VisualElement>> targets);
  void FindAgain();
  void Follow();

  BIND(VisualElement, _maskTop);
  BIND(VisualElement, _maskBottom);
  BIND(VisualElement, _maskLeft);
  BIND(VisualElement, _maskRight);
  BIND(VisualElement, _pointer);
  Options _options;
  std::vector<Ref<VisualElement>> _targets, _rings;
  std::function<void()> _finish;
  Connection _press;
};

}  // namespace Vaziza::UI
