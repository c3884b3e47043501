#pragma once

namespace Vaziza::Engine {
class VisualElement;
}

namespace Vaziza::Lua {

// What `Dispose` of elements that are no views does. They stay where they are, and what scripts have registered with them
// goes on being called.
void DisposeElement(Engine::VisualElement& element);

}  // namespace Vaziza::Lua
