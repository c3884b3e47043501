/*
 * Declares a reusable row for one member, to be filled again through Show whenever it is given to
 * somebody else.
 */
#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// A member, and what they are in the group
class UIConversationInfoUserCell : public UIRecyclableCell {
  VIEW(UIConversationInfoUserCell)

 public:
  // The callback gets the options button as origin, so a menu can be opened from there.
  void Show(const Ref<User>& user, const Inbox::Conversation& conversation,
            std::function<void(const Ref<VisualElement>& origin)> onOptions);

 private:
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _role);
  BIND(VisualElement, _userOptions);
};

}  // namespace Vaziza::UI
