#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

class GameItem;
class Item;

namespace UI {

class UIImage;
class UILabel;

// A piece or a pet in the picker, or something to stand behind the room.
class UIFurnitureCell : public UIRecyclableCell {
  VIEW(UIFurnitureCell)

 public:
  void Show(const Ref<Vaziza::Item>& item, int count);
  struct BackdropState {
    bool IsSelected, IsForSubscribers, IsLocked, IsOwned;
  };
  void Show(const GameItem& backdrop, const BackdropState& state);
  const Ref<Vaziza::Item>& Item() const { return _item; }
  void PrepareForReuse() override;

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _count);
  BIND(VisualElement, _new);
  BIND(VisualElement, _lock);
  Ref<Vaziza::Item> _item;
};

}  // namespace UI

}  // namespace Vaziza
