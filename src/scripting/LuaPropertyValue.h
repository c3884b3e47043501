#pragma once
#include "base/Curve.h"
#include "engine/scene/ComponentClass.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

class LuaScriptableObject;

// The value of a script's property: anything that can be pushed.
//
//   LuaPropertyValue::Of(5.0);  LuaPropertyValue::Of(Engine::Handle(&node));  LuaPropertyValue::Of(std::vector{a, b});
class LuaPropertyValue {
 public:
  virtual ~LuaPropertyValue() = default;
  virtual int PushLuaValue(State* state) const = 0;  // returns 1
  // As a copy of the tree has it: what led into the original leads into the copy. Null: nothing changes.
  virtual Ref<const LuaPropertyValue> In(const Engine::Copies&) const { return nullptr; }
  virtual void ForEachShared(const std::function<void(const Ref<LuaScriptableObject>&)>&) const {}

  template <class T>
  static Ref<const LuaPropertyValue> Of(T value);

  // For files, which know a type only by its name (FindKindNamed): a plain value by its bytes; the node itself, its
  // place, or the component or script of that type on it; a list.
  static Ref<const LuaPropertyValue> OfBytes(const Kind& kind, std::vector<uint8_t> bytes);
  static Ref<const LuaPropertyValue> OfNode(TypeArgument type, Engine::Handle<Engine::Node> node);
  static Ref<const LuaPropertyValue> OfList(std::vector<Ref<const LuaPropertyValue>> values);
};

template <class T>
class LuaPropertyValueOf final : public LuaPropertyValue {
 public:
  explicit LuaPropertyValueOf(T value) : Value(std::move(value)) {}
  int PushLuaValue(State* state) const override {
    // Scripts change these in place; the default belongs to all.
    if constexpr (std::same_as<T, Ref<AnimationCurve>> || std::same_as<T, Ref<Gradient>>) {
      return Convert<T>::Push(state, Value ? std::make_shared<typename T::element_type>(*Value) : nullptr);
    } else {
      return Convert<T>::Push(state, Value);
    }
  }
  Ref<const LuaPropertyValue> In(const Engine::Copies& copies) const override {
    if constexpr (requires { copies.Of(Value); }) {
      return Of(copies.Of(Value));
    } else if constexpr (requires { copies.Of(Value.front()); }) {
      T copy;
      for (auto& one : Value) copy.push_back(copies.Of(one));
      return Of(std::move(copy));
    }
    return nullptr;
  }
  void ForEachShared(const std::function<void(const Ref<LuaScriptableObject>&)>& call) const override {
    if constexpr (std::same_as<T, Ref<LuaScriptableObject>>) {
      call(Value);
    } else if constexpr (std::same_as<T, std::vector<Ref<LuaScriptableObject>>>) {
      for (auto& one : Value) call(one);
    }
  }
  const T Value;
};

template <class T>
Ref<const LuaPropertyValue> LuaPropertyValue::Of(T value) {
  return std::make_shared<LuaPropertyValueOf<T>>(std::move(value));
}

}  // namespace Vaziza::Lua
