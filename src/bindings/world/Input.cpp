#include "world3d/InputService.h"

#include "engine/ui/Panel.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

const Bound input = Bind<InputService>("Input").Class("InputService").Service()
    .Event<"LongPressBegan", &InputService::LongPressBegan>()
    .Event<"LongPressContinue", &InputService::LongPressContinue>()
    .Event<"LongPressEnded", &InputService::LongPressEnded>()
    .Event<"MouseWheel", &InputService::MouseWheel>()
    .Event<"PinchOrDragBegan", &InputService::PinchOrDragBegan>()
    .Event<"PinchOrDragChanged", &InputService::PinchOrDragChanged>()
    .Event<"PinchOrDragEnded", &InputService::PinchOrDragEnded>()
    .Event<"Tapped", &InputService::Tapped>()
    .Getter<"client", [](InputService&) { return &ScriptWorld::Here(); }>()
    .Property<"inputPanel", [](InputService&) { return ScriptWorld::Here().Panel; },
              [](InputService&, Ref<Engine::Panel>) { SayOnce("inputPanel", "stays the one that shows the world"); }>()
    .Getter<"isAltPressed", &InputService::IsAltPressed>()
    .Getter<"isMouseInput", &InputService::IsMouseInput>();

const Bound wheel = Bind<WorldWheelEvent>("WorldWheelEvent")
    .Getter<"delta", &WorldWheelEvent::delta>()
    .Getter<"position", &WorldWheelEvent::position>();

}  // namespace

}  // namespace Vaziza::Lua
