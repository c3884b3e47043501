/*
 * Makes palette cells: the colour is kept for reading back and also set as the background, and the
 * hierarchy is bound before the caller gets the cell.
 */
#include "ui/fields/UIColorPaletteCell.h"

#include "engine/ui/StyleSheet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIColorPaletteCell, UIView)

Ref<UIColorPaletteCell> UIColorPaletteCell::Instantiate(const Vaziza::Color& color) {
  auto cell = Engine::Make<UIColorPaletteCell>();
  cell->_color = color;
  cell->Style().SetBackgroundColor(color);
  BindHierarchy(cell.get());
  return cell;
}

void UIColorPaletteCell::OnCreated() {
  UIView::OnCreated();
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UIColorPaletteCell.css"));
}

}  // namespace Vaziza::UI
