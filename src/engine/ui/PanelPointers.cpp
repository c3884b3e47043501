/*
 * Turns raw input into events for elements and reports whether the panel had a use for it. Pointer
 * events go to the element that captured the pointer, or else to the topmost one under it; keys go
 * to the focused element. The last position, time and buttons of each pointer are kept by id, so
 * that later events can tell distances and durations. The mouse also moves the hover state, which
 * starts or hides the tooltip. An editor, while there is one, sees presses, keys and text before
 * the elements do.
 */
#include "engine/ui/PanelPointers.h"

#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

namespace {

// Empty if the keys mean no command. Control with Alt is left out: some systems report AltGr that
// way, which types characters.
std::string_view CommandFor(const KeyInput& input) {
  if (!input.modifiers.control || input.modifiers.alt) return {};
  if (input.key == Key('c')) return "Copy";
  if (input.key == Key('x')) return "Cut";
  if (input.key == Key('v')) return "Paste";
  if (input.key == Key('a')) return "SelectAll";
  if (input.key == Key('z')) return input.modifiers.shift ? "Redo" : "Undo";
  if (input.key == Key('y')) return "Redo";
  return {};
}

std::optional<NavigationMoveEvent::Direction> DirectionOf(const KeyInput& input) {
  switch (input.key) {
    case Key::Left: return NavigationMoveEvent::Left;
    case Key::Up: return NavigationMoveEvent::Up;
    case Key::Right: return NavigationMoveEvent::Right;
    case Key::Down: return NavigationMoveEvent::Down;
    case Key::Tab: return input.modifiers.shift ? NavigationMoveEvent::Previous : NavigationMoveEvent::Next;
    default: return std::nullopt;
  }
}

}  // namespace

// Adds a pointer not seen before. That may move the others in memory, so the reference must not be
// used after code that could add one, such as an event handler.
PanelPointers::Pointer& PanelPointers::Find(int id) {
  auto found = std::ranges::find(_pointers, id, &Pointer::id);
  return found != _pointers.end() ? *found : _pointers.emplace_back(Pointer{.id = id});
}

bool PanelPointers::Send(const PointerInput& input) {
  if (input.kind == PointerInput::Down) _tooltip.Hide();
  if (input.kind == PointerInput::Leave || input.pointer != MousePointer) {  // whoever uses fingers points at nothing
    // Without a position, UpdateHover can't bring the hover state back when elements move.
    _mouse.reset();
    Hover(nullptr);
  }
  const auto place = _panel.Space().ToPanel(input.position);
  const Vector2 position{place.x, place.y};
  auto send = [&]<class E>(Ref<E> event) {
    Pointer& pointer = Find(input.pointer);
    event->_originalMousePosition = position;
    event->position = {position.x, position.y, 0};
    // A finger that comes down starts afresh: lifted at x = 100 and put down at 500, it reports a
    // distance of 0, not 400. The mouse is followed between presses, so its distance counts.
    const bool isKnown = pointer.time > 0 && (input.kind != PointerInput::Down || input.pointer == MousePointer);
    const Vector2 delta = isKnown ? position - pointer.position : Vector2{};
    event->deltaPosition = {delta.x, delta.y, 0};
    event->deltaTime = isKnown ? static_cast<float>(input.time - pointer.time) : 0;
    event->pointerId = input.pointer;
    event->isPrimary = input.pointer <= FirstTouchPointer;
    event->button = input.kind == PointerInput::Move ? -1 : input.button;
    event->clickCount = input.clicks;
    event->modifiers = input.modifiers;
    // One bit for each button: 0 and 2 together give 1 + 4 = 5. The event carries the state after
    // the change, so releasing the last button reports 0 and no pressure.
    if (input.kind == PointerInput::Down) pointer.pressedButtons |= 1 << input.button;
    if (input.kind == PointerInput::Up) pointer.pressedButtons &= ~(1 << input.button);
    if (input.kind == PointerInput::Cancel) pointer.pressedButtons = 0;
    event->pressedButtons = pointer.pressedButtons;
    event->pressure = pointer.pressedButtons ? 1 : 0;
    pointer.position = position;
    pointer.time = input.time;

    // Held strongly, so that the target outlives its own handlers.
    Ref<VisualElement> target = pointer.captor.lock();
    if (input.pointer == MousePointer) {
      _mouse = position;
      // Before Hover, because Rest compares with the place of the press to hold the tooltip back.
      if (input.kind == PointerInput::Down) _tooltip.Press(position);
      if (input.kind == PointerInput::Move) _tooltip.Move(position);
      Hover(_panel.Pick(position));
    }
    // A captor gets the event wherever the pointer is; the hover state above still follows what
    // lies under the mouse.
    if (!target) {
      if (auto* picked = _panel.Pick(position)) target = picked->Share();
    }
    if (!target) return false;
    target->SendEvent(*event);
    if constexpr (std::is_same_v<E, PointerDownEvent>) {
      // Set only while the focus answers, after the target has had the event, and cleared on
      // leaving the block.
      press = event.get();
      const Connection end([this] { press = nullptr; });
      _panel.Focus().Answer(*event);
    }
    return true;
  };
  switch (input.kind) {
    case PointerInput::Down:
      // The editor's answer isn't used here: the element gets the press in either case.
      if (editor) editor(input);
      return send(PointerDownEvent::GetPooled());
    case PointerInput::Move: return send(PointerMoveEvent::GetPooled());
    case PointerInput::Leave: return false;
    case PointerInput::Up:
    case PointerInput::Cancel: {
      const bool used = input.kind == PointerInput::Up ? send(PointerUpEvent::GetPooled())
                                                       : send(PointerCancelEvent::GetPooled());
      // Only after the event, so that the captor still receives it. With two buttons down, the
      // first release keeps the capture; Cancel clears all buttons and so always ends it.
      if (!Find(input.pointer).pressedButtons) Capture(input.pointer, nullptr);
      return used;
    }
  }
  return false;
}

