/*
 * Sets up a dropdown and three picker pages with fixed samples. The dropdown and both list pickers
 * offer the same three choices.
 */
#include "ui/gallery/fields/GalleryChoices.h"

#include "ui/fields/UIDropdownField.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UIOptionSwitchPicker.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryChoices, UIView)

void GalleryChoices::Bind() {
  const std::vector<std::string> choices = {"Low", "Medium", "High"};
  _dropdown->SetChoices(choices);
  _dropdown->SetValue("Medium");
  // Held as their common base, so that one loop can add pickers of different types, in the order
  // written here.
  Ref<UIView> pages[] = {
      UIOptionListPicker::Instantiate("", "How much detail rooms have. More of it needs more power.", 1, choices, {}),
      UIMultiOptionListPicker::Instantiate("", "", {2, 0}, choices, {}),
      UIOptionSwitchPicker::Instantiate("", "Friends see when you are here.", "Online status", true, {})};
  for (auto& page : pages) _pages->Add(page);
}

}  // namespace Vaziza::UI
