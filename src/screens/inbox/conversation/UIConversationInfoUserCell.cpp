/*
 * Fills one row of the member list with a person's picture, name, role and handle. Show sets
 * texts, style and handlers anew on each call, because a recycled cell still carries those of the
 * person before. A press on the row or the picture opens the profile, while the options button is
 * passed to the caller's callback.
 */
#include "screens/inbox/conversation/UIConversationInfoUserCell.h"

#include "commands/People.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConversationInfoUserCell, UIRecyclableCell)

void UIConversationInfoUserCell::Show(const Ref<User>& user, const Inbox::Conversation& conversation,
                                      std::function<void(const Ref<VisualElement>&)> onOptions) {
  const auto openProfile = [user] { ScheduleCommand(RouteToUserProfile{.User = user}); };
  _userThumbnail->Load(user);
  _userThumbnail->SetUserClickListener([openProfile](auto&) { openProfile(); });
  SetNameWithBadgeText(*_displayName, user->ShownName(), user->NameBadge());
  // The conversation is a plain reference for the length of this call, so no handler may capture
  // it.
  const bool isInvited = conversation.IsInvited(user->Id);
  EnableInClassList("user-cell--invited", isInvited);
  // The first match wins: an owner who is also an admin reads as owner. Without a role the label
  // has the handle alone.
  const LocalizedString role = conversation.IsOwner(user->Id)   ? Strings::owner
                               : conversation.IsAdmin(user->Id) ? Strings::admin
                               : isInvited                      ? Strings::invited
                                                                : LocalizedString::None;
  const bool hasRole = role != LocalizedString::None;
  _role->SetEmojiPrelocalizedText(hasRole ? Strings::role_dot_name.Format(role, user->Handle()) : user->Handle());
  BindPress(*this, openProfile, {.effect = PressEffect::Highlight});
  BindPress(*_userOptions, [this, onOptions = std::move(onOptions)] { onOptions(_userOptions.Get()); });
}

}  // namespace Vaziza::UI
