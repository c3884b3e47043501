/*
 * Creates tweens and moves values over time, frame by frame. A Tween handle carries an id, by
 * which the Tweens manager finds the Context with the data, so a handle to an ended tween finds
 * nothing. A new tween takes its modifiers first and must be played or added to a collection
 * before the next late update, or it is dropped. The loop's phases add the passed time to the
 * playing ones; Step and Evaluate carry it through delay, runs and elements to the provider, which
 * writes the value. Callbacks may end any tween, so ids are compared after calls.
 */
#include "core/tween/Tween.h"

#include <list>

#include "core/tween/TweenSpeed.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

// A component leads to the node that owns it; any other target has to be a node itself, or the
// result is null.
Engine::Node* TweenTarget::FindNode() const {
  if (auto* component = FindComponent()) return &component->Owner();
  return dynamic_cast<Engine::Node*>(_watched.Get());
}

Engine::Component* TweenTarget::FindComponent() const { return dynamic_cast<Engine::Component*>(_watched.Get()); }

// The tweens of a frame loop. They sit in lists by their state, each in its own node that moves from list to list; an
// ended one waits among the free for the next. Callbacks and setters may do anything to any tween, so that whoever has
// called one looks first whether the tween at hand is still the same.
class Tweens {
 public:
  // The numbers are the indices of _lists, whose size has to grow with them. Playing tweens are
  // moved by the loop, Manual ones by Tween::Update.
  enum class State : uint8_t { Free, Created, Playing, Paused, Manual, Element };

  // Free swaps this whole part for its defaults, so a new field here is reset for the next tween
  // by itself. One that is added to Context has to be reset in Free by hand.
  struct Settings {
    const TweenProvider* provider = nullptr;
    TweenTarget target;
    TweenValue from, to;
    uint32_t options = 0;
    int flags = 0, id = 0, priority = 0, loopCount = 0;
    TweenUpdateMode updateMode = TweenUpdateMode::Default;
    bool loops = false, pingPong = false, unscaledTime = false, autoStop = true;
    bool destroyOnStop = false, deactivateOnStop = false, disableOnStop = false;
    float duration = 1, delay = 0;
    EaseFunction easeIn, easeOut;
    Vector4 easeInParameters, easeOutParameters;
    std::shared_ptr<const bool> isStill;  // none: it never is
    float missed = 0;                     // seconds that passed meanwhile
    Tween::Callback onPlay, onStop;
  };

  // It keeps its address while it moves between lists, which the maps and visits rely on. An
  // instanceId of 0 marks a free one, so a remembered id tells whether this is still the same
  // tween.
  struct Context : Settings {
    uint32_t instanceId = 0;
    State state = State::Free;
    bool hasStarted = false;   // this run: its delay is over
    bool hasFinished = false;  // an element that has told so; it holds its end value to the end of all
    float elapsed = 0;
    std::list<Context> elements;
    std::list<Context>* list = nullptr;  // where it is
    std::list<Context>::iterator place;

    bool IsCollection() const { return flags & Tween::IsCollection; }
    float Length() const { return delay + duration; }
  };

  // They go with the frame loop.
  static Tweens& Current() {
    // The three callbacks share the manager. When the loop lets go of them, the destructor clears
    // s_current, and the next call makes a new manager for the loop that is current then.
    if (!s_current) {
      auto& loop = Engine::FrameLoop::Current();
      std::shared_ptr<Tweens> tweens(new Tweens(loop));
      loop.Add(Engine::Phase::FixedUpdate, "Tweens", [tweens] { tweens->FixedUpdate(); }).Keep();
      loop.Add(Engine::Phase::Update, "Tweens", [tweens] { tweens->Update(); }).Keep();
      loop.Add(Engine::Phase::LateUpdate, "Tweens", [tweens] { tweens->LateUpdate(); }).Keep();
    }
    return *s_current;
  }
  static Tweens* TryGet() { return s_current; }
  static Context* Find(Tween tween) { return s_current ? s_current->FindContext(tween._instanceId) : nullptr; }
  // The first Play computes the durations and puts off the elements of sequences. A modifier that
  // came later would leave those sums wrong.
  static Context& GetCreated(Tween tween) {
    auto* context = Find(tween);
    if (!context) throw Error("Invalid Tween");
    if (context->state != State::Created) throw Error("Tween modifiers must be applied before calling Play");
    return *context;
  }

