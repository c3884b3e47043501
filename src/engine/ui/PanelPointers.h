#pragma once
#include "engine/ui/Panel.h"
#include "engine/ui/PanelTooltip.h"

namespace Vaziza::Engine {

// What the pointers, the wheel and the keys do on a panel. Keys and text go to the focused element.
class PanelPointers {
 public:
  explicit PanelPointers(Panel& panel) : _panel(panel), _tooltip(panel) {}

  bool Send(const PointerInput& input);
  bool Send(const WheelInput& input);
  bool Send(const KeyInput& input);
  bool Send(const TextInput& input);
  bool Send(const CompositionInput& input);
  bool Send(const DropInput&) { return false; }

  void Capture(int pointerId, VisualElement* element);
  VisualElement* CapturingElement(int pointerId) const;
  void ForgetAbsent();
  void UpdateHover();  // elements may have moved under the mouse
  void UpdateTooltip() { _tooltip.Update(); }

  // While a text is edited: takes keys and text before any element, or leaves them by returning false.
  std::function<bool(const AnyInput&)> editor;
  const PointerDownEvent* press = nullptr;  // while it moves the focus

 private:
  struct Pointer {
    int id;
    Vector2 position{};
    double time = 0;
    int pressedButtons = 0;
    Weak<VisualElement> captor{};
  };
  Pointer& Find(int id);
  void Hover(VisualElement* element);
  Ref<VisualElement> KeyTarget() const;

  Panel& _panel;
  std::vector<Pointer> _pointers;
  std::vector<Weak<VisualElement>> _hovered;  // from the innermost element up
  std::optional<Vector2> _mouse;
  PanelTooltip _tooltip;
};

}  // namespace Vaziza::Engine
