#include "core/tween/Easing.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

struct EasingKind;  // "Easing": no object, only what belongs to the type

const Bound easing = Bind<EasingKind>("Easing")
    .Static<"Back", &Easing::Back>()
    .Static<"Bounce", &Easing::Bounce>()
    .Static<"Circle", &Easing::Circle>()
    .Static<"Cubic", &Easing::Cubic>()
    .Static<"CubicBezier", &Easing::CubicBezier>()
    .Static<"Elastic", &Easing::Elastic>()
    .Static<"Exponential", &Easing::Exponential>()
    .Static<"Quadratic", &Easing::Quadratic>()
    .Static<"Sine", &Easing::Sine>();

}  // namespace

}  // namespace Vaziza::Lua