  ~Tweens() { s_current = nullptr; }

  // Either branch leaves the context at the end of the Created list, where it is picked up below.
  // A reused one gets a new id, so that old handles do not find it.
  Context& Create(int flags, const TweenTarget& target) {
    if (ListOf(State::Free).empty()) {
      auto& created = ListOf(State::Created);
      auto& context = created.emplace_back();
      context.list = &created;
      context.place = std::prev(created.end());
      context.state = State::Created;
    } else {
      MoveTo(ListOf(State::Free).front(), State::Created);
    }
    auto& context = ListOf(State::Created).back();
    context.flags = flags;
    context.target = target;
    context.instanceId = ++_lastInstanceId;
    _byId.emplace(context.instanceId, &context);
    if (target.Object()) _byTarget.emplace(std::pair(target.Identity(), context.instanceId), &context);
    return context;
  }

  // The loop asks just the playing tween whether it stands still, so the collection takes over the
  // flag of its element; of several, the last one added counts. Leaving the Created list also
  // spares the element from being dropped in the late update.
  void AddElement(Context& collection, Context& element) {
    element.state = State::Element;
    if (element.isStill) collection.isStill = element.isStill;
    Splice(element, collection.elements);
  }

  // Durations are computed once, as a sequence would add to the delays of its elements again each
  // time. A paused tween goes on from its elapsed time and calls onPlay once more. The step at the
  // end writes the first value right away if no delay is left.
  void Play(Context& context) {
    if (context.state == State::Playing) return;
    if (context.state == State::Created) CalculateDuration(context);
    MoveTo(context, context.updateMode == TweenUpdateMode::Manual ? State::Manual : State::Playing);
    context.hasStarted = false;
    Step(context, context.elapsed);
  }

  // A manual tween is left as it is: it stands still between its updates anyway.
  void Pause(Context& context) {
    if (context.state == State::Playing) MoveTo(context, State::Paused);
  }

  // Errors end here: the tween that failed is dropped, and all others go on.
  void Step(Context& context, float time) {
    // Steps lie inside each other when a setter or a callback plays another tween. The id is
    // remembered because the context may already belong to another tween when an error arrives
    // here.
    const uint32_t id = context.instanceId;
    ++_steps;
    try {
      Evaluate(context, time);
    } catch (...) {
      ReportUnlessCancelled(std::current_exception());
      if (context.instanceId == id) Free(context, true);
    }
    // The outermost step lets go of the targets. Each one is taken out first, so that the vector
    // is in order whatever its destruction sets off.
    if (--_steps > 0) return;
    while (!_released.empty()) {
      auto target = std::move(_released.back());
      _released.pop_back();
    }
  }

  // The order keeps callbacks from meeting a half-ended tween: the elements go first, then the
  // lookups and the id, then the settings move out and the context is free. onStop comes after
  // that and may already create a new tween in this same context, so from there on the code works
  // with old.
  void Free(Context& context, bool callbacks) {
    const uint32_t id = context.instanceId;
    while (!context.elements.empty()) {
      Free(context.elements.front(), callbacks);
      if (context.instanceId != id) return;  // the callback of an element has stopped the collection
    }
    _byId.erase(id);
    _byTarget.erase({context.target.Identity(), id});
    context.instanceId = 0;
    context.elapsed = 0;
    context.hasStarted = false;
    // An element that reached its end has called onStop then, and must not do so twice.
    if (std::exchange(context.hasFinished, false)) callbacks = false;
    auto old = std::exchange(static_cast<Settings&>(context), {});
    MoveTo(context, State::Free);

    if (callbacks && old.onStop) {
      try {
        old.onStop();
      } catch (...) {
        ReportUnlessCancelled(std::current_exception());
      }
    }
    // The target is looked up anew for each of these, since onStop or the step before may have
    // destroyed it.
    if (auto* node = old.target.FindNode(); node && old.deactivateOnStop) node->SetActive(false);
    if (auto* component = old.target.FindComponent(); component && old.disableOnStop) component->SetEnabled(false);
    if (auto* node = old.target.FindNode(); node && old.destroyOnStop) node->Destroy();
    if (_steps > 0) _released.push_back(std::move(old.target));  // it may be in the middle of a setter
  }

