/*
 * Asks whether pieces may be bound to a pet, and lists them. The sheet itself binds and saves
 * nothing: it runs the callback of whoever opened it, either to confirm or to leave without them.
 * Both callbacks are set after Bind has wired the buttons, so the handlers read them at the moment
 * of the press.
 */
#include "screens/pets/UIPetBindItems.h"

#include "avatar/CharacterInventoryItem.h"
#include "commands/PopupCommands.h"
#include "l10n/strings/screens/pets.h"
#include "screens/closet/UIItemCell.h"
#include "shop/ShopSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPetBindItems, UIView)

void UIPetBindItems::Open(const PetLook::Pieces& pieces, std::function<void()> onConfirm, std::function<void()> onLeave) {
  auto sheet = UIView::Instantiate<UIPetBindItems>();
  const int count = int(pieces.size());
  // The count is copied because pieces is a reference that need not outlast this call. onConfirm
  // is called untested and so must not be empty.
  sheet->_onConfirm = [onConfirm = std::move(onConfirm), count] {
    Signal::Dispatch(Signals::PetBindItems{count});
    onConfirm();
  };
  // Tested before the move below, after which onLeave could no longer be relied on to tell.
  sheet->_leave->SetDisplay(onLeave != nullptr);
  sheet->_onLeave = std::move(onLeave);
  sheet->_title->SetPluralText(Strings::bind_num_items, count);
  sheet->_description->SetPluralText(Strings::num_items_have_not_been_bound_to_this_pet, count);
  for (auto& piece : pieces) {
    auto cell = UIView::Instantiate<UIItemCell>();
    cell->BindClothing(std::const_pointer_cast<CharacterInventoryItem>(piece));
    sheet->_itemsContainer->Add(std::move(cell));
  }
  ScheduleCommand(OpenPopup{.View = sheet, .Config = PopupConfig::ActionSheet()});
}

void UIPetBindItems::Bind() {
  _bindAndSave->SetText(Strings::bind_and_save_look);
  _holding = _bindAndSave->OnTouchAndHold.Add([this] {
    // Taking the callback out of the member makes it run at most once, and the local copy stays
    // valid whatever closing does to the view.
    const auto confirm = std::exchange(_onConfirm, nullptr);
    ClosePopupOrNavigateBack(*this);
    if (confirm) confirm();
  });
  BindPress(*_leave, [this] {
    const auto leave = std::exchange(_onLeave, nullptr);
    ClosePopupOrNavigateBack(*this);
    if (leave) leave();
  });
  // Cancelling runs neither callback, so what was tried on stays as it is, unsaved.
  BindPress(*_cancel, [this] { ClosePopupOrNavigateBack(*this); });
}

// Whoever drags the sheet does not hold the button.
void UIPetBindItems::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.OnMoved = [this](float) { _bindAndSave->ResetProgress(); }}));
}

}  // namespace Vaziza::UI
