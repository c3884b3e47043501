/*
 * Plays the states of a controller on a node. Rebind sets up the layers, the parameters by hash,
 * and the defaults that curves are blended onto. Update then takes layer after layer: transitions
 * may begin a state, Advance moves the clocks and tells events, and a finished fade makes the next
 * state the current one. Apply comes last, mixes the layers and writes the node. Listeners called
 * on the way may destroy or rebind the animator, so Update checks a handle to itself and the
 * number of layers before it goes on. Playback skips all this and shows recorded layers instead.
 */
#include "engine/animation/Animator.h"

#include "engine/FrameLoop.h"
#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Animator);

int32_t Animator::StringToHash(std::string_view name) {
  uint32_t hash = 2166136261u;
  // This is 32-bit FNV-1a. The cast keeps bytes above 127 from being sign-extended where char is
  // signed, so a name has the same hash on every platform.
  for (const char letter : name) hash = (hash ^ uint8_t(letter)) * 16777619u;
  return int32_t(hash);
}

void Animator::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(controller, speed, fireEvents, keepAnimatorStateOnDisable, writeDefaultValuesOnDisable, animatePhysics,
         applyRootMotion);
}

void Animator::OnEnabled() {
  // Without layers nothing has been bound yet, so the first enabling binds even if the state is to
  // be kept.
  if (_layers.empty() || !keepAnimatorStateOnDisable) Rebind();
}

void Animator::OnDisabled() {
  if (writeDefaultValuesOnDisable) WriteDefaults();
}

void Animator::OnFixedUpdate() {
  // Either this or OnUpdate moves the clocks, never both in one setting of animatePhysics.
  if (animatePhysics) Update(FrameTime::FixedDelta);
}

void Animator::OnUpdate() {
  if (!animatePhysics) Update(FrameLoop::Current().Time().delta);
}

// Everything is cleared before the controller is looked at, so that without one nothing of an
// earlier binding goes on. The defaults are what the node shows at the time of the call.
void Animator::Rebind() {
  StopRecording();
  // Has to come before the recording is cleared, because ShowRecorded counts on at least one
  // frame.
  StopPlayback();
  _recorded.clear();
  _layers.clear();
  _parameters.clear();
  _triggers.clear();
  _defaults.clear();
  if (!controller) return;
  for (auto& [name, value] : controller->parameters) _parameters[StringToHash(name)] = value;
  for (auto& layer : controller->layers) {
    const bool isFirst = _layers.empty();
    _layers.emplace_back().weight = isFirst ? 1 : layer.weight;
    for (auto& state : layer.states) {
      if (!state.clip) continue;
      for (auto& value : state.clip->curves) {
        // A value that the node does not have gets no default, and Apply passes over curves
        // without one.
        if (auto now = AnimationClip::ReadValue(Owner(), value))
          _defaults.emplace(std::pair(value.path, value.property), *now);
      }
    }
  }
  for (size_t i = 0; i < _layers.size(); ++i) {
    if (!controller->layers[i].states.empty()) Begin(i, 0, 0, 0);
  }
}

// --- Parameters

float Animator::GetFloat(int32_t name) const {
  auto found = _parameters.find(name);
  return found == _parameters.end() ? 0 : found->second;
}

void Animator::SetFloat(int32_t name, float value) {
  // Names that the controller does not know are ignored, not added.
  if (auto found = _parameters.find(name); found != _parameters.end()) found->second = value;
}

void Animator::SetFloat(int32_t name, float value, float dampTime, float seconds) {
  const float now = GetFloat(name);
  // Closes the same share of the gap for the same time, however that is cut into frames. From 0
  // towards 10, with dampTime and seconds both 0.1, the value becomes about 6.3. A dampTime of 0
  // sets it at once.
  const float part = dampTime > 0 ? 1 - std::exp(-std::max(seconds, 0.0f) / dampTime) : 1;
  SetFloat(name, now + (value - now) * part);
}

// A trigger is a parameter at 1 whose name is also kept in _triggers, by which FollowTransitions
// knows to reset it when a transition uses it.
void Animator::SetTrigger(int32_t name) {
  SetFloat(name, 1);
  _triggers.insert(name);
}

void Animator::ResetTrigger(int32_t name) {
  SetFloat(name, 0);
  _triggers.erase(name);
}

// --- States

