#pragma once
#include "engine/ui/StyleValues.h"
#include "engine/window/InputQueue.h"

// What happens to elements. An event trickles down from the panel's root to its target, then bubbles up again; its
// class says whether it does either. Sending is synchronous, also from within a callback.
namespace Vaziza::Engine {

class Panel;
class VisualElement;

class EventBase {
 public:
  virtual ~EventBase() = default;
  virtual int64_t EventTypeId() const = 0;          // the same for all events of a class
  virtual std::string_view ClassName() const = 0;  // "WheelEvent"

  Ref<VisualElement> Target() const { return _target.lock(); }
  void SetTarget(const Ref<VisualElement>& target) { _target = target; }
  VisualElement* CurrentTarget() const { return _currentTarget; }  // whose callbacks are running
  int64_t Timestamp() const { return _timestamp; }                // milliseconds since the program began
  Vector2 OriginalMousePosition() const { return _originalMousePosition; }
  bool Bubbles() const { return _bubbles; }
  bool TricklesDown() const { return _tricklesDown; }
  bool IsDispatched() const { return _isDispatched; }  // at this moment

  void StopPropagation() { _isPropagationStopped = true; }  // no further element
  void StopImmediatePropagation() { _isPropagationStopped = _isImmediatePropagationStopped = true; }  // nor callback
  void PreventDefault() { _isDefaultPrevented = true; }  // the target and the focus do not answer by themselves
  bool IsPropagationStopped() const { return _isPropagationStopped; }
  bool IsImmediatePropagationStopped() const { return _isImmediatePropagationStopped; }
  bool IsDefaultPrevented() const { return _isDefaultPrevented; }

 protected:
  enum class Path { Target, TrickleDown, Both };
  explicit EventBase(Path path) : _bubbles(path == Path::Both), _tricklesDown(path != Path::Target) {}
  EventBase(const EventBase&) = default;
  EventBase& operator=(const EventBase&) = default;

  static int64_t NextTypeId();
  static int64_t Now();

  Weak<VisualElement> _target;
  VisualElement* _currentTarget = nullptr;
  int64_t _timestamp = Now();
  Vector2 _originalMousePosition;
  bool _bubbles, _tricklesDown;
  bool _isDispatched = false, _isPropagationStopped = false, _isImmediatePropagationStopped = false;
  bool _isDefaultPrevented = false;

 private:
  friend class EventDispatcher;
  friend class PanelPointers;
};

// A class of events derives from this and names itself:
//
//   struct PageChanged : EventOf<PageChanged> {
//     static constexpr std::string_view Name = "PageChanged";
//     int oldPage = 0, newPage = 0;
//   };
//
// Events are taken from a pool: those that nobody holds any more are used again.
template <class E, class Base = EventBase>
class EventOf : public Base {
 public:
  static int64_t TypeId() {
    static const int64_t id = EventBase::NextTypeId();
    return id;
  }
  int64_t EventTypeId() const override { return TypeId(); }
  std::string_view ClassName() const override { return E::Name; }

  static Ref<E> GetPooled() {
    static std::vector<Ref<E>> pool;
    for (auto& event : pool) {
      if (event.use_count() > 1) continue;
      *event = E();
      return event;
    }
    auto event = std::make_shared<E>();
    if (pool.size() < 16) pool.push_back(event);
    return event;
  }

 protected:
  explicit EventOf(EventBase::Path path = EventBase::Path::Both) : Base(path) {}
};

struct ModifierKeys {
  Modifiers modifiers;
  bool ShiftKey() const { return modifiers.shift; }
  bool CtrlKey() const { return modifiers.control; }
  bool AltKey() const { return modifiers.alt; }
  bool CommandKey() const { return modifiers.super; }
  bool ActionKey() const { return modifiers.control; }  // the one for shortcuts
};

struct PointerData : ModifierKeys {
  Vector3 position, deltaPosition;  // on the panel
  int pointerId = 0;
  int button = 0;          // that went down or up; -1 if none did
  int pressedButtons = 0;  // one bit for each
  int clickCount = 0;
  bool isPrimary = true;
  float deltaTime = 0, pressure = 0, tangentialPressure = 0;
  float altitudeAngle = 0, azimuthAngle = 0, twist = 0;
  Vector2 tilt, radius, radiusVariance;
  std::string_view PointerType() const { return pointerId == MousePointer ? "mouse" : "touch"; }
};
struct PointerEventBase : EventBase, PointerData {
  using EventBase::EventBase;
  Vector2 LocalPosition() const;  // in the current target, or in the target after the event
};
struct PointerDownEvent : EventOf<PointerDownEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerDownEvent";
};
struct PointerMoveEvent : EventOf<PointerMoveEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerMoveEvent";
};
struct PointerUpEvent : EventOf<PointerUpEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerUpEvent";
};
struct PointerCancelEvent : EventOf<PointerCancelEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerCancelEvent";
};

