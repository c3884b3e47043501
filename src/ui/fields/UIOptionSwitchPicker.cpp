/*
 * Builds a page with a title, an optional description and one labelled switch, whose changes go to
 * the owner's callback. Instantiate does all of it, and the page's own Value isn't touched here.
 */
#include "ui/fields/UIOptionSwitchPicker.h"

#include "ui/fields/UISwitchToggle.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOptionSwitchPicker, UINavigationView)

Ref<UIOptionSwitchPicker> UIOptionSwitchPicker::Instantiate(std::string title, const std::string& description,
                                                            std::string switchLabel, bool defaultValue,
                                                            std::function<void(bool)> onSelect) {
  auto page = UIView::Instantiate<UIOptionSwitchPicker>();
  page->AddToClassList("option-picker");
  page->NavigationItem().SetTitle(std::move(title));
  page->_optionPickerDescription->SetPrelocalizedText(description);
  // An empty description is hidden, so it takes no part in the page.
  page->_optionPickerDescription->SetDisplay(!description.empty());
  page->_optionSwitchPickerLabel->SetPrelocalizedText(std::move(switchLabel));
  // Set without an event, as the default is no choice of the user's.
  page->_optionSwitch->SetValueWithoutNotify(defaultValue);
  page->_optionSwitch->AnswerFor(*page->_optionSwitch->Parent());
  // Calling an empty std::function throws, so without a callback nothing is registered.
  if (onSelect) {
    page->_optionSwitch->RegisterCallback<Engine::BoolChangeEvent>([onSelect](Engine::BoolChangeEvent& event) {
      onSelect(event.newValue);
    }).Keep();
  }
  return page;
}

}  // namespace Vaziza::UI
