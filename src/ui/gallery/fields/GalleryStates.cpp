/*
 * Puts fields into sample states, with a counter for the text that is too long and a popover for
 * _explained.
 */
#include "ui/gallery/fields/GalleryStates.h"

#include "l10n/strings/ui/gallery/fields.h"
#include "ui/fields/UIDropdownField.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/fields/UITextField.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/popups/UITextPopover.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryStates, UIView)

void GalleryStates::Bind() {
  _tooLong->InputLengthLimit = 20;
  _tooLong->SetValue("More than 20 characters");
  // Binding counts at once, so limit and text are set before: 20 - 23 shows -3.
  _counter->BindTextField(_tooLong.Get());
  _dropdown->SetChoices({"Medium"});
  _dropdown->SetValue("Medium");
  _on->SetValueWithoutNotify(true);
  _disabled->SetEnabled(false);
  Add(UITextPopover::Instantiate(Strings::settings, _explained.Get()));
}

}  // namespace Vaziza::UI