// On the links of a text. Every pointer that went down on one leaves it at the latest when it goes up.
struct PointerDownLinkEvent : EventOf<PointerDownLinkEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerDownLinkEvent";
  std::string linkId;
};
struct PointerOutLinkEvent : EventOf<PointerOutLinkEvent, PointerEventBase> {
  static constexpr std::string_view Name = "PointerOutLinkEvent";
  std::string linkId;
};

struct WheelEvent : EventOf<WheelEvent>, ModifierKeys {
  static constexpr std::string_view Name = "WheelEvent";
  static constexpr float ScrollDeltaPerTick = 3;
  Vector3 delta;  // down and right are positive
  Vector2 mousePosition, mouseDelta;  // on the panel
  Vector2 LocalMousePosition() const;  // in the current target, or in the target after the event
  int button = 0, pressedButtons = 0, clickCount = 0;
};

// Keys and commands go to the focused element. While a text is edited, the edit overlay takes them first.
struct KeyEventBase : EventBase, ModifierKeys {
  using EventBase::EventBase;
  Key key = Key::None;
  bool isRepeated = false;
};
struct KeyDownEvent : EventOf<KeyDownEvent, KeyEventBase> {
  static constexpr std::string_view Name = "KeyDownEvent";
};
struct KeyUpEvent : EventOf<KeyUpEvent, KeyEventBase> {
  static constexpr std::string_view Name = "KeyUpEvent";
};
struct ExecuteCommandEvent : EventOf<ExecuteCommandEvent> {
  static constexpr std::string_view Name = "ExecuteCommandEvent";
  std::string commandName;  // "Copy", "Cut", "Paste", "SelectAll", "Undo", "Redo"
};
struct NavigationSubmitEvent : EventOf<NavigationSubmitEvent> {
  static constexpr std::string_view Name = "NavigationSubmitEvent";
};
struct NavigationCancelEvent : EventOf<NavigationCancelEvent> {
  static constexpr std::string_view Name = "NavigationCancelEvent";
};
struct NavigationMoveEvent : EventOf<NavigationMoveEvent> {
  static constexpr std::string_view Name = "NavigationMoveEvent";
  enum Direction { Left, Up, Right, Down, Next, Previous } direction = Next;
};

// A text field's text, while it is typed.
struct InputEvent : EventOf<InputEvent> {
  static constexpr std::string_view Name = "InputEvent";
  std::string previousData, newData;
  static Ref<InputEvent> GetPooled(std::string previousData, std::string newData);
};

struct FocusEventBase : EventBase {
  using EventBase::EventBase;
  Weak<VisualElement> relatedTarget;  // that had the focus before, or gets it now
};
struct FocusEvent : EventOf<FocusEvent, FocusEventBase> {  // has the focus
  static constexpr std::string_view Name = "FocusEvent";
  FocusEvent() : EventOf(Path::TrickleDown) {}
};
struct BlurEvent : EventOf<BlurEvent, FocusEventBase> {  // has lost it
  static constexpr std::string_view Name = "BlurEvent";
  BlurEvent() : EventOf(Path::TrickleDown) {}
};
struct FocusInEvent : EventOf<FocusInEvent, FocusEventBase> {  // is about to get it
  static constexpr std::string_view Name = "FocusInEvent";
};
struct FocusOutEvent : EventOf<FocusOutEvent, FocusEventBase> {  // is about to lose it
  static constexpr std::string_view Name = "FocusOutEvent";
};

// Every element of a subtree hears when it comes onto a panel and when it leaves it, ancestors first, before the call
// that moved it returns.
struct PanelEventBase : EventBase {
  using EventBase::EventBase;
  Weak<Panel> originPanel, destinationPanel;
};
struct AttachToPanelEvent : EventOf<AttachToPanelEvent, PanelEventBase> {
  static constexpr std::string_view Name = "AttachToPanelEvent";
  AttachToPanelEvent() : EventOf(Path::Target) {}
};
struct DetachFromPanelEvent : EventOf<DetachFromPanelEvent, PanelEventBase> {
  static constexpr std::string_view Name = "DetachFromPanelEvent";
  DetachFromPanelEvent() : EventOf(Path::Target) {}
};

