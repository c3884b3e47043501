/*
 * Gives scripts the input events, a few facts about the pointer, and the panel they choose. The
 * choice sits in a part of the current script world, not in the service, so the setter and getter
 * of inputPanel meet only through that part.
 */
#include "world3d/InputService.h"

#include "engine/ui/Panel.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Fingers are counted in pixels of the picture, whatever panel a script has chosen.
struct ChosenPanel {
  std::optional<Ref<Engine::Panel>> panel;
};

const Bound input = Bind<InputService>("Input").Class("InputService").Service()
    .Event<"LongPressBegan", &InputService::LongPressBegan>()
    .Event<"LongPressContinue", &InputService::LongPressContinue>()
    .Event<"LongPressEnded", &InputService::LongPressEnded>()
    .Event<"MouseWheel", &InputService::MouseWheel>()
    .Event<"PinchOrDragBegan", &InputService::PinchOrDragBegan>()
    .Event<"PinchOrDragChanged", &InputService::PinchOrDragChanged>()
    .Event<"PinchOrDragEnded", &InputService::PinchOrDragEnded>()
    .Event<"Tapped", &InputService::Tapped>()
    .Property<"inputPanel", [](InputService&) {
      // Until a script sets a panel, the optional is empty and the world's own panel is the
      // answer. Once one is set, it is answered as it is.
      auto& world = ScriptWorld::Here();
      return world.Part<ChosenPanel>().panel.value_or(world.Panel);
    }, [](InputService&, Ref<Engine::Panel> panel) { ScriptWorld::Here().Part<ChosenPanel>().panel = panel; }>()
    .Getter<"client", [](InputService&) { return &ScriptWorld::Here(); }>()
    .Getter<"isAltPressed", &InputService::IsAltPressed>()
    .Getter<"isMouseInput", &InputService::IsMouseInput>();

// Both values can only be read; scripts get no way to change an event.
const Bound wheel = Bind<WorldWheelEvent>("WorldWheelEvent")
    .Getter<"delta", &WorldWheelEvent::delta>()
    .Getter<"position", &WorldWheelEvent::position>();

}  // namespace

}  // namespace Vaziza::Lua
