#pragma once
#include "scripting/LuaScript.h"
#include "scripting/WorldBehaviour.h"

namespace Vaziza::Engine {
class VisualElement;
}

namespace Vaziza::Lua {

enum class UIOutputType { None, World, AboveChat, Hud };
ENUM_NAMES(UIOutputType, None, World, AboveChat, Hud)

// Hangs a script on a node.
class LuaBehaviour : public NetworkBehaviour {
 public:
  LuaBehaviour() : LuaBehaviour(nullptr) {}
  explicit LuaBehaviour(Ref<const LuaScript> script, std::vector<SerializedPropertyValue> properties = {},
                        UIOutputType output = UIOutputType::None);
  ~LuaBehaviour() override;

  const Ref<const LuaScript>& Script() const { return _script; }
  uint64_t TypeCode() const { return _script ? _script->TypeCode() : 0; }
  const std::vector<SerializedPropertyValue>& Properties() const { return _properties; }
  UIOutputType UIOutput() const { return _output; }
  const Ref<Engine::VisualElement>& View() const { return _view; }  // of a script of the type UI
  bool IsModule() const { return _script && _script->Type == LuaScriptType::Module; }
  bool IsRunning() const { return _isRunning; }
  bool HasLoaded() const { return _hasLoaded; }  // false if the script's text is none
  bool RunsOnServer() const override { return _script && _script->RunsOnServer(); }
  bool RunsOnClient() const override { return _script && _script->RunsOnClient(); }
  ObjectRef* Reference() const { return _self; }

  void Bind(WorldScene& scene) override;
  void Dispose() override;
  void WorldConstructor() override;  // runs the script, once
  void WorldAwake() override { Call(SpecialMethod::Wake); }
  void WorldStart() override { Call(SpecialMethod::Begin); }
  void WorldOnEnable() override;
  void WorldOnDisable() override;
  void WorldOnDestroy() override;

  bool CallFunction(const std::string& name);  // of the script; false if it has none of that name
  // Calls the script's function for that moment, if it has one.
  void Call(SpecialMethod method);
  template <class T>
  void Call(SpecialMethod method, const T& argument) {
    if (auto* state = StateFor(method)) {
      Convert<T>::Push(state, argument);
      lm_GameClient_CallBehaviourSpecialMethod(state, _self, int(method), 1);
    }
  }

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;
  void OnTouched(const Engine::Touch& touch) override;

 private:
  State* StateFor(SpecialMethod method) const;
  void CreateView();

  struct Values : std::vector<SerializedPropertyValue> {
    Values In(const Engine::Copies& copies) const;
  };

  Ref<const LuaScript> _script;
  Values _properties;  // one for each of the script's
  UIOutputType _output;
  Ref<LuaVM> _vm;
  ObjectRef* _self = nullptr;
  Ref<Engine::VisualElement> _view;
  bool _isRunning = false, _hasLoaded = false;
};

// Data that several scripts share, with a script of its own.
class LuaScriptableObject {
 public:
  LuaScriptableObject(std::string name, Ref<const LuaScript> script,
                      std::vector<SerializedPropertyValue> properties = {}, uint32_t networkId = 0);
  const std::string& Name() const { return _name; }
  const Ref<const LuaScript>& Script() const { return _script; }
  const std::vector<SerializedPropertyValue>& Properties() const { return _properties; }
  uint32_t NetworkId() const { return _networkId; }

  void CreateInstance(ScriptWorld& world);  // what scripts hold of it; Initialize then runs its own
  void Initialize(ScriptWorld& world);

 private:
  std::string _name;
  Ref<const LuaScript> _script;
  std::vector<SerializedPropertyValue> _properties;
  uint32_t _networkId;
  ObjectRef* _self = nullptr;
};

// One value for each property of the script: that of the object, else the default.
std::vector<SerializedPropertyValue> FillIn(const LuaScript& script, std::vector<SerializedPropertyValue> given);

}  // namespace Vaziza::Lua
