/*
 * Holds the values that script properties can have: plain ones, curves, references to objects,
 * things in the scene, and lists of these. A value enters as std::any, Make picks the class for
 * its kind, and it leaves onto the Lua stack, as a raw value again or, for some kinds, as source
 * text. Lists pass pushing, cloning and copying on to their elements, so nested lists work by
 * recursion. Scene values keep only a handle and look up the component at each read.
 */
#include "scripting/LuaPropertyValue.h"

#include "base/PlaneEquation.h"
#include "engine/animation/Animator.h"
#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"

namespace Vaziza::Lua {

namespace {

using Values = std::vector<Ref<LuaPropertyValue>>;

// --- Source text

std::string Escape(std::string_view text) {
  // The two strings pair up by position: a tab is at index 2 of special, and letters has a t
  // there, so it is written as \t.
  constexpr std::string_view special = "\a\b\t\n\v\f\r\"'\\", letters = "abtnvfr\"'\\";
  std::string escaped;
  for (char c : text) {
    if (auto found = special.find(c); found != special.npos) (escaped += '\\') += letters[found];
    else escaped += c;
  }
  return escaped;
}

struct Texts {
  std::string lua = "nil", cSharp = "default";
};

// "Vector3.new(1, 2.5, 0)" and "new Vector3(1f, 2.5f, 0f)"
Texts CallWith(std::string_view type, std::initializer_list<float> numbers) {
  std::string lua, cSharp;
  for (float number : numbers) {
    // Seven significant digits hide what a float can't hold exactly: 0.1f is written as 0.1, not
    // 0.10000000149.
    const auto text = fmt::format("{:.7G}", number);
    lua += (lua.empty() ? "" : ", ") + text;
    cSharp += (cSharp.empty() ? "" : ", ") + text + "f";
  }
  return {fmt::format("{}.new({})", type, lua), fmt::format("new {}({})", type, cSharp)};
}

Texts TextsOf(bool value) { return {value ? "true" : "false", value ? "true" : "false"}; }
Texts TextsOf(double value) {
  const auto text = fmt::format("{}", value);
  return {text, text};
}
Texts TextsOf(const std::string& value) {
  const auto plain = Replace(Replace(value, "\\[", "["), "\\]", "]");  // some write brackets so, as patterns have them
  // For \[a\] the Lua text is "\\[a\\]", with each backslash doubled, and the C# text is "[a]".
  return {'"' + Escape(value) + '"', '"' + Escape(plain) + '"'};
}
Texts TextsOf(LayerMask value) { return {fmt::format("\"{}\"", value.value)}; }
Texts TextsOf(Vector2 v) { return CallWith("Vector2", {v.x, v.y}); }
Texts TextsOf(Vector3 v) { return CallWith("Vector3", {v.x, v.y, v.z}); }
Texts TextsOf(Vector4 v) { return CallWith("Vector4", {v.x, v.y, v.z, v.w}); }
Texts TextsOf(Quaternion q) { return CallWith("Quaternion", {q.x, q.y, q.z, q.w}); }
Texts TextsOf(Color c) { return CallWith("Color", {c.r, c.g, c.b, c.a}); }
Texts TextsOf(const Rect& r) {
  return {CallWith("Rect", {r.x, r.y, r.width, r.height}).lua,
          fmt::format("new Rect({:.7G}, {:.7G},{:.7G},{:.7G})", r.x, r.y, r.width, r.height)};
}
Texts TextsOf(const Bounds& bounds) {
  const auto center = TextsOf(bounds.center), size = TextsOf(bounds.Size());
  return {fmt::format("Bounds.new({}, {})", center.lua, size.lua),
          fmt::format("new Bounds({}, {})", center.cSharp, size.cSharp)};
}
Texts TextsOf(const PlaneEquation& plane) {
  const auto normal = TextsOf(plane.normal);
  return {fmt::format("Plane.new({}, {:.7G})", normal.lua, plane.distance),
          fmt::format("new Plane({}, {:.7G})", normal.cSharp, plane.distance)};
}
// PlainValue needs a TextsOf for each type it holds. This one has no source form, so the defaults
// of Texts stand.
Texts TextsOf(const Engine::AnimatorStateInfo&) { return {}; }

// --- Kinds of values

template <class T>
class PlainValue final : public LuaPropertyValue {
 public:
  explicit PlainValue(const std::any& value) { SetRawValue(value); }
  int PushLuaValue(State* state) const override { return Convert<T>::Push(state, _value); }
  Ref<LuaPropertyValue> Clone() const override { return std::make_shared<PlainValue>(*this); }
  std::any RawValue() const override { return _value; }
  void SetRawValue(const std::any& value) override {
    // any_cast takes the exact type only: an int 5 given to a number property, which holds a
    // double, counts as none and gives 0.
    auto* given = std::any_cast<T>(&value);
    if (given) _value = *given;
    else if constexpr (std::same_as<T, LayerMask>) _value = {-1};  // all layers
    else _value = T();
  }
  std::string ToLua() const override { return TextsOf(_value).lua; }
  std::string ToCSharp() const override { return TextsOf(_value).cSharp; }