  // An id of 0 takes all of them. Created tweens are left alone, and elements go with their
  // collection.
  void Stop(int id, bool callbacks) {
    Visit({State::Playing, State::Paused, State::Manual},
          [&](Context& context) { return id == 0 || context.id == id; },
          [&](Context& context) { Free(context, callbacks); });
  }
  // Instance ids begin at 1, so the bound lies before the oldest tween of the target. The matches
  // are gathered first because Free erases from the map that is walked here.
  void Stop(const TweenTarget& target, int id, bool callbacks) {
    const size_t first = _visited.size();
    for (auto next = _byTarget.lower_bound({target.Identity(), 0});
         next != _byTarget.end() && next->first.first == target.Identity(); ++next) {
      auto& [key, context] = *next;
      const bool isPlayed = context->state != State::Created && context->state != State::Element;
      if (isPlayed && (id == 0 || context->id == id)) _visited.emplace_back(key.second, context);
    }
    EndVisit(first, [&](Context& context) { Free(context, callbacks); });
  }

  void Reset() {
    Stop(0, false);
    // Contexts can be deleted just when no step or visit still points to one.
    if (_steps == 0 && _visited.empty()) ListOf(State::Free).clear();
  }

  bool IsAnyAnimating() { return !ListOf(State::Playing).empty() || !ListOf(State::Manual).empty(); }

 private:
  using Entry = std::pair<uint32_t, Context*>;
  static constexpr int NoPriority = std::numeric_limits<int>::min();
  static constexpr float MostRunsInAStep = 100;

  explicit Tweens(Engine::FrameLoop& loop) : _loop(loop) {
    s_current = this;
    _visited.reserve(128);
  }

  std::list<Context>& ListOf(State state) { return _lists[static_cast<int>(state)]; }
  // The iterator in place stays good in the new list, as splicing does not invalidate it; the list
  // pointer has to follow by hand.
  void Splice(Context& context, std::list<Context>& list) {
    list.splice(list.end(), *context.list, context.place);
    context.list = &list;
  }
  void MoveTo(Context& context, State state) {
    context.state = state;
    Splice(context, ListOf(state));
  }
  Context* FindContext(uint32_t id) {
    auto found = _byId.find(id);
    return found != _byId.end() ? found->second : nullptr;
  }

  // Works on those that fit now and are still there when it is their turn. Visits may lie inside each other.
  void Visit(std::initializer_list<State> states, const auto& fits, const auto& action) {
    const size_t first = _visited.size();
    for (auto state : states) {
      for (auto& context : ListOf(state)) {
        if (fits(context)) _visited.emplace_back(context.instanceId, &context);
      }
    }
    EndVisit(first, action);
  }
  // Goes by index and copies the entry, as an action may begin a visit of its own and make the
  // vector grow. Cutting back to first leaves the entries of outer visits in place.
  void EndVisit(size_t first, const auto& action) {
    const size_t end = _visited.size();
    for (size_t i = first; i < end; ++i) {
      auto [id, context] = _visited[i];
      if (context->instanceId == id) action(*context);
    }
    _visited.resize(first);
  }

