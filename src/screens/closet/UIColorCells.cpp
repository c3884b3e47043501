/*
 * Offers the colours of one type of clothing and passes the tapped one to the wardrobe's editor.
 * The mark is not set by the tap itself: Refresh compares the cells with the editor's colours,
 * also whenever the editor reports a change while the list is displayed. SetUp has to come before
 * Show, which reads the wardrobe.
 */
#include "screens/closet/UIColorCells.h"

#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "items/ClothingPaletteMap.h"
#include "screens/closet/Wardrobe.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIColorCell, UIView)
VIEW_CLASS(UIColorCellList, UIView)

Ref<UIColorCellList> UIColorCellList::Instantiate(Ref<Wardrobe> wardrobe, ClothingType type) {
  auto list = UIView::Instantiate<UIColorCellList>();
  list->SetUp(std::move(wardrobe));
  list->Show(type);
  return list;
}

void UIColorCellList::SetUp(Ref<Wardrobe> wardrobe, bool isLine) {
  _wardrobe = std::move(wardrobe);
  if (isLine) _scrollView->SetScrollViewMode(ScrollViewMode::Horizontal);
  EnableInClassList("color-cell-list--line", isLine);
}

void UIColorCellList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] { Refresh(); }));
  Refresh();
}

void UIColorCellList::Show(ClothingType type) {
  _type = type;
  // Emptied before the palette is looked up, so a type without one leaves no colours of the type
  // before.
  _colors.clear();
  ClearAndDisposeChildren(*_colorGrid);
  const auto* characters = Module::TryGet<ICharacterManager>();
  const auto* palette = characters && characters->HumanoidSkeleton() ? characters->HumanoidSkeleton()->FindPalette(type) : nullptr;
  if (!palette) return;
  for (auto& row : palette->Rows()) {
    if (row.Id.IsPremium() && !_wardrobe->HasPremiumColors) continue;
    auto cell = UIView::Instantiate<UIColorCell>();
    const auto color = palette->ColorOf(row);
    cell->_colorRect->Style().SetBackgroundColor(ToColor(color));
    cell->EnableInClassList("color-cell--premium", row.Id.IsPremium());
    BindPress(*cell, [this, id = row.Id] { _wardrobe->Editor.SetColor(_type, id); });
    // Added together with its cell, because Refresh pairs them by index. If the second of three
    // rows is skipped as premium, the third becomes entry 1 and child 1.
    _colors.push_back(row.Id);
    _colorGrid->Add(std::move(cell));
  }
  Refresh();
}

void UIColorCellList::Refresh() {
  const auto chosen = _wardrobe->Editor.Colors()->GetColor(_type);  // none while a piece has the colour that it came in
  for (size_t i = 0; i < _colors.size(); ++i) _colorGrid->Children()[i]->SetCheckedPseudoState(_colors[i] == chosen);
}

}  // namespace Vaziza::UI
