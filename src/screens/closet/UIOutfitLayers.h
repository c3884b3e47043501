#pragma once
#include "engine/FrameLoop.h"
#include "items/ItemKey.h"
#include "ui/UIView.h"

namespace Vaziza {
class ClothingItem;
}

namespace Vaziza::UI {

class UIScrollView;
struct Wardrobe;

class UIOutfitLayerCell : public UIView {
  VIEW(UIOutfitLayerCell)

 public:
  static constexpr float Height = 68;
  static Ref<UIOutfitLayerCell> Instantiate(const Ref<ClothingItem>& item, const Wardrobe& wardrobe);
  const Ref<ClothingItem>& Item() const { return _item; }

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _nameLabel);
  Ref<ClothingItem> _item;
};

// What is worn, the frontmost first. A piece that is held can be moved before or behind others; a tap takes it off, and
// it stays here to be put on again.
class UIOutfitLayerCellList : public UIView {
  VIEW(UIOutfitLayerCellList)

 public:
  using Items = std::vector<Ref<ClothingItem>>;  // from back to front
  static Ref<UIOutfitLayerCellList> Instantiate(Ref<Wardrobe> wardrobe);
  // The new ones, and of the old ones those that were taken off, where they were.
  static Items Merge(const Items& now, const Items& before, const std::function<bool(const ClothingItem&)>& isWorn);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void UpdateContent();
  void UpdateWorn();
  void Toggle(const Ref<ClothingItem>& item);
  Ref<ClothingItem> WornBelow(size_t place) const;  // none: nothing is

  int RowAt(float panelY) const;
  void Begin(float panelY);
  void Drag(float panelY);
  void End();
  void Scroll();
  void MoveTo(int row);

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _rows);
  Ref<Wardrobe> _wardrobe;
  Items _items;
  Ref<UIOutfitLayerCell> _dragged;
  float _finger = 0, _grip = 0;  // on the panel; from the upper edge of the row
  bool _joinsStep = false, _isChanging = false;
  Connection _scrolling;
};

}  // namespace Vaziza::UI
