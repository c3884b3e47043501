#pragma once
#include "base/Event.h"
#include "core/tween/Easing.h"
#include "core/tween/TweenProvider.h"
#include "engine/Routine.h"

namespace Vaziza {

enum class TweenUpdateMode : uint8_t { Default, Late, Fixed, Manual };  // what moves it on: a phase of each frame

// Changes a value of an object over time:
//
//   _fading = TweenOpacity(*_panel, 0, 1).Duration(0.2f).EaseOutCubic().OnStop([this] { ... }).Play();
//
// TweenScene.h and TweenStyle.h make tweens of what is changed most. A Tween is a number that names one; copies name
// the same one, and when it has ended they name none. All settings come before Play, and Play in the same frame: what
// was built and not played is dropped at its end, as if it had been stopped. Main thread.
class Tween {
 public:
  using Callback = std::function<void()>;

  Tween() = default;  // names none

  // A start or an end that is not given is read from the target when the delay is over.
  template <class T, class V>
  static Tween From(const ValueProvider<T, V>& provider, const std::type_identity_t<TweenTargetOf<T>>& target,
                    const std::type_identity_t<V>& from, typename TweenKind<V>::Options options = {}) {
    return Make(provider, target, from, from, HasFrom, static_cast<uint32_t>(options));
  }
  template <class T, class V>
  static Tween To(const ValueProvider<T, V>& provider, const std::type_identity_t<TweenTargetOf<T>>& target,
                  const std::type_identity_t<V>& to, typename TweenKind<V>::Options options = {}) {
    return Make(provider, target, to, to, HasTo, static_cast<uint32_t>(options));
  }
  template <class T, class V>
  static Tween FromTo(const ValueProvider<T, V>& provider, const std::type_identity_t<TweenTargetOf<T>>& target,
                      const std::type_identity_t<V>& from, const std::type_identity_t<V>& to,
                      typename TweenKind<V>::Options options = {}) {
    return Make(provider, target, from, to, HasFrom | HasTo, static_cast<uint32_t>(options));
  }

  // Their target has a part in Stop, and ends them if it is destroyed.
  static Tween Wait(const TweenTarget& target, float seconds);
  static Tween Sequence(const TweenTarget& target);  // its elements run one after another
  static Tween Group(const TweenTarget& target);     // all at once
  Tween Element(Tween element);

  Tween Duration(float seconds);      // 1 if nothing else is said; collections last as long as their elements
  Tween Delay(float seconds);         // before the first run only
  Tween AddDelay(float seconds);
  Tween Loop(int count = -1);         // repeats so many times after the first run, or for ever
  Tween PingPong(bool value = true);  // there and back within the duration
  Tween From();                       // the value that was given is the start, and the end is read from the target
  Tween Id(int id);                   // for StopId
  Tween Priority(int priority);       // for listeners of Frame
  Tween UpdateMode(TweenUpdateMode mode);
  Tween UnscaledTime(bool value = true);
  Tween AutoStop(bool value = true);          // otherwise it holds its end value until it is stopped
  Tween DestroyOnStop(bool value = true);     // the scene object of the target
  Tween DeactivateOnStop(bool value = true);  // the same
  Tween DisableOnStop(bool value = true);     // the target, if it is a component
  Tween OnPlay(Callback callback);            // when the delay is over, in every run
  Tween OnStop(Callback callback);            // at the end of every run, or when it is stopped

  Tween EaseIn(EaseFunction ease, Vector4 parameters = {});
  Tween EaseOut(EaseFunction ease, Vector4 parameters = {});
  Tween EaseInOut(const EaseFunction& ease, Vector4 parameters = {}) {
    return EaseIn(ease, parameters).EaseOut(ease, parameters);
  }
  // EaseInQuadratic(), EaseOutQuadratic(), EaseInOutQuadratic() and so on
#define CURVE(Name, Declarations, Call, ...)                                                         \
  static float Name##Curve(float t, [[maybe_unused]] const Vector4& p) { return Easing::Name Call; } \
  Tween EaseIn##Name Declarations { return EaseIn(&Name##Curve, Vector4{__VA_ARGS__}); }             \
  Tween EaseOut##Name Declarations { return EaseOut(&Name##Curve, Vector4{__VA_ARGS__}); }           \
  Tween EaseInOut##Name Declarations { return EaseInOut(&Name##Curve, Vector4{__VA_ARGS__}); }
  CURVE(Quadratic, (), (t))
  CURVE(Cubic, (), (t))
  CURVE(Sine, (), (t))
  CURVE(Circle, (), (t))
  CURVE(Back, (float amplitude = 1), (t, p.x), amplitude)
  CURVE(Exponential, (float exponent = 2), (t, p.x), exponent)
  CURVE(Elastic, (int oscillations = 3, float springiness = 3), (t, p.x, p.y), float(oscillations), springiness)
  CURVE(Bounce, (int bounces = 3, float bounciness = 2), (t, p.x, p.y), float(bounces), bounciness)
  CURVE(CubicBezier, (float x1, float y1, float x2, float y2), (t, p.x, p.y, p.z, p.w), x1, y1, x2, y2)
#undef CURVE

  Tween Play();  // or goes on after a pause
  void Pause();
  void Stop(bool callbacks = true);
  bool Update(float seconds);  // for the update mode Manual; whether it goes on

  bool IsValid() const;
  bool IsPlaying() const;
  bool IsPaused() const;
  float Time() const;            // since the run began, with its delay; this and the next two are 0 unless it plays
  float NormalizedTime() const;  // the same as a part of the whole
  float Duration() const;
  uint32_t InstanceId() const { return _instanceId; }
  friend bool operator==(Tween, Tween) = default;

  // These concern what was played, paused tweens too.
  static void Stop(const TweenTarget& target, int id = 0, bool callbacks = true);  // 0: whatever the id
  static void StopId(int id, bool callbacks = true);
  static void StopAll(bool callbacks = true);
  static void Reset();  // stops all without callbacks, and gives their memory back
  static bool IsAnyTweenAnimating();

  // Late in each frame in which something moves, with the highest priority of all that did.
  static inline Event<int> Frame;

 private:
  friend class Tweens;
  enum Flags : uint8_t { HasFrom = 1, HasTo = 2, IsCollection = 4, IsSequence = 8 };
  explicit Tween(uint32_t instanceId) : _instanceId(instanceId) {}
  static Tween Make(const TweenProvider& provider, const TweenTarget& target, const TweenValue& from,
                    const TweenValue& to, int flags, uint32_t options);

  uint32_t _instanceId = 0;
};

// For routines: co_await WaitForTween(tween);
inline Engine::Routine::Wait WaitForTween(Tween tween) {
  return Engine::Until([tween] { return !tween.IsValid(); });
}

// A tween of any member of any object: TweenOf<&Light::Power, &Light::SetPower>(light, 0, 1)
template <auto Get, auto... Set>
Tween TweenOf(const TweenTargetOf<MemberClass<Get>>& target, const MemberValue<Get>& to,
              typename TweenKind<MemberValue<Get>>::Options options = {}) {
  return Tween::To(TweenMember<Get, Set...>, target, to, options);
}
template <auto Get, auto... Set>
Tween TweenOf(const TweenTargetOf<MemberClass<Get>>& target, const MemberValue<Get>& from, const MemberValue<Get>& to,
              typename TweenKind<MemberValue<Get>>::Options options = {}) {
  return Tween::FromTo(TweenMember<Get, Set...>, target, from, to, options);
}

}  // namespace Vaziza
