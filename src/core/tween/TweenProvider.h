#pragma once
#include <bit>
#include <cstring>

#include "base/Flags.h"
#include "engine/scene/Node.h"

// How tweens reach what they change. A provider reads and writes one value of its targets:
//
//   Tween::To(TweenMember<&VirtualCamera::Weight, &VirtualCamera::SetWeight>, camera, 1.0f).Play();
//
// Anything else that can be read and written derives from ValueProvider. Providers are shared and keep no state.
namespace Vaziza {

// The bytes of a value. Which kind it is, its provider knows.
class TweenValue {
 public:
  TweenValue() = default;
  template <class V>
    requires(std::is_trivially_copyable_v<V> && sizeof(V) <= 32)
  TweenValue(const V& value) {
    std::memcpy(_bytes, &value, sizeof(V));
  }
  template <class V>
  V As() const {
    std::array<std::byte, sizeof(V)> bytes;
    std::memcpy(bytes.data(), _bytes, sizeof(V));
    return std::bit_cast<V>(bytes);
  }

 private:
  std::byte _bytes[32] = {};
};

enum class IntOptions : uint32_t { None = 0, RoundUp = 1 };
enum class VectorOptions : uint32_t { None = 0, IgnoreX = 1, IgnoreY = 2, IgnoreZ = 4, IgnoreW = 8 };
enum class ColorOptions : uint32_t { None = 0, IgnoreR = 1, IgnoreG = 2, IgnoreB = 4, IgnoreA = 8, IgnoreRGB = 7 };
enum class NoOptions : uint32_t { None = 0 };
FLAGS(VectorOptions)
FLAGS(ColorOptions)

// How values of a kind mix. Components that are ignored stay as the target has them, even while they change there.
template <class V>
struct TweenKind;

template <class V, class O>
struct FloatsKind {
  using Options = O;
  using Floats = std::array<float, sizeof(V) / sizeof(float)>;

  static V Mix(const V& from, const V& to, float t, Options) {
    auto a = std::bit_cast<Floats>(from), b = std::bit_cast<Floats>(to);
    for (size_t i = 0; i < a.size(); ++i) a[i] += (b[i] - a[i]) * t;
    return std::bit_cast<V>(a);
  }
  static V Ignore(const V& value, const V& current, Options options) {
    auto a = std::bit_cast<Floats>(value), b = std::bit_cast<Floats>(current);
    for (size_t i = 0; i < a.size(); ++i) {
      if (static_cast<uint32_t>(options) >> i & 1) a[i] = b[i];
    }
    return std::bit_cast<V>(a);
  }
};
template <>
struct TweenKind<float> : FloatsKind<float, NoOptions> {};
template <>
struct TweenKind<Vector2> : FloatsKind<Vector2, VectorOptions> {};
template <>
struct TweenKind<Vector3> : FloatsKind<Vector3, VectorOptions> {};
template <>
struct TweenKind<Vector4> : FloatsKind<Vector4, VectorOptions> {};
template <>
struct TweenKind<Color> : FloatsKind<Color, ColorOptions> {};

template <>
struct TweenKind<double> {
  using Options = NoOptions;
  static double Mix(double from, double to, float t, Options) { return (to - from) * t + from; }
};

template <>
struct TweenKind<Quaternion> {
  using Options = NoOptions;
  static Quaternion Mix(Quaternion from, Quaternion to, float t, Options) { return Slerp(from, to, t); }
};

template <std::integral I>
struct TweenKind<I> {
  using Options = IntOptions;
  using Float = std::conditional_t<sizeof(I) < 8, float, double>;  // no finer, or RoundUp goes beyond the end
  static I Mix(I from, I to, float t, Options options) {
    const auto distance = static_cast<Float>(static_cast<double>(to) - static_cast<double>(from));
    const Float value = distance * t + static_cast<Float>(from);
    return Saturate<I>(options == IntOptions::RoundUp ? std::ceil(value) : value);
  }
};

class TweenProvider {
 public:
  virtual ~TweenProvider() = default;
  virtual TweenValue Read(void* target) const = 0;
  virtual void Write(void* target, const TweenValue& from, const TweenValue& to, float t, uint32_t options) const = 0;
};

template <class T, class V>
class ValueProvider : public TweenProvider {
 public:
  using Options = typename TweenKind<V>::Options;