 private:
  T _value{};
};

// The pointer is const and filled from the start, so it is never null. Values are copied into it,
// which keeps the curve handed in, and that of a clone, apart from this one. RawValue does hand
// out the pointer itself, so changes made through it show here.
template <CurveType T>
class CurveValue final : public LuaPropertyValue {
 public:
  explicit CurveValue(const std::any& value) { SetRawValue(value); }
  // Scripts change these in place; the default belongs to all.
  int PushLuaValue(State* state) const override { return Convert<Ref<T>>::Push(state, std::make_shared<T>(*_value)); }
  Ref<LuaPropertyValue> Clone() const override { return std::make_shared<CurveValue>(RawValue()); }
  std::any RawValue() const override { return _value; }
  void SetRawValue(const std::any& value) override {
    auto* given = std::any_cast<Ref<T>>(&value);
    // Another type throws, but an empty value or a null curve leaves the present contents.
    if (!given && value.has_value()) throw Error("that is no " + KindFor<T>.Name());
    if (given && *given) *_value = **given;
  }

 private:
  const Ref<T> _value = std::make_shared<T>();
};

class AssetValue final : public LuaPropertyValue {
 public:
  AssetValue(const Kind& kind, const std::any& value) : _kind(kind) { SetRawValue(value); }
  int PushLuaValue(State* state) const override {
    ScriptWorld::Of(state).GetObjects().Push(state, _value);
    return 1;
  }
  Ref<LuaPropertyValue> Clone() const override { return std::make_shared<AssetValue>(*this); }
  std::any RawValue() const override { return _value; }
  void SetRawValue(const std::any& value) override {
    auto* given = std::any_cast<Reference>(&value);
    // An object of a kind derived from _kind passes, too; no object or an unrelated one leaves an
    // empty reference.
    _value = given && given->object && Objects::KindOf(*given).Is(_kind) ? *given : Reference();
  }

 private:
  const Kind& _kind;
  Reference _value;
};

// A node stands for what it has of that type. Files are read before all components are there.
class SceneValue final : public LuaPropertyValue {
 public:
  SceneValue(TypeArgument type, const std::any& value) : _type(type) { SetRawValue(value); }
  int PushLuaValue(State* state) const override { return Convert<SceneObject>::Push(state, Find()); }
  Ref<LuaPropertyValue> Clone() const override { return std::make_shared<SceneValue>(*this); }
  std::any RawValue() const override {
    const auto found = Find();
    if (found.component.component) return Engine::Handle<Engine::Object>(found.component.component);
    return Engine::Handle<Engine::Object>(found.node);
  }
  void SetRawValue(const std::any& value) override {
    auto* given = std::any_cast<Engine::Handle<Engine::Object>>(&value);
    _object = given ? *given : nullptr;
    auto* component = dynamic_cast<Engine::Component*>(_object.Get());
    // A component's type is settled, so one of the wrong type is dropped here. A node is kept
    // unchecked, since the component it stands for may come later.
    if (component && !IsOfType({&component->Owner(), component}, _type)) _object = nullptr;
  }
  Ref<LuaPropertyValue> In(const Engine::Copies& copies) const override {
    return std::make_shared<SceneValue>(_type, copies.Of(_object));
  }

