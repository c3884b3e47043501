/*
 * Puts fields into sample states: a text over its limit, a dropdown with one choice, a switch that
 * is on and a disabled element.
 */
#include "ui/gallery/GalleryStates.h"

#include "l10n/Strings.h"
#include "ui/UIDropdownField.h"
#include "ui/UISwitchToggle.h"
#include "ui/UITextField.h"
#include "ui/UITextFieldCounter.h"
#include "ui/UITextPopover.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryStates, UIView)

void GalleryStates::Bind() {
  // The text below has 23 characters. The limit marks it but does not cut it.
  _tooLong->InputLengthLimit = 20;
  _tooLong->SetValue("More than 20 characters");
  _counter->BindTextField(_tooLong.Get());
  _dropdown->SetChoices({"Medium"});
  _dropdown->SetValue("Medium");
  _on->SetValueWithoutNotify(true);
  _disabled->SetEnabled(false);
  Add(UITextPopover::Instantiate(Strings::settings, _explained.Get()));
}

}  // namespace Vaziza::UI
