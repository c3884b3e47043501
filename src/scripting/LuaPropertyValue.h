#pragma once
#include "base/Curve.h"
#include "engine/scene/ComponentClass.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// What a property holds, as its type has it. Raw<T> makes it from a T, and takes it as one if it is exactly that.
//   truths, numbers, texts     bool, double, std::string
//   plain values               Vector3
//   curves, gradients          Ref<AnimationCurve>
//   nodes, components          Engine::Handle<Engine::Object>
//   all other objects          Reference
//   lists                      std::vector<std::any>
template <class T>
struct Raw {
  static std::any From(T value) { return value; }
  static T As(const std::any& raw) {
    auto* value = std::any_cast<T>(&raw);
    return value ? *value : T();
  }
};

// The value of a script's property. Several scripts may have the same one: who edits it changes a clone.
//
//   auto place = LuaPropertyValue::Of(Vector3{1, 2, 3});
//   place->ToLua();  // "Vector3.new(1, 2, 3)"
class LuaPropertyValue {
 public:
  virtual ~LuaPropertyValue() = default;
  virtual int PushLuaValue(State* state) const = 0;  // returns 1
  virtual Ref<LuaPropertyValue> Clone() const = 0;   // with a curve or a list of its own; objects are the same

  virtual std::any RawValue() const = 0;
  virtual void SetRawValue(const std::any& value) = 0;  // what is of another type counts as none

  // As source text, for those who write values into code.
  virtual std::string ToLua() const { return "nil"; }
  virtual std::string ToCSharp() const { return "default"; }

  // As a copy of the tree has it: what led into the original leads into the copy. Null: nothing changes.
  virtual Ref<LuaPropertyValue> In(const Engine::Copies&) const { return nullptr; }

  template <class T>
  static Ref<LuaPropertyValue> Of(T value) {
    return Make(Convert<T>::GetKind(), Raw<T>::From(std::move(value)));
  }
  // Null: properties can't be of that type. A plain value or a curve has to be of it; what else isn't, counts as none.
  static Ref<LuaPropertyValue> Create(uint64_t typeCode, const std::any& value);

  // For files, which know a type only by its name: the node itself, its place, or the component or script of that type
  // that it will have.
  static Ref<LuaPropertyValue> OfNode(TypeArgument type, Engine::Handle<Engine::Node> node);
  static Ref<LuaPropertyValue> OfList(uint64_t elementCode, std::vector<Ref<LuaPropertyValue>> values);

 private:
  static Ref<LuaPropertyValue> Make(const Kind& kind, const std::any& value);
};

// The code of a type as scripts declare it: "number", "Vector3", "Vector3[]", or the name of another script.
uint64_t DeclaredTypeCode(const std::string& type);

template <class T>
concept CurveType = std::same_as<T, AnimationCurve> || std::same_as<T, Gradient>;

template <class T>
  requires(!CurveType<T>)
struct Raw<std::shared_ptr<T>> {
  static std::any From(const Ref<T>& value) {
    return RefTo(value.get(), std::const_pointer_cast<std::remove_const_t<T>>(value));
  }
  static Ref<T> As(const std::any& raw) {
    auto* value = std::any_cast<Reference>(&raw);
    return value && value->kind == &KindFor<T> ? Ref<T>(value->owner, static_cast<T*>(value->object)) : nullptr;
  }
};
template <class T>
struct Raw<Engine::Handle<T>> {
  static std::any From(const Engine::Handle<T>& value) { return Engine::Handle<Engine::Object>(value); }
  static Engine::Handle<T> As(const std::any& raw) {
    auto* value = std::any_cast<Engine::Handle<Engine::Object>>(&raw);
    auto* object = value ? value->Get() : nullptr;
    return object && typeid(*object) == typeid(T) ? static_cast<T*>(object) : nullptr;
  }
};
template <class T>
struct Raw<std::vector<T>> {
  static std::any From(const std::vector<T>& values) {
    std::vector<std::any> raw;
    for (const auto& value : values) raw.push_back(Raw<T>::From(value));
    return raw;
  }
  static std::vector<T> As(const std::any& raw) {
    std::vector<T> list;
    if (auto* values = std::any_cast<std::vector<std::any>>(&raw)) {
      for (auto& value : *values) list.push_back(Raw<T>::As(value));
    }
    return list;
  }
};

}  // namespace Vaziza::Lua
