/*
 * A view that shows one colour, given to Instantiate; a cell made any other way stays clear.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIColorPaletteCell : public UIView {
  VIEW(UIColorPaletteCell)

 public:
  static Ref<UIColorPaletteCell> Instantiate(const Vaziza::Color& color);
  const Vaziza::Color& Color() const { return _color; }

 protected:
  void OnCreated() override;

 private:
  Vaziza::Color _color = Vaziza::Color::Clear();
};

}  // namespace Vaziza::UI
