/*
 * Fills a list cell with one suggested person and handles presses on it. BindFriendSuggestion has
 * to come first, as it sets the user that Open and Remove work with. Removal asks the servers
 * before it tells the owner, so the list changes once the request is through.
 */
#include "screens/people/UIFriendSuggestionCell.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "screens/people/UIUserFollowButton.h"
#include "social/UserFollower.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFriendSuggestionCell, UIRecyclableCell)

void UIFriendSuggestionCell::Bind() {
  BindPress(*this, [this] { Open(); }, {.effect = PressEffect::Highlight});
  BindPress(*_remove, [this] { Remove(); });
}

void UIFriendSuggestionCell::BindFriendSuggestion(const FriendSuggestion& suggestion, bool isContactNamePrimary) {
  _user = suggestion.UserStatus.User;
  _thumbnail->Load(_user);
  _name->SetEmojiPrelocalizedText(suggestion.ToName(isContactNamePrimary));
  _caption->SetEmojiPrelocalizedText(suggestion.ToCaption(isContactNamePrimary));
  _follow->BindUserStatus(suggestion.UserStatus);
}

void UIFriendSuggestionCell::Open() {
  // No room is involved here, so the card opens with IsInVw false and offers what it does outside
  // one.
  if (OpensMiniProfile) ScheduleCommand(OpenMiniProfile{.User = _user, .IsInVw = false});
  else ScheduleCommand(PushUserProfileToCurrentNavigationStack{_user});
}

void UIFriendSuggestionCell::Remove() {
  // The user and the callback are copied: while the request runs, the cell may be bound to
  // somebody else.
  RunAsync([user = _user, removed = OnRemoved](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<UserFollower>().RemoveFriendSuggestionAsync(user->Id);
    if (removed) removed(user);
  });
}

void UIFriendSuggestionCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnRemoved = nullptr;
}

}  // namespace Vaziza::UI
