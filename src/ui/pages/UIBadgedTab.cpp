/*
 * Makes a tab with a title and a count badge; Instantiate and later updates share SetBadgeCount,
 * which hides the badge at zero.
 */
#include "ui/pages/UIBadgedTab.h"

#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBadgedTab, UIView)

Ref<UIBadgedTab> UIBadgedTab::Instantiate(LocalizedString title, uint32_t badgeCount) {
  auto tab = UIView::Instantiate<UIBadgedTab>();
  tab->_title->SetText(title);
  tab->SetBadgeCount(badgeCount);
  return tab;
}

void UIBadgedTab::SetBadgeCount(uint32_t count) {
  _countBadge->SetPrelocalizedText(fmt::to_string(count));
  _countBadge->SetDisplay(count != 0);
}

}  // namespace Vaziza::UI
