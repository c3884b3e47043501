#pragma once

namespace Vaziza::Lua {

// As scripts compare the numbers of a value: what is no number equals itself.
inline bool IsSame(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

}  // namespace Vaziza::Lua