  virtual V GetValue(T& target) const = 0;
  virtual void SetValue(T& target, const V& value) const = 0;

  TweenValue Read(void* target) const final { return GetValue(*static_cast<T*>(target)); }
  void Write(void* target, const TweenValue& from, const TweenValue& to, float t, uint32_t options) const final {
    auto& object = *static_cast<T*>(target);
    V value = TweenKind<V>::Mix(from.As<V>(), to.As<V>(), t, Options(options));
    if constexpr (requires { &TweenKind<V>::Ignore; }) {
      if (options) value = TweenKind<V>::Ignore(value, GetValue(object), Options(options));
    }
    SetValue(object, value);
  }
};

template <class T, class M>
T* ClassOfMember(M T::*);
template <auto Get>
using MemberClass = std::remove_pointer_t<decltype(ClassOfMember(Get))>;
template <auto Get>
using MemberValue = std::remove_cvref_t<std::invoke_result_t<decltype(Get), MemberClass<Get>&>>;

// A getter and a setter, or a field alone.
template <auto Get, auto... Set>
class MemberProvider final : public ValueProvider<MemberClass<Get>, MemberValue<Get>> {
 public:
  constexpr MemberProvider() = default;
  MemberValue<Get> GetValue(MemberClass<Get>& target) const override { return std::invoke(Get, target); }
  void SetValue(MemberClass<Get>& target, const MemberValue<Get>& value) const override {
    if constexpr (sizeof...(Set) == 0) std::invoke(Get, target) = value;
    else (std::invoke(Set, target, value), ...);
  }
};
template <auto Get, auto... Set>
inline const MemberProvider<Get, Set...> TweenMember;

// What a tween changes. Objects that are reached through handles are watched: when one is destroyed, its tweens end
// silently. Everything else is kept alive by its tweens.
class TweenTarget {
 public:
  TweenTarget() = default;  // none, for what has nothing to change: waits, sequences, groups
  template <std::derived_from<Engine::Object> T>
  TweenTarget(T& object) : TweenTarget(object, &object) {}
  template <class T>
  TweenTarget(const Engine::Handle<T>& handle) : TweenTarget(handle ? TweenTarget(*handle) : TweenTarget()) {}
  template <class T>
  TweenTarget(const Ref<T>& object) : TweenTarget(object, object.get()) {}

  void* Object() const { return _object; }
  const void* Identity() const { return _identity; }  // the same for all parts of an object
  bool IsDestroyed() const { return _object && !_owner && !_watched; }
  Engine::Node* FindNode() const;  // the target or, of a component, its owner; none if that does not exist any more
  Engine::Component* FindComponent() const;
  friend bool operator==(const TweenTarget& a, const TweenTarget& b) { return a._identity == b._identity; }

 protected:
  // `object` is what providers get: the same one, but of their class.
  TweenTarget(Engine::Object& watched, void* object)
      : _identity(dynamic_cast<void*>(&watched)), _object(object), _watched(&watched) {}
  template <class T>
  TweenTarget(const Ref<T>& owner, void* object) : _identity(Identify(owner.get())), _object(object), _owner(owner) {}

 private:
  template <class T>
  static const void* Identify(T* object) {
    if constexpr (std::is_polymorphic_v<T>) return dynamic_cast<const void*>(object);
    else return object;
  }

  const void* _identity = nullptr;
  void* _object = nullptr;
  Engine::Handle<Engine::Object> _watched;
  std::shared_ptr<const void> _owner;
};

template <class T>
class TweenTargetOf : public TweenTarget {
 public:
  template <std::derived_from<T> D>
    requires std::derived_from<D, Engine::Object>
  TweenTargetOf(D& object) : TweenTarget(object, static_cast<T*>(&object)) {}
  template <std::derived_from<T> D>
  TweenTargetOf(const Ref<D>& object) : TweenTarget(object, static_cast<T*>(object.get())) {}
  TweenTargetOf(Engine::Object& object, T& part) : TweenTarget(object, &part) {}
};

}  // namespace Vaziza
