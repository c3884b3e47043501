/*
 * Shows the events of elements to scripts, nearly all of it as values that can only be read.
 * EventBase holds what the events share, and the other kinds name it as their base, directly or
 * through a template. These templates bind families with equal members: keys, pointers on top of
 * keys, transitions, panels and focus. The static objects are built from top to bottom, so the
 * base is bound before the kinds that derive from it.
 */
#include "engine/ui/Event.h"

#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

// In callbacks scripts hold a copy that Tell has filled. The two stop methods mark this copy, and
// Tell passes the mark on to the client's event after the call; a target set here is not passed
// on. Type ids and timestamps go out as doubles, which are exact for whole numbers up to 2 to the
// power of 53.
const Bound base = Bind<EventBase>("EventBase")
    .Text<[](EventBase& event) { return fmt::format("Engine.{}", event.ClassName()); }>()
    .Getter<"bubbles", &EventBase::Bubbles>().Getter<"tricklesDown", &EventBase::TricklesDown>()
    .Getter<"currentTarget", &EventBase::CurrentTarget>()
    .Getter<"dispatch", &EventBase::IsDispatched>()
    .Getter<"eventTypeId", [](EventBase& event) { return double(event.EventTypeId()); }>()
    .Getter<"isImmediatePropagationStopped", &EventBase::IsImmediatePropagationStopped>()
    .Getter<"isPropagationStopped", &EventBase::IsPropagationStopped>()
    .Getter<"originalMousePosition", &EventBase::OriginalMousePosition>()
    .Property<"target", &EventBase::Target, [](EventBase& event, Ref<VisualElement> target) { event.SetTarget(target); }>()
    .Getter<"timestamp", [](EventBase& event) { return double(event.Timestamp()); }>()
    .Method<"StopImmediatePropagation", &EventBase::StopImmediatePropagation>()
    .Method<"StopPropagation", &EventBase::StopPropagation>();

// Returns the typed binding so that callers can go on with it, as BindPointer and the wheel do.
// The word template before each Getter is needed because the binding's type depends on T: without
// it the compiler would read the bracket as a less-than sign.
template <class T>
Binding<T> BindKeys(const char* name) {
  auto binding = Bind<T, EventBase>(name);
  binding.template Getter<"actionKey", &T::ActionKey>().template Getter<"altKey", &T::AltKey>()
      .template Getter<"commandKey", &T::CommandKey>().template Getter<"ctrlKey", &T::CtrlKey>()
      .template Getter<"shiftKey", &T::ShiftKey>()
      .template Getter<"button", &T::button>().template Getter<"clickCount", &T::clickCount>()
      .template Getter<"pressedButtons", &T::pressedButtons>();
  return binding;
}

template <class T>
Vector3 LocalPosition(T& event) {
  // Scripts get three numbers here although the element's own space is flat: (12, 30) becomes (12,
  // 30, 0).
  const auto position = event.LocalPosition();
  return {position.x, position.y, 0};
}

template <class T>
Binding<T> BindPointer(const char* name) {
  // Starts from the keys, so pointer events have the button and modifier values as well. T must
  // have all the members named in both templates, or this doesn't compile.
  auto binding = BindKeys<T>(name);
  binding.template Getter<"altitudeAngle", &T::altitudeAngle>().template Getter<"azimuthAngle", &T::azimuthAngle>()
      .template Getter<"deltaPosition", &T::deltaPosition>().template Getter<"deltaTime", &T::deltaTime>()
      .template Getter<"isPrimary", &T::isPrimary>()
      .template Getter<"localPosition", &LocalPosition<T>>().template Getter<"position", &T::position>()
      .template Getter<"pointerId", &T::pointerId>().template Getter<"pointerType", &T::PointerType>()
      .template Getter<"pressure", &T::pressure>().template Getter<"tangentialPressure", &T::tangentialPressure>()
      .template Getter<"radius", &T::radius>().template Getter<"radiusVariance", &T::radiusVariance>()
      .template Getter<"tilt", &T::tilt>().template Getter<"twist", &T::twist>();
  return binding;
}

const Bound pointers[] = {BindPointer<PointerDownEvent>("PointerDownEvent"),
                          BindPointer<PointerMoveEvent>("PointerMoveEvent"),
                          BindPointer<PointerUpEvent>("PointerUpEvent")};

