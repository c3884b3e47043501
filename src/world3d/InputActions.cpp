/*
 * Turns keys into named actions that scripts can ask about. Maps of actions are read from JSON and
 * written back to it, and InputActions follows those that are enabled through weak references.
 * Once a frame, in the Input phase, Update compares their keys with the input queue and notes the
 * frames in which they were pressed and released. Actions count as pressed only while the world is
 * heard: shown, in front and with no text being edited.
 */
#include "world3d/InputActions.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "base/Text.h"
#include "engine/ui/EditOverlay.h"
#include "scripting/Turn.h"

namespace Vaziza::Lua {

using Engine::Key;

namespace {

constexpr std::pair<std::string_view, Key> Names[] = {
    {"space", Key::Space}, {"enter", Key::Enter}, {"tab", Key::Tab}, {"escape", Key::Escape},
    {"backspace", Key::Backspace}, {"delete", Key::Delete}, {"left", Key::Left}, {"right", Key::Right},
    {"up", Key::Up}, {"down", Key::Down}, {"shift", Key::Shift}, {"control", Key::Control}, {"alt", Key::Alt}};
constexpr size_t MostActions = 1'000;

Key KeyOf(std::string_view name) {  // others are the character that they write
  for (auto& [known, key] : Names) {
    if (known == name) return key;
  }
  return name.empty() ? Key::None : Key(TakeCodePoint(name));
}
// The reverse of KeyOf. Key::None gives an empty name, which KeyOf reads as None again.
std::string NameOf(Key key) {
  for (auto& [name, known] : Names) {
    if (known == key) return std::string(name);
  }
  std::string name;
  if (key != Key::None) AppendCodePoint(name, char32_t(key));
  return name;
}

}  // namespace

Ref<InputAction> InputAction::Read(const Json& json) {
  InputActionSettings settings{.name = GetValue<std::string>(json, "name"),
                               .id = GetValue<std::string>(json, "id"),
                               .expectedControlType = GetValue<std::string>(json, "expectedControlType"),
                               .wantsInitialStateCheck = GetBool(json, "wantsInitialStateCheck")};
  auto& keys = Vaziza::Member(json, "keys");
  // Keys beyond the sixteenth are left out without an error.
  for (size_t i = 0; i < std::min<size_t>(ElementCount(keys), 16); ++i) {
    settings.keys.push_back(KeyOf(GetValue<std::string>(Vaziza::Element(keys, i))));
  }
  return std::make_shared<InputAction>(std::move(settings));
}

Vector2 InputAction::Direction() const {
  auto& queue = Engine::InputQueue::Current();
  if (!isPressed) return {};
  // An action with no direction reports a full push along y while pressed.
  if (!IsDirection()) return {0, 1};
  const auto way = [&](int more, int less) {
    return float(queue.IsDown(settings.keys[size_t(more)])) - float(queue.IsDown(settings.keys[size_t(less)]));
  };
  // The keys are in the order up, down, left, right. With the first and last held, x and y are
  // both 1, shortened to about 0.71 each; opposite keys cancel out.
  return Normalized(Vector2{way(3, 2), way(0, 1)});
}

void InputAction::Reset() {
  isPressed = false;
  pressedIn = releasedIn = -1;
}

void InputActionMap::Add(Ref<InputAction> action) {
  // A weak reference, since the map owns its actions and a strong one back would keep both
  // forever. The map itself must be held by a shared pointer for this.
  action->map = weak_from_this();
  actions.push_back(std::move(action));
}

Ref<InputAction> InputActionMap::Find(std::string_view nameOrId) const {
  for (auto& action : actions) {
    // The first match in order of adding wins, by name or by id. An empty text is not compared
    // with ids, as actions without one would all match.
    if (action->settings.name == nameOrId || (!nameOrId.empty() && action->settings.id == nameOrId)) return action;
  }
  return nullptr;
}

Ref<InputActionMap> InputActionMap::Clone() const {
  auto clone = std::make_shared<InputActionMap>(name);
  // Only the settings are copied; whether an action is pressed or enabled stays with the original.
  for (auto& action : actions) clone->Add(std::make_shared<InputAction>(action->settings));
  return clone;
}

std::vector<Ref<InputActionMap>> InputActionMap::Read(const std::string& text) {
  std::vector<Ref<InputActionMap>> read;
  size_t count = 0;
  const auto json = ParseJson(text);
  const auto& maps = Vaziza::Member(json, "maps");
  for (size_t i = 0; i < ElementCount(maps); ++i) {
    const auto &map = Vaziza::Element(maps, i), &actions = Vaziza::Member(map, "actions");
    read.push_back(std::make_shared<InputActionMap>(GetValue<std::string>(map, "name")));
    // The count runs across all maps: 600 actions and then 500 make 1,100 and are refused, before
    // those of the second map are read.
    if ((count += ElementCount(actions)) > MostActions) throw Error("too many actions");
    for (size_t j = 0; j < ElementCount(actions); ++j) {
      read.back()->Add(InputAction::Read(Vaziza::Element(actions, j)));
    }
  }
  return read;
}

std::string InputActionMap::Write() const {
  auto written = Json::array();
  for (auto& action : actions) {
    auto keys = Json::array();
    for (auto key : action->settings.keys) keys.push_back(NameOf(key));
    written.push_back({{"name", action->settings.name},
                       {"id", action->settings.id},
                       {"expectedControlType", action->settings.expectedControlType},
                       {"wantsInitialStateCheck", action->settings.wantsInitialStateCheck},
                       {"keys", keys}});
  }
  // Wrapped as a list of one map, the form that Read expects.
  return WriteJson({{"maps", Json::array({{{"name", name}, {"actions", written}}})}});
}

InputActions::InputActions(ScriptWorld& world)
    : _world(world),
      _updating(Engine::FrameLoop::Current().Add(Engine::Phase::Input, "InputActions", [this] { Update(); })) {}

void InputActions::SetEnabled(const Ref<InputAction>& action, bool isEnabled) {
  if (action->isEnabled == isEnabled) return;
  action->isEnabled = isEnabled;
  // A key that is already down when its action is enabled doesn't press it: the action waits until
  // the key is let go or pressed anew. Directions and actions that want the initial state start at
  // once.
  action->isWaiting = isEnabled && !action->IsDirection() && !action->settings.wantsInitialStateCheck;
  // Sweeps out actions that are gone, and this one too, so it is never listed twice.
  std::erase_if(_enabled, [&](auto& other) { return other.expired() || other.lock() == action; });
  if (isEnabled) _enabled.push_back(action);
  else if (std::exchange(action->isPressed, false)) action->releasedIn = Engine::FrameLoop::Current().Time().frame;
}

bool InputActions::AreHeard() const {
  return _world.IsShown && !Engine::EditOverlay::Current().IsShown() && (!isInFront || isInFront());
}

bool InputActions::Takes(Key key) const {
  return AreHeard() && std::ranges::any_of(_enabled, [&](auto& weak) {
    const auto action = weak.lock();
    return action && std::ranges::find(action->settings.keys, key) != action->settings.keys.end();
  });
}

bool InputActions::AreAnyPressed() const {
  return std::ranges::any_of(_enabled, [](auto& weak) {
    const auto action = weak.lock();
    return action && action->isPressed;
  });
}

void InputActions::Update() {
  auto& queue = Engine::InputQueue::Current();
  const int frame = Engine::FrameLoop::Current().Time().frame;
  const auto isKey = [](auto& event) { return std::holds_alternative<Engine::KeyInput>(event); };
  const bool isAnyDown = std::ranges::any_of(_enabled, [&](auto& weak) {
    const auto action = weak.lock();
    return action && std::ranges::any_of(action->settings.keys, [&](Key key) { return queue.IsDown(key); });
  });
  // AreHeard comes last, so the isInFront callback is asked only when some key matters.
  const bool isHeard = (isAnyDown || std::ranges::any_of(queue.Events(), isKey)) && AreHeard();
  const auto wentDown = [&](Key key) {  // and perhaps up again, in the same frame
    return std::ranges::any_of(queue.Events(), [&](auto& event) {
      auto* input = std::get_if<Engine::KeyInput>(&event);
      // Repeats of a held key are no new press.
      return input && input->key == key && input->down && !input->repeated;
    });
  };
  const auto keepNews = [frame, hadTurn = !Turn::IsOver(&_world)](int& changedIn) {  // what scripts couldn't see yet
    // If scripts had no turn, a press noted in frame 7 is moved to 8 when frame 8 updates, and so
    // on until they get one.
    if (!hadTurn && changedIn == frame - 1) changedIn = frame;
  };
  for (auto& weak : _enabled) {
    auto action = weak.lock();
    if (!action) continue;
    keepNews(action->pressedIn);
    keepNews(action->releasedIn);
    const auto& keys = action->settings.keys;
    const bool isNew = isHeard && std::ranges::any_of(keys, wentDown);
    const bool isHeld = isHeard && std::ranges::any_of(keys, [&](Key key) { return queue.IsDown(key); });
    // Stays true only while the old press lasts; once cleared here, only SetEnabled sets it again.
    action->isWaiting = action->isWaiting && isHeld && !isNew;
    const bool isDown = isHeld && !action->isWaiting;
    // A tap that goes down and up within frame 20 sets both pressedIn and releasedIn to 20 and
    // leaves isPressed false, so short taps aren't lost.
    if (!action->isPressed && (isDown || isNew)) action->pressedIn = frame;
    // When the world is no longer heard, isDown is false, so held actions are released here too.
    if (!isDown && (action->isPressed || isNew)) action->releasedIn = frame;
    action->isPressed = isDown;
  }
}

}  // namespace Vaziza::Lua
