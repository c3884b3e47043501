/*
 * Builds a page with one switch, its heading and an explanation, and passes each change on to
 * whoever opened it.
 */
#include "screens/profile/UIProfileToggle.h"

#include "ui/fields/UISettingToggle.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileToggle, UINavigationView)

Ref<UIProfileToggle> UIProfileToggle::Instantiate(LocalizedString title, LocalizedString header,
                                                  LocalizedString description, bool isOn,
                                                  std::function<void(bool)> onChanged) {
  auto page = UIView::Instantiate<UIProfileToggle>();
  page->NavigationItem().SetTitle(title);
  page->_toggle->SetTitle(header);
  // Set without notice and before the callback is registered, so showing the present state does
  // not count as a change.
  page->_toggle->SetValueWithoutNotify(isOn);
  page->_description->SetText(description);
  // The function is called without a test, so callers must pass one that is not empty.
  page->_toggle
      ->RegisterCallback<Engine::BoolChangeEvent>(
          [change = std::move(onChanged)](auto& event) { change(event.newValue); })
      .Keep();
  return page;
}

}  // namespace Vaziza::UI
