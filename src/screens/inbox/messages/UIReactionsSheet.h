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
  Ref<Inbox::Message> _message;
};

}  // namespace Vaziza::UI
