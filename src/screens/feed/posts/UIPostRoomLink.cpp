/*
 * Fills the row that leads into a room or world, or to what an advertisement offers, with a name,
 * a count of active users and the words on the button. Either method sets all that is visible, so
 * one may follow the other.
 */
#include "screens/feed/posts/UIPostRoomLink.h"

#include "l10n/strings/screens/feed/posts.h"
#include "rooms/ILocationInfo.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostRoomLink, UIView)

void UIPostRoomLink::BindLocation(const ILocationInfo& location) {
  _roomName->SetEmojiPrelocalizedText(location.Name);
  // BindCallToAction hides the row, which must come back here.
  _roomCountRow->SetDisplay(true);
  _roomCount->SetPrelocalizedText(LocalizedValue(location.ActiveUsersCount));
  _enter->SetText(location.Address.IsWorld() ? Strings::enter_world : Strings::join);
}

void UIPostRoomLink::BindCallToAction(const std::string& callToAction) {
  _roomName->SetEmojiPrelocalizedText(callToAction);
  _roomCountRow->SetDisplay(false);
  _enter->SetText(Strings::join);
}

}  // namespace Vaziza::UI
