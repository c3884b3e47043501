/*
 * Lets the user change a quantity by buttons or by typing it into a sheet. Both ways end in
 * Choose, which shows the number and reports it, while SetUp only shows it, so the owner is not
 * told of its own change.
 */
#include "ui/items/UIItemCardQuantityPicker.h"

#include "commands/PopupCommands.h"
#include "items/GameItem.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UICustomItemAmount.h"
#include "ui/popups/Ask.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCardQuantityPicker, UIView)

void UIItemCardQuantityPicker::Bind() {
  BindPress(*this, [] {}, {.effect = PressEffect::NONE, .sound = false});  // one tap too many does not press the card
  BindPress(*_quantityPickerLabel, [this] { AskForQuantity(); });
  BindPress(*_add, [this] { Choose(_selectedQuantity + 1); });
  BindPress(*_remove, [this] { Choose(_selectedQuantity - 1); });
}

void UIItemCardQuantityPicker::SetUp(Ref<const GameItem> item, int32_t quantity) {
  _item = std::move(item);
  Show(quantity);
}

void UIItemCardQuantityPicker::Show(int32_t quantity) {
  _selectedQuantity = quantity;
  _quantityPickerLabel->SetPrelocalizedText(LocalizedValue::Numeric(quantity).Value);
  // These two keep the steps between 1 and the item's amount, as Choose does not clamp. Of 5,
  // remove is off at 1 and add is off at 5.
  _remove->SetEnabled(quantity > 1);
  _add->SetEnabled(quantity < _item->Amount);
}

void UIItemCardQuantityPicker::Choose(int32_t quantity) {
  Show(quantity);
  if (OnQuantityChanged) OnQuantityChanged(_item, quantity);
}

void UIItemCardQuantityPicker::AskForQuantity() {
  // The item is captured at the tap, to be compared with _item after the wait.
  RunAsync([this, item = _item](Ref<AsyncContext>) -> Task<> {
    const auto amount = co_await Ask<int32_t>([&](auto answer) {
      auto sheet = UICustomItemAmount::Instantiate(item->Amount, _selectedQuantity);
      sheet->OnAmountPicked = answer;
      ScheduleCommand(
          OpenPopup{.View = sheet, .Config = PopupConfig::ExpandedBottomSheet(BottomSheetStyle::Transparent)});
      return sheet;
    });
    if (amount && item == _item) Choose(*amount);  // the card may show something else by now
  });
}

}  // namespace Vaziza::UI
