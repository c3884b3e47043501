#include "bindings/ui/ElementEvents.h"

#include "device/audio/PlaySound.h"
#include "device/gestures/DragGesture.h"
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureEvents.h"
#include "device/gestures/SwipeFromEdgeGesture.h"
#include "engine/ui/Event.h"
#include "engine/ui/Panel.h"
#include "engine/ui/PointerShapes.h"
#include "scripting/Binding.h"
#include "scripting/Turn.h"
#include "scripting/WorldElements.h"
#include "ui/fields/UIKeyboardContainer.h"
#include "ui/pages/PageEvents.h"

namespace Vaziza::Lua {

using Engine::EventBase, Engine::VisualElement;

namespace {

struct Sending : EventBase {  // what only those who send an event may change
  static void End(EventBase& event) {
    event.*(&Sending::_currentTarget) = nullptr;
    event.*(&Sending::_isDispatched) = false;
  }
};

// The client uses its events again and again. So do scripts with theirs: they see the same object each time, as it was
// when they last heard of it. There is a second one only for an event within the first one's handler. Changes of values
// are compared later, so each is an object of its own.
template <class E>
struct LentEvents {
  std::vector<Ref<E>> events;
  size_t used = 0;
};
template <class E>
constexpr bool IsChange = requires(E event) { event.previousValue; };
template <class E>
struct Lending {
  Ref<LentEvents<E>> lent = std::make_shared<LentEvents<E>>();
};

template <class E>
void Tell(const LuaCallback& callback, E& event) {
  auto* world = callback.World();
  const auto target = event.Target();
  if (!world || (target && !world->Has(*target))) return;  // it is about something of the client's
  const auto lent = world->Part<Lending<E>>().lent;
  if (lent->used == lent->events.size()) lent->events.emplace_back();
  auto& place = lent->events[lent->used++];
  if (!place || IsChange<E>) place = std::make_shared<E>();
  const auto shared = place;
  auto& seen = *shared;
  seen = event;
  callback.Call(shared);
  --lent->used;
  if (seen.IsImmediatePropagationStopped()) event.StopImmediatePropagation();
  else if (seen.IsPropagationStopped()) event.StopPropagation();
  Sending::End(seen);
}

using Listen = Connection (*)(VisualElement& element, Ref<LuaCallback> callback, Engine::TrickleDown phase);

template <class E>
Connection ListenTo(VisualElement& element, Ref<LuaCallback> callback, Engine::TrickleDown phase) {
  return element.RegisterCallback<E>([&, callback = std::move(callback)](E& event) {
    if constexpr (std::same_as<E, Engine::GeometryChangedEvent>) {  // in each frame, if the answer is another size
      if (auto* world = callback->World(); Turn::IsOver(world)) {
        auto later = [element = element.Share(), callback, event]() mutable { Tell(*callback, event); };
        return Turn::Of(*world).Call(callback.get(), std::move(later));
      }
    }
    Tell(*callback, event);
  }, phase);
}

template <class... E>
Listen Find(const Kind* kind) {
  Listen found = nullptr;
  ((kind == &KindFor<E> ? void(found = &ListenTo<E>) : void()), ...);
  return found;
}

// Only these: not what derives from them, nor their bases.
Listen FindListen(const Kind* kind) {
  using namespace Engine;
  return Find<PressEvent, LongPressBeganEvent, LongPressContinueEvent, LongPressEndedEvent, TapEvent, SingleClickEvent,
              DoubleClickEvent, SwipeEvent, SwipeFromEdgeBegan, SwipeFromEdgeChanged, SwipeFromEdgeEnded,
              SwipeFromEdgeCanceled, DragGestureBegan, DragGestureChanged, DragGestureEnded, PinchGestureBegan,
              PinchGestureChanged, PinchGestureEnded, FingerCountBegin, FingerCountEnd, UI::PageChanged, UI::PageReset,
              UI::PageDidChange, UI::KeyboardContainerStateChangeEvent, PointerDownEvent, PointerUpEvent,
              PointerMoveEvent, WheelEvent, InputEvent, FocusEvent, FocusInEvent, FocusOutEvent, BlurEvent,
              GeometryChangedEvent, AttachToPanelEvent, DetachFromPanelEvent, CustomStyleResolvedEvent,
              TransitionRunEvent, TransitionStartEvent, TransitionEndEvent, TransitionCancelEvent, FloatChangeEvent,
              IntChangeEvent, BoolChangeEvent, StringChangeEvent>(kind);
}

// Gestures of the client take every finger that comes down inside them, and nobody else would hear where it goes. One
// that really begins takes it nevertheless.
Connection KeepFingers(VisualElement& element) {
  return element.RegisterCallback<Engine::PointerDownEvent>([&element](Engine::PointerDownEvent& down) {
    const auto panel = element.GetPanel();
    const auto target = down.Target();
    if (panel && target && !element.Contains(panel->CapturingElement(down.pointerId))) {
      target->CapturePointer(down.pointerId);
    }
  });
}

void Play(const PressFeedback& feedback, const Ref<AudioShader>& sound) {
  if (feedback.sound) UI::PlaySound(sound);
  if (feedback.haptic) UI::PlaySound(Sounds::HapticsLight());
}

const Bound callback = Bind<LuaCallback>("Callback").Class("LuaCallback");

}  // namespace

ScriptWorld* LuaCallback::World() const {
  auto* state = _function.GetState();
  return state ? ScriptWorld::Find(state) : nullptr;
}

namespace {

// The element has them: a callback that had its own connection would hold itself.
using Listening = std::map<const LuaCallback*, std::vector<Connection>>;
Listening& ListeningOf(VisualElement& element) {
  constexpr std::string_view key = "callbacks of scripts";
  if (!element.GetUserProperty(key)) element.SetUserProperty(key, std::make_shared<Listening>());
  return *std::any_cast<Ref<Listening>>(*element.GetUserProperty(key));
}

}  // namespace

LuaCallback::LuaCallback(VisualElement& element, Function function)
    : _element(element.Share()), _function(std::move(function)) {
  WorldElements::Here().Keep(element, _function);
}

void LuaCallback::ListenWith(Connection listening) {
  if (auto element = _element.lock()) ListeningOf(*element)[this].push_back(std::move(listening));
}

void LuaCallback::Dispose() {
  _function = {};
  if (auto element = _element.lock()) ListeningOf(*element).erase(this);
}

Ref<LuaCallback> RegisterCallback(VisualElement& element, TypeArgument eventType, LuaCallback::Function function,
                                  Engine::TrickleDown phase) {
  const auto listen = FindListen(eventType.kind);
  if (!listen) return nullptr;
  auto callback = std::make_shared<LuaCallback>(element, std::move(function));
  callback->ListenWith(listen(element, callback, phase));
  const bool follows = eventType.kind == &KindFor<Engine::PointerMoveEvent> ||
                       eventType.kind == &KindFor<Engine::PointerUpEvent>;
  if (follows) callback->ListenWith(KeepFingers(element));
  return callback;
}

Ref<LuaCallback> RegisterPressCallback(VisualElement& element, LuaCallback::Function function, PressFeedback feedback) {
  auto callback = std::make_shared<LuaCallback>(element, std::move(function));
  // By this the keyboard, too, knows what can be pressed.
  if (feedback.effect != UI::PressEffect::NONE) Engine::SetPointerShape(element, Engine::PointerShape::Hand);
  UI::RegisterPressCallback(
      element,
      [callback, feedback](PressEvent& event) {
        if (!callback->World()) return;
        Play(feedback, Sounds::ButtonClick());
        Tell(*callback, event);
      },
      feedback.effect);
  return callback;
}

Ref<LuaCallback> RegisterLongPressCallback(VisualElement& element, LuaCallback::Function function,
                                           PressFeedback feedback) {
  auto callback = std::make_shared<LuaCallback>(element, std::move(function));
  UI::RegisterLongPressCallback(
      element,
      [callback, feedback](LongPressEndedEvent& event) {
        if (event.Cancelled || !callback->World()) return;
        Play(feedback, Sounds::LongPressComplete());
        Tell(*callback, event);
      },
      feedback.effect);
  return callback;
}

}  // namespace Vaziza::Lua
