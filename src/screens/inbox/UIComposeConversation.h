#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class PeoplePicker;
class UIButton;
class UICollectionCells;
class UILabel;
class UITextField;

// Chooses people, to talk with them or to bring them into a group. Who is chosen stands on a lit tile.
class UIComposeConversation : public UINavigationView {
  VIEW(UIComposeConversation)

 public:
  static Ref<UIComposeConversation> Instantiate(Ref<Inbox::Conversation> existing = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  bool CanPick(const User& user) const;  // people and bots don't mix
  void ShowPicked();
  void Finish();

  BIND(UITextField, _search);
  BIND(VisualElement, _addedUsers);
  BIND(UILabel, _recentTitle);
  BIND(UICollectionCells, _users);
  BIND(VisualElement, _findFriends);
  BIND(VisualElement, _findFriendsButton);
  BIND(UIButton, _nextButton);
  BIND(UILabel, _nextButtonLabel);
  Ref<Inbox::Conversation> _existing;
  Ref<PeoplePicker> _people;
};

}  // namespace Vaziza::UI
