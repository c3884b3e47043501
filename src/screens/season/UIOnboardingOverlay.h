#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIScrollView;
class UISeasonHintContainer;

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
  // Until it has been tapped. The target may need a while to come; false: there is none. Lies below the hints.
  static Task<bool> Show(Ref<UISeasonHintContainer> hints, Options options);
  static bool CanShow(VisualElement& sibling, const Options& options);  // it is there already

 protected:
  void OnDisplayBegin() override;

 private:
  void PointAt(std::vector<Ref<VisualElement>> targets);
  bool FindAgain();  // false: there has been none for a while
  bool IsInSight(const VisualElement& target) const;
  void ScrollToTarget();
  void Follow();

  BIND(VisualElement, _maskTop);
  BIND(VisualElement, _maskBottom);
  BIND(VisualElement, _maskLeft);
  BIND(VisualElement, _maskRight);
  BIND(VisualElement, _pointer);
  Options _options;
  std::vector<Ref<VisualElement>> _targets, _rings;
  UISeasonHintContainer* _hints = nullptr;
  std::function<void(bool wasTapped)> _finish;
  Connection _press;
  Weak<UIScrollView> _list;  // in which the target was last, and how far down
  float _offset = 0;
  double _lastSeen = 0, _nextScroll = 0;
};

}  // namespace Vaziza::UI
