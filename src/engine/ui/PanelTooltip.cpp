/*
 * Shows a label with an explanation once the mouse has rested for a while. Rest sets the time,
 * Update shows the label when it has come, and Hide ends both. After a press, Rest is held back at
 * that very place until Move sees the mouse elsewhere.
 */
#include "engine/ui/PanelTooltip.h"

#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

static std::string TextFor(const VisualElement* element) {  // of the innermost that has something to say
  for (; element; element = element->PhysicalParent()) {
    if (!element->Tooltip().empty()) return element->Tooltip();
    auto* text = dynamic_cast<const TextElement*>(element);
    if (auto name = PanelTooltip::NameOf(*element); !name.empty()) return name;
    if (text && text->DisplayTooltipWhenElided() && text->IsElided()) return std::string(text->ShownText().Text());
  }
  return {};
}

void PanelTooltip::Press(Vector2 mouse) {
  Hide();
  _pressed = mouse;
  _isHeldBack = false;
}

void PanelTooltip::Move(Vector2 mouse) {
  if (mouse == _pressed) return;
  _pressed.reset();
  if (std::exchange(_isHeldBack, false)) Rest(mouse);
}

void PanelTooltip::Rest(Vector2 mouse) {
  Hide();
  _isHeldBack = mouse == _pressed;
  if (_isHeldBack) return;
  _mouse = mouse;
  _due = Clock::Current().Seconds() + Delay;
}

void PanelTooltip::Hide() {
  _due.reset();
  if (const auto label = std::exchange(_label, nullptr)) label->RemoveFromHierarchy();
}

void PanelTooltip::Update() {
  if (!_due || Clock::Current().Seconds() < *_due) return;
  _due.reset();
  // Picked only now, as what lies under the mouse may have changed during the delay.
  auto text = TextFor(_panel.Pick(_mouse));
  if (text.empty()) return;
  _label = Make<Label>();
  _label->SetEnableRichText(false);
  _label->SetParseEscapeSequences(false);
  _label->SetText(std::move(text));
  // Otherwise the label could be picked under the mouse and be hovered in place of what it
  // explains.
  _label->SetPicking(PickingMode::Ignore);
  _label->AddToClassList(UssClassName);
  _panel.VisualTree()->Add(_label);

  // Below the mouse, or above it where there is no room.
  constexpr float distance = 20;
  const Vector2 size = _label->CalculateSize();
  const float right = _panel.GetScaledDisplayWidth() - size.x, bottom = _panel.GetScaledDisplayHeight() - size.y;
  const float below = _mouse.y + distance;
  _label->Style().SetLeft(std::max(0.f, std::min(_mouse.x, right)));
  // With a height of 600, a label of 30 and the mouse at 560, 580 is past 570, so the label goes
  // to 560 - 10 - 30 = 520.
  _label->Style().SetTop(std::max(0.f, below <= bottom ? below : _mouse.y - distance / 2 - size.y));
}

}  // namespace Vaziza::Engine
