#pragma once
#include <string>

namespace Vaziza::Lua {

// The name of the asset whose member a script has called: the one that the world gave it, or else its own.
std::string NameOr(std::string own);

}  // namespace Vaziza::Lua
