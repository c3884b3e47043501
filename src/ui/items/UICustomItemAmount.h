#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UITextField;

// Asks how many of a stack, for those who would rather type than tap.
class UICustomItemAmount : public UIView {
  VIEW(UICustomItemAmount)

 public:
  static Ref<UICustomItemAmount> Instantiate(int32_t owned, int32_t preselected);
  std::function<void(int32_t amount)> OnAmountPicked;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UITextField, _quantityInput);
  BIND(UIButton, _cancelButton);
  BIND(UIButton, _chooseButton);
  int32_t _owned = 1, _selectedQuantity = 1;
};

}  // namespace Vaziza::UI
