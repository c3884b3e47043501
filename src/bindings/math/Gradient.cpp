/*
 * Lets scripts evaluate a gradient and compare two; comparing with a null one gives false.
 */
#include "base/Curve.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

const Bound gradient = Bind<Gradient>("Gradient")
    .Method<"Evaluate", &Gradient::Evaluate>()
    .Method<"Equals", [](Gradient& gradient, Gradient* other) { return other && gradient == *other; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
