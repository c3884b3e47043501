/*
 * Builds and controls tweens for scripts. Methods take a tween by value and mostly return one, so
 * that calls can be chained. Whatever makes a tween call a script goes through TakingTurns, which
 * holds the tween still while the scripts' turn is over. Functions are checked when they are
 * handed over, not when the tween first needs them. ScriptTweens keeps a record for the tweens of
 * the current world, with ids and nesting, and stopping by id or all at once goes through it.
 */
#include "bindings/base/Finite.h"
#include "core/tween/TweenSpeed.h"
#include "scripting/Binding.h"
#include "scripting/Turn.h"

namespace Vaziza::Lua {

namespace {

// A number on its way, which a script is told at each step.
struct ToldNumber {
  double value = 0;
  Fn<void(double)> tell;
  double Get() const { return value; }
  // Stores before telling, so whoever reads the number during the call already gets the new one.
  void Set(double next) {
    value = next;
    tell(next);
  }
};

Tween TakingTurns(Tween tween) {  // it calls a script
  // The condition is handed over to be asked again later; it isn't decided here.
  StandStillWhile(tween, Turn::Of(ScriptWorld::Here()).WhetherOver());
  return tween;
}

Tween FromTo(double from, double to, Fn<void(double)> tell) {
  // Set calls the function without a test, so a missing one has to be refused here.
  if (!tell) throw Error("a tween of a number needs a function");
  // Shared, because the tween goes on using the number after this function has returned. Its 0 is
  // only a start; from and to are given to the tween.
  auto number = std::make_shared<ToldNumber>(0, std::move(tell));
  return TakingTurns(TweenOf<&ToldNumber::Get, &ToldNumber::Set>(number, from, to));
}

// A curve that a script computes. Where it fails, time goes on evenly.
EaseFunction EaseWith(Fn<OrNil<float>(float, Vector4)> curve) {
  if (!curve) throw Error("easing needs a function");
  return [curve = std::move(curve)](float t, const Vector4& parameters) {
    const auto eased = curve(t, parameters);
    // Nil, infinity and not-a-number fall back to t: at t = 0.3 the tween is then at 0.3. Finite
    // results are taken as they are, even 1.2, so a curve may overshoot.
    return eased && std::isfinite(*eased) ? *eased : t;
  };
}
// Refuses nil while the script is still making the call, where the error points to the right
// place.
Tween::Callback Needed(Tween::Callback call) {
  if (!call) throw Error("a tween calls functions only");
  return call;
}

Tween AddElement(Tween collection, Tween element) {
  auto& tweens = ScriptWorld::Here().Part<ScriptTweens>();
  const int above = tweens.Of(collection).levels, below = tweens.Of(element).levels;
  // A collection lies at least one level above its deepest element. With 1 level it takes an
  // element of 3 and gets 4; another element of 1 leaves it at 4, since max(4, 2) is 4.
  const int levels = std::max(above, below + 1);
  // Before the element is added, so a refusal changes neither tween nor the record.
  RequireAtMost(levels, Limits::Levels, "collections of tweens inside each other");
  collection.Element(element);
  tweens.Of(collection).levels = levels;
  return collection;
}

using Flag = std::optional<bool>;
// Calling a switch without an argument turns it on: UnscaledTime() means UnscaledTime(true).
template <auto set>
Tween Switch(Tween tween, Flag value) { return (tween.*set)(value.value_or(true)); }

auto WithCurves(Binding<Tween> binding) {
// PLAIN(Sine) binds EaseInSine, EaseOutSine and EaseInOutSine. The lambdas are needed to pick the
// form without arguments.
#define PLAIN(Name)                                                                        \
  binding.Method<"EaseIn" #Name, [](Tween tween) { return tween.EaseIn##Name(); }>()       \
      .Method<"EaseOut" #Name, [](Tween tween) { return tween.EaseOut##Name(); }>() \
      .Method<"EaseInOut" #Name, [](Tween tween) { return tween.EaseInOut##Name(); }>()
  PLAIN(Quadratic);
  PLAIN(Cubic);
  PLAIN(Sine);
  PLAIN(Circle);
#undef PLAIN
// Parameters is the whole list in parentheses and has to name the tween "tween", as the bodies use
// that name. What follows it are the arguments for the tween's own method, in its order.
#define CURVE(Name, Parameters, ...)                                                                         \
  binding.Method<"EaseIn" #Name, [] Parameters { return tween.EaseIn##Name(__VA_ARGS__); }>()                \
      .Method<"EaseOut" #Name, [] Parameters { return tween.EaseOut##Name(__VA_ARGS__); }>()        \
      .Method<"EaseInOut" #Name, [] Parameters { return tween.EaseInOut##Name(__VA_ARGS__); }>()
  // A missing value is replaced first and then goes through Finite, so the default takes the same
  // way as a script's number.
  CURVE(Back, (Tween tween, std::optional<float> amplitude), Finite(amplitude.value_or(1)));
  CURVE(Exponential, (Tween tween, std::optional<float> exponent), Finite(exponent.value_or(2)));
  CURVE(Elastic, (Tween tween, std::optional<int> oscillations, std::optional<float> springiness),
        oscillations.value_or(3), Finite(springiness.value_or(3)));
  CURVE(Bounce, (Tween tween, std::optional<int> bounces, std::optional<float> bounciness), bounces.value_or(3),
        Finite(bounciness.value_or(2)));
  // All four numbers are required here; the curves above can do without theirs.
  CURVE(CubicBezier, (Tween tween, float x1, float y1, float x2, float y2), Finite(x1), Finite(y1),
        Finite(x2), Finite(y2));
#undef CURVE
  return binding;
}

// WithCurves returns the binding that it filled, and the chain continues on it.
const Bound tween = WithCurves(Bind<Tween>("Tween"))
    .Static<"FromTo", &FromTo>()
    .Static<"Sequence", [] { return Tween::Sequence(TweenTarget()); }>()
    .Static<"Group", [] { return Tween::Group(TweenTarget()); }>()
    .Static<"Wait", [](float seconds) { return Tween::Wait(TweenTarget(), seconds); }>()
    // Of this world: the app has tweens of its own.
    .Static<"Stop", [](int id, Flag callbacks) {
      ScriptWorld::Here().Part<ScriptTweens>().StopId(id, callbacks.value_or(true));
    }>()
    .Static<"StopAll", [](Flag callbacks) {
      // Callbacks run unless the script passes false. Reset below stops the same tweens without
      // them.
      ScriptWorld::Here().Part<ScriptTweens>().StopAll(callbacks.value_or(true));
    }>()
    .Static<"Reset", [] { ScriptWorld::Here().Part<ScriptTweens>().StopAll(false); }>()
    .StaticProperty<"isAnyTweenAnimating", &Tween::IsAnyTweenAnimating>()

