/*
 * Runs the scripts that hang on nodes, and those behind shared data, through the native Lua calls.
 * Property values are first brought into the order the script declares; Bind then makes the native
 * object, WorldConstructor pushes values and globals and runs the text, and Call reaches the
 * script's functions afterwards. The handle _self ties these steps together: Bind sets it, Dispose
 * clears it, and without it calls into the script do nothing.
 */
#include "scripting/LuaBehaviour.h"

#include "core/Log.h"
#include "engine/scene/Collider.h"
#include "engine/ui/VisualElement.h"
#include "scripting/Collision.h"
#include "scripting/Turn.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

COMPONENT_CLASS(LuaBehaviour);

bool LuaProperty::IsBinding() const {
  auto *kind = ManagedType(), *element = FindKindNamed("VisualElement");
  return kind && element && kind->Is(*element);
}

const LuaProperty* LuaScript::GetProperty(std::string_view name) const {
  for (auto& property : Properties) {
    if (property->Name == name) return property.get();
  }
  return nullptr;
}

const LuaAttribute* FindAttribute(std::span<const LuaAttribute> attributes, std::string_view name) {
  auto found = std::ranges::find(attributes, name, &LuaAttribute::Name);
  return found == attributes.end() ? nullptr : &*found;
}

SerializedPropertyValue SerializedPropertyValue::Create(Ref<const LuaProperty> property, const std::any& value) {
  auto made = property->IsBinding() ? nullptr : LuaPropertyValue::Create(property->TypeCode, value);
  return {std::move(property), std::move(made)};
}

// Order and number come from the script, so value i belongs to property i. Matching goes by the
// property object itself, not its name. With speed and target declared and only target given, the
// result is speed's default, then the given target. A given entry without a value yields to the
// default, too.
std::vector<SerializedPropertyValue> FillIn(const LuaScript& script, std::vector<SerializedPropertyValue> given) {
  std::vector<SerializedPropertyValue> all;
  for (auto& property : script.Properties) {
    auto found = std::ranges::find(given, property, &SerializedPropertyValue::Property);
    all.push_back(found != given.end() && found->Value ? *found
                                                       : SerializedPropertyValue{property, property->DefaultValue});
  }
  return all;
}

namespace {

// Each entry takes one place on the stack, nil if it has no value, because the script's first line
// takes them by position. An element that isn't found is logged and pushed all the same.
int PushValues(State* state, const std::vector<SerializedPropertyValue>& values, const LuaScript& script,
               const Ref<Engine::VisualElement>& view) {
  for (auto& [property, value] : values) {
    if (view && property->IsBinding()) {
      auto element = view->Q(property->Name);
      if (!element) {
        Log::Error("Could not find ui element for binding: {} in script: {}.  Ensure that the variable name in the lua "
                   "script matches the name in the uxml file.", property->Name, script.Name);
      }
      Convert<Ref<Engine::VisualElement>>::Push(state, element);
    } else if (value) {
      value->PushLuaValue(state);
    } else {
      lm_Lua_PushNil(state);
    }
  }
  return int(values.size());
}

template <class T>
int PushGlobal(State* state, const char* name, const T& value) {
  lm_Lua_PushString(state, name);
  Convert<T>::Push(state, value);
  return 1;
}

}  // namespace

LuaBehaviour::LuaBehaviour(Ref<const LuaScript> script, std::vector<SerializedPropertyValue> properties,
                           UIOutputType output)
    : _script(std::move(script)),
      _properties{_script ? FillIn(*_script, std::move(properties)) : std::move(properties)}, _output(output) {}

LuaBehaviour::~LuaBehaviour() = default;

LuaBehaviour::Values LuaBehaviour::Values::In(const Engine::Copies& copies) const {
  Values copy = *this;
  for (auto& [property, value] : copy) {
    if (auto changed = value ? value->In(copies) : nullptr) value = changed;
  }
  return copy;
}

void LuaBehaviour::ReadFields(Engine::ComponentFields& fields) {
  NetworkBehaviour::ReadFields(fields);
  fields.Keep(_script, _properties, _output);
}

void LuaBehaviour::OnTouched(const Engine::Touch& touch) {
  if (touch.phase == Engine::Touch::Phase::Continue && Turn::IsOver(World())) return;
  auto first = touch.isTrigger ? SpecialMethod::TriggerBegin : SpecialMethod::CollisionBegin;
  // Rests on SpecialMethod having the methods of each group in a row and in the order of
  // Touch::Phase: a phase of value 1 gives the method right after the first.
  auto method = SpecialMethod(int(first) + int(touch.phase));
  if (touch.isTrigger) return Call(method, touch.other);
  if (StateFor(method)) Call(method, std::make_shared<Collision>(touch));
}

void LuaBehaviour::Bind(WorldScene& scene) {
  NetworkBehaviour::Bind(scene);
  auto& world = scene.World();
  _vm = world.VM();
  auto code = TypeCode();
  if (_script) _vm->RegisterScriptType(_script);
  // Without a script, or if the script's code is that of a known kind, the native object goes by
  // LuaBehaviour's own code.
  if (!code || FindKind(code)) code = KindFor<LuaBehaviour>.Code();
  _self = world.GetObjects().Add(RefTo(this), [&](int64_t id) {
    return lm_GameClient_CreateBehaviour(_vm->Unmanaged(), code, id, NetworkId, scene.Id(), IsActive());
  });
}