const AnimatorState* Animator::StateOf(size_t layer, const Playing& playing) const {
  if (!controller || layer >= controller->layers.size()) return nullptr;
  auto& states = controller->layers[layer].states;
  // A negative state means that nothing plays.
  return playing.state >= 0 && playing.state < int(states.size()) ? &states[size_t(playing.state)] : nullptr;
}

int Animator::FindState(size_t layer, int32_t name) const {
  if (!controller || layer >= controller->layers.size()) return -1;
  // The names are bound by position and have to follow the order of the layer's fields.
  auto& [layerName, weight, states, transitions] = controller->layers[layer];
  for (size_t i = 0; i < states.size(); ++i) {
    // Both "State" and "Layer.State" are understood; the first state that matches wins.
    if (StringToHash(states[i].name) == name || StringToHash(layerName + "." + states[i].name) == name) return int(i);
  }
  return -1;
}

AnimatorStateInfo Animator::Describe(size_t layer, const Playing& playing) const {
  auto* state = StateOf(layer, playing);
  if (!state) return {};
  const auto path = StringToHash(controller->layers[layer].name + "." + state->name);
  // The time is in lengths and runs on past 1: 2.25 in a loop is a quarter into the third round. A
  // state without a clip counts as one second long.
  return {.shortNameHash = StringToHash(state->name),
          .pathHash = path,
          .fullPathHash = path,
          .normalizedTime = playing.time,
          .length = state->clip ? state->clip->Length() : 1,
          .speed = state->speed,
          .speedMultiplier = state->speedParameter.empty() ? 1 : GetFloat(StringToHash(state->speedParameter)),
          .tagHash = StringToHash(state->tag),
          .loop = state->clip && state->clip->isLooping};
}

void Animator::Tell(StateEvent event, size_t layer, const Playing& playing) const {
  if (!stateChanged.HasListeners()) return;
  auto* state = StateOf(layer, playing);
  if (state && state->tells) stateChanged.SendToAll({event, int(layer), Describe(layer, playing), state->clip});
}

// Changes the layer completely before anyone is told, so that listeners already find the new
// state, and tells exits before the entry. If A is still fading into B when a fade to C begins, A
// is left at once, B becomes current and C fades in over it.
void Animator::Begin(size_t layer, int state, float fade, float normalizedTime) {
  auto& playing = _layers[layer];
  const Playing begun{state, normalizedTime};
  Playing left[2];
  if (fade > 0 && playing.current.state >= 0) {
    if (playing.next.state >= 0) left[0] = std::exchange(playing.current, playing.next);  // it had not got there
    playing.next = begun;
    playing.fade = 0;
    playing.fadeTime = fade;
  } else {
    // A cut leaves both the current state and one that was still fading in.
    left[0] = std::exchange(playing.current, begun);
    left[1] = std::exchange(playing.next, {});
  }
  const Handle<Animator> self = this;  // what hears of it may destroy it
  for (auto& before : left) {
    if (self && before.state >= 0) Tell(StateEvent::Exit, layer, before);
  }
  if (self) Tell(StateEvent::Enter, layer, begun);
}

void Animator::Play(int32_t state, int layer, std::optional<float> normalizedTime) {
  for (size_t i = 0; i < _layers.size(); ++i) {
    // A negative layer leaves the choice open: the first layer that has the state takes it.
    if (layer >= 0 && int(i) != layer) continue;
    const int found = FindState(i, state);
    if (found < 0) continue;
    if (!normalizedTime && found == _layers[i].current.state) return;  // it goes on
    return Begin(i, found, 0, normalizedTime.value_or(0));
  }
}

void Animator::CrossFade(int32_t state, float seconds, int layer, float normalizedTime, float fadeTime) {
  const Handle<Animator> self = this;  // what hears of it may destroy it
  for (size_t i = 0; i < _layers.size(); ++i) {
    if (layer >= 0 && int(i) != layer) continue;
    const int found = FindState(i, state);
    if (found < 0) continue;
    Begin(i, found, seconds, normalizedTime);
    // fadeTime is the share of the fade that counts as done: 0.25 of a fade of 2 seconds starts it
    // at 0.5. It is set after Begin, which puts the fade back to 0.
    if (fadeTime > 0 && self && i < _layers.size()) _layers[i].fade = std::min(fadeTime, 1.0f) * seconds;
    return;
  }
}