 private:
  SceneObject Find() const {
    auto* object = _object.Get();
    if (auto* component = dynamic_cast<Engine::Component*>(object)) {
      return {{&component->Owner(), component}, &component->Owner()};
    }
    auto* node = dynamic_cast<Engine::Node*>(object);
    if (!node || _type.kind == &KindFor<Engine::Node>) return {{}, node};
    // While the node has no such component the value reads as nothing, but _object keeps the node,
    // so a later read may find one.
    const auto found = FindComponents(*node, _type, Where::Here, true, 1);
    return found.empty() ? SceneObject() : SceneObject{found.front(), node};
  }

  TypeArgument _type;
  Engine::Handle<Engine::Object> _object;
};

class ListValue final : public LuaPropertyValue {
 public:
  ListValue(uint64_t elementCode, Values values) : _elementCode(elementCode), _values(std::move(values)) {}
  int PushLuaValue(State* state) const override {
    lm_Lua_NewTable(state);
    for (double i = 1; auto& value : _values) {
      // Lua counts from 1. With key and value pushed, the table is third from the top, hence -3
      // below; SetTable takes both off, and the table is on top again for the next round.
      lm_Lua_PushNumber(state, i++);
      value->PushLuaValue(state);
      lm_Lua_SetTable(state, -3);
    }
    return 1;
  }
  Ref<LuaPropertyValue> Clone() const override {
    auto values = _values;
    // Copying the vector only shares the elements, so each is cloned in turn.
    for (auto& value : values) value = value->Clone();
    return std::make_shared<ListValue>(_elementCode, std::move(values));
  }
  std::any RawValue() const override {
    std::vector<std::any> raw;
    for (auto& value : _values) raw.push_back(value->RawValue());
    return raw;
  }
  void SetRawValue(const std::any& value) override {
    // Built aside and moved in at the end: if an element throws, the old list stays as it was.
    // What is no list gives an empty one.
    Values values;
    if (auto* raw = std::any_cast<std::vector<std::any>>(&value)) {
      for (auto& one : *raw) {
        if (auto made = Create(_elementCode, one)) values.push_back(std::move(made));
      }
    }
    _values = std::move(values);
  }
  std::string ToLua() const override {
    std::string text = "{";
    // The last element has a comma after it, too, which Lua allows: {true,false,}.
    for (auto& value : _values) text += value->ToLua() + ",";
    return text + "}";
  }
  Ref<LuaPropertyValue> In(const Engine::Copies& copies) const override {
    auto values = _values;
    for (auto& value : values) {
      if (auto changed = value->In(copies)) value = std::move(changed);
    }
    return std::make_shared<ListValue>(_elementCode, std::move(values));
  }

