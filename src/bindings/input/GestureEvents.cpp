/*
 * Gives scripts the events of gestures, pages, the keyboard and changed values as types with
 * readable members. The templates build on each other: BindEvent makes the type and its text,
 * BindPoint adds a position, and BindTouch, BindPan and the pinch templates add more to that. Each
 * constant binds its types while the program's globals are initialised. A template names members
 * of the event class, so an event without one of them doesn't compile; velocity is the exception
 * where a requires expression asks for it first.
 */
#include "device/gestures/GestureEvents.h"

#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/SwipeDistanceGesture.h"
#include "device/gestures/SwipeFromEdgeGesture.h"
#include "scripting/Binding.h"
#include "ui/fields/UIKeyboardContainer.h"
#include "ui/pages/PageEvents.h"

namespace Vaziza::Lua {

namespace {

// What gestures and widgets tell. Scripts know each by the last part of the name that it has as a text.
template <class E, Name text>
Binding<E> BindEvent() {
  // The index just after the last dot: in "Vaziza.TapEvent" the dot is at 6, so the name starts at
  // 7 and reads "TapEvent". Without a dot, npos + 1 wraps round to 0 and the whole text is the
  // name.
  static constexpr auto name = std::string_view(text.text).rfind('.') + 1;
  // A pointer into the template argument's own text, which lasts as long as the program.
  auto binding = Bind<E, Engine::EventBase>(text.text + name);
  // The word template is needed here and below because the type of binding depends on E.
  binding.template Text<[](E&) { return text.text; }>();
  return binding;
}

// Does nothing, so a script may call it more than once and go on using the event.
template <class E>
void Dispose(E&) {}  // the client takes back its own

// For events that happen at one place. E needs a member Position.
template <class E, Name text>
Binding<E> BindPoint() {
  auto binding = BindEvent<E, text>();
  binding.template Field<"position", &E::Position>();
  return binding;
}

template <class E, Name text>  // that can be copied, for those who keep one
Binding<E> BindTouch() {
  auto binding = BindPoint<E, text>();
  binding.template Getter<"screenPosition", &E::LuaScreenPosition>();
  binding.template Method<"CloneInto", [](E& event, Ref<E> clone) {
    // The script brings the object to fill, and nil must be caught before it is dereferenced. The
    // same object is returned, so the call can stand in an expression.
    if (!clone) throw NullUse();
    event.CloneInto(*clone);
    return clone;
  }>();
  return binding;
}

// For movements, with where they began and how far they went since the last event or so the fields
// say. It builds on BindPoint and not on BindTouch, so these events have no CloneInto.
template <class E, Name text>
Binding<E> BindPan() {
  auto binding = BindPoint<E, text>();
  binding.template Field<"deltaPosition", &E::DeltaPosition>().template Field<"startPosition", &E::StartPosition>()
      .template Getter<"screenPosition", &E::LuaScreenPosition>()
      .template Getter<"screenStartPosition", &E::LuaScreenStartPosition>();
  return binding;
}

const Bound tap = BindTouch<TapEvent, "Vaziza.TapEvent">().Field<"startFrame", &TapEvent::StartFrame>();
// Has the screen position of a touch but no CloneInto, so it adds the getter to BindPoint by
// itself.
const Bound press =
    BindPoint<PressEvent, "Vaziza.PressEvent">().Getter<"screenPosition", &PressEvent::LuaScreenPosition>();
const Bound singleClick = BindPoint<SingleClickEvent, "Vaziza.SingleClickEvent">();
const Bound doubleClick = BindPoint<DoubleClickEvent, "Vaziza.DoubleClickEvent">();
const Bound postDoubleClick = BindPoint<PostDoubleClickEvent, "Vaziza.PostDoubleClickEvent">()
    .Method<"Dispose", &Dispose<PostDoubleClickEvent>>();

// The three stages of a long press differ in what they tell: the first has the duration that is
// needed, the later two have the progress, and the last one also has whether it was cancelled.
const Bound longPressBegan = BindTouch<LongPressBeganEvent, "Vaziza.LongPressBeganEvent">()
    .Field<"startTime", &LongPressBeganEvent::StartTime>()
    .Field<"successDuration", &LongPressBeganEvent::SuccessDuration>();
const Bound longPressContinue = BindTouch<LongPressContinueEvent, "Vaziza.LongPressContinueEvent">()
    .Field<"startTime", &LongPressContinueEvent::StartTime>().Field<"progress", &LongPressContinueEvent::Progress>();
const Bound longPressEnded = BindTouch<LongPressEndedEvent, "Vaziza.LongPressEndedEvent">()
    .Field<"cancelled", &LongPressEndedEvent::Cancelled>().Field<"progress", &LongPressEndedEvent::Progress>();

// Counts of fingers have no single position, so these two start from BindEvent.
const Bound fingerCountBegin =
    BindEvent<FingerCountBegin, "Vaziza.FingerCountBegin">().Field<"count", &FingerCountBegin::Count>();
const Bound fingerCountEnd =
    BindEvent<FingerCountEnd, "Vaziza.FingerCountEnd">().Field<"count", &FingerCountEnd::Count>();

const Bound swipe = BindEvent<SwipeEvent, "Vaziza.SwipeEvent">().Field<"velocity", &SwipeEvent::Velocity>();
// One template for all four stages of the swipe.
template <class E, Name text>
Binding<E> BindEdgeSwipe() {
  auto binding = BindEvent<E, text>();
  binding.template Field<"dragDistance", &E::DragDistance>();
  // The requires expression is false for a class without Velocity, and the field is then left out
  // instead of stopping the compiler.
  if constexpr (requires { &E::Velocity; }) binding.template Field<"velocity", &E::Velocity>();
  return binding;
}
// Each call returns a different Binding type; the conversion to Bound lets them share an array.
const Bound edgeSwipes[] = {BindEdgeSwipe<SwipeFromEdgeBegan, "Vaziza.UI.SwipeFromEdgeBegan">(),
                            BindEdgeSwipe<SwipeFromEdgeChanged, "Vaziza.UI.SwipeFromEdgeChanged">(),
                            BindEdgeSwipe<SwipeFromEdgeEnded, "Vaziza.UI.SwipeFromEdgeEnded">(),
                            BindEdgeSwipe<SwipeFromEdgeCanceled, "Vaziza.UI.SwipeFromEdgeCanceled">()};
// Like the edge swipes, with a progress in place of the distance and a Dispose that does nothing.
template <class E, Name text>
Binding<E> BindDistanceSwipe() {
  auto binding = BindEvent<E, text>();
  binding.template Field<"swipeProgress", &E::SwipeProgress>().template Method<"Dispose", &Dispose<E>>();
  if constexpr (requires { &E::Velocity; }) binding.template Field<"velocity", &E::Velocity>();
  return binding;
}
const Bound distanceSwipes[] = {BindDistanceSwipe<SwipeDistanceBegan, "Vaziza.UI.SwipeDistanceBegan">(),
                                BindDistanceSwipe<SwipeDistanceChanged, "Vaziza.UI.SwipeDistanceChanged">(),
                                BindDistanceSwipe<SwipeDistanceEnded, "Vaziza.UI.SwipeDistanceEnded">(),
                                BindDistanceSwipe<SwipeDistanceCanceled, "Vaziza.UI.SwipeDistanceCanceled">()};

template <class E, Name text>
Binding<E> BindPinch() {
  auto binding = BindPan<E, text>();
  binding.template Field<"distance", &E::Distance>().template Field<"scale", &E::Scale>();
  return binding;
}
// For the stages in which the pinch still goes on; the end of one uses BindPinch directly and so
// has no direction or isPinching.
template <class E, Name text>
Binding<E> BindPinching() {
  auto binding = BindPinch<E, text>();
  binding.template Field<"direction", &E::Direction>().template Field<"isPinching", &E::IsPinching>();
  return binding;
}
// The velocity is bound for the end alone, on top of what BindPinch gives.
const Bound pinches[] = {BindPinching<PinchGestureBegan, "Vaziza.UI.PinchGestureBegan">(),
                         BindPinching<PinchGestureChanged, "Vaziza.UI.PinchGestureChanged">(),
                         BindPinch<PinchGestureEnded, "Vaziza.UI.PinchGestureEnded">()
                             .Field<"velocity", &PinchGestureEnded::Velocity>()};

const Bound dragBegan =
    BindPan<DragGestureBegan, "Vaziza.UI.DragGestureBegan">().Field<"velocity", &DragGestureBegan::Velocity>();
const Bound dragChanged =
    BindPan<DragGestureChanged, "Vaziza.UI.DragGestureChanged">().Field<"velocity", &DragGestureChanged::Velocity>();
// Of the three drag events, the last one alone tells whether the drag was cancelled.
const Bound dragEnded = BindPan<DragGestureEnded, "Vaziza.UI.DragGestureEnded">()
    .Field<"velocity", &DragGestureEnded::Velocity>().Field<"cancelled", &DragGestureEnded::Cancelled>();

const Bound pageChanged = BindEvent<UI::PageChanged, "Vaziza.UI.PageChanged">()
    .Field<"newPage", &UI::PageChanged::NewPage>().Field<"oldPage", &UI::PageChanged::OldPage>();
const Bound pageReset = BindEvent<UI::PageReset, "Vaziza.UI.PageReset">().Field<"page", &UI::PageReset::Page>();
const Bound pageDidChange = BindEvent<UI::PageDidChange, "Vaziza.UI.PageDidChange">();

using KeyboardEvent = UI::KeyboardContainerStateChangeEvent;
// Writes all four values, so nothing of an earlier use stays behind when Init is called on an
// event again. GetPooled uses it too.
void SetKeyboard(KeyboardEvent& event, bool isVisible, float from, float to, float duration) {
  event.IsKeyboardVisible = isVisible;
  event.From = from;
  event.To = to;
  event.Duration = duration;
}
// The values have getters without setters: a script changes them together through Init.
const Bound keyboard = BindEvent<KeyboardEvent, "Vaziza.UI.KeyboardContainerStateChangeEvent">()
    .Static<"GetPooled", [](bool isVisible, float from, float to, float duration) {
      auto event = std::make_shared<KeyboardEvent>();  // its own: the client uses its events again
      SetKeyboard(*event, isVisible, from, to, duration);
      return event;
    }>()
    .Method<"Init", &SetKeyboard>()
    .Getter<"isKeyboardVisible", &KeyboardEvent::IsKeyboardVisible>()
    .Getter<"from", &KeyboardEvent::From>().Getter<"to", &KeyboardEvent::To>()
    .Getter<"duration", &KeyboardEvent::Duration>();

// The members keep the type that the event class gives them, so one template does for numbers,
// bools and strings.
template <class E, Name text>
Binding<E> BindChange() {
  auto binding = BindEvent<E, text>();
  binding.template Getter<"newValue", &E::newValue>().template Getter<"previousValue", &E::previousValue>();
  return binding;
}
// The events for floats and ints have a Dispose; those for bools and strings below don't.
const Bound floatChange = BindChange<Engine::FloatChangeEvent, "Vaziza.Lua.Glue.FloatChangeEvent">()
    .Method<"Dispose", &Dispose<Engine::FloatChangeEvent>>();
const Bound intChange = BindChange<Engine::IntChangeEvent, "Vaziza.Lua.Glue.IntChangeEvent">()
    .Method<"Dispose", &Dispose<Engine::IntChangeEvent>>();
const Bound boolChange = BindChange<Engine::BoolChangeEvent, "Vaziza.Lua.Glue.BoolChangeEvent">();
const Bound stringChange = BindChange<Engine::StringChangeEvent, "Vaziza.Lua.Glue.StringChangeEvent">();

}  // namespace

}  // namespace Vaziza::Lua
