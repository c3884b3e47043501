/*
 * Gives a switch, a progress bar, a slider and two buttons with progress fixed sample values, all
 * in one pass when the view is bound.
 */
#include "ui/gallery/fields/GalleryControls.h"

#include "commands/Items.h"
#include "items/CurrencyCost.h"
#include "l10n/strings/ui/gallery/fields.h"
#include "ui/buttons/UIProgressButton.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/fields/UISlider.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/images/UIProgressBar.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryControls, UIView)

void GalleryControls::Bind() {
  _on->SetValueWithoutNotify(true);
  // The bar is given its progress as 0.4, the buttons below as 35: the numbers are not
  // interchangeable.
  _bar->SetProgress(0.4f);
  _slider->SetValue(6);
  _progressButton->SetText(Strings::settings);
  _progressButton->SetProgress(35);
  _holdButton->SetText(Strings::settings);
  _holdButton->SetCurrency(CurrencyCost{CurrencyCost::CurrencyType::Gold, 25});
  _holdButton->SetProgress(35);
}

}  // namespace Vaziza::UI