  // The highest priority starts afresh here; LateUpdate goes on with it and sends the result.
  void Update() {
    _highestPriority = NoPriority;
    Update(TweenUpdateMode::Default, _loop.Time().delta, _loop.Time().realDelta);
  }
  void FixedUpdate() {
    Update(TweenUpdateMode::Fixed, Engine::FrameTime::FixedDelta, Engine::FrameTime::FixedDelta);
  }
  void LateUpdate() {
    Update(TweenUpdateMode::Late, _loop.Time().delta, _loop.Time().realDelta);
    // Whatever was neither played nor added by now is dropped, and its onStop is called. The state
    // is checked again because the callback of an earlier one may have played this tween, which
    // does not change its id.
    Visit({State::Created}, [](Context&) { return true; },
          [&](Context& context) {
            if (context.state == State::Created) Free(context, true);
          });
    if (IsAnyAnimating() && _highestPriority > NoPriority) Tween::Frame.Send(_highestPriority);
    constexpr size_t mostFree = 1'000;  // what a single crowd needed isn't kept for good
    if (auto& free = ListOf(State::Free); _steps == 0 && _visited.empty() && free.size() > mostFree) free.resize(mostFree);
  }
  // Time that passes while a tween stands still gathers in missed and is given in one step
  // afterwards: at speed 1, three still frames of 0.02 seconds and the next one make a step of
  // 0.08. The speed applies to unscaled time as well.
  void Update(TweenUpdateMode mode, float delta, float realDelta) {
    Visit({State::Playing}, [mode](Context& context) { return context.updateMode == mode; },
          [&](Context& context) {
            if (context.state != State::Playing) return;
            context.missed += s_speed * (context.unscaledTime ? realDelta : delta);
            if (context.isStill && *context.isStill) return;
            _highestPriority = std::max(_highestPriority, context.priority);
            Step(context, context.elapsed + std::exchange(context.missed, 0.0f));
          });
  }

  // Sequences put off their elements by what comes before them.
  static float CalculateDuration(Context& context) {
    if (!context.IsCollection()) return context.Length();
    // Take elements with delay 0.5 and duration 1, then delay 0 and duration 2. In a sequence the
    // second gets a delay of 1.5 and the whole lasts 3.5; in a group it lasts 2.
    context.duration = 0;
    for (auto& element : context.elements) {
      const float length = CalculateDuration(element);
      if (context.flags & Tween::IsSequence) {
        element.delay += context.duration;
        context.duration += length;
      } else {
        context.duration = std::max(context.duration, length);
      }
    }
    return context.Length();
  }

  // False if the tween is gone afterwards. The callback is kept outside meanwhile, or it might be destroyed while it
  // runs; one that fails is not called again.
  static bool Call(Context& context, Tween::Callback Settings::*member) {
    if (!(context.*member)) return true;
    const uint32_t id = context.instanceId;
    auto callback = std::exchange(context.*member, nullptr);
    callback();
    if (context.instanceId != id) return false;
    context.*member = std::move(callback);
    return true;
  }

  // Ping-pong folds the time first, so 0.75 becomes 0.5 and the end is back at the start value.
  // The second curve is mirrored: where Cubic gives 0.125 at 0.5, it gives 0.875. With both
  // curves, each takes half of the time and half of the way.
  static float Ease(const Context& context, float t) {
    if (context.pingPong) t = t < 0.5f ? 2 * t : 1 - 2 * (t - 0.5f);
    auto in = [&](float t) { return context.easeIn(t, context.easeInParameters); };
    auto out = [&](float t) { return 1 - context.easeOut(1 - t, context.easeOutParameters); };
    if (context.easeIn && context.easeOut) return t <= 0.5f ? in(2 * t) * 0.5f : out(2 * t - 1) * 0.5f + 0.5f;
    return context.easeIn ? in(t) : context.easeOut ? out(t) : t;
  }

  // The time counts from the start of the run with its delay, and each pass of the loop is one
  // run. A time before the elapsed one changes nothing, so a step cannot go back.
  void Evaluate(Context& context, float time) {
    const uint32_t id = context.instanceId;
    while (time >= context.elapsed) {
      // An element whose target is gone is passed over and the rest of its collection goes on. Any
      // other tween ends here without its onStop.
      if (context.target.IsDestroyed()) {
        if (context.state != State::Element) Free(context, false);
        return;
      }
      const float length = context.Length();
      context.elapsed = std::min(time, length);
      if (context.elapsed < context.delay) return;
      // This happens once in a run and not before the delay is over. Finished elements are still
      // evaluated to hold their value, but must not start again.
      if (!context.hasStarted && !context.hasFinished) {
        context.hasStarted = true;
        if (!Call(context, &Settings::onPlay)) return;
      }
      const float elapsed = context.elapsed - context.delay;
      if (context.provider) {
        Apply(context, time < length ? elapsed / context.duration : 1);  // whatever the sums were rounded to
        if (context.instanceId != id) return;
      }
      // At its end they all end, even if their sums were rounded.
      const float elementTime = time < length ? elapsed : std::numeric_limits<float>::infinity();
      for (auto& element : context.elements) {
        Evaluate(element, elementTime);
        if (context.instanceId != id) return;
      }
      if (time < length) return;
      // A collection without elements lasts 0 seconds and would repeat here for ever.
      if (!context.loops || !(context.duration > 0)) return Finish(context);

      // The delay belongs to the first run alone, and what went past the end counts for the next:
      // with delay 0.5 and duration 1, a time of 1.75 leaves 0.25.
      context.delay = 0;
      time = SkipRuns(context, time - length);
      // The count is of repeats: Loop(2) runs three times, as it falls to 1, then to 0, and the
      // run that begins then is the last. With 0 or less it goes on without end.
      if (context.loopCount > 0 && --context.loopCount == 0) context.loops = false;
      if (!Restart(context)) return;
    }
  }