float Animator::StateLength(int32_t state, int layer) const {
  for (size_t i = 0; i < _layers.size(); ++i) {
    if (layer >= 0 && int(i) != layer) continue;
    // Never below 0.001, even for an empty clip, so the result can be divided by.
    if (const int found = FindState(i, state); found >= 0) return std::max(Describe(i, {found}).length, 0.001f);
  }
  return 1;
}

bool Animator::HasState(int layer, int32_t state) const { return layer >= 0 && FindState(size_t(layer), state) >= 0; }

AnimatorStateInfo Animator::CurrentState(int layer) const {
  return layer < 0 || layer >= int(_layers.size()) ? AnimatorStateInfo()
                                                   : Describe(size_t(layer), _layers[size_t(layer)].current);
}
AnimatorStateInfo Animator::NextState(int layer) const {
  return IsInTransition(layer) ? Describe(size_t(layer), _layers[size_t(layer)].next) : AnimatorStateInfo();
}
bool Animator::IsInTransition(int layer) const {
  return layer >= 0 && layer < int(_layers.size()) && _layers[size_t(layer)].next.state >= 0;
}

int Animator::LayerIndex(std::string_view name) const {
  for (int i = 0; i < LayerCount(); ++i) {
    if (controller->layers[size_t(i)].name == name) return i;
  }
  return -1;
}
float Animator::LayerWeight(int layer) const {
  return layer < 0 || layer >= int(_layers.size()) ? 0 : _layers[size_t(layer)].weight;
}
void Animator::SetLayerWeight(int layer, float weight) {
  // Layer 0 is refused and keeps the full weight that Rebind gave it, as there is nothing but
  // defaults beneath it.
  if (layer > 0 && layer < int(_layers.size())) _layers[size_t(layer)].weight = std::clamp(weight, 0.0f, 1.0f);
}

// --- A frame

void Animator::Advance(size_t layer, Playing& playing, float seconds) const {
  auto* state = StateOf(layer, playing);
  if (!state) return;
  const auto info = Describe(layer, playing);
  const float length = std::max(info.length, 0.001f), before = playing.time;
  // Seconds become lengths: half a second of a clip of 2 seconds adds 0.25 at normal speed.
  playing.time += seconds * info.speed * info.speedMultiplier / length;
  // Events are told only when time has moved forwards.
  if (!state->clip || !fireEvents || !told.HasListeners() || playing.time <= before) return;
  for (size_t i = 0; i < state->clip->events.size(); ++i) {
    const auto event = state->clip->events[i];
    if (!event) continue;  // scripts may leave gaps
    const float when = event->time / length;
    // Counts how often the event's moment was passed. In a loop from 0.9 to 2.1, an event at 0.5
    // gives floor(1.6) - floor(0.4) = 1. An event exactly at the new time belongs to this step and
    // not to the next one.
    const float rounds = info.loop ? std::floor(playing.time - when) - std::floor(before - when)
                                   : float(before < when && when <= playing.time);
    if (rounds > 0) told.SendToAll(*event);
  }
}

void Animator::FollowTransitions(size_t layer) {
  // Transitions wait until a running fade is over; Play and CrossFade do not.
  if (_layers[layer].next.state >= 0) return;
  auto* state = StateOf(layer, _layers[layer].current);
  if (!state) return;
  auto isDue = [&](const AnimatorTransition& transition) {
    if (transition.exitTime && _layers[layer].current.time < *transition.exitTime) return false;
    // all_of is true for an empty list, so without this line a transition with neither exit time
    // nor conditions would be taken at once.
    if (!transition.exitTime && transition.conditions.empty()) return false;
    return std::ranges::all_of(transition.conditions, [&](auto& condition) {
      // An unknown parameter reads as 0, which makes IfNot true and If false.
      const float now = GetFloat(StringToHash(condition.parameter));
      switch (condition.test) {
        case AnimatorTest::If: return now != 0;
        case AnimatorTest::IfNot: return now == 0;
        case AnimatorTest::Greater: return now > condition.value;
        case AnimatorTest::Less: return now < condition.value;
        case AnimatorTest::Equals: return now == condition.value;
        case AnimatorTest::NotEqual: return now != condition.value;
      }
      return false;
    });
  };
  // Transitions of the layer apply in whatever state it is, and go before those of the current
  // state. The first one due is taken.
  const std::vector<AnimatorTransition>* both[] = {&controller->layers[layer].transitions, &state->transitions};
  for (auto* transitions : both) {
    for (auto& transition : *transitions) {
      const int to = FindState(layer, StringToHash(transition.to));
      // A layer's transition into the state that already plays is passed over, or it would start
      // that state again for as long as its conditions hold. A state's own transition may lead
      // back to itself.
      if (to < 0 || (to == _layers[layer].current.state && transitions != &state->transitions) || !isDue(transition))
        continue;
      for (auto& condition : transition.conditions) {
        // Used up before Begin, so that a trigger set again by a listener stays set.
        if (const auto name = StringToHash(condition.parameter); _triggers.contains(name)) ResetTrigger(name);
      }
      return Begin(layer, to, transition.duration, 0);
    }
  }
}

