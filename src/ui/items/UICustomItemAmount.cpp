/*
 * A small sheet with a number field that reports the chosen amount and closes. Typing updates
 * _selectedQuantity, and the choose button passes on whatever was last stored there.
 */
#include "ui/items/UICustomItemAmount.h"

#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/ReadQuantity.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UICustomItemAmount, UIView)

Ref<UICustomItemAmount> UICustomItemAmount::Instantiate(int32_t owned, int32_t preselected) {
  auto sheet = UIView::Instantiate<UICustomItemAmount>();
  // Keeps the limit given to ReadQuantity at 1 or more, even for an empty stack.
  sheet->_owned = std::max(owned, 1);
  sheet->_selectedQuantity = preselected;
  sheet->_quantityInput->SetValueWithoutNotify(fmt::to_string(preselected));
  return sheet;
}

void UICustomItemAmount::Bind() {
  _quantityInput->TouchKeyboardType = NativeKeyboardType::Number;
  _quantityInput->RegisterCallback<Engine::StringChangeEvent>([this] {
    // Text that gives no quantity leaves the last one in place.
    if (const auto typed = ReadQuantity(*_quantityInput, _owned)) _selectedQuantity = *typed;
  }).Keep();
  BindPress(*_chooseButton, [this] {
    if (OnAmountPicked) OnAmountPicked(_selectedQuantity);
    ClosePopupOrNavigateBack(*this);
  });
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UICustomItemAmount::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Focus is scheduled instead of set at once, and the schedule is tied to the time on display.
  WhileDisplayed(Schedule([this] { _quantityInput->Focus(); }));
}

}  // namespace Vaziza::UI
