#pragma once
#include "engine/ui/TextElement.h"

namespace Vaziza::Engine {

// Explains what the mouse rests on: its tooltip, or the whole of a text that is cut off.
class PanelTooltip {
 public:
  static constexpr std::string_view UssClassName = "tooltip";
  static constexpr double Delay = 0.6;
  // What is said of elements that have no tooltip; mostly nothing.
  static inline std::string (*NameOf)(const VisualElement& element) = [](const VisualElement&) { return std::string(); };

  explicit PanelTooltip(Panel& panel) : _panel(panel) {}

  void Press(Vector2 mouse);
  void Move(Vector2 mouse);
  void Rest(Vector2 mouse);  // on something else than before
  void Hide();
  void Update();

 private:
  Panel& _panel;
  Ref<Label> _label;
  Vector2 _mouse;
  std::optional<double> _due;
  std::optional<Vector2> _pressed;  // whoever pressed something doesn't ask what comes up there, until the mouse moves
  bool _isHeldBack = false;
};

}  // namespace Vaziza::Engine