    .Getter<"isValid", &Tween::IsValid>().Getter<"isPlaying", &Tween::IsPlaying>()
    .Getter<"isPaused", &Tween::IsPaused>()
    .Getter<"time", &Tween::Time>().Getter<"normalizedTime", &Tween::NormalizedTime>()
    .Getter<"duration", [](Tween tween) { return tween.Duration(); }>()
    .Text<[](Tween) { return "Qiv.Tweening.Tween"; }>()

    .Method<"Duration", [](Tween tween, float seconds) { return tween.Duration(seconds); }>()
    .Method<"Delay", &Tween::Delay>().Method<"AddDelay", &Tween::AddDelay>()
    .Method<"Loop", [](Tween tween, std::optional<int> count) { return tween.Loop(count.value_or(-1)); }>()
    .Method<"PingPong", [](Tween tween) { return tween.PingPong(); },
            [](Tween tween, bool value) { return tween.PingPong(value); }>()
    .Method<"From", [](Tween tween) { return tween.From(); }>()
    .Method<"Id", [](Tween tween, int id) {
      // The id is set on the tween and noted in the world's record as well, because the static
      // Stop looks there and not among all tweens.
      tween.Id(id);
      ScriptWorld::Here().Part<ScriptTweens>().Of(tween).id = id;
      return tween;
    }>()
    .Method<"Priority", &Tween::Priority>()
    .Method<"UnscaledTime", &Switch<&Tween::UnscaledTime>>().Method<"AutoStop", &Switch<&Tween::AutoStop>>()
    .Method<"DestroyOnStop", &Switch<&Tween::DestroyOnStop>>()
    .Method<"DeactivateOnStop", &Switch<&Tween::DeactivateOnStop>>()
    .Method<"DisableOnStop", &Switch<&Tween::DisableOnStop>>()
    .Method<"OnPlay", [](Tween tween, Tween::Callback call) {
      // Needed throws before OnPlay is reached, so a nil function leaves the tween unchanged.
      return TakingTurns(tween.OnPlay(Needed(std::move(call))));
    }>()
    .Method<"OnStop", [](Tween tween, Tween::Callback call) {
      return TakingTurns(tween.OnStop(Needed(std::move(call))));
    }>()
    .Method<"Element", &AddElement>()
    .Method<"EaseIn",
            [](Tween tween, Fn<OrNil<float>(float, Vector4)> curve) {
              // The curve is a script's function, so the tween has to wait for turns just as it
              // does with callbacks.
              return TakingTurns(tween.EaseIn(EaseWith(curve)));
            },
            [](Tween tween, Fn<OrNil<float>(float, Vector4)> curve, Vector4 parameters) {
              return TakingTurns(tween.EaseIn(EaseWith(curve), parameters));
            }>()
    .Method<"EaseOut",
            [](Tween tween, Fn<OrNil<float>(float, Vector4)> curve) {
              return TakingTurns(tween.EaseOut(EaseWith(curve)));
            },
            [](Tween tween, Fn<OrNil<float>(float, Vector4)> curve, Vector4 parameters) {
              return TakingTurns(tween.EaseOut(EaseWith(curve), parameters));
            }>()

    .Method<"Play", &Tween::Play>().Method<"Pause", &Tween::Pause>()
    .Method<"Stop", [](Tween tween, Flag callbacks) { tween.Stop(callbacks.value_or(true)); }>()
    .Method<"Update", &Tween::Update>();

}  // namespace

}  // namespace Vaziza::Lua
