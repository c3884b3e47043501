#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// The title of a tab, with how much is new behind it.
class UIBadgedTab : public UIView {
  VIEW(UIBadgedTab)

 public:
  static Ref<UIBadgedTab> Instantiate(LocalizedString title, uint32_t badgeCount);
  void SetBadgeCount(uint32_t count);  // 0: no badge

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _countBadge);
};

}  // namespace Vaziza::UI
