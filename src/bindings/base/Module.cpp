#include "core/Module.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Worlds may use a module of the app, and never take it away from the others.
const Bound module = Bind<Module, ScriptableObjectKind>("Module")
    .Getter<"category", [](Module&) { return "Managers"; }>()
    .Method<"Unbind", [](Module&) { throw Error("the app goes on using it"); }>();

}  // namespace

}  // namespace Vaziza::Lua
