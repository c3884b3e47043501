/*
 * Gives scripts input actions, the maps that group them and references that hold one. Whether an
 * action was pressed or released is found by comparing the frame noted in it with the current one.
 * Enabling goes through the InputActions of the current script world, for a single action as for a
 * whole map.
 */
#include "world3d/InputActions.h"

#include "engine/MissingArgument.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

int Frame() { return Engine::FrameLoop::Current().Time().frame; }
// An action with pressedIn 120 gives true all through frame 120 and false from 121 on, however
// often it is asked.
bool WasPressed(InputAction& action) { return action.pressedIn == Frame(); }
bool WasReleased(InputAction& action) { return action.releasedIn == Frame(); }
bool IsPressed(InputAction& action) { return action.isPressed; }

template <bool isEnabled>
void Enable(Ref<InputAction> action) { ScriptWorld::Here().Part<InputActions>().SetEnabled(action, isEnabled); }
// Switches the actions one by one; the map has no switch of its own here.
template <bool isEnabled>
void EnableAll(InputActionMap& map) {
  for (auto& action : map.actions) Enable<isEnabled>(action);
}

// A nil name throws whatever the last argument says. A name that isn't found gives nil, unless
// throws is true.
Ref<InputAction> Find(InputActionMap& map, OrNil<std::string> nameOrId, std::optional<bool> throws) {
  if (!nameOrId) throw Engine::MissingArgument("actionNameOrId");
  auto found = map.Find(*nameOrId);
  if (!found && throws.value_or(false)) throw Error("there is no action '" + *nameOrId + "'");
  return found;
}

// A press counts as performed and a release as completed: the WAS macro binds each pair to one
// function, once for ThisFrame and once for ThisDynamicUpdate. Clone builds the new action from
// the settings alone. actionMap gives nil when the map has gone.
const Bound inputAction = Bind<InputAction>("InputAction")
    .New<[] { return std::make_shared<InputAction>(); }>()
    .Getter<"name", [](InputAction& action) { return action.settings.name; }>()
    .Getter<"actionMap", [](InputAction& action) { return action.map.lock(); }>()
    .Getter<"enabled", &InputAction::isEnabled>()
    .Getter<"inProgress", &IsPressed>().Getter<"triggered", &WasPressed>()
    .Getter<"activeValueType", [](InputAction& action) {
      // An action that isn't pressed has no active type, so the result is empty.
      if (!action.isPressed) return TypeArgument();
      // Must be a reference: the address is handed on below, and that of a local copy would
      // dangle.
      auto& kind = action.IsDirection() ? KindFor<Vector2> : NumberKind;
      return TypeArgument{kind.Code(), &kind};
    }>()
    .Property<"expectedControlType", [](InputAction& action) { return action.settings.expectedControlType; },
              [](InputAction& action, std::string type) { action.settings.expectedControlType = std::move(type); }>()
    .Property<"wantsInitialStateCheck", [](InputAction& action) { return action.settings.wantsInitialStateCheck; },
              [](InputAction& action, bool wants) { action.settings.wantsInitialStateCheck = wants; }>()
    // Keys are pressed or not: nothing else is made of them.
    .Getter<"interactions", [](InputAction&) { return ""; }>().Getter<"processors", [](InputAction&) { return ""; }>()
    .Method<"GetTimeoutCompletionPercentage", [](InputAction&) { return 0; }>()
    .Method<"Clone", [](InputAction& action) { return std::make_shared<InputAction>(action.settings); }>()
    .Method<"Enable", &Enable<true>>().Method<"Disable", &Enable<false>>().Method<"Reset", &InputAction::Reset>()
    .Method<"ReadVector2", &InputAction::Direction>()
    .Method<"GetControlMagnitude", [](InputAction& action) { return Length(action.Direction()); }>()
    .Method<"IsInProgress", &IsPressed>().Method<"IsPressed", &IsPressed>()
#define WAS(Name, was) .Method<"Was" #Name "ThisFrame", &was>().Method<"Was" #Name "ThisDynamicUpdate", &was>()
    WAS(Pressed, WasPressed) WAS(Performed, WasPressed) WAS(Released, WasReleased) WAS(Completed, WasReleased)
#undef WAS
    .Text<[](InputAction& action) {
      // An action "jump" in the map "player" reads "player/jump", and just "jump" without a map.
      auto map = action.map.lock();
      return map ? map->name + "/" + action.settings.name : action.settings.name;
    }>();

const Bound inputActionMap = Bind<InputActionMap>("InputActionMap")
    .New<[] { return std::make_shared<InputActionMap>(""); },
         [](std::string name) { return std::make_shared<InputActionMap>(std::move(name)); }>()
    .Static<"FromJson", [](LongText json) { return InputActionMap::Read(json); }>()
    .Getter<"name", &InputActionMap::name>()
    .Getter<"enabled", [](InputActionMap& map) {
      // One enabled action is enough, so a map can be partly on and still give true. An empty map
      // gives false.
      return std::ranges::any_of(map.actions, [](auto& action) { return action->isEnabled; });
    }>()
    .Method<"Clone", &InputActionMap::Clone>()
    .Method<"Contains", [](InputActionMap& map, Ref<InputAction> action) {
      // Compares identity and not names: a clone of an action isn't contained. Nil gives false
      // before the search.
      return action && std::ranges::find(map.actions, action) != map.actions.end();
    }>()
    .Method<"Enable", &EnableAll<true>>().Method<"Disable", &EnableAll<false>>()
    .Method<"FindAction", &Find>()
    .Method<"ToJson", &InputActionMap::Write>()
    .Method<"OnAfterDeserialize", [](InputActionMap&) {}>().Method<"OnBeforeSerialize", [](InputActionMap&) {}>()
    .Text<[](InputActionMap& map) { return map.name; }>();

using Reference = InputActionReference;
// May hold no action at all, after the plain constructor or after Set with nil; its text is then
// empty.
const Bound inputActionReference = Bind<Reference, ScriptableObjectKind>("InputActionReference")
    .New<[] { return std::make_shared<Reference>(); }>()
    .Static<"Create", [](Ref<InputAction> action) { return std::make_shared<Reference>(std::move(action)); }>()
    .Getter<"action", &Reference::action>().Method<"ToInputAction", [](Reference& self) { return self.action; }>()
    .Method<"Set", [](Reference& self, Ref<InputAction> action) { self.action = std::move(action); }>()
    .Text<[](Reference& self) { return self.action ? self.action->settings.name : ""; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
