/*
 * Builds the cell for one suggested user, with thumbnail, handle, badge and shown name.
 */
#include "screens/chat/UIWhisperSuggestionCell.h"

#include "rooms/CurrentRoom.h"
#include "social/User.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWhisperSuggestionCell, UIView)

Ref<UIWhisperSuggestionCell> UIWhisperSuggestionCell::Instantiate(const Ref<User>& user) {
  auto cell = UIView::Instantiate<UIWhisperSuggestionCell>();
  cell->_thumbnail->Load(user);
  SetNameWithBadgeText(*cell->_username, user->Handle(), NameBadgeOf(*user));
  // Read once: a cell that is already there does not take up a later name from here.
  cell->_displayName->SetEmojiPrelocalizedText(user->ShownName());
  return cell;
}

}  // namespace Vaziza::UI
