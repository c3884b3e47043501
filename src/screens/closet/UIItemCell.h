#pragma once
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza {
class ClothingItem;
class ClothingPaletteMap;
}

namespace Vaziza::UI {

class UIFadedPageIndicator;
class UIImage;
class UIItemBadges;

// A piece of clothing on its plinth, or on the tile if it is worn. One that has several styles is swiped through them.
class UIItemCell : public UIRecyclableCell, private UIPageViewProvider {
  VIEW(UIItemCell)

 public:
  std::function<void(const Ref<ClothingItem>& item)> OnPress, OnLongPress;
  std::function<void(const Ref<ClothingItem>& item, uint32_t style)> OnStyle;  // the user has swiped to it
  void ForgetCallbacks() override;

  // The colours are those in which it is drawn; none: its own.
  void BindClothing(const Ref<ClothingItem>& item, Ref<const ClothingPaletteMap> colors = nullptr);
  const Ref<ClothingItem>& Item() const { return _item; }
  void SetWorn(bool worn) { SetCheckedPseudoState(worn); }
  void SetStyle(uint32_t style);  // it was chosen elsewhere

  void PrepareForReuse() override;
  CellRecycleStrategy RecycleStrategy() const override { return CellRecycleStrategy::Hide; }

 protected:
  void Bind() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;
  void LoadStyle(UIImage& image, uint32_t style) const;
  void ShowStyle(uint32_t style);

  BIND(UIImage, _image);
  BIND(UIPageView, _pageView);
  BIND(UIItemBadges, _itemBadges);
  BIND(VisualElement, _newBadge);
  BIND(UIFadedPageIndicator, _styleIndicator);
  BIND(UILabel, _multiStyleLabel);
  Ref<ClothingItem> _item;
  Ref<const ClothingPaletteMap> _colors;
};

}  // namespace Vaziza::UI
