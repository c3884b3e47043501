/*
 * Lets the `binding-path` attribute set the element's path.
 */
#include "engine/ui/BindableElement.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(BindableElement, VisualElement, {"binding-path", &BindableElement::SetBindingPath})

}  // namespace Vaziza::Engine
