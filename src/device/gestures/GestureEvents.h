/*
 * Defines the events that gestures send, each as a set of plain fields with a name. GestureEvent
 * joins those fields to the event base, so that cloning and the conversion for Lua are written
 * once. The sender takes an event from its pool, fills in the fields and sends it to the target.
 */
#pragma once
#include "device/gestures/TouchManager.h"
#include "engine/ui/Event.h"

// What gestures tell their element, and nobody above it. Positions are on the panel.
namespace Vaziza {

// E is the event type itself, which CloneInto needs to return the right type. Fields is a base, so
// handlers read its members directly, as in event.Position.
template <class E, class Fields>
struct GestureEvent : Engine::EventOf<E>, Fields {
  GestureEvent() : Engine::EventOf<E>(Engine::EventBase::Path::Target) {}
  E& CloneInto(E& clone) const {  // for those who keep one beyond its sending
    // The cast selects the Fields base: only that is copied, and the event base of the clone stays
    // as it was. A member declared in an event outside its Fields would be left out.
    static_cast<Fields&>(clone) = *this;
    return clone;
  }
  // Needs a Position in Fields. A member of a template is compiled only where it is used, so
  // SwipeEvent and the finger counts can do without one as long as nobody calls this on them.
  Vector2 LuaScreenPosition() const {
    return LuaGestureEventUtility::GestureToScreen(this->Target().get(), this->Position);
  }
};

struct TapFields {
  Vector2 Position;
  int StartFrame = 0;
};
struct TapEvent : GestureEvent<TapEvent, TapFields> {
  static constexpr std::string_view Name = "TapEvent";
};

// Shared by PressEvent and the three click events of DoubleClickable. That one copies the position
// only, so a field added here would keep its default in its events.
struct PressFields {
  Vector2 Position;
};
struct PressEvent : GestureEvent<PressEvent, PressFields> {
  static constexpr std::string_view Name = "PressEvent";
};

struct LongPressBeganFields {
  Vector2 Position;
  double StartTime = 0;       // of the clock
  float SuccessDuration = 0;  // seconds
};
struct LongPressBeganEvent : GestureEvent<LongPressBeganEvent, LongPressBeganFields> {
  static constexpr std::string_view Name = "LongPressBeganEvent";
};
struct LongPressContinueFields {
  Vector2 Position;
  double StartTime = 0;
  float Progress = 0;  // 1 at the success
};
struct LongPressContinueEvent : GestureEvent<LongPressContinueEvent, LongPressContinueFields> {
  static constexpr std::string_view Name = "LongPressContinueEvent";
};
struct LongPressEndedFields {
  Vector2 Position;
  bool Cancelled = false;
  float Progress = 0;
};
struct LongPressEndedEvent : GestureEvent<LongPressEndedEvent, LongPressEndedFields> {
  static constexpr std::string_view Name = "LongPressEndedEvent";
};

enum class SwipeDirection : int32_t { Left, Right, Up, Down };
struct SwipeFields {
  float Velocity = 0;  // units a second, in that direction
  SwipeDirection Direction = SwipeDirection::Left;
};
struct SwipeEvent : GestureEvent<SwipeEvent, SwipeFields> {
  static constexpr std::string_view Name = "SwipeEvent";
};

struct FingerCountFields {
  int Count = 0;
};
struct FingerCountBegin : GestureEvent<FingerCountBegin, FingerCountFields> {
  static constexpr std::string_view Name = "FingerCountBegin";
};
struct FingerCountEnd : GestureEvent<FingerCountEnd, FingerCountFields> {
  static constexpr std::string_view Name = "FingerCountEnd";
};

// Of DoubleClickable
struct SingleClickEvent : GestureEvent<SingleClickEvent, PressFields> {
  static constexpr std::string_view Name = "SingleClickEvent";
};
// Two quick presses send this without a SingleClickEvent, because DoubleClickable closes the
// waiting one first.
struct DoubleClickEvent : GestureEvent<DoubleClickEvent, PressFields> {
  static constexpr std::string_view Name = "DoubleClickEvent";
};
struct PostDoubleClickEvent : GestureEvent<PostDoubleClickEvent, PressFields> {
  static constexpr std::string_view Name = "PostDoubleClickEvent";
};

}  // namespace Vaziza
