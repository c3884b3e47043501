#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

class FurnitureItem;
class GameItem;

namespace UI {

class UIImage;
class UILabel;

// A piece in the picker, or something to stand behind the room.
class UIFurnitureCell : public UIRecyclableCell {
  VIEW(UIFurnitureCell)

 public:
  void Show(const Ref<FurnitureItem>& item);
  void Show(const GameItem& backdrop, bool isSelected, bool isForSubscribers, bool isLocked);
  const Ref<FurnitureItem>& Item() const { return _item; }

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _count);
  BIND(VisualElement, _new);
  BIND(VisualElement, _lock);
  Ref<FurnitureItem> _item;
};

}  // namespace UI

}  // namespace Vaziza
