#pragma once
#include "avatar/ColorId.h"
#include "items/ClothingType.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIScrollView;
struct Wardrobe;

// A colour of a palette.
class UIColorCell : public UIView {
  VIEW(UIColorCell)

 private:
  friend class UIColorCellList;
  BIND(VisualElement, _colorRect);
};

// The colours in which skin, hair, eyes or a mouth come: in rows, or in one line. Those of subscribers come last.
class UIColorCellList : public UIView {
  VIEW(UIColorCellList)

 public:
  static Ref<UIColorCellList> Instantiate(Ref<Wardrobe> wardrobe, ClothingType type);
  void SetUp(Ref<Wardrobe> wardrobe, bool isLine = false);
  void Show(ClothingType type);

 protected:
  void OnDisplayBegin() override;

 private:
  void Refresh();

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _colorGrid);
  Ref<Wardrobe> _wardrobe;
  ClothingType _type = ClothingType::Body;
  std::vector<ColorId> _colors;
};

}  // namespace Vaziza::UI
