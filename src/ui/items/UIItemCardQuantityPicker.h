#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class GameItem;

namespace UI {

class UILabel;

// How many of a stack: one more, one less, or as many as one types.
class UIItemCardQuantityPicker : public UIView {
  VIEW(UIItemCardQuantityPicker)

 public:
  std::function<void(const Ref<const GameItem>& item, int32_t quantity)> OnQuantityChanged;
  void SetUp(Ref<const GameItem> item, int32_t quantity);  // the item's amount is all that there is

 protected:
  void Bind() override;

 private:
  void Show(int32_t quantity);
  void Choose(int32_t quantity);
  void AskForQuantity();

  BIND(VisualElement, _remove);
  BIND(UILabel, _quantityPickerLabel);
  BIND(VisualElement, _add);
  Ref<const GameItem> _item;
  int32_t _selectedQuantity = 1;
};

}  // namespace UI

}  // namespace Vaziza
