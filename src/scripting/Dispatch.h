#pragma once
#include "scripting/Convert.h"

// From the line of a table to a function that scripts can call.
namespace Vaziza::Lua {

enum class SelfForm { None, Read, Change };  // the object stands first on the stack; reading it may fail in silence

struct Overload {
  int (*call)(State* state, int count);  // of values on the stack; returns that of results
  const Kind& (*const* parameters)();   // with self
  int most, least;
  bool hasResult;
  bool isMember;  // of the class, not a function that takes the object
};

// Chooses among the overloads, calls one, and turns what it throws into an error of the script or a line in the log.
int Dispatch(State* state, const char* name, MethodDelegate member, std::span<const Overload> overloads);

inline State* CallingState = nullptr;  // of the script whose call is being carried out
// Calls a function that reads the stack itself. What it throws is one line in the log, and nil.
int CallRaw(State* state, int (*function)(State*));

template <size_t size>
struct Name {
  char text[size];
  constexpr Name(const char (&from)[size]) { std::copy_n(from, size, text); }
};

// ---- What a function takes and gives

template <class R, class... A>
struct Shape {};

template <class Self, class F>
struct ShapeOf : ShapeOf<Self, decltype(+std::declval<F>())> {};  // of a lambda
template <class Self, class R, class... A>
struct ShapeOf<Self, R (*)(A...)> {
  using Type = Shape<R, A...>;
};
template <class Self, class R, class... A>
struct ShapeOf<Self, R (*)(A...) noexcept> : ShapeOf<Self, R (*)(A...)> {};
template <class Self, class C, class R, class... A>
struct ShapeOf<Self, R (C::*)(A...)> {  // of a member of a base, too: scripts may not know that one
  using Type = Shape<R, Self&, A...>;
};
template <class Self, class C, class R, class... A>
struct ShapeOf<Self, R (C::*)(A...) const> : ShapeOf<Self, R (C::*)(A...)> {};
template <class Self, class C, class R, class... A>
struct ShapeOf<Self, R (C::*)(A...) noexcept> : ShapeOf<Self, R (C::*)(A...)> {};
template <class Self, class C, class R, class... A>
struct ShapeOf<Self, R (C::*)(A...) const noexcept> : ShapeOf<Self, R (C::*)(A...)> {};
template <class Self, class C, class V>
  requires(!std::is_function_v<V>)
struct ShapeOf<Self, V C::*> {
  using Type = Shape<const V&, Self&>;
};

// Plain values whose setters and methods do nothing without an object, where others raise an error.
template <class T>
constexpr bool FailsInSilence = false;

template <class T>
constexpr bool IsOrNil = false;
template <class T>
constexpr bool IsOrNil<OrNil<T>> = true;
template <class T>
constexpr bool IsOptional = false;
template <class T>
constexpr bool IsOptional<std::optional<T>> = true;

// One argument, read from the stack and handed on as the function wants it.
template <class A, SelfForm self>
struct Argument {
  using Plain = std::remove_cvref_t<A>;
  static constexpr bool IsReference = std::is_lvalue_reference_v<A>;
  static constexpr bool IsObject = IsReference && ObjectType<Plain>;
  static constexpr bool IsInPlace = IsReference && StructType<Plain> && self != SelfForm::None &&
                                    !std::is_const_v<std::remove_reference_t<A>>;

  static const Kind& GetKind() {
    if constexpr (IsObject) return KindFor<Plain>;
    else if constexpr (IsOptional<Plain>) return Convert<typename Plain::value_type>::GetKind();
    else return Convert<Plain>::GetKind();
  }

  static auto Get(State* state, int index, [[maybe_unused]] int count) {
    if constexpr (IsObject) {
      auto* object = Convert<Plain*>::Get(state, index);
      if (!object) Refuse();
      return object;
    } else if constexpr (IsInPlace) {
      auto* value = Convert<Plain>::At(state, index);
      if (!value && (self == SelfForm::Read || FailsInSilence<Plain>)) throw WrongValue();
      if (!value) throw NullUse();
      return value;
    } else if constexpr (IsOptional<Plain>) {
      return index <= count ? Plain(Convert<typename Plain::value_type>::Get(state, index)) : Plain();
    } else {
      auto value = Convert<Plain>::Get(state, index);
      if constexpr (self != SelfForm::None && std::is_class_v<Plain> && !IsOrNil<Plain> && requires { !value; }) {
        if (!value) Refuse();
      }
      return value;
    }
  }
  template <class V>
  static decltype(auto) Pass(V& value) {
    if constexpr (IsObject || IsInPlace) return *value;
    else return static_cast<std::conditional_t<IsReference, V&, V&&>>(value);
  }

 private:
  [[noreturn]] static void Refuse() {
    if (self != SelfForm::None) throw MissingSelf();
    throw NullUse();
  }
};

template <class R, class V>
int PushResult(State* state, V&& value) {
  using Plain = std::remove_cvref_t<R>;
  if constexpr (std::is_lvalue_reference_v<R> && ObjectType<Plain>) return Convert<Plain*>::Push(state, &value);
  else return Convert<Plain>::Push(state, value);
}

template <auto F, SelfForm self, class S>
struct Adapter;
template <auto F, SelfForm self, class R, class... A>
struct Adapter<F, self, Shape<R, A...>> {
  // Lambdas are made anew: as template arguments, those of different sources have one name, and linkers keep only one.
  static constexpr auto Function() {
    if constexpr (std::is_class_v<decltype(F)>) return decltype(F)();
    else return F;
  }
  template <size_t... I>
  static int Call(State* state, int count, std::index_sequence<I...>) {
    // Braces: read in order.
    std::tuple values{Argument<A, I == 0 ? self : SelfForm::None>::Get(state, int(I) + 1, count)...};
    auto call = [&]() -> decltype(auto) {
      return std::invoke(Function(), Argument<A, I == 0 ? self : SelfForm::None>::Pass(std::get<I>(values))...);
    };
    if constexpr (std::is_void_v<R>) return call(), 0;
    else return PushResult<R>(state, call());
  }
  static constexpr int Most = sizeof...(A), Least = (0 + ... + !IsOptional<std::remove_cvref_t<A>>);
  static int CallWith(State* state, int count) {
    return Call(state, count > Most ? Least : count, std::index_sequence_for<A...>());  // one too many: all defaults
  }
  static constexpr const Kind& (*Parameters[Most + 1])() = {&Argument<A, SelfForm::None>::GetKind...};
  static constexpr Overload Entry{&CallWith,          Parameters, Most, Least,
                                  !std::is_void_v<R>, std::is_member_function_pointer_v<decltype(F)>};
};

template <class Self, SelfForm self, auto F>
constexpr const Overload& OverloadOf = Adapter<F, self, typename ShapeOf<Self, decltype(F)>::Type>::Entry;

// The function that the virtual machine calls.
template <Name name, class Self, SelfForm self, auto... F>
int32_t Member(State* state) {
  static constexpr Overload overloads[] = {OverloadOf<Self, self, F>...};
  return Dispatch(state, name.text, &Member<name, Self, self, F...>, overloads);
}

}  // namespace Vaziza::Lua
