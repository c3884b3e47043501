#pragma once
#include <string>

namespace Vaziza::Lua {

// The name of the asset that a script asks for it: what the world calls it, or else its own.
std::string NameOr(std::string own);

}  // namespace Vaziza::Lua