bool PanelPointers::Send(const WheelInput& input) {
  const auto place = _panel.Space().ToPanel(input.position);
  auto* target = _panel.Pick({place.x, place.y});
  if (!target) return false;
  auto event = WheelEvent::GetPooled();
  event->_originalMousePosition = event->mousePosition = {place.x, place.y};
  // The vertical direction is turned round: one notch of +1 becomes -1 times ScrollDeltaPerTick.
  event->delta = Vector3{input.notches.x, -input.notches.y, 0} * WheelEvent::ScrollDeltaPerTick;
  event->modifiers = input.modifiers;
  target->SendEvent(*event);
  return true;
}

Ref<VisualElement> PanelPointers::KeyTarget() const { return _panel.Focus().FocusedElement(); }

// A key that goes down is sent as itself first. Unless a handler prevents the default, a second
// event may follow: a command, a move, a submit or a cancel.
bool PanelPointers::Send(const KeyInput& input) {
  if (input.down) _tooltip.Hide();
  if (editor && editor(input)) return true;
  auto fill = [&](auto event) {
    event->key = input.key;
    event->isRepeated = input.repeated;
    event->modifiers = input.modifiers;
    return event;
  };
  if (!input.down) {
    const auto target = KeyTarget();
    if (target) target->SendEvent(*fill(KeyUpEvent::GetPooled()));
    return target != nullptr;
  }
  // Where nothing has the focus, the panel itself hears of keys, and Tab finds the first that can have it.
  auto target = KeyTarget();
  const auto event = fill(KeyDownEvent::GetPooled());
  (target ? target : _panel.VisualTree())->SendEvent(*event);
  // Apart from Tab, the second event needs a focused element both before and after the first one.
  // Otherwise the key counts as used if something had the focus or a handler stopped the event.
  if (input.key != Key::Tab && !(target && KeyTarget())) return target || event->IsPropagationStopped();
  if (event->IsDefaultPrevented()) return true;
  // Looked up again, since a handler may have moved the focus.
  target = KeyTarget() ? KeyTarget() : _panel.VisualTree();

  if (auto command = CommandFor(input); !command.empty()) {
    auto execute = ExecuteCommandEvent::GetPooled();
    execute->commandName = command;
    target->SendEvent(*execute);
  } else if (auto direction = DirectionOf(input)) {
    auto move = NavigationMoveEvent::GetPooled();
    move->direction = *direction;
    target->SendEvent(*move);
    _panel.Focus().Answer(*move);
  } else if (input.key == Key::Enter || input.key == Key::Space) {
    // A key held down submits once; its repeats still count as used.
    if (!input.repeated) target->SendEvent(*NavigationSubmitEvent::GetPooled());
  } else if (input.key == Key::Escape) {
    target->SendEvent(*NavigationCancelEvent::GetPooled());
  }
  return true;
}

bool PanelPointers::Send(const TextInput& input) {
  if (editor && editor(input)) return true;
  // No event is sent, but a focused element still keeps the text from a panel below.
  return KeyTarget() != nullptr;
}

bool PanelPointers::Send(const CompositionInput& input) {
  if (editor && editor(input)) return true;
  return KeyTarget() != nullptr;
}

// The captor is held weakly: capturing doesn't keep an element alive, and null ends the capture.
void PanelPointers::Capture(int pointerId, VisualElement* element) {
  auto& captor = Find(pointerId).captor;
  if (element) captor = element->Share();
  else captor.reset();
}

VisualElement* PanelPointers::CapturingElement(int pointerId) const {
  auto found = std::ranges::find(_pointers, pointerId, &Pointer::id);
  return found == _pointers.end() ? nullptr : found->captor.lock().get();
}

void PanelPointers::ForgetAbsent() {
  for (auto& pointer : _pointers) {
    if (auto captor = pointer.captor.lock(); captor && !captor->GetPanel()) pointer.captor.reset();
  }
}

void PanelPointers::UpdateHover() {
  if (_mouse) Hover(_panel.Pick(*_mouse));
}

void PanelPointers::Hover(VisualElement* element) {
  if (!_hovered.empty() && _hovered.front().lock().get() == element) return;
  // Whoever passes an element has set _mouse before.
  if (element) _tooltip.Rest(*_mouse);
  else _tooltip.Hide();
  std::vector<Weak<VisualElement>> hovered;
  for (auto* each = element; each; each = each->PhysicalParent()) hovered.push_back(each->Share());
  for (auto& each : std::exchange(_hovered, std::move(hovered))) {
    auto left = each.lock();
    // Ancestors shared with the new element keep their state: going from C to its sibling D, only
    // C loses it, not their parent.
    if (left && !(element && left->Contains(element))) {
      ElementInternals::SetPseudoState(*left, PseudoState::Hover, false);
    }
  }
  for (auto* each = element; each; each = each->PhysicalParent()) {
    ElementInternals::SetPseudoState(*each, PseudoState::Hover, true);
  }
}

}  // namespace Vaziza::Engine