void Animator::WriteDefaults() {
  for (auto& [key, value] : _defaults) AnimationClip::WriteValue(Owner(), {key.first, key.second, {}}, value);
}

// --- What carries the node

bool Animator::HasRootMotion() const {
  if (!controller) return false;
  return std::ranges::any_of(controller->layers, [](auto& layer) {
    return std::ranges::any_of(layer.states, [](auto& state) { return state.clip && state.clip->Carries(); });
  });
}

// Works out how far the first layer's clips carry the node in this step, from the layer as it was
// before Advance to how it is now. During a fade, the ways of both states are blended by the share
// that the fade had reached before the step.
void Animator::Measure(const Layer& before, float seconds) {
  const auto carry = [this](const Playing& from, const Playing& to) {
    auto* state = StateOf(0, from);
    // A listener may have begun another state during Advance; two different states have no way
    // between them to measure.
    return state && state->clip && from.state == to.state ? state->clip->Carry(from.time, to.time) : Pose();
  };
  auto [way, turn] = carry(before.current, _layers[0].current);
  if (before.next.state >= 0) {
    const auto next = carry(before.next, _layers[0].next);
    const float part = std::clamp(before.fade / std::max(before.fadeTime, 0.001f), 0.0f, 1.0f);
    way = Lerp(way, next.position, part);
    turn = Slerp(turn, next.rotation, part);
  }
  const auto facing = Owner().Rotation();
  // Carry tells the movement as seen from the node, so it is turned into world space here. With
  // the turn written as facing * turn * inverse facing, multiplying it from the left onto the
  // rotation gives facing * turn.
  _delta = {facing * way, facing * turn * facing.Inverse()};
  _deltaTime = seconds;
  _hasCarried = false;
}

void Animator::ApplyRootMotion() {
  // Applies a measured step once: after a first call, others do nothing until Measure has run
  // again.
  if (std::exchange(_hasCarried, true)) return;
  Owner().SetPosition(Owner().Position() + _delta.position);
  Owner().SetRotation(_delta.rotation * Owner().Rotation());
}

// --- Recordings

void Animator::StartRecording(int frames) {
  constexpr size_t most = 10'000;
  _mostRecorded = frames > 0 ? std::min(size_t(frames), most) : most;
  _recorded.assign(1, {0, _layers, _parameters});
  _isRecording = !_isPlayingBack;
  recorderStartTime = recorderStopTime = 0;
}

void Animator::Record(float seconds) {
  recorderStopTime += seconds;
  _recorded.push_back({recorderStopTime, _layers, _parameters});
  // The oldest frame makes room. With room for 3 and steps of 0.1, four steps after the start the
  // frames at 0.2, 0.3 and 0.4 are left, and the recording begins at 0.2.
  if (_recorded.size() > _mostRecorded) _recorded.pop_front();
  recorderStartTime = _recorded.front().time;
}

void Animator::StartPlayback() {
  if (_recorded.empty()) throw Error("the animator has recorded nothing");
  _isRecording = false;
  _isPlayingBack = true;
  playbackTime = recorderStartTime;
}

void Animator::StopPlayback() {
  _isPlayingBack = false;
  playbackTime = -1;
}

void Animator::ShowRecorded() {
  const auto after = std::ranges::upper_bound(_recorded, playbackTime, {}, &Frame::time);
  // Shows the last frame that is not after playbackTime: of frames at 0, 0.1 and 0.2, a time of
  // 0.15 gets the one at 0.1. A time before them all gets the first.
  const auto& frame = after == _recorded.begin() ? _recorded.front() : *std::prev(after);
  _layers = frame.layers;
  _parameters = frame.parameters;
  Apply();
}

