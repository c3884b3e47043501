#pragma once

namespace Vaziza {

namespace Engine {
class VisualElement;
}

namespace UI {

// Ctrl+Z presses the first of these buttons of an editor, Ctrl+Y and Ctrl+Shift+Z the second, if it has one, while they are in
// front. Whoever types takes back what was typed.
Connection PressWithUndoKeys(Engine::VisualElement& undo, Engine::VisualElement* redo = nullptr);

}  // namespace UI

}  // namespace Vaziza
