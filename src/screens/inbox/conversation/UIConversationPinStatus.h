#pragma once
#include "screens/inbox/messages/MessagePress.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UILabel;

// What was pinned last, above the messages. A tap shows all that is pinned.
class UIConversationPinStatus : public UIView {
  VIEW(UIConversationPinStatus)

 public:
  MessagePressHandler OnMessagePress;
  void Setup(const Ref<Inbox::Conversation>& conversation);  // may be none
  void CloseMessages();  // the sheet with all of them, if it is open
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _preview);
  Ref<Inbox::Conversation> _conversation;
  Weak<UIView> _messages;
};

// All of them
class UIPinnedMessages : public UIView {
  VIEW(UIPinnedMessages)

 public:
  static Ref<UIPinnedMessages> Instantiate(const Ref<Inbox::Conversation>& conversation, MessagePressHandler onPress);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _title);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
