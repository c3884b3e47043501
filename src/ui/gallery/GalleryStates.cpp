#include "ui/gallery/GalleryStates.h"

#include "ui/UIDropdownField.h"
#include "ui/UISwitchToggle.h"
#include "ui/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryStates, UIView)

void GalleryStates::Bind() {
  _tooLong->InputLengthLimit = 20;
  _tooLong->SetValue("More than 20 characters");
  _dropdown->SetChoices({"Medium"});
  _dropdown->SetValue("Medium");
  _on->SetValueWithoutNotify(true);
  _disabled->SetEnabled(false);
}

}  // namespace Vaziza::UI
