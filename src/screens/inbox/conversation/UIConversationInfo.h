/*
 * Declares the info page of one conversation, which is made through Instantiate.
 * RefreshVisualValues redraws it from that conversation and ends in ShowPeople, which rebuilds the
 * people only if they or their roles differ from what was last shown.
 */
#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class ConversationMembersProvider;
class UICollectionCells;
class UILabel;
class UISettingToggle;
class UIStreakInfo;

// Whom one talks with, and what can be set for all of them.
class UIConversationInfo : public UINavigationView {
  VIEW(UIConversationInfo)

 public:
  static Ref<UIConversationInfo> Instantiate(Ref<Inbox::Conversation> conversation);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void RefreshVisualValues();
  void ShowPeople();
  void Rename();
  void ShowMemberOptions(const Ref<User>& user, const Ref<VisualElement>& origin);
  // The overload above fetches the profile to learn isBlocked, then calls this one to open the
  // sheet.
  void ShowMemberOptions(const Ref<User>& user, bool isBlocked, const Ref<VisualElement>& origin);

  BIND(VisualElement, _chatImage);
  BIND(UILabel, _title);
  BIND(VisualElement, _groupMembers);
  BIND(UILabel, _groupMembersLabel);
  BIND(UILabel, _groupMembersCount);
  BIND(UIStreakInfo, _streakInfo);
  BIND(UISettingToggle, _notificationsToggle);
  BIND(UISettingToggle, _pinToggle);
  BIND(VisualElement, _renameConversationButton);
  BIND(VisualElement, _leaveConversationButton);
  BIND(VisualElement, _deleteConversationButton);
  BIND(VisualElement, _addUsersButton);
  BIND(VisualElement, _moreButton);
  BIND(UICollectionCells, _usersList);
  Ref<Inbox::Conversation> _conversation;
  std::vector<std::string> _shownMembers;  // with their roles
  // Null until ShowPeople first finds a list that differs from _shownMembers; after that it is
  // kept and refreshed.
  std::shared_ptr<ConversationMembersProvider> _members;
};

}  // namespace Vaziza::UI
