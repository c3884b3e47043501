#include "ui/KeysMemory.h"

#include <ranges>

#include "device/Platform.h"
#include "engine/ui/Panel.h"
#include "ui/KeyboardFocus.h"
#include "ui/KeysReach.h"
#include "ui/lists/IRecyclableCell.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using Engine::VisualElement;

Ref<VisualElement> KeysMemory::Place::Around() const {
  const auto owner = around.lock();
  const auto* cells = dynamic_cast<const UICollectionCells*>(owner.get());
  if (!cells || item < 0) return owner;
  const auto cell = std::ranges::find(cells->VisibleCells(), std::min(item, cells->CellCount() - 1), &UICollectionCells::CellInfo::Index);
  return cell == cells->VisibleCells().end() ? nullptr : cell->Cell;
}

static void FindItem(KeysMemory::Place& place) {
  for (auto* each = place.element.lock().get(); each; each = each->PhysicalParent()) {
    auto* cells = dynamic_cast<UICollectionCells*>(each->PhysicalParent());
    const auto* cell = cells ? dynamic_cast<UIView*>(each) : nullptr;
    const int item = cell ? cells->IndexOf(*cell) : -1;
    if (item < 0) continue;
    place.around = cells->Share();
    place.item = item;
    return;
  }
}

// Each element once. Of those that have gone, the last one in each list counts: its item may have another cell.
void KeysMemory::Add(Place place) {
  FindItem(place);
  const auto element = place.element.lock(), around = place.around.lock();
  std::erase_if(_places, [&](const Place& other) {
    const auto known = other.element.lock(), list = other.around.lock();
    return known ? known == element : !list || list == around;
  });
  _places.push_back(std::move(place));
}

void KeysMemory::Note(const Ref<VisualElement>& focused) {
  const auto last = std::exchange(_last, focused).lock();
  if (last == focused) return;
  if (last) Leave(*last, focused && IsField(*focused));
  if (focused) Add({focused});
}

// Whoever leaves a field is done there, unless a question has come over it. What takes all of the screen is another page.
void KeysMemory::Leave(const VisualElement& last, bool isForField) {
  const auto place = std::ranges::find(_places, &last, [](auto& each) { return each.element.lock().get(); });
  if (place == _places.end()) return;
  if (IsField(last)) {
    const auto dialog = DialogOver(last);
    const auto* popup = dynamic_cast<const UIPopup*>(dialog.get());
    const bool isAsked = dialog && !(popup && popup->IsFullScreen());
    if (!isAsked || Platform::Current().SupportsSoftwareKeyboards) return void(_places.erase(place));
  }
  place->isOwed |= isForField || IsField(last);
  for (auto* each = place->element.lock().get(); each; each = each->PhysicalParent()) {
    if (dynamic_cast<IRecyclableCell*>(each)) each->SetUserProperty(KeysReturnKey, true);
  }
}

void KeysMemory::Move(const Ref<VisualElement>& from, const Ref<VisualElement>& to) {
  std::erase_if(_places, [&](const Place& place) { return from && place.element.lock() == from; });
  Add({to});
  _last = to;
}

void KeysMemory::ForgetButtons() {
  std::erase_if(_places, [](const Place& place) {
    const auto element = place.element.lock();
    return element ? !IsField(*element) : !place.HasOpened();
  });
}

bool KeysMemory::IsAway(const VisualElement& button) const {
  return !button.GetPanel() || !button.IsHierarchyDisplayed() || IsLeaving(button) || IsCovered(_panel, button);
}

// By itself, such as the button that sends what is written: with other words, it would be pressed by mistake.
static bool HasGoneAlone(const VisualElement& button) {
  const auto* parent = button.PhysicalParent();
  return parent && parent->IsHierarchyDisplayed() && !button.IsHierarchyDisplayed();
}

Ref<VisualElement> KeysMemory::GoBack() {
  auto focused = _panel.Focus().FocusedElement();
  Note(focused);
  const bool isWriting = focused && IsField(*focused);
  if (focused && !isWriting && AreKeysUsed && IsAway(*focused)) {  // what lies under something isn't pressed again
    _panel.Blur(true);
    focused = nullptr;
  }
  for (auto& place : std::views::reverse(_places)) {
    const auto element = place.element.lock();
    if (!element) continue;
    const bool isField = IsField(*element);
    if (element == focused) {
      place.isOwed = false;
      FindItem(place);  // others may have come before it
    } else if (!isField && IsAway(*element)) {
      place.isOwed |= !HasGoneAlone(*element);
    } else if (place.isOwed && !(isField && DialogOver(*element))) {
      place.isOwed = isWriting && !isField;  // buttons wait for as long as one writes
      if (!isWriting && (isField || !focused) && !IsLeaving(*element)) return element;
    }
  }
  return nullptr;
}

}  // namespace Vaziza::UI
