/*
 * Shows how many friends are in a place, with some of their faces.
 */
#include "screens/places/directory/UIActiveFriendsIndicator.h"

#include "l10n/strings/screens/places/directory.h"
#include "social/User.h"
#include "ui/images/UserImages.h"

namespace Vaziza::UI {

VIEW_CLASS(UIActiveFriendsIndicator, UIView)

void UIActiveFriendsIndicator::BindActiveFriends(int count, std::span<const Ref<User>> topFriends) {
  SetDisplay(count > 0);
  // The layout sets how many faces fit: with three rings and five users, the first three show.
  // Rings left over are hidden and their pictures unloaded.
  for (int i = 0; i < _faces->ChildCount(); ++i) {
    auto& ring = *_faces->ElementAt(i);
    const auto face = ring.Q<UIImage>();
    const bool isShown = count > 0 && i < std::ssize(topFriends);
    ring.SetDisplay(isShown);
    if (isShown) LoadAvatarThumbnail(*face, topFriends[i]);
    else face->Unload();
  }
  // A single friend is named, unless only the count came without a user.
  if (count == 1 && !topFriends.empty()) {
    _activeFriendsLabel->SetEmojiPrelocalizedText(topFriends.front()->ShownName());
  } else {
    _activeFriendsLabel->SetPluralText(Strings::num_friends, count);
  }
}

}  // namespace Vaziza::UI
