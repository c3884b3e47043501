#pragma once
#include "base/Json.h"
#include "engine/FrameLoop.h"
#include "engine/window/InputQueue.h"
#include "scripting/ScriptWorld.h"

// What a world's scripts hear of the keyboard: only while the world is shown, and never what is typed into a text.
namespace Vaziza::Lua {

class InputActionMap;

// One purpose with the keys for it: one of several, or four for a direction, that are up, down, left and right.
struct InputActionSettings {
  std::string name{}, id{}, expectedControlType{};
  std::vector<Engine::Key> keys{};
  bool wantsInitialStateCheck = false;  // keys count that are down already; those of a direction always do
};

class InputAction {
 public:
  explicit InputAction(InputActionSettings settings = {}) : settings(std::move(settings)) {}
  static Ref<InputAction> Read(const Json& json);  // {"name": "go", "id": "1", "keys": ["w", "s", "a", "d"]}

  InputActionSettings settings;
  std::weak_ptr<InputActionMap> map;
  bool isEnabled = false;
  bool isPressed = false;
  bool isWaiting = false;  // for keys to go up that were down when it was enabled
  int pressedIn = -1, releasedIn = -1;  // frames

  bool IsDirection() const { return settings.keys.size() == 4; }
  Vector2 Direction() const;  // of length 1 at most; of others up while they are pressed
  void Reset();
};

// An action that scripts may have as a property.
struct InputActionReference {
  Ref<InputAction> action{};
};

class InputActionMap : public std::enable_shared_from_this<InputActionMap> {
 public:
  explicit InputActionMap(std::string name) : name(std::move(name)) {}

  const std::string name;
  std::vector<Ref<InputAction>> actions;

  void Add(Ref<InputAction> action);
  Ref<InputAction> Find(std::string_view nameOrId) const;  // none: there is no such action
  Ref<InputActionMap> Clone() const;

  // {"maps": [{"name": "walking", "actions": [...]}]}
  static std::vector<Ref<InputActionMap>> Read(const std::string& json);
  std::string Write() const;
};

// The actions of one world that are enabled.
class InputActions {
 public:
  explicit InputActions(ScriptWorld& world);
  void SetEnabled(const Ref<InputAction>& action, bool isEnabled);
  bool Takes(Engine::Key key) const;  // one of them is waiting for it
  bool AreAnyPressed() const;
  std::function<bool()> isInFront;    // nothing lies over the world; none: nothing ever does

 private:
  void Update();
  bool AreHeard() const;
  ScriptWorld& _world;
  std::vector<std::weak_ptr<InputAction>> _enabled;
  Connection _updating;
};

}  // namespace Vaziza::Lua