  // An end that was not given is read from the target at the first step after the delay. Setting
  // the flags keeps it, as later steps and runs would read what this tween has written itself.
  void Apply(Context& context, float t) {
    void* target = context.target.Object();
    if (!(context.flags & Tween::HasFrom)) context.from = context.provider->Read(target);
    if (!(context.flags & Tween::HasTo)) context.to = context.provider->Read(target);
    context.flags |= Tween::HasFrom | Tween::HasTo;
    context.provider->Write(target, context.from, context.to, Ease(context, t), context.options);
  }

  // Runs much shorter than a frame would take for ever if each was played.
  static float SkipRuns(Context& context, float time) {
    // With a duration of 0.5 and 150 seconds left there are 300 runs: 200 are skipped, and the 50
    // seconds returned play the other 100. At least one repeat stays in the count, because the
    // caller takes one off to find the end.
    const float runs = std::floor(time / context.duration) - MostRunsInAStep;
    if (!(runs > 0)) return time;
    if (context.loopCount > 0) context.loopCount -= Saturate<int>(std::min<double>(runs, context.loopCount - 1));
    return std::fmod(time, context.duration) + MostRunsInAStep * context.duration;
  }

  // An element stays in its collection and tells its end once. Other tweens are freed, or without
  // autoStop they stay and write their end value again at each step.
  void Finish(Context& context) {
    if (context.state == State::Element) {
      if (!std::exchange(context.hasStarted, false)) return;
      context.hasFinished = true;
      Call(context, &Settings::onStop);
    } else if (context.autoStop) {
      Free(context, true);
    }
  }

  // Finishing has already cleared hasStarted of an element, so its onStop is not called again.
  // Elements keep their delays, which hold the order of a sequence.
  static bool Restart(Context& context) {
    const uint32_t id = context.instanceId;
    context.elapsed = 0;
    context.hasFinished = false;
    if (std::exchange(context.hasStarted, false) && !Call(context, &Settings::onStop)) return false;
    for (auto& element : context.elements) {
      Restart(element);
      if (context.instanceId != id) return false;
    }
    return true;
  }

  static inline Tweens* s_current = nullptr;
  friend void SetTweenSpeed(float speed);
  static inline float s_speed = 1;

  Engine::FrameLoop& _loop;
  std::array<std::list<Context>, 5> _lists;  // elements are in their collections
  std::unordered_map<uint32_t, Context*> _byId;  // all that are not free
  // Free erases by Identity, so that must stay the same as long as the tween lives, even if its
  // object is destroyed.
  std::map<std::pair<const void*, uint32_t>, Context*> _byTarget;  // of each target the oldest first
  std::vector<Entry> _visited;
  std::vector<TweenTarget> _released;
  uint32_t _lastInstanceId = 0;
  // While _steps is above 0, a setter or callback may be running: targets are held and no free
  // context is deleted.
  int _steps = 0, _highestPriority = NoPriority;
};

namespace {

using State = Tweens::State;

// For modifiers that a collection cannot have: its duration is computed from its elements, and it
// writes no value of its own.
Tweens::Context& GetSingle(Tween tween, std::string_view problem) {
  auto& context = Tweens::GetCreated(tween);
  if (context.IsCollection()) throw Error(std::string(problem));
  return context;
}

Tweens::Context* FindPlaying(Tween tween) {
  auto* context = Tweens::Find(tween);
  return context && (context->state == State::Playing || context->state == State::Manual) ? context : nullptr;
}

void RefuseElement(const Tweens::Context& context, std::string_view action) {
  if (context.state != State::Element) return;
  throw Error(fmt::format("{0} cannot be called on tweens that are part of a collection, instead call {0} on the "
                          "collection", action));
}

}  // namespace

