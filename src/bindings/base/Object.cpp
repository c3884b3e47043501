#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

const Bound object = Bind<AnyObject>("Object");
const Bound enumeration = Bind<Enumeration>("Enum");

}  // namespace

}  // namespace Vaziza::Lua