void LuaBehaviour::Dispose() {
  auto* world = World();
  NetworkBehaviour::Dispose();
  if (auto* self = std::exchange(_self, nullptr); world) world->GetObjects().Forget(self);
  if (auto view = std::exchange(_view, nullptr)) view->RemoveFromHierarchy();
}

void LuaBehaviour::WorldConstructor() {
  if (_isRunning || !_script || _script->Type == LuaScriptType::Server || _vm->IsDisposed()) return;
  _isRunning = true;
  auto& world = *World();
  // The view has to be there before the values are pushed, since bindings look up their elements
  // in it.
  if (_script->Type == LuaScriptType::UI) CreateView();
  auto* state = _vm->Unmanaged();
  int properties = PushValues(state, _properties, *_script, _view);
  // C++ leaves open which operand of + runs first, but each call pushes a whole pair, so name and
  // value stay together. The count is of pairs: 5, or 6 with a view.
  int globals = PushGlobal(state, "client", &world) + PushGlobal(state, "game", &world) +
                PushGlobal(state, "_gameObject", &Owner()) + PushGlobal(state, "_transform", Transform{&Owner()}) +
                PushGlobal(state, "scene", Scene());
  if (_view) globals += PushGlobal(state, "view", _view);
  // The byte code only points into the script's text and name; this reference keeps both alive
  // during the run.
  auto script = _script;
  auto code = script->GetByteCode();
  _hasLoaded = lm_GameClient_RunBehaviour(state, _self, &code, globals, properties);
  HearTouches();  // its functions for them may come later
}

void LuaBehaviour::CreateView() {
  auto& world = *World();
  auto& create = Scene()->CreateView ? Scene()->CreateView : world.Global().CreateView;
  if (!create) return;
  _view = create(_script->Name);
  if (_view && !IsActive()) _view->SetDisplay(false);
  if (_view && world.ShowView) world.ShowView(*this);
}

void LuaBehaviour::WorldOnEnable() {
  if (_view) _view->SetDisplay(true);
  Call(SpecialMethod::Enable);
}

void LuaBehaviour::WorldOnDisable() {
  // The script hears of it while its view still shows, just as WorldOnEnable shows the view before
  // it calls the script.
  Call(SpecialMethod::Disable);
  if (_view) _view->SetDisplay(false);
}

void LuaBehaviour::WorldOnDestroy() { Call(SpecialMethod::Destroy); }

void LuaBehaviour::Call(SpecialMethod method) {
  // _self is asked first: Bind sets _vm before it, so where there is a _self there is a _vm.
  if (_self && !_vm->IsDisposed()) lm_GameClient_CallBehaviourSpecialMethod(_vm->Unmanaged(), _self, int(method), 0);
}

bool LuaBehaviour::CallFunction(const std::string& name) {
  return _self && !_vm->IsDisposed() && lm_GameClient_CallBehaviourFunction(_vm->Unmanaged(), _self, name.c_str());
}

// Null also if the script lacks the function. The Call with an argument asks here before it
// pushes, so that nothing is left on the stack for a function that isn't there.
State* LuaBehaviour::StateFor(SpecialMethod method) const {
  return _self && !_vm->IsDisposed() && lm_GameClient_DoesBehaviourHaveSpecialMethod(_self, int(method))
             ? _vm->Unmanaged()
             : nullptr;
}

// ---- Shared data

LuaScriptableObject::LuaScriptableObject(std::string name, Ref<const LuaScript> script,
                                         std::vector<SerializedPropertyValue> properties, uint32_t networkId)
    : _name(std::move(name)), _script(std::move(script)),
      _properties(_script ? FillIn(*_script, std::move(properties)) : std::move(properties)), _networkId(networkId) {}

void LuaScriptableObject::CreateInstance(ScriptWorld& world) {
  if (!_script) {
    Log::Error("{} has null script", _name);
    return;
  }
  world.VM()->RegisterScriptType(_script);
  auto code = _script->TypeCode();
  if (FindKind(code)) code = KindFor<LuaScriptableObject>.Code();
  _self = world.GetObjects().Add(RefTo(this), [&](int64_t id) {
    return lm_GameClient_CreateScriptableObject(world.GetState(), code, id, _networkId);
  });
}

void LuaScriptableObject::Initialize(ScriptWorld& world) {
  if (!_self) return;
  auto* state = world.GetState();
  // A _self means that CreateInstance found a script, so _script can be followed here. With no
  // view, a binding that has no value becomes nil.
  int properties = PushValues(state, _properties, *_script, nullptr);
  int globals = PushGlobal(state, "client", &world) + PushGlobal(state, "game", &world);
  auto code = _script->GetByteCode();
  lm_GameClient_RunScriptableObject(state, _self, &code, globals, properties);
}

// Takes the type from stack index 1 and pushes one result. Only the active scene's CreateView is
// asked; if script, scene or function is missing, a null view is pushed.
int32_t NewScriptView(State* state) {
  auto& world = ScriptWorld::Of(state);
  auto code = lm_Lua_ToTypeCode(state, 1);
  auto* scene = world.Active();
  Ref<Engine::VisualElement> view;
  Guarded([&] {
    if (auto script = world.VM()->FindScriptType(code); script && scene && scene->CreateView) {
      view = scene->CreateView(script->Name);
    }
  });
  Convert<Ref<Engine::VisualElement>>::Push(state, view);
  return 1;
}

}  // namespace Vaziza::Lua
