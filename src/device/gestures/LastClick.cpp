/*
 * Remembers the path of elements under a click that did something, from the innermost to the root,
 * and judges the next press by it. Follow forgets the path once a press comes late, lands
 * elsewhere or has a second finger; Note records it; IsMeantBy climbs from the new element until
 * it meets the path. With no path, a press is meant.
 */
#include "device/gestures/LastClick.h"

#include "device/gestures/LeastSince.h"
#include "device/gestures/TouchManager.h"
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "engine/window/Window.h"

namespace Vaziza {

namespace {

std::string KindOf(const Engine::VisualElement& element) {
  return fmt::format("{} {}", element.Class().Name(), element.Name());
}

// Dialogs and pages may look like the one before, and are another.
bool IsPage(const Engine::VisualElement& element) {
  const auto panel = element.GetPanel();  // none if the click has just taken it away
  // In a panel 800 high, an element of 401 is a page and one of 400 is not.
  return panel && element.Picking() != Engine::PickingMode::Ignore &&
         element.WorldBound().height > panel->VisualTree()->WorldBound().height / 2;
}

}  // namespace

void LastClick::Forget() {
  _places.clear();
  _firstMissed.reset();
}

void LastClick::Follow(std::span<const Touch* const> touches) {
  const auto& touch = *touches.front();
  const float samePlace = touch.Id() == Engine::MousePointer ? 6 : 20;  // units: fingers aim worse
  const bool wasDown = std::exchange(_isDown, !std::ranges::all_of(touches, &Touch::IsDone));
  // _downPosition is still that of the previous press here, so a new finger elsewhere is caught as
  // well as one that moves away.
  if (touches.size() > 1 || Length(touch.Position() - _downPosition) >= samePlace) Forget();
  if (wasDown || !_isDown) return;
  if (LeastSince(_downTime) >= Engine::DoubleClickTime) Forget();
  _downPosition = touch.Position();
  _downTime = touch.Time();
}

void LastClick::Note(Engine::VisualElement& element, Vector2 position) {
  _places.clear();
  _scripts = element.Mark();
  for (auto& child : element.PhysicalChildren()) {
    if (!_scripts) _scripts = child->Mark();  // the place of a world, over which they show the rest
  }
  _time = Clock::Current().Seconds();
  _firstMissed.reset();
  const auto panel = element.GetPanel();
  auto* inner = panel ? panel->Pick(position) : nullptr;
  // For a click on an icon in a button in a row, handled by the button, the places are icon,
  // button, row and so on, and _clicked is 1.
  for (auto* each = element.Contains(inner) ? inner : &element; each; each = each->PhysicalParent()) {
    if (each == &element) _clicked = std::ssize(_places);
    _places.push_back({each->Share(), KindOf(*each)});
  }
}

bool LastClick::IsMeantBy(const Engine::PointerEventBase& next, const Engine::VisualElement& element) {
  Module::Get<TouchManager>().UpdateImmediately();
  if (_places.empty() || IsWhereItWas(element, next.Target().get())) return true;
  const double now = Clock::Current().Seconds();
  if (!_firstMissed) _firstMissed = now;
  // Counted from the first miss: if the double-click time were 0.5, misses at 5.0 and 5.3 would be
  // refused and one at 5.5 meant.
  return now - *_firstMissed >= Engine::DoubleClickTime;
}

bool LastClick::IsWhereItWas(const Engine::VisualElement& element, const Engine::VisualElement* hit) const {
  if (_scripts && element.Mark() == _scripts) return true;
  constexpr double glance = 0.2;  // seconds: nobody sees sooner who is next
  const bool isUnseen = LeastSince(_time) < glance;
  std::vector<std::string> kinds;  // of what wasn't there
  for (auto* each = &element; each; each = each->PhysicalParent()) {
    auto found = std::ranges::find_if(_places, [&](auto& place) { return place.element.lock().get() == each; });
    if (found == _places.end()) {
      if (isUnseen || IsPage(*each)) return false;
      kinds.push_back(KindOf(*each));
      continue;
    }
    // kinds ends with the outermost new element, so this walks inwards from the known ancestor:
    // when another row with its icon has come into a list, the rows are compared first, then the
    // icons, and found ends at the old icon.
    for (; !kinds.empty(); kinds.pop_back()) {
      if (found == _places.begin() || (--found)->kind != kinds.back()) return false;
    }
    if (found <= _places.begin() + _clicked) return true;
    const auto clicked = _places[_clicked].element.lock();  // it lay on the element, and may have uncovered it
    return clicked && clicked->Contains(hit);
  }
  return false;
}

}  // namespace Vaziza
