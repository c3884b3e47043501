#pragma once

namespace Vaziza::Engine {
class VisualElement;
}

namespace Vaziza::UI {

class UIPopup;

// The one that takes the keys; none if nothing is open.
Ref<UIPopup> TopmostPopup(const Engine::VisualElement& below);

// As soon as these buttons are seen, the first one takes the Return key, unless somebody types elsewhere.
void AnswerWithReturn(Engine::VisualElement& buttons);

}  // namespace Vaziza::UI