void SetTweenSpeed(float speed) { Tweens::s_speed = speed; }
// An element passes its flag on when it is added. Later on it has to be set on the collection, and
// manual tweens do not heed it.
void StandStillWhile(Tween tween, std::shared_ptr<const bool> isStill) {
  if (auto* context = Tweens::Find(tween)) context->isStill = std::move(isStill);
}

// The flags tell which of the two values were given. The provider is kept by its address, so it
// has to outlive the tween.
Tween Tween::Make(const TweenProvider& provider, const TweenTarget& target, const TweenValue& from,
                  const TweenValue& to, int flags, uint32_t options) {
  if (!target.Object()) throw Error("A tween needs a target");
  auto& context = Tweens::Current().Create(flags, target);
  context.provider = &provider;
  context.from = from;
  context.to = to;
  context.options = options;
  return Tween(context.instanceId);
}

// Without a provider nothing is written: it just lets time pass, as a gap in a sequence or until
// onStop.
Tween Tween::Wait(const TweenTarget& target, float seconds) {
  auto& context = Tweens::Current().Create(0, target);
  return Tween(context.instanceId).Duration(seconds);
}

Tween Tween::Sequence(const TweenTarget& target) {
  auto& context = Tweens::Current().Create(IsCollection | IsSequence, target);
  return Tween(context.instanceId);
}

Tween Tween::Group(const TweenTarget& target) {
  auto& context = Tweens::Current().Create(IsCollection, target);
  return Tween(context.instanceId);
}

// Both must still be Created. That also rules out circles, since a collection that was added
// itself takes no more elements. The length of an element counts a single run, so loops are
// refused.
Tween Tween::Element(Tween element) {
  auto& context = Tweens::GetCreated(*this);
  auto* added = Tweens::Find(element);
  if (!added) throw Error("Invalid tween specified for Element modifier");
  if (!context.IsCollection()) throw Error("Element modifier can only be called on a Sequence or Group");
  if (added->state != State::Created || added == &context) {
    throw Error("Element modifier must be given an Unstarted tween");
  }
  if (added->loops) throw Error("Loop is not supported on Element tweens");
  Tweens::Current().AddElement(context, *added);
  return *this;
}

Tween Tween::Duration(float seconds) {
  // Written this way round, the check refuses NaN too.
  if (!(seconds > 0)) throw Error("Tween duration must be greater than zero");
  GetSingle(*this, "Duration cannot be called on a Group or Sequence").duration = seconds;
  return *this;
}

Tween Tween::Delay(float seconds) {
  if (!(seconds >= 0)) throw Error("Tween delay must be greater or equal to zero");
  Tweens::GetCreated(*this).delay = seconds;
  return *this;
}

// May shorten the delay, but not below 0: 0.2 and -0.5 make 0.
Tween Tween::AddDelay(float seconds) {
  auto& delay = Tweens::GetCreated(*this).delay;
  delay = std::max(0.0f, delay + seconds);
  return *this;
}

Tween Tween::Loop(int count) {
  auto& context = Tweens::GetCreated(*this);
  context.loops = true;
  context.loopCount = count;
  return *this;
}

Tween Tween::PingPong(bool value) {
  GetSingle(*this, "PingPong is not supported on group or sequence tweens, instead set PingPong on individual elements")
      .pingPong = value;
  return *this;
}

// Drops the given end value, so that the target is read instead at the first step: the movement
// goes from the given value to where the target is by then. Collections are refused before, so
// their flags cannot get lost.
Tween Tween::From() {
  auto& context = GetSingle(*this, "From is not supported on Group or Sequence tweens");
  context.flags = HasFrom;
  return *this;
}

// Each of these throws once the tween was played or added, as GetCreated does.
#define SETTING(Name, Type, field)                  \
  Tween Tween::Name(Type value) {                   \
    Tweens::GetCreated(*this).field = std::move(value); \
    return *this;                                   \
  }
