/*
 * Puts a title and a press handler into a header cell; the handler is moved on, so Show keeps no
 * copy.
 */
#include "screens/inbox/UIConversationSearchHeaderCell.h"

#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConversationSearchHeaderCell, UIRecyclableCell)

void UIConversationSearchHeaderCell::Show(LocalizedString title, std::function<void()> onSeeAll) {
  _titleLabel->SetText(title);
  BindPress(*_seeAllButton, std::move(onSeeAll));
}

}  // namespace Vaziza::UI
