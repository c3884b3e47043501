/*
 * Lays out one part of a list by keeping the length of its ordinary elements apart from that of
 * its cells. Bind finds the cells and listens to the elements around them, Rebuild measures those
 * elements, and UpdateLayout adds the current length of the cells to that. Rebuild needs a bound
 * list and a panel, and does nothing without them.
 */
#include "ui/lists/UICollectionSection.h"

#include "engine/ui/Markup.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

using Engine::VisualElement;

ELEMENT_CLASS(UICollectionSection, VisualElement, {"hide-when-empty", &UICollectionSection::SetHideWhenEmpty})

// In markup it hides unless it is told not to.
static const bool s_hidesInMarkup = (UICollectionSection::StaticClass().SetFactory([](auto& elementClass, auto& node) {
  // The default is set before the node's attributes are applied, so that hide-when-empty in markup
  // can still override it.
  auto section = elementClass.Create();
  static_cast<UICollectionSection&>(*section).HideWhenEmpty = true;
  node.ApplyTo(*section);
  return section;
}), true);

UICollectionSection::UICollectionSection() { AddToClassList(UssClassName); }
UICollectionSection::UICollectionSection(Ref<UICollectionCells> cells) : UICollectionSection() {
  AddPhysical(std::move(cells));
}

bool UICollectionSection::IsEmpty() const { return !_cells || _cells->IsEmpty(); }

void UICollectionSection::Bind(UICollection& collection) {
  const bool isFirst = !std::exchange(_collection, &collection);
  _cells = Q<UICollectionCells>();
  // Cells that sit in a nested section belong to that one, not to this.
  if (_cells && _cells->GetFirstAncestor<UICollectionSection>() != this) _cells = nullptr;
  if (_cells) _cells->BindSection(*this);
  // A section can be bound again, but its callbacks are registered once, or each change would
  // rebuild it several times.
  if (!isFirst) return;
  // What grows, comes or goes beside the cells moves them.
  const auto rebuild = [this](Engine::GeometryChangedEvent& event) {
    const auto length = _collection->IsVertical() ? &Rect::height : &Rect::width;
    const bool isOther = !Approximately(event.oldRect.*length, event.newRect.*length);
    if (isOther && _collection->Layout().*length > 0) _collection->UpdateSoon([this] { Rebuild(); });
  };
  // Climbs from the cells to the section and listens to the siblings at each level. With a title
  // beside a box that holds the cells and a footer, that is the footer first, then the title; the
  // box itself is left out, as it grows with the cells. Without cells it is every child.
  const VisualElement* cells = _cells.get();
  for (VisualElement* group = cells ? cells->PhysicalParent() : this;; group = group->PhysicalParent()) {
    for (auto& other : group->PhysicalChildren()) {
      if (other.get() != cells) other->RegisterCallback<Engine::GeometryChangedEvent>(rebuild).Keep();
    }
    if (group == this) break;
    cells = group;
  }
}

float UICollectionSection::UpdateLayout(float min, float max) {
  if (!_cells || !_cells->CellLayout()) return _size;
  // The window moves into the coordinates of the cells: with an offset of 50, 200 to 800 becomes
  // 150 to 750. What lies before the cells is cut to 0.
  const float length = _cells->UpdateLayout(std::max(min - _cellsOffset, 0.0f), std::max(max - _cellsOffset, 0.0f));
  if (IsEmpty() && HideWhenEmpty) return 0;
  _collection->SetElementSize(*_cells, length);
  return _size + length;
}

void UICollectionSection::Rebuild() {
  if (!GetPanel() || !_collection) return;
  for (auto& child : Children()) {
    if (child != _cells) _collection->Unmirror(*child);
  }
  const bool isVertical = _collection->IsVertical();
  const float cells = _cells ? _collection->GetElementSize(*_cells) : 0;
  const float shown = _collection->GetElementSize(*this);
  // The length set by the list has to go before measuring, or it would be the result. Of a natural
  // length of 350 with 300 for cells, 50 is the section's own. The old length is put back at the
  // end.
  _collection->ClearElementSize(*this);
  const Vector2 size = CalculateSize(isVertical);
  _size = std::max(0.0f, (isVertical ? size.y : size.x) - cells);
  _cellsOffset = 0;
  for (const VisualElement* each = _cells.get(); each && each != this; each = each->PhysicalParent()) {
    _cellsOffset += isVertical ? each->Layout().y : each->Layout().x;
  }
  _collection->SetElementSize(*this, shown);
}

void UICollectionSection::InvalidateLayout() {
  if (_cells) _cells->InvalidateSizes();
}

}  // namespace Vaziza::UI
