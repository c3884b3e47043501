/*
 * Gathers input as it arrives and deals it out frame by frame. Push queues events and notes at
 * once what they hold down; NextFrame later moves them into the frame, turns pointers into touch
 * samples by way of Sample, and leaves the rest waiting where an event has to see the results of
 * an earlier one. After that it performs the enabled actions whose keys went down. What is held is
 * therefore known twice: _held and _keys run ahead with the waiting events, _down keeps to the
 * current frame.
 */
#include "engine/window/InputQueue.h"

namespace Vaziza::Engine {

namespace {

InputQueue* s_current = nullptr;

int FingerOf(const PointerInput& event) { return event.pointer - FirstTouchPointer; }

bool IsEnd(const TouchSample& touch) {
  return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

// A key that went down, or what came of one.
bool IsTyped(const AnyInput& event) {
  const auto* key = std::get_if<KeyInput>(&event);
  return key ? key->down : std::holds_alternative<TextInput>(event) || std::holds_alternative<CompositionInput>(event);
}

// Extra modifiers do no harm: a binding with control also matches while control and shift are
// held.
bool Has(Modifiers held, Modifiers wanted) {
  return (held.shift || !wanted.shift) && (held.control || !wanted.control) && (held.alt || !wanted.alt) &&
         (held.super || !wanted.super);
}

}  // namespace

InputQueue::InputQueue() { s_current = this; }
InputQueue::~InputQueue() {
  // A queue made later has taken over as the current one and must stay so when an older one goes.
  if (s_current == this) s_current = nullptr;
}
InputQueue& InputQueue::Current() {
  if (!s_current) throw Error("there is no input");
  return *s_current;
}

void InputQueue::Push(AnyInput event) {
  if (auto* key = std::get_if<KeyInput>(&event)) {
    // Taken out first, so that a repeated key stays in the list once and one release removes it.
    std::erase(_keys, key->key);
    if (key->down) _keys.push_back(key->key);
  } else if (auto* pointer = std::get_if<PointerInput>(&event)) {
    auto held = std::ranges::find(_held, pointer->pointer, &Held::pointer);
    if (pointer->kind == PointerInput::Move) {
      if (held != _held.end()) held->position = pointer->position;
      // Mice report far more often than there are frames: of moves in a row the last one counts.
      auto* last = _waiting.empty() ? nullptr : std::get_if<PointerInput>(&_waiting.back());
      // Compared with the very last event, so a press between two moves keeps both of them and
      // their order.
      if (last && last->kind == PointerInput::Move && last->pointer == pointer->pointer) _waiting.pop_back();
    } else if (pointer->kind != PointerInput::Leave && pointer->button == 0) {
      if (held != _held.end()) _held.erase(held);
      if (pointer->kind == PointerInput::Down) _held.push_back({pointer->pointer, pointer->position});
    }
  }
  _waiting.push_back(std::move(event));
}

void InputQueue::PushPointer(PointerInput::Kind kind, int finger, DisplayPoint position) {
  Push(PointerInput{
      .kind = kind, .pointer = FirstTouchPointer + finger, .position = position, .time = Clock::Current().Seconds()});
}

void InputQueue::Press(Key key, Modifiers modifiers) {
  Push(KeyInput{key, true, false, modifiers});
  Push(KeyInput{key, false, false, modifiers});
}

void InputQueue::ReleaseAll() {
  // Copies, as Push changes both lists while the loops run.
  for (auto [pointer, position] : std::vector(_held)) {
    PushPointer(PointerInput::Cancel, pointer - FirstTouchPointer, position);
  }
  for (Key key : std::vector(_keys)) Push(KeyInput{key, false});
}

bool InputQueue::HasLifted(int finger) const {
  return std::ranges::any_of(_touches, [finger](auto& touch) { return touch.finger == finger && IsEnd(touch); });
}

void InputQueue::Sample(const PointerInput& event) {
  auto down = std::ranges::find(_down, event.pointer, &Held::pointer);
  TouchSample sample{FingerOf(event), TouchPhase::Moved, event.time, event.position};
  if (event.kind == PointerInput::Down) {
    // A second press without a release gives no second Began.
    if (event.button != 0 || down != _down.end()) return;
    _down.push_back({event.pointer, event.position});
    sample.phase = TouchPhase::Began;
  } else if (down == _down.end() || event.button != 0 || event.kind == PointerInput::Leave) {
    return;
  } else if (event.kind == PointerInput::Move) {
    if (down->position == event.position) return;
    down->position = event.position;
    // A move directly after Began gets its own sample, later ones replace it: Began, move to 5,
    // move to 9 gives Began and Moved at 9.
    auto last = std::find_if(_touches.rbegin(), _touches.rend(), [&](auto& t) { return t.finger == sample.finger; });
    if (last != _touches.rend() && last->phase == TouchPhase::Moved) {
      *last = sample;
      return;
    }
  } else {
    _down.erase(down);
    sample.phase = event.kind == PointerInput::Up ? TouchPhase::Ended : TouchPhase::Canceled;
  }
  _touches.push_back(sample);
}

void InputQueue::NextFrame() {
  _events.clear();
  _touches.clear();
  const auto performs = [](const InputAction& action, const AnyInput& event) {
    const auto* key = std::get_if<KeyInput>(&event);
    return key && key->down && !key->repeated && action._enabled && action.Matches(*key);
  };
  // Touches and events start empty, so none of the breaks can apply to the first event: a frame
  // takes at least one if any waits.
  for (; !_waiting.empty(); _waiting.pop_front()) {
    if (auto* pointer = std::get_if<PointerInput>(&_waiting.front())) {
      if (pointer->kind == PointerInput::Down && HasLifted(FingerOf(*pointer))) break;
      _position = pointer->position;
      Sample(*pointer);
    } else if (!std::holds_alternative<WheelInput>(_waiting.front()) && std::ranges::any_of(_touches, IsEnd)) {
      break;  // keys after a tap are for what it opens, and that isn't there before the end of the frame
    } else if (std::ranges::any_of(_events, IsTyped) &&
               std::ranges::any_of(_actions, [&](auto* action) { return performs(*action, _waiting.front()); })) {
      break;  // actions come before all keys of their frame: those typed earlier aren't for what this one opens
    }
    _events.push_back(std::move(_waiting.front()));
  }
  for (auto& [pointer, position] : _down) {
    const int finger = pointer - FirstTouchPointer;
    if (std::ranges::find(_touches, finger, &TouchSample::finger) == _touches.end()) {
      _touches.push_back({finger, TouchPhase::Stationary, Clock::Current().Seconds(), position});
    }
  }

  for (size_t i = 0; i < _events.size(); ++i) {
    if (!std::holds_alternative<KeyInput>(_events[i])) continue;
    // A copy, since an action may create or remove others; a new one can be performed from the
    // next event on.
    for (auto* action : std::vector(_actions)) {
      // An action that was performed may have removed this one.
      if (std::ranges::find(_actions, action) == _actions.end() || !performs(*action, _events[i])) continue;
      // Called through a copy, as the function may destroy the action that owns it.
      if (auto performed = action->performed) performed();
    }
  }
}

InputAction::InputAction(InputQueue& input, std::vector<Binding> bindings)
    : _input(input), _bindings(std::move(bindings)) {
  // The queue keeps a plain pointer and the destructor goes back to the queue, which must
  // therefore outlive the action.
  _input._actions.push_back(this);
}

InputAction::~InputAction() { std::erase(_input._actions, this); }

// Ignores the bindings' modifiers, and goes by the keys that run ahead of the frame.
bool InputAction::IsPressed() const {
  return _enabled && std::ranges::any_of(_bindings, [&](auto& binding) { return _input.IsDown(binding.key); });
}

bool InputAction::Matches(const KeyInput& event) const {
  return std::ranges::any_of(_bindings, [&](auto& binding) {
    return binding.key == event.key && Has(event.modifiers, binding.modifiers);
  });
}

}  // namespace Vaziza::Engine
