#pragma once
#include "social/inbox/Conversation.h"
#include "social/inbox/VoiceCall.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class PeoplePicker;
class UIButton;
class UICollectionCells;
class UILabel;
class UITextField;

// Calls others: members of the conversation one by one, and anybody else into the group. A conversation of two stays
// what it is: with others the call goes on in a group of its own.
class UIInviteVoiceCallSheet : public UIView {
  VIEW(UIInviteVoiceCallSheet)

 public:
  static void Open(Ref<const Inbox::VoiceCall> call);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowMembers();
  void ShowButton();
  void Invite(std::vector<std::string> userIds, std::function<void()> onDone = {});
  void InviteChosen();
  Task<> MoveToGroup(std::vector<std::string> userIds);

  BIND(UITextField, _search);
  BIND(UILabel, _localSectionTitle);
  BIND(UIButton, _seeMembersButton);
  BIND(UICollectionCells, _localSectionCells);
  BIND(UILabel, _remoteSectionTitle);
  BIND(UICollectionCells, _remoteSectionCells);
  BIND(UIButton, _inviteButton);
  BIND(UILabel, _inviteButtonLabel);
  Ref<const Inbox::VoiceCall> _call;
  Ref<Inbox::Conversation> _conversation;
  std::vector<Ref<User>> _members;  // that match what is searched for
  Ref<PeoplePicker> _others;
};

}  // namespace Vaziza::UI