 private:
  uint64_t _elementCode;
  Values _values;
};

template <class T>
Ref<LuaPropertyValue> MakeOne(const std::any& value) {
  if constexpr (CurveType<T>) {
    return std::make_shared<CurveValue<T>>(value);
  } else {
    // For struct types even an empty value throws here, while SetRawValue on a finished PlainValue
    // falls back to a default.
    if (StructType<T> && !std::any_cast<T>(&value)) throw Error("that is no " + KindFor<T>.Name());
    return std::make_shared<PlainValue<T>>(value);
  }
}

using Factory = Ref<LuaPropertyValue> (*)(const std::any&);
// Looked up by the address of the kind, so derived kinds don't match. A new plain type needs a
// TextsOf as well as its line here.
const std::map<const Kind*, Factory> Factories{
    {&BooleanKind, &MakeOne<bool>},
    {&NumberKind, &MakeOne<double>},
    {&TextKind, &MakeOne<std::string>},
    {&KindFor<LayerMask>, &MakeOne<LayerMask>},
    {&KindFor<Vector2>, &MakeOne<Vector2>},
    {&KindFor<Vector3>, &MakeOne<Vector3>},
    {&KindFor<Vector4>, &MakeOne<Vector4>},
    {&KindFor<Quaternion>, &MakeOne<Quaternion>},
    {&KindFor<Color>, &MakeOne<Color>},
    {&KindFor<Rect>, &MakeOne<Rect>},
    {&KindFor<Bounds>, &MakeOne<Bounds>},
    {&KindFor<PlaneEquation>, &MakeOne<PlaneEquation>},
    {&KindFor<Engine::AnimatorStateInfo>, &MakeOne<Engine::AnimatorStateInfo>},
    {&KindFor<AnimationCurve>, &MakeOne<AnimationCurve>},
    {&KindFor<Gradient>, &MakeOne<Gradient>},
};

bool StandsInScene(const Kind& kind) {
  return kind.Is(KindFor<Engine::Component>) || &kind == &KindFor<Engine::Node>;  // places are components, too
}

bool CanBeStored(const Kind& kind) {
  // A list can be stored if its element can; a list of lists is followed down to the innermost
  // kind.
  if (kind.form == Kind::Form::List) return CanBeStored(*kind.element);
  auto* entry = TypeEntry::Find(kind);
  return Factories.contains(&kind) || (entry && entry->isStored);
}

}  // namespace

// Doesn't ask whether properties can be of that kind; Create does so before it calls this. What is
// neither in Factories, a list nor part of the scene is taken for a reference to an object.
Ref<LuaPropertyValue> LuaPropertyValue::Make(const Kind& kind, const std::any& value) {
  if (auto found = Factories.find(&kind); found != Factories.end()) return found->second(value);
  Ref<LuaPropertyValue> made;
  if (kind.form == Kind::Form::List) made = std::make_shared<ListValue>(kind.element->Code(), Values());
  else if (StandsInScene(kind)) made = std::make_shared<SceneValue>(TypeArgument{kind.Code(), &kind}, std::any());
  else made = std::make_shared<AssetValue>(kind, std::any());
  made->SetRawValue(value);
  return made;
}

Ref<LuaPropertyValue> LuaPropertyValue::Create(uint64_t typeCode, const std::any& value) {
  auto* kind = FindKind(typeCode);
  return kind && CanBeStored(*kind) ? Make(*kind, value) : nullptr;
}

Ref<LuaPropertyValue> LuaPropertyValue::OfNode(TypeArgument type, Engine::Handle<Engine::Node> node) {
  // SetRawValue looks for exactly a handle to an Object, so the node's handle is turned into one;
  // as a handle to a Node it would count as none.
  return std::make_shared<SceneValue>(type, Raw<Engine::Handle<Engine::Node>>::From(node));
}
// No element may be null, as the list's methods follow them unchecked.
Ref<LuaPropertyValue> LuaPropertyValue::OfList(uint64_t elementCode, Values values) {
  return std::make_shared<ListValue>(elementCode, std::move(values));
}

// "Vector3[]" loses its last two characters and gets the code of "List<Vector3>". A name without a
// kind, such as another script's, gets the code of the name itself, just as LuaScript::TypeCode
// makes it.
uint64_t DeclaredTypeCode(const std::string& type) {
  const bool isList = type.ends_with("[]");
  const auto name = isList ? type.substr(0, type.size() - 2) : type;
  auto* kind = FindKindNamed(name);
  if (isList) return lm_Lua_GetTypeCode(fmt::format("List<{}>", kind ? kind->Name() : name).c_str());
  return kind ? kind->Code() : lm_Lua_GetTypeCode(name.c_str());
}

}  // namespace Vaziza::Lua
