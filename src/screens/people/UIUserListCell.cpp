/*
 * Fills a reusable line with a person, a follow button and, if the caller passes a callback, a
 * button to remove them. Show may be called again and again for different people, while the tap is
 * bound once and looks up the current person when it happens.
 */
#include "screens/people/UIUserListCell.h"

#include "commands/Main.h"
#include "screens/people/UIUserFollowButton.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserListCell, UIRecyclableCell)
VIEW_CLASS(UIUserSkeletonCell, UIView)

void UIUserListCell::Bind() {
  BindPress(*this, [this] { Press(); }, {.effect = PressEffect::Highlight});
}

void UIUserListCell::Show(const UserStatus& status, std::function<void()> onRemove) {
  _user = status.User;
  _thumbnail->Load(_user);
  _displayName->SetEmojiPrelocalizedText(_user->ShownName());
  _username->SetPrelocalizedText(_user->Handle());
  _button->BindUserStatus(status);
  // Must be decided before the next line moves onRemove away.
  _deleteButton->SetDisplay(onRemove != nullptr);
  BindPress(*_deleteButton, std::move(onRemove));
}

void UIUserListCell::ShowRemoving(bool isRemoving) {
  _deleteButton->SetEnabled(!isRemoving);
  // The loading sign lasts as long as _removing holds its connection, so assigning an empty one
  // ends it.
  _removing = isRemoving ? ShowLoadingSoon(*_deleteButton) : Connection();
}

void UIUserListCell::Press() {
  if (!_user) return;
  if (OnPress) OnPress(_user);
  else ScheduleCommand(PushUserProfileToCurrentNavigationStack{_user});
}

void UIUserListCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  // A reused line would otherwise still call its former list.
  OnPress = nullptr;
}

}  // namespace Vaziza::UI