// Takes the keys but not the pointer's values, so a wheel event has no pressure or pointerId. The
// scroll delta per tick belongs to the class, and scripts can read it without an event.
const Bound wheel = BindKeys<WheelEvent>("WheelEvent")
    .StaticProperty<"scrollDeltaPerTick", [] { return WheelEvent::ScrollDeltaPerTick; }>()
    .Getter<"delta", &WheelEvent::delta>()
    .Getter<"mousePosition", &WheelEvent::mousePosition>().Getter<"mouseDelta", &WheelEvent::mouseDelta>()
    .Getter<"localMousePosition", &WheelEvent::LocalMousePosition>();

template <class T>
Binding<T> BindTransition(const char* name) {
  auto binding = Bind<T, EventBase>(name);
  binding.template Getter<"elapsedTime", &T::elapsedTime>();
  return binding;
}
const Bound transitions[] = {
    BindTransition<TransitionRunEvent>("TransitionRunEvent"), BindTransition<TransitionStartEvent>("TransitionStartEvent"),
    BindTransition<TransitionEndEvent>("TransitionEndEvent"),
    BindTransition<TransitionCancelEvent>("TransitionCancelEvent")};

template <class T>
Ref<Panel> Origin(T& event) {
  // The event holds its panels weakly and doesn't keep them alive. The script gets a strong
  // reference, or null if the panel is gone.
  return event.originPanel.lock();
}
template <class T>
Ref<Panel> Destination(T& event) {
  return event.destinationPanel.lock();
}
template <class T>
Binding<T> BindPanelEvent(const char* name) {
  auto binding = Bind<T, EventBase>(name);
  binding.template Getter<"originPanel", &Origin<T>>().template Getter<"destinationPanel", &Destination<T>>();
  return binding;
}
const Bound panels[] = {BindPanelEvent<AttachToPanelEvent>("AttachToPanelEvent"),
                        BindPanelEvent<DetachFromPanelEvent>("DetachFromPanelEvent")};

template <class T>
Ref<VisualElement> Related(T& event) {
  // Weak like the panels above: null means either that the event named no other element or that
  // this one no longer exists, and a script can't tell which.
  return event.relatedTarget.lock();
}
template <class T>
Binding<T> BindFocus(const char* name) {
  auto binding = Bind<T, EventBase>(name);
  binding.template Getter<"relatedTarget", &Related<T>>();
  return binding;
}
const Bound focusing[] = {BindFocus<FocusEvent>("FocusEvent"), BindFocus<BlurEvent>("BlurEvent"),
                          BindFocus<FocusInEvent>("FocusInEvent"), BindFocus<FocusOutEvent>("FocusOutEvent")};

// Those that scripts make are their own: the client uses its events again.
const Bound geometryChanged = Bind<GeometryChangedEvent, EventBase>("GeometryChangedEvent")
    .Static<"GetPooled", [](Rect oldRect, Rect newRect) {
      // Despite its name this takes nothing from a pool. Only the two sizes are filled in; a
      // target is left for the script to set through the property of EventBase.
      auto event = std::make_shared<GeometryChangedEvent>();
      event->oldRect = oldRect;
      event->newRect = newRect;
      return event;
    }>()
    .Getter<"newRect", &GeometryChangedEvent::newRect>().Getter<"oldRect", &GeometryChangedEvent::oldRect>();

const Bound input = Bind<InputEvent, EventBase>("InputEvent")
    .Static<"GetPooled", [](std::string previousData, std::string newData) {
      // The old text comes first, then the new one. Both are this function's own copies, so they
      // can be moved into the event.
      auto event = std::make_shared<InputEvent>();
      event->previousData = std::move(previousData);
      event->newData = std::move(newData);
      return event;
    }>()
    .Getter<"newData", &InputEvent::newData>().Getter<"previousData", &InputEvent::previousData>();

// Scripts can listen for this event and use what EventBase offers, while customStyle is only
// declared as missing and has no getter behind it.
const Bound customStyle = Bind<CustomStyleResolvedEvent, EventBase>("CustomStyleResolvedEvent").Missing<"customStyle">();

}  // namespace

}  // namespace Vaziza::Lua
