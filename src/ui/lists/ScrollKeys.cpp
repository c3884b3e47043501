/*
 * Turns keys, and wheel movements beside a list, into scrolling. A key gives an axis, the axis a
 * list that can scroll along it, and both an offset between 0 and the list's ScrollableSize. The
 * key handler keeps the last list and target between events, so that quick presses add up. The
 * wheel is only passed on where no list around its target could take it.
 */
#include "ui/lists/ScrollKeys.h"

#include "device/Screen.h"
#include "device/input/InputManager.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza::UI {

namespace {

using Engine::Key;
using Engine::VisualElement;

// Where the last key sent a list: another one goes on from there.
struct KeyStep {
  // Weak, so that remembering a list doesn't keep it alive after its page has gone.
  Weak<VisualElement> list;
  float target = 0;
};

std::optional<ScrollViewMode> ModeOf(Key key) {
  switch (key) {
    case Key::Up:
    case Key::Down:
    case Key::PageUp:
    case Key::PageDown:
    case Key::Home:
    case Key::End: return ScrollViewMode::Vertical;
    case Key::Left:
    case Key::Right: return ScrollViewMode::Horizontal;
    default: return std::nullopt;
  }
}

float TargetOf(const UIScrollView& list, Key key, float from) {
  constexpr float Lines = 60, Kept = 40;  // Kept: what a page shows again of the one before
  const bool isBack = key == Key::Up || key == Key::Left || key == Key::PageUp || key == Key::Home;
  // The sign of the change in offset. Up gives -1 in an ordinary list and +1 in an inverted one,
  // where the offset grows the other way; Home accordingly leads to 0 or to ScrollableSize.
  const float way = isBack == list.IsLayoutInverted() ? 1.0f : -1.0f;
  if (key == Key::Home || key == Key::End) return way > 0 ? list.ScrollableSize() : 0;
  const bool isPage = key == Key::PageUp || key == Key::PageDown;
  // A page key in a viewport of 600 moves by 560. In one of 80 only 40 would remain, so the step
  // is raised to 60. With paging, arrows move by a whole page, too.
  const float length = list.IsPagingEnabled ? list.PageSize() : isPage ? list.ViewportSize() - Kept : Lines;
  return std::clamp(from + way * std::max(length, Lines), 0.0f, list.ScrollableSize());
}

// A list whose content fits doesn't count, so ListAround climbs past it to an outer one that can
// move.
bool CanScroll(const UIScrollView& list, ScrollViewMode mode) {
  return list.Mode() == mode && list.IsDraggable && !list.IsScrollOffsetLocked && list.ScrollableSize() > 0;
}

Ref<UIScrollView> ListAround(VisualElement* element, ScrollViewMode mode) {
  for (; element; element = element->PhysicalParent()) {
    auto* list = dynamic_cast<UIScrollView*>(element);
    if (list && CanScroll(*list, mode)) return std::static_pointer_cast<UIScrollView>(list->Share());
  }
  return nullptr;
}

// What something else covers in the middle isn't what the user looks at.
void FindLargest(const Engine::Panel& panel, VisualElement& element, UIScrollView*& largest, float& area) {
  if (!element.IsDisplayed()) return;
  auto* list = dynamic_cast<UIScrollView*>(&element);
  const Rect bound = list ? list->WorldBound() : Rect();
  // The cheap comparison of areas comes before Pick. Of two lists of the same size, the one found
  // first stays.
  if (list && bound.width * bound.height > area && CanScroll(*list, ScrollViewMode::Vertical)) {
    auto* seen = panel.Pick(bound.Center());
    if (seen && list->Contains(seen)) {
      largest = list;
      area = bound.width * bound.height;
    }
  }
  for (auto& child : element.PhysicalChildren()) FindLargest(panel, *child, largest, area);
}

// On wide pages lists are no wider than one reads, and whoever turns the wheel beside one means it, too.
void PassWheelOn(Engine::Panel& panel, const Engine::WheelEvent& event) {
  const auto target = event.Target();
  // A list around the target can take the event itself; passing it on as well would scroll twice.
  if (!target || event.delta.y == 0 || ListAround(target.get(), ScrollViewMode::Vertical)) return;
  auto* page = dynamic_cast<UINavigationView*>(target.get());
  if (!page) page = target->GetFirstAncestor<UINavigationView>();
  UIScrollView* largest = nullptr;
  float area = 0;
  if (page) FindLargest(panel, *page, largest, area);
  if (!largest) return;
  const Rect bound = largest->WorldBound();
  // Only the height is compared: the pointer may be left or right of the list, but not above or
  // below it.
  if (event.mousePosition.y < bound.y || event.mousePosition.y > bound.Max().y) return;
  auto passed = Engine::WheelEvent::GetPooled();
  passed->mousePosition = event.mousePosition;
  passed->delta = event.delta;
  passed->modifiers = event.modifiers;
  // Should this event reach the root, it isn't passed on again: its target is a list that can
  // scroll.
  largest->SendEvent(*passed);
}

Ref<UIScrollView> FindList(Engine::Panel& panel, ScrollViewMode mode) {
  const auto dialog = TopmostDialog(*panel.VisualTree());
  auto* input = InputManager::Instance();
  if (!dialog && input && input->IsEditorInputEnabled()) return nullptr;

  // While a dialog is open, lists behind it are out of reach, even if they have the focus.
  const auto isMeant = [&](auto& list) { return list && (!dialog || dialog->Contains(list.get())); };
  const auto mouse = panel.Space().ToPanel(Engine::InputQueue::Current().PointerPosition());
  if (auto list = ListAround(panel.Focus().FocusedElement().get(), mode); isMeant(list)) return list;
  if (auto list = ListAround(panel.Pick({mouse.x, mouse.y}), mode); isMeant(list)) return list;
  // Left and Right end here, as FindLargest looks for vertical lists only.
  if (mode != ScrollViewMode::Vertical || (!dialog && Screen::IsShowingVW())) return nullptr;

  UIScrollView* largest = nullptr;
  float area = 0;
  FindLargest(panel, dialog ? *dialog : *panel.VisualTree(), largest, area);
  return largest ? std::static_pointer_cast<UIScrollView>(largest->Share()) : nullptr;
}

}  // namespace

Ref<UIScrollView> ListForKeys(Engine::Panel& panel) { return FindList(panel, ScrollViewMode::Vertical); }

void InstallScrollKeys(Engine::Panel& panel) {
  auto scroll = [&panel, last = KeyStep()](Engine::KeyDownEvent& event) mutable {
    const auto mode = ModeOf(event.key);
    if (!mode || event.modifiers != Engine::Modifiers()) return;
    const auto list = FindList(panel, *mode);
    if (!list || list->IsDragged()) return;
    // The second of two quick presses of Down counts from the first target: if the list has only
    // got to 20 of 60, it now heads for 120, not 80.
    const bool goesOn = list->IsScrolling() && last.list.lock() == list;
    last = {list, TargetOf(*list, event.key, goesOn ? last.target : list->Value())};
    list->ScrollToOffset(last.target, 0.2f);
    // Only once a list has taken the key; otherwise it goes on to whoever else listens.
    event.StopPropagation();
  };
  panel.VisualTree()->RegisterCallback<Engine::KeyDownEvent>(std::move(scroll)).Keep();
  panel.VisualTree()->RegisterCallback<Engine::WheelEvent>([&panel](auto& event) { PassWheelOn(panel, event); }).Keep();
}

}  // namespace Vaziza::UI
