/*
 * Defines the element class only; its look comes from the style classes added in the constructor.
 */
#include "ui/UIBlur.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIBlur, Engine::VisualElement)

}  // namespace Vaziza::UI
