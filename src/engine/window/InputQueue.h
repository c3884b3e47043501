#pragma once
#include "engine/ScreenSpace.h"

namespace Vaziza::Engine {

// The mouse is a finger too while its left button is held, the one before the first: so every pointer's id is
// FirstTouchPointer + finger.
constexpr int MousePointer = 0, FirstTouchPointer = 1, MouseFinger = MousePointer - FirstTouchPointer;

enum class TouchPhase { None, Began, Moved, Ended, Canceled, Stationary };

struct TouchSample {
  int finger = 0;
  TouchPhase phase = TouchPhase::None;
  double time = 0;  // of the clock
  DisplayPoint position;
  friend bool operator==(const TouchSample&, const TouchSample&) = default;
};

// Keys that write a character are that character, in lower case: Key('a').
enum class Key : uint32_t {
  None = 0, Backspace = 8, Tab = 9, Enter = 13, Escape = 27, Space = 32, Delete = 127,
  Left = 0x110000, Right, Up, Down, Home, End, PageUp, PageDown, Insert,
  Shift, Control, Alt, Super, Menu, Back,
  F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
};

struct Modifiers {
  bool shift = false, control = false, alt = false, super = false;
  friend bool operator==(Modifiers, Modifiers) = default;
};

struct PointerInput {
  enum Kind { Down, Move, Up, Cancel, Leave } kind = Down;  // Leave: the mouse went out of the window
  int pointer = MousePointer;
  DisplayPoint position{};
  double time = 0;
  int button = 0;  // 0 left or a finger, 1 right, 2 middle
  int clicks = 1;  // how many in quick succession
  Modifiers modifiers = {};
};
struct WheelInput {
  DisplayPoint position;
  Vector2 notches;  // up and right are positive
  Modifiers modifiers = {};
};
struct KeyInput {
  Key key = Key::None;
  bool down = true, repeated = false;
  Modifiers modifiers = {};
};
struct TextInput {
  std::string text;
};
struct CompositionInput {  // text that an input method still works on; empty: it has finished
  std::string text;
  int caret = 0, selected = 0;  // in code points
};
struct DropInput {
  std::string path;
  DisplayPoint position;
};
using AnyInput = std::variant<PointerInput, WheelInput, KeyInput, TextInput, CompositionInput, DropInput>;

// What the user does, frame by frame. The window fills it, or a test.
class InputQueue {
 public:
  InputQueue();
  ~InputQueue();
  InputQueue(const InputQueue&) = delete;
  static InputQueue& Current();

  void Push(AnyInput event);
  void ReleaseAll();  // the user went elsewhere: what is held is cancelled, keys come up

  // The same for tests and scripts, at the clock's time.
  void FingerDown(int finger, DisplayPoint position) { PushPointer(PointerInput::Down, finger, position); }
  void FingerMove(int finger, DisplayPoint position) { PushPointer(PointerInput::Move, finger, position); }
  void FingerUp(int finger, DisplayPoint position) { PushPointer(PointerInput::Up, finger, position); }
  void Press(Key key, Modifiers modifiers = {});  // down and up

  // Takes what has come since the last frame, then performs input actions. A finger that lifted touches again only in
  // the next frame: what follows waits until then.
  void NextFrame();

  // Every finger that is down, in every frame, and those that went up. Several samples of one finger are in order.
  std::span<const TouchSample> Touches() const { return _touches; }
  std::span<const AnyInput> Events() const { return _events; }  // to be sent after the touches are complete

  bool IsDown(Key key) const { return std::ranges::find(_keys, key) != _keys.end(); }
  DisplayPoint PointerPosition() const { return _position; }  // of the pointer that moved last

 private:
  friend class InputAction;
  struct Held {
    int pointer;
    DisplayPoint position;
  };
  void PushPointer(PointerInput::Kind kind, int finger, DisplayPoint position);
  bool HasLifted(int finger) const;  // in this frame
  void Sample(const PointerInput& event);

  std::deque<AnyInput> _waiting;
  std::vector<Held> _held;  // pointers, with all that is waiting
  std::vector<Key> _keys;   // the same for keys
  std::vector<Held> _down;  // pointers in this frame
  std::vector<AnyInput> _events;
  std::vector<TouchSample> _touches;
  std::vector<class InputAction*> _actions;
  DisplayPoint _position;
};

// Something that the user does with the keyboard, by its purpose instead of its keys. Disabled at first.
class InputAction {
 public:
  struct Binding {
    Key key;
    Modifiers modifiers = {};  // that have to be held, others may be
  };

  InputAction(InputQueue& input, std::vector<Binding> bindings);
  ~InputAction();
  InputAction(const InputAction&) = delete;

  void SetEnabled(bool enabled) { _enabled = enabled; }
  bool IsPressed() const;
  std::function<void()> performed;  // once for each time that a key goes down

 private:
  friend class InputQueue;
  bool Matches(const KeyInput& event) const;

  InputQueue& _input;
  std::vector<Binding> _bindings;
  bool _enabled = false;
};

}  // namespace Vaziza::Engine
