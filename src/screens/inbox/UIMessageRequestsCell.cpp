/*
 * Shows the number of requests in a text that fits singular and plural, and a badge while any are
 * unread.
 */
#include "screens/inbox/UIMessageRequestsCell.h"

#include "l10n/strings/screens/inbox.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMessageRequestsCell, UIRecyclableCell)

void UIMessageRequestsCell::Show(int requests, int unreadRequests) {
  _messageCount->SetPluralText(Strings::you_have_num_requests, requests);
  _badge->SetDisplay(unreadRequests > 0);
}

}  // namespace Vaziza::UI