void Animator::Update(float seconds) {
  if (!controller || !std::isfinite(seconds)) return;
  if (_isUpdating) throw Error("the animator is being updated already");
  if (_isPlayingBack) return ShowRecorded();
  // Taken before speed is applied: the recorder and _deltaTime count the time that went by, while
  // the clips may run faster or backwards.
  const float passed = std::abs(seconds);
  seconds *= speed;
  const Handle<Animator> self = this;  // what hears of it may destroy it
  struct Updating {
    explicit Updating(const Handle<Animator>& animator) : animator(animator) { animator->_isUpdating = true; }
    // Clears the mark on every way out, exceptions included, but only if the animator still
    // exists.
    ~Updating() {
      if (animator) animator->_isUpdating = false;
    }
    const Handle<Animator>& animator;
  } updating(self);
  for (size_t i = 0; i < _layers.size(); ++i) {
    FollowTransitions(i);
    if (!self || i >= _layers.size()) return;
    // Copied after the transitions, so that Measure follows a state begun just now from its first
    // moment.
    const auto before = _layers[i];
    Advance(i, _layers[i].current, seconds);
    if (!self || i >= _layers.size()) return;
    if (_layers[i].next.state >= 0) Advance(i, _layers[i].next, seconds);
    if (!self || i >= _layers.size()) return;
    if (i == 0) Measure(before, passed);
    if (_layers[i].next.state >= 0) {
      _layers[i].fade += std::abs(seconds);
      if (_layers[i].fade >= _layers[i].fadeTime) {
        // The inner exchange empties next, the outer one puts it in place of current and gives
        // back the old state. Its successor's entry was told when the fade began, so only the exit
        // is due.
        const auto left = std::exchange(_layers[i].current, std::exchange(_layers[i].next, {}));
        Tell(StateEvent::Exit, i, left);
      }
    }
    if (!self || i >= _layers.size()) return;
    for (auto event : {StateEvent::Update, StateEvent::Move, StateEvent::Ik}) {
      Tell(event, i, _layers[i].current);
      if (!self || i >= _layers.size()) return;
    }
  }
  Apply();
  if (applyRootMotion) ApplyRootMotion();
  if (_isRecording) Record(passed);
}

// Starts from the defaults in each call, so a value that no playing curve moves returns to its
// default. Every layer mixes its states on a copy of the result so far, and is then laid over that
// result by its weight.
void Animator::Apply() {
  auto values = _defaults;
  for (size_t i = 0; i < _layers.size(); ++i) {
    auto& layer = _layers[i];
    const float part = layer.next.state < 0 ? 0 : std::clamp(layer.fade / std::max(layer.fadeTime, 0.001f), 0.0f, 1.0f);
    auto mixed = values;
    auto play = [&](const Playing& playing, float weight) {
      auto* state = StateOf(i, playing);
      if (!state || !state->clip || weight <= 0) return;
      const float length = state->clip->Length();
      // A looping time of 2.25 becomes 0.25, and -0.25 becomes 0.75; without a loop the clip stays
      // at its first or last moment.
      const float round =
          state->clip->isLooping ? playing.time - std::floor(playing.time) : std::clamp(playing.time, 0.0f, 1.0f);
      for (auto& value : state->clip->curves) {
        const std::pair key(value.path, value.property);
        auto found = mixed.find(key);
        if (found == mixed.end()) continue;
        const float now = value.curve.Evaluate(round * length);
        const bool isAngle = value.property.starts_with("localEulerAngles");
        // Angles take the shorter way round: from 350 to 10 it is 20 degrees forwards, not 340
        // back.
        const float way = isAngle ? std::remainder(now - found->second, 360.0f) : now - found->second;
        found->second += way * weight;
      }
    };
    play(layer.current, 1);
    // The order counts: the current state replaces the defaults, then the next one pulls away from
    // that. With 10 and 20 at a quarter of the fade, the value is 12.5.
    play(layer.next, part);
    for (auto& [key, value] : values) value += (mixed[key] - value) * layer.weight;
  }
  for (auto& [key, value] : values) {
    // Where the movement carries the node, writing these curves as well would put it back to the
    // clip's own place.
    if ((applyRootMotion || _hasCarried) && AnimationClip::IsOfRoot(key.first, key.second)) continue;
    AnimationClip::WriteValue(Owner(), {key.first, key.second, {}}, value);
  }
}

}  // namespace Vaziza::Engine
