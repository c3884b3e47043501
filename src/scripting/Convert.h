#pragma once
#include "base/Numbers.h"
#include "engine/scene/Node.h"
#include "scripting/Limits.h"
#include "scripting/ScriptFunction.h"
#include "scripting/ScriptWorld.h"
#include "scripting/SceneKinds.h"

// How values go to scripts and come back. Convert<T> has
//   GetKind()            what a script must give for it, where there are several forms to choose from
//   Get(state, index)    takes what stands there, whatever it is; WrongValue if that cannot be
//   Push(state, value)   returns how many values that was
namespace Vaziza::Lua {

struct WrongValue {};    // the member is not called, and nobody hears of it
struct MissingSelf {};   // "." for ":"
struct NullUse {         // nothing, where something is needed
  const char* message = "Object reference not set to an instance of an object";
};

template <class T>
struct Convert;

template <class T>
concept Convertible = requires(State* state) { Convert<T>::Get(state, 1); };
template <class T>
concept Complete = requires { sizeof(T); };

// A plain value that scripts hold a copy of: Vector3. Its bytes are what they know, so no virtual function, no pointer.
// What only leads to an object, like Transform, says so with a type StandsForObject.
template <class T>
concept StructType = Complete<T> && !requires {
  typename T::StandsForObject;
}
&&std::is_class_v<T>&& std::is_trivially_copyable_v<T>&& std::is_default_constructible_v<T> && !std::is_empty_v<T> &&
    !std::is_polymorphic_v<T>;
template <class T>
concept ObjectType = std::is_class_v<T> && !std::is_const_v<T> && !Convertible<T>;

// ---- Numbers, texts

template <>
struct Convert<bool> {
  static const Kind& GetKind() { return BooleanKind; }
  static bool Get(State* state, int index) { return lm_Lua_ToBoolean(state, index); }
  static int Push(State* state, bool value) { return lm_Lua_PushBoolean(state, value), 1; }
};

template <class T>
  requires std::floating_point<T> || std::integral<T>
struct Convert<T> {
  static const Kind& GetKind() { return NumberKind; }
  static T Get(State* state, int index) {
    double number = lm_Lua_ToNumber(state, index);
    if constexpr (std::floating_point<T>) {
      return static_cast<T>(number);
    } else {
      if constexpr (std::unsigned_integral<T>) {  // -1 has all bits
        if (number < 0) return static_cast<T>(Saturate<std::make_signed_t<T>>(number));
      }
      return Saturate<T>(number);
    }
  }
  static int Push(State* state, T value) { return lm_Lua_PushNumber(state, static_cast<double>(value)), 1; }
};

template <class T>
  requires std::is_enum_v<T>
struct Convert<T> {
  static const Kind& GetKind() { return KindFor<T>; }
  static T Get(State* state, int index) {
    return static_cast<T>(Saturate<int64_t>(Convert<double>::Get(state, index)));
  }
  static int Push(State* state, T value) { return Convert<int64_t>::Push(state, static_cast<int64_t>(value)); }
};

// Whole UTF-8, whatever the script had; empty for nil. Throws if it is too long.
std::string GetText(State* state, int index, int most = Limits::TextLength);

template <>
struct Convert<std::string> {
  static const Kind& GetKind() { return TextKind; }
  static std::string Get(State* state, int index) { return GetText(state, index); }
  static int Push(State* state, std::string_view text) {
    return lm_Lua_PushText(state, text.data(), text.size()), 1;
  }
};
template <>
struct Convert<std::string_view> : Convert<std::string> {};
struct LongText : std::string {};  // for the few members that take more than Limits::TextLength
template <>
struct Convert<LongText> : Convert<std::string> {
  static LongText Get(State* state, int index) { return {GetText(state, index, Limits::LongText)}; }
};
template <>
struct Convert<const char*> {
  static int Push(State* state, const char* text) { return lm_Lua_PushString(state, text), 1; }
};

// What may be nil, where that is not the same as the empty text or 0. An argument that may be left out is an
// std::optional.
template <class T>
struct OrNil : std::optional<T> {
  using std::optional<T>::optional;
};
template <class T>
struct Convert<OrNil<T>> {
  static const Kind& GetKind() { return Convert<T>::GetKind(); }
  static OrNil<T> Get(State* state, int index) {
    return lm_Lua_IsNil(state, index) ? OrNil<T>() : OrNil<T>(Convert<T>::Get(state, index));
  }
  static int Push(State* state, const OrNil<T>& value) {
    return value ? Convert<T>::Push(state, *value) : (lm_Lua_PushNil(state), 1);
  }
};
template <class T>
struct Convert<std::optional<T>> {
  static int Push(State* state, const std::optional<T>& value) {
    return value ? Convert<T>::Push(state, *value) : (lm_Lua_PushNil(state), 1);
  }
};

// ---- Plain values

template <StructType T>
struct Convert<T> {
  static_assert(alignof(T) <= 8);
  static const Kind& GetKind() { return KindFor<T>; }
  static T* At(State* state, int index) {  // in place; valid until a script runs
    Struct* found = nullptr;
    return KindFor<T>.code && lm_Lua_GetStruct(state, index, KindFor<T>.code, &found) ? reinterpret_cast<T*>(found + 1)
                                                                                     : nullptr;
  }
  static T Get(State* state, int index) {
    auto* found = At(state, index);
    if (!found) throw WrongValue();
    return *found;
  }
  static int Push(State* state, const T& value) {
    if (auto* made = lm_Lua_CreateStruct(state, KindFor<T>.code)) new (made + 1) T(value);
    return 1;
  }
};

// ---- Objects

template <class T>
Reference RefTo(T* object, std::shared_ptr<void> owner = nullptr) {
  if (!object) return {};
  using Plain = std::remove_const_t<T>;
  auto* plain = const_cast<Plain*>(object);
  Reference reference{.kind = &KindFor<Plain>, .object = plain, .identity = plain, .owner = std::move(owner)};
  if constexpr (std::is_polymorphic_v<Plain>) {
    reference.identity = dynamic_cast<void*>(plain);
    reference.type = &typeid(*plain);
  }
  if constexpr (std::derived_from<Plain, Engine::Object>) {
    reference.engineObject = plain;
  } else if constexpr (requires { plain->weak_from_this(); }) {
    if (!reference.owner) reference.owner = plain->weak_from_this().lock();
  }
  return reference;
}

template <class T>
  requires std::is_class_v<T>
struct Convert<T*> {
  using Plain = std::remove_const_t<T>;
  static const Kind& GetKind() { return KindFor<Plain>; }
  static T* Get(State* state, int index) {
    return static_cast<T*>(ScriptWorld::Of(state).GetObjects().Get(state, index, KindFor<Plain>));
  }
  static int Push(State* state, T* object) {
    ScriptWorld::Of(state).GetObjects().Push(state, RefTo(object));
    return 1;
  }
};

template <class T>
struct Convert<std::shared_ptr<T>> {
  using Plain = std::remove_const_t<T>;
  static const Kind& GetKind() { return KindFor<Plain>; }
  static Ref<T> Get(State* state, int index) {
    auto& objects = ScriptWorld::Of(state).GetObjects();
    auto* found = static_cast<T*>(objects.Get(state, index, KindFor<Plain>));
    if (!found) return nullptr;
    auto* entry = objects.At(state, index, &KindFor<Plain>);
    return Ref<T>(entry->isPooled ? entry->pooled.lock() : entry->owner, found);
  }
  static int Push(State* state, const Ref<T>& object) {
    ScriptWorld::Of(state).GetObjects().Push(state, RefTo(object.get(), std::const_pointer_cast<Plain>(object)));
    return 1;
  }
};

template <class T>
struct Convert<Engine::Handle<T>> : Convert<T*> {
  static int Push(State* state, const Engine::Handle<T>& object) { return Convert<T*>::Push(state, object.Get()); }
};

template <>
struct Convert<Transform> {
  static const Kind& GetKind() { return KindFor<Transform>; }
  static Transform Get(State* state, int index) {
    return {static_cast<Engine::Node*>(ScriptWorld::Of(state).GetObjects().Get(state, index, KindFor<Transform>))};
  }
  static int Push(State* state, Transform transform) {
    auto reference = RefTo(transform.node);
    reference.kind = &KindFor<Transform>;
    reference.type = nullptr;
    ScriptWorld::Of(state).GetObjects().Push(state, std::move(reference));
    return 1;
  }
};

// Any object that scripts hold, for members that take whatever comes.
struct AnyObject {
  using StandsForObject = void;
  const Objects::Entry* entry = nullptr;
  explicit operator bool() const { return entry != nullptr; }
  template <class T>
  T* As() const {
    return entry ? static_cast<T*>(entry->kind->Cast(entry->object, KindFor<T>)) : nullptr;
  }
};
template <>
inline constinit Kind KindFor<AnyObject>{.name = "Object"};
template <>
struct Convert<AnyObject> {
  static const Kind& GetKind() { return KindFor<AnyObject>; }
  static AnyObject Get(State* state, int index) {
    return {ScriptWorld::Of(state).GetObjects().At(state, index, nullptr)};
  }
  static int Push(State* state, const AnyObject& object) {
    if (!object) return lm_Lua_PushNil(state), 1;
    return lm_Game_PushObjectRef(state, object.entry->reference), 1;
  }
};

// Any component, and what stands for one: the place of a node.
struct AnyComponent {
  using StandsForObject = void;
  Engine::Node* node = nullptr;
  Engine::Component* component = nullptr;  // none for a place
  explicit operator bool() const { return node != nullptr; }
};
template <>
struct Convert<AnyComponent> {
  static const Kind& GetKind() { return KindFor<Engine::Component>; }
  static AnyComponent Get(State* state, int index) {
    if (auto transform = Convert<Transform>::Get(state, index)) return {transform.node};
    auto* component = Convert<Engine::Component*>::Get(state, index);
    return component ? AnyComponent{&component->Owner(), component} : AnyComponent();
  }
  static int Push(State* state, const AnyComponent& any) {
    return any.component ? Convert<Engine::Component*>::Push(state, any.component)
                         : Convert<Transform>::Push(state, {any.node});
  }
};

// A type itself: GetComponent(Camera). Scripts' own classes have a code, too, but no kind of their own.
struct TypeArgument {
  uint64_t code = 0;
  const Kind* kind = nullptr;
};
template <>
struct Convert<TypeArgument> {
  static const Kind& GetKind() { return TypeKind; }
  static TypeArgument Get(State* state, int index) {
    auto code = lm_Lua_ToTypeCode(state, index);
    return {code, FindKind(code)};
  }
  static int Push(State* state, TypeArgument type) { return Convert<double>::Push(state, double(type.code)); }
};

// ---- Lists

template <class T>
const Kind& ListOf() {
  static const Kind kind{.form = Kind::Form::List, .element = &Convert<T>::GetKind()};
  return kind;
}

template <class T, class F>
void ForEachValue(State* state, int index, F take) {  // in the order in which the table is gone through
  int count = 0;
  size_t letters = 0;  // a table holds the same text many times for little
  lm_Lua_PushNil(state);
  while (lm_Lua_Next(state, index)) {
    RequireAtMost(++count, Limits::TableValues, "values in a table");
    auto value = Convert<T>::Get(state, -1);
    if constexpr (std::convertible_to<T, std::string_view>) {
      RequireAtMost(double(letters += value.size()), Limits::LongText, "letters in a table");
    }
    take(std::move(value));
    lm_Lua_Pop(state, 1);
  }
}

template <class T>
struct Convert<std::vector<T>> {
  static const Kind& GetKind() { return ListOf<T>(); }
  static std::vector<T> Get(State* state, int index) {  // every value, whatever its key
    std::vector<T> list;
    ForEachValue<T>(state, index, [&](T value) { list.push_back(std::move(value)); });
    return list;
  }
  static int Push(State* state, std::span<const T> list) {
    RequireAtMost(double(list.size()), Limits::TableValues, "values in a table");
    lm_Lua_NewTable(state);
    for (int i = 0; auto& value : list) {
      lm_Lua_PushNumber(state, ++i);
      Convert<T>::Push(state, value);
      lm_Lua_SetTable(state, -3);
      if (i % 1024 == 0 && lm_Lua_IsOutOfTime(state)) throw Error("a long list takes too much time");
    }
    return 1;
  }
};
template <class T, size_t extent>
struct Convert<std::span<T, extent>> {
  static int Push(State* state, std::span<T, extent> list) {
    return Convert<std::vector<std::remove_const_t<T>>>::Push(state, list);
  }
};

// A list as long as its table says. What lies beyond the values has T's default.
template <class T>
struct Array : std::vector<T> {
  using std::vector<T>::vector;
};
template <class T>
struct Convert<Array<T>> {
  static const Kind& GetKind() { return ListOf<T>(); }
  static Array<T> Get(State* state, int index) {
    auto length = static_cast<size_t>(lm_Lua_ObjLen(state, index));
    Array<T> list;
    ForEachValue<T>(state, index, [&](T value) {
      if (list.size() < length) list.push_back(std::move(value));
    });
    RequireAtMost(double(length), 2 * double(list.size()) + 16, "gaps in a list");  // a table may lie about its length
    list.resize(length);
    return list;
  }
};

// ---- Several results

template <class... T>
struct Convert<std::tuple<T...>> {
  static int Push(State* state, const std::tuple<T...>& values) {
    return std::apply([&](auto&... value) { return (0 + ... + Convert<T>::Push(state, value)); }, values);
  }
};
template <class A, class B>
struct Convert<std::pair<A, B>> {
  static int Push(State* state, const std::pair<A, B>& values) {
    return Convert<A>::Push(state, values.first) + Convert<B>::Push(state, values.second);
  }
};

// ---- Functions of scripts: as an Fn, or for a member that takes one anyway, as an std::function

template <class F>
class Fn;
template <class R, class... A>
class Fn<R(A...)> : public ScriptFunction {
 public:
  using ScriptFunction::ScriptFunction;
  R operator()(A... arguments) const {  // where the call fails, the result is its type's default
    auto* state = GetState();
    if constexpr (std::is_void_v<R>) {
      if (state) Invoke(state, (0 + ... + Convert<std::remove_cvref_t<A>>::Push(state, arguments)), 0);
    } else {
      R result{};
      if (!state || !Invoke(state, (0 + ... + Convert<std::remove_cvref_t<A>>::Push(state, arguments)), 1))
        return result;
      try {
        result = Convert<R>::Get(state, -1);
      } catch (...) {  // a wrong value, or too much of it
      }
      lm_Lua_Pop(state, 1);
      return result;
    }
  }
};
template <class F>
struct Convert<Fn<F>> {
  static const Kind& GetKind() { return FunctionKind; }
  static Fn<F> Get(State* state, int index) { return {state, index}; }
};
template <class R, class... A>
struct Convert<std::function<R(A...)>> {
  static const Kind& GetKind() { return FunctionKind; }
  static std::function<R(A...)> Get(State* state, int index) {
    Fn<R(A...)> function(state, index);
    return function ? std::function<R(A...)>(std::move(function)) : nullptr;
  }
};

// ---- What the client knows otherwise than the world

// A place in the world, where the bound function wants one in the scene.
struct WorldPosition : Vector3 {
  WorldPosition() = default;
  WorldPosition(Vector3 inScene) : Vector3(inScene) {}
};
template <>
struct Convert<WorldPosition> {
  static const Kind& GetKind() { return KindFor<Vector3>; }
  static WorldPosition Get(State* state, int index) {
    return Convert<Vector3>::Get(state, index) + ScriptWorld::Of(state).VirtualOffset;
  }
  static int Push(State* state, const WorldPosition& position) {
    return Convert<Vector3>::Push(state, position - ScriptWorld::Of(state).VirtualOffset);
  }
};
struct WorldRay : Ray {
  WorldRay() = default;
  WorldRay(const Ray& inScene) : Ray(inScene) {}
};
template <>
struct Convert<WorldRay> {
  static const Kind& GetKind() { return KindFor<Ray>; }
  static WorldRay Get(State* state, int index) {
    auto ray = Convert<Ray>::Get(state, index);
    ray.origin += ScriptWorld::Of(state).VirtualOffset;
    return ray;
  }
  static int Push(State* state, WorldRay ray) {
    ray.origin -= ScriptWorld::Of(state).VirtualOffset;
    return Convert<Ray>::Push(state, ray);
  }
};

// The name of a tag or layer: worlds have names of their own for those of the client.
template <int map>
struct WorldName : std::string {
  WorldName() = default;
  WorldName(std::string clientName) : std::string(std::move(clientName)) {}
};
using WorldTag = WorldName<0>;
using WorldLayer = WorldName<1>;
template <int map>
struct Convert<WorldName<map>> {
  static const Kind& GetKind() { return TextKind; }
  static WorldName<map> Get(State* state, int index) { return Names(state).ToClient(GetText(state, index)); }
  static int Push(State* state, const WorldName<map>& name) {
    return Convert<std::string>::Push(state, Names(state).ToWorld(name));
  }

 private:
  static NameMap& Names(State* state) {
    auto& world = ScriptWorld::Of(state);
    return map == 0 ? world.Tags : world.Layers;
  }
};

}  // namespace Vaziza::Lua
