#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

enum class UINavigationBarStyle {
  Default,
  Transparent,         // only the buttons are seen
  TransparentOverlay,  // the same, and the page runs below them
  Hidden,
};

// What a page shows in the header above it. It may change at any time, also while the page is on the screen.
class UINavigationItem {
 public:
  using Element = Ref<Engine::VisualElement>;

  UINavigationBarStyle Style = UINavigationBarStyle::Default;  // before the page is pushed
  bool AnimatePop = true;                                      // when the back button is pressed
  bool ShowCloseButtonOnBottom = false;                        // in landscape, if there is no page below
  std::optional<Color> OverrideBackgroundColor;                // of the page, in landscape
  std::function<void()> OnBack;                                // of the back button, instead of going back
  std::function<void()> OnSwipeBack;                           // the same of a finger

  const std::string& Title() const { return _title; }
  void SetTitle(std::string text);  // makes a label of it, in the middle

  const Element& Left() const { return _left; }
  const Element& Middle() const { return _middle; }
  const Element& Right() const { return _right; }
  void SetLeft(Element element) { Bind(_left, std::move(element)); }
  void SetMiddle(Element element) { Bind(_middle, std::move(element)); }
  void SetRight(Element element) { Bind(_right, std::move(element)); }

  Event<> Changed;  // one of the elements is another
  void Dispose();

 private:
  void Bind(Element& slot, Element element);

  Element _left, _middle, _right;
  std::string _title;
};

}  // namespace Vaziza::UI
