#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class ComposeUsersProvider;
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

 private:
  friend class ComposeUsersProvider;
  bool IsChosen(const User& user) const;
  bool IsLocked(const User& user) const;   // a member already
  bool CanChoose(const User& user) const;  // people and bots don't mix
  void Toggle(const Ref<User>& user);
  void ShowChosen();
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
  std::vector<Ref<User>> _chosen;  // in the order in which they were
  Ref<ComposeUsersProvider> _provider;
};

}  // namespace Vaziza::UI
