/*
 * Declares a header cell that takes its title and press action together through Show, as it holds
 * no data of its own.
 */
#pragma once
#include "l10n/LocalizedString.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UILabel;

class UIConversationSearchHeaderCell : public UIRecyclableCell {
  VIEW(UIConversationSearchHeaderCell)

 public:
  void Show(LocalizedString title, std::function<void()> onSeeAll);

 private:
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _seeAllButton);
};

}  // namespace Vaziza::UI
