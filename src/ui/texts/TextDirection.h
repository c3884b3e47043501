#pragma once

namespace Vaziza {

namespace Engine {
class TextElement;
}

namespace UI {

// What an element has to draw for a text, which may be written from right to left. The element is told in which
// direction it breaks lines, and at which end it may cut. Texts stay as they are until a language is loaded.
std::string FixDirection(std::string text, Engine::TextElement* element);

// For plain elements, which draw letters as they come. They go on saying what was written.
void ShowText(Engine::TextElement& element, std::string text);

// Where the language is written from right to left, texts that sheets align to the left stand on the right. Call it
// when the element has its style: at a geometry event.
void FixAlignment(Engine::TextElement& element);

}  // namespace UI

}  // namespace Vaziza
