/*
 * Takes an event along its path through the tree, as far as the event travels: from the outermost
 * element down to the target, both phases and the default action there, and back up. Each element
 * keeps its callbacks in one list for each pair of event type and phase. Callbacks may send events
 * themselves, so every Send that is under way has a path of its own.
 */
#include "engine/ui/Event.h"

#include "engine/ui/EventDispatcher.h"

namespace Vaziza::Engine {

namespace {

// While an event is sent, the element being called counts; after that the target, and without one
// the position stays as it is.
Vector2 ToLocal(const EventBase& event, Vector2 position) {
  if (auto* element = event.CurrentTarget()) return element->WorldToLocal(position);
  auto target = event.Target();
  return target ? target->WorldToLocal(position) : position;
}

}  // namespace

int64_t EventBase::NextTypeId() {
  static int64_t last = 0;
  return ++last;
}

int64_t EventBase::Now() { return Saturate<int64_t>(Clock::Current().Seconds() * 1000); }

Vector2 PointerEventBase::LocalPosition() const { return ToLocal(*this, {position.x, position.y}); }

Vector2 WheelEvent::LocalMousePosition() const { return ToLocal(*this, mousePosition); }

Ref<InputEvent> InputEvent::GetPooled(std::string previousData, std::string newData) {
  auto event = EventOf::GetPooled();
  event->previousData = std::move(previousData);
  event->newData = std::move(newData);
  return event;
}

Ref<GeometryChangedEvent> GeometryChangedEvent::GetPooled(const Rect& oldRect, const Rect& newRect) {
  auto event = EventOf::GetPooled();
  event->oldRect = oldRect;
  event->newRect = newRect;
  return event;
}

Connection CallbackEventHandler::RegisterCallback(int64_t eventTypeId, std::function<void(EventBase&)> callback,
                                                  TrickleDown phase) {
  auto found = std::ranges::find_if(
      _callbacks, [&](auto& entry) { return entry.eventTypeId == eventTypeId && entry.phase == phase; });
  if (found == _callbacks.end()) found = _callbacks.insert(found, {eventTypeId, phase, {}});
  // Stopping at once doesn't end the sending; the callbacks after it are still reached but skipped
  // here.
  return found->list.Add([callback = std::move(callback)](EventBase& event) {
    if (!event.IsImmediatePropagationStopped()) callback(event);
  });
}

bool CallbackEventHandler::HasHandlers(TrickleDown phase) const {
  return std::ranges::any_of(_callbacks,
                             [&](auto& entry) { return entry.phase == phase && entry.list.HasListeners(); });
}

void CallbackEventHandler::CallBack(EventBase& event, TrickleDown phase) {
  for (auto& entry : _callbacks) {
    if (entry.eventTypeId != event.EventTypeId() || entry.phase != phase) continue;
    entry.list.Send(event);  // works on a copy: callbacks may add others and forget all
    // No second entry can fit, and _callbacks may have grown during the call, so the loop must not
    // go on.
    return;
  }
}

void EventDispatcher::Send(EventBase& event, VisualElement& target, const VisualElement* last) {
  // Paths are kept from one event to the next, one for each event that is being sent at a time.
  static std::vector<std::vector<Ref<VisualElement>>> paths;
  static size_t depth = 0;
  // Runs at each way out, also the early return, and clears the path so that its elements are let
  // go.
  struct Scope {
    EventBase& event;
    ~Scope() {
      event._isDispatched = false;
      event._currentTarget = nullptr;
      paths[--depth].clear();
    }
  };
  if (paths.size() == depth) paths.emplace_back();
  {
    // This reference ends with the block: a nested Send can add to paths and move them, so later
    // access goes by index.
    auto& path = paths[depth];
    const bool travels = event._tricklesDown || event._bubbles;
    for (auto* element = &target; element; element = travels ? element->PhysicalParent() : nullptr) {
      path.push_back(element->Share());
      if (element == last) break;
    }
  }
  const size_t at = depth++;
  const Scope scope{event};
  event.SetTarget(paths[at].front());
  event._isDispatched = true;
  const auto panel = target.GetPanel();

  auto pass = [&](size_t index, TrickleDown phase) {
    auto* element = paths[at][index].get();
    if (event.IsPropagationStopped() || element->GetPanel() != panel) return;  // some have left meanwhile
    event._currentTarget = element;
    element->CallBack(event, phase);
  };
  const size_t count = paths[at].size();
  if (event._tricklesDown) {
    // Index 0 is the target, which gets its own turn below. With a path of 3 this calls 2, then 1.
    for (size_t i = count - 1; i > 0; --i) pass(i, TrickleDown::TrickleDown);
  }
  if (event.IsPropagationStopped()) return;
  event._currentTarget = &target;
  target.CallBack(event, TrickleDown::TrickleDown);
  // A plain stop at the target doesn't keep this or the default action from running; it ends just
  // the way up.
  target.CallBack(event, TrickleDown::NoTrickleDown);
  if (!event.IsDefaultPrevented()) static_cast<CallbackEventHandler&>(target).ExecuteDefaultAction(event);
  if (event._bubbles) {
    for (size_t i = 1; i < count; ++i) pass(i, TrickleDown::NoTrickleDown);
  }
}

}  // namespace Vaziza::Engine