// Sent after a layout pass, ancestors first, to elements whose rectangle changed and to those that are displayed or
// hidden now and were not before.
struct GeometryChangedEvent : EventOf<GeometryChangedEvent> {
  static constexpr std::string_view Name = "GeometryChangedEvent";
  GeometryChangedEvent() : EventOf(Path::Target) {}
  Rect oldRect, newRect;
  static Ref<GeometryChangedEvent> GetPooled(const Rect& oldRect, const Rect& newRect);
};

// Once after an element's first styling, then whenever its custom properties changed.
struct CustomStyleResolvedEvent : EventOf<CustomStyleResolvedEvent> {
  static constexpr std::string_view Name = "CustomStyleResolvedEvent";
  CustomStyleResolvedEvent() : EventOf(Path::Target) {}
};

// Run: a transition has been set up. Start: its delay is over.
struct TransitionEventBase : EventBase {
  using EventBase::EventBase;
  std::string_view property;  // "background-color"
  double elapsedTime = 0;     // seconds, without the delay
};
struct TransitionRunEvent : EventOf<TransitionRunEvent, TransitionEventBase> {
  static constexpr std::string_view Name = "TransitionRunEvent";
};
struct TransitionStartEvent : EventOf<TransitionStartEvent, TransitionEventBase> {
  static constexpr std::string_view Name = "TransitionStartEvent";
};
struct TransitionEndEvent : EventOf<TransitionEndEvent, TransitionEventBase> {
  static constexpr std::string_view Name = "TransitionEndEvent";
};
struct TransitionCancelEvent : EventOf<TransitionCancelEvent, TransitionEventBase> {
  static constexpr std::string_view Name = "TransitionCancelEvent";
};

// A control has another value. Controls send it only on a panel, and never for a value that is equal.
template <class T>
struct ChangeEvent : EventOf<ChangeEvent<T>> {
  static constexpr std::string_view Name = "ChangeEvent";
  T previousValue{}, newValue{};
  static Ref<ChangeEvent> GetPooled(T previousValue, T newValue) {
    auto event = EventOf<ChangeEvent>::GetPooled();
    event->previousValue = std::move(previousValue);
    event->newValue = std::move(newValue);
    return event;
  }
};
using FloatChangeEvent = ChangeEvent<float>;
using IntChangeEvent = ChangeEvent<int>;
using BoolChangeEvent = ChangeEvent<bool>;
using StringChangeEvent = ChangeEvent<std::string>;
using IntListChangeEvent = ChangeEvent<std::vector<int>>;

// What events are sent to.
class CallbackEventHandler : public std::enable_shared_from_this<CallbackEventHandler> {
 public:
  CallbackEventHandler() = default;
  virtual ~CallbackEventHandler() = default;
  CallbackEventHandler(const CallbackEventHandler&) = delete;

  // The callback takes the event or nothing. It is called until the connection closes or the element goes: Keep the
  // connection where the callback lives as long as the element. Closures that are kept here capture raw pointers; a
  // counted one would keep the element alive for ever.
  template <class E, class F>
  Connection RegisterCallback(F callback, TrickleDown phase = TrickleDown::NoTrickleDown) {
    return RegisterCallback(
        E::TypeId(),
        [callback = std::move(callback)](EventBase& event) mutable {
          if constexpr (std::invocable<F&, E&>) callback(static_cast<E&>(event));
          else callback();
        },
        phase);
  }
  Connection RegisterCallback(int64_t eventTypeId, std::function<void(EventBase&)> callback,
                              TrickleDown phase = TrickleDown::NoTrickleDown);
  bool HasTrickleDownHandlers() const { return HasHandlers(TrickleDown::TrickleDown); }
  bool HasBubbleUpHandlers() const { return HasHandlers(TrickleDown::NoTrickleDown); }

  virtual void SendEvent(EventBase& event) = 0;  // sets the target if there is none

  // Drops all callbacks and whatever else this object was given that may refer back to it. For objects that are done
  // with, though something may still hold them.
  virtual void ForgetCallbacks() { _callbacks.clear(); }

 protected:
  // The target's own answer, after its callbacks and before the event bubbles up. Call the base's as well.
  virtual void ExecuteDefaultAction(EventBase&) {}

 private:
  friend class EventDispatcher;
  struct Callbacks {
    int64_t eventTypeId;
    TrickleDown phase;
    Vaziza::Event<EventBase&> list;
  };
  bool HasHandlers(TrickleDown phase) const;
  void CallBack(EventBase& event, TrickleDown phase);

  std::vector<Callbacks> _callbacks;
};

}  // namespace Vaziza::Engine
