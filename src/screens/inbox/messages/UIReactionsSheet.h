#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Message;
}

namespace Vaziza::UI {

class UICollectionCells;

// Who has reacted to a message, and with what.
class UIReactionsSheet : public UIView {
  VIEW(UIReactionsSheet)

 public:
  static void Open(const Ref<Inbox::Message>& message);  // which has reactions

 protected:
  void OnDisplayBegin() override;

 private:
  void Select(int index);

  BIND(VisualElement, _tabsContainer);
  BIND(UICollectionCells, _users);
  std::string _messageId;
  std::vector<std::string> _reactionIds;  // as of when it opened: the message's come and go
};

}  // namespace Vaziza::UI
