#pragma once
#include "base/Curve.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// The value of a script's property: anything that can be pushed.
//
//   LuaPropertyValue::Of(5.0);  LuaPropertyValue::Of(Engine::Handle(&node));  LuaPropertyValue::Of(std::vector{a, b});
class LuaPropertyValue {
 public:
  virtual ~LuaPropertyValue() = default;
  virtual int PushLuaValue(State* state) const = 0;  // returns 1
  // What the world's files hand over. Objects that the value leads to, for scripts that have to begin before this one.
  template <class T>
  static Ref<const LuaPropertyValue> Of(T value);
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
  const T Value;
};

template <class T>
Ref<const LuaPropertyValue> LuaPropertyValue::Of(T value) {
  return std::make_shared<LuaPropertyValueOf<T>>(std::move(value));
}

}  // namespace Vaziza::Lua
