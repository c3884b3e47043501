/*
 * Turns Ctrl+Z and Ctrl+Y into presses of an editor's undo and redo buttons. The listener sits on
 * the root of the panel, so the undo button must be in a panel when this is called, and both
 * buttons must outlive the connection.
 */
#include "ui/buttons/UndoKeys.h"

#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"

namespace Vaziza::UI {

namespace {

// What lies under the button's center must be the button or something in it; a popup on top makes
// this false.
bool IsInFront(const Engine::VisualElement& button) {
  const auto panel = button.GetPanel();
  const auto* seen = panel && button.EnabledInHierarchy() ? panel->Pick(button.WorldBound().Center()) : nullptr;
  return seen && button.Contains(seen);
}

}  // namespace

Connection PressWithUndoKeys(Engine::VisualElement& undo, Engine::VisualElement* redo) {
  auto press = [&undo, redo](Engine::KeyDownEvent& event) {
    const bool isZ = event.key == Engine::Key('z'), isY = event.key == Engine::Key('y');
    if (!event.modifiers.control || event.modifiers.alt || !(isZ || isY)) return;
    auto* button = isY || event.modifiers.shift ? redo : &undo;
    if (!button || !IsInFront(*button)) return;
    event.StopPropagation();
    const auto pressed = PressEvent::GetPooled();
    pressed->Position = button->WorldBound().Center();
    button->SendEvent(*pressed);
  };
  return undo.GetPanel()->VisualTree()->RegisterCallback<Engine::KeyDownEvent>(std::move(press));
}

}  // namespace Vaziza::UI