SETTING(Id, int, id)
SETTING(Priority, int, priority)
SETTING(UpdateMode, TweenUpdateMode, updateMode)
SETTING(UnscaledTime, bool, unscaledTime)
SETTING(AutoStop, bool, autoStop)
SETTING(DestroyOnStop, bool, destroyOnStop)
SETTING(DeactivateOnStop, bool, deactivateOnStop)
SETTING(DisableOnStop, bool, disableOnStop)
SETTING(OnPlay, Callback, onPlay)
SETTING(OnStop, Callback, onStop)
#undef SETTING

constexpr std::string_view NoEasing =
    "Easing is not supported on group or sequence tweens, instead set easing on individual elements";

Tween Tween::EaseIn(EaseFunction ease, Vector4 parameters) {
  auto& context = GetSingle(*this, NoEasing);
  context.easeIn = std::move(ease);
  context.easeInParameters = parameters;
  return *this;
}

Tween Tween::EaseOut(EaseFunction ease, Vector4 parameters) {
  auto& context = GetSingle(*this, NoEasing);
  context.easeOut = std::move(ease);
  context.easeOutParameters = parameters;
  return *this;
}

// Throws for a tween that is gone, where Pause and Stop do nothing. A first step is made inside,
// so a callback may have ended the tween by the time this returns.
Tween Tween::Play() {
  auto* context = Tweens::Find(*this);
  if (!context) throw Error("Invalid tween");
  RefuseElement(*context, "Play");
  Tweens::Current().Play(*context);
  return *this;
}

void Tween::Pause() {
  auto* context = Tweens::Find(*this);
  if (!context) return;
  RefuseElement(*context, "Pause");
  Tweens::Current().Pause(*context);
}

void Tween::Stop(bool callbacks) {
  auto* context = Tweens::Find(*this);
  if (!context) return;
  if (context->state == State::Element) {
    throw Error("Stop cannot be called on tweens that are elements in a collection, instead call Stop on the "
                "collection");
  }
  Tweens::Current().Free(*context, callbacks);
}

// The seconds count as they are, whatever the tween speed. The result is false once the tween has
// ended; without autoStop it stays true at the end.
bool Tween::Update(float seconds) {
  auto* context = Tweens::Find(*this);
  if (!context) return false;
  if (context->state != State::Manual) {
    throw Error("Update can only be called on tweens with the Manual update mode.");
  }
  Tweens::Current().Step(*context, context->elapsed + seconds);
  return IsPlaying();
}

bool Tween::IsValid() const { return Tweens::Find(*this) != nullptr; }
bool Tween::IsPlaying() const { return FindPlaying(*this) != nullptr; }
bool Tween::IsPaused() const {
  auto* context = Tweens::Find(*this);
  return context && context->state == State::Paused;
}
float Tween::Time() const {
  auto* context = FindPlaying(*this);
  return context ? context->elapsed : 0;
}
// The delay is part of it: with delay 1 and duration 3, one elapsed second gives 0.25. An empty
// collection has no length to divide by.
float Tween::NormalizedTime() const {
  auto* context = FindPlaying(*this);
  return context && context->Length() > 0 ? context->elapsed / context->Length() : 0;
}
float Tween::Duration() const {
  auto* context = FindPlaying(*this);
  return context ? context->duration : 0;
}

// An id of 0 means every played tween of the target. No manager is created just to stop something.
void Tween::Stop(const TweenTarget& target, int id, bool callbacks) {
  if (auto* tweens = Tweens::TryGet(); tweens && target.Object()) tweens->Stop(target, id, callbacks);
}
// Tweens without an id have 0, and the manager takes 0 for all of them, so it is ignored here.
void Tween::StopId(int id, bool callbacks) {
  if (auto* tweens = Tweens::TryGet(); tweens && id != 0) tweens->Stop(id, callbacks);
}
void Tween::StopAll(bool callbacks) {
  if (auto* tweens = Tweens::TryGet()) tweens->Stop(0, callbacks);
}
void Tween::Reset() {
  if (auto* tweens = Tweens::TryGet()) tweens->Reset();
}
bool Tween::IsAnyTweenAnimating() {
  auto* tweens = Tweens::TryGet();
  return tweens && tweens->IsAnyAnimating();
}

}  // namespace Vaziza
