#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

// Decides where the focus goes when the user does something.
class IFocusRing {
 public:
  virtual ~IFocusRing() = default;
  // For a pointer-down or navigation event: the element to be focused; the current one to change nothing, none to take
  // the focus away.
  virtual VisualElement* Next(VisualElement* current, EventBase& event) = 0;
};

// A touch focuses the nearest focusable element from its target upwards. The Tab key goes through the elements by tab
// index, then in the order of the tree.
class FocusRing final : public IFocusRing {
 public:
  explicit FocusRing(VisualElement& root) : _root(root) {}
  VisualElement* Next(VisualElement* current, EventBase& event) override;

 private:
  VisualElement& _root;
};

// One element of a panel at most has the focus.
class FocusController {
 public:
  explicit FocusController(std::unique_ptr<IFocusRing> ring) : _ring(std::move(ring)) {}

  Ref<VisualElement> FocusedElement() const { return _focused.lock(); }
  void Focus(const Ref<VisualElement>& element);  // none: takes it away
  // False if nothing had the focus. Unless at once, it goes with the panel's next pass: whoever gets it until then
  // keeps it, and on-screen keyboards stay up.
  bool Blur(bool immediately = false);
  void SetRing(std::unique_ptr<IFocusRing> ring) { _ring = std::move(ring); }

  // For the panel: after an event, in each pass, when elements have left.
  void Answer(EventBase& event);
  void Update();
  void ForgetAbsent();

 private:

  std::unique_ptr<IFocusRing> _ring;
  Weak<VisualElement> _focused;
  bool _blurs = false;
};

}  // namespace Vaziza::Engine
