/*
 * Moves the focus of a panel and tells the elements concerned. An event goes to the ring, and an
 * answer other than the current element leads to a change of focus. Handlers run in the middle of
 * such a change and may start another, so the state is looked at again after sending. The focused
 * element is held weakly: one that no longer exists counts as none.
 */
#include "engine/ui/FocusController.h"

#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

namespace {

// The map sorts by tab index and keeps equal ones in the order they were added, which is that of
// the tree. A negative index leaves out the element but not its children.
void CollectFocusable(VisualElement& element, std::multimap<int, VisualElement*>& found) {
  if (element.CanGrabFocus() && element.TabIndex() >= 0) found.emplace(element.TabIndex(), &element);
  for (auto& child : element.PhysicalChildren()) CollectFocusable(*child, found);
}

template <class E>
void Send(const Ref<VisualElement>& target, const Ref<VisualElement>& other) {
  if (!target) return;
  auto event = E::GetPooled();
  event->relatedTarget = other;
  target->SendEvent(*event);
}

void SetFocusState(const Ref<VisualElement>& element, bool isFocused) {
  if (element) ElementInternals::SetPseudoState(*element, PseudoState::Focus, isFocused);
}

}  // namespace

VisualElement* FocusRing::Next(VisualElement* current, EventBase& event) {
  if (event.EventTypeId() == PointerDownEvent::TypeId()) {
    const auto target = event.Target();
    for (auto* element = target.get(); element; element = element->PhysicalParent()) {
      if (element->CanGrabFocus()) return element;
    }
    return current;
  }
  if (event.EventTypeId() != NavigationMoveEvent::TypeId()) return current;
  const auto direction = static_cast<NavigationMoveEvent&>(event).direction;
  if (direction != NavigationMoveEvent::Next && direction != NavigationMoveEvent::Previous) return current;
  std::multimap<int, VisualElement*> sorted;
  CollectFocusable(_root, sorted);
  if (sorted.empty()) return current;
  std::vector<VisualElement*> all;
  for (auto& [index, element] : sorted) all.push_back(element);
  // A current element that is null or not in the list gives index == count. Of three elements,
  // index 3 then leads to 0 with Next and to 2 with Previous.
  const auto at = std::ranges::find(all, current);
  const size_t count = all.size(), index = at - all.begin();
  if (direction == NavigationMoveEvent::Next) return all[index >= count - 1 ? 0 : index + 1];
  return all[index == 0 || index == count ? count - 1 : index - 1];
}

void FocusController::Focus(const Ref<VisualElement>& element) {
  // Even focusing the same element again cancels a blur that is waiting.
  _blurs = false;
  const auto previous = _focused.lock();
  if (previous == element) return;
  Send<FocusOutEvent>(previous, element);
  Send<FocusInEvent>(element, previous);
  if (_focused.lock() != previous) return;  // one of these has moved it
  if (element && !element->GetPanel()) return Focus(nullptr);  // or taken the element away
  _focused = element;
  SetFocusState(previous, false);
  SetFocusState(element, true);
  Send<BlurEvent>(previous, element);
  // A handler of the blur may have moved the focus on; then this element is not told that it has
  // it.
  if (_focused.lock() == element) Send<FocusEvent>(element, previous);
}

bool FocusController::Blur(bool immediately) {
  if (_focused.expired()) return false;
  if (immediately) Focus(nullptr);
  else _blurs = true;
  return true;
}

void FocusController::Answer(EventBase& event) {
  if (event.IsDefaultPrevented()) return;
  const auto current = _focused.lock();
  auto* next = _ring->Next(current.get(), event);
  if (next == current.get()) return;
  if (next) next->Focus();
  else Focus(nullptr);
}

void FocusController::Update() {
  const auto focused = _focused.lock();
  const bool isHidden = focused && !focused->IsHierarchyDisplayed();  // Return would press what nobody sees
  if (std::exchange(_blurs, false) || isHidden) Focus(nullptr);
}

void FocusController::ForgetAbsent() {
  if (auto focused = _focused.lock(); focused && !focused->GetPanel()) Focus(nullptr);
}

}  // namespace Vaziza::Engine
