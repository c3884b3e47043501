#pragma once
#include "engine/ui/TextElement.h"

namespace Vaziza::Lua {

// The toolkit draws letters as they come, and what people are called may be written from right to left. Scripts read
// what they wrote.
void SetText(Engine::TextElement& element, std::string text);

}  // namespace Vaziza::Lua
