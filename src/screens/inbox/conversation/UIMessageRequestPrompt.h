#pragma once
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIUserThumbnail;

// Somebody whom the user does not know looks in, and is let in or not.
class UIMessageRequestPrompt : public UIView {
  VIEW(UIMessageRequestPrompt)

 public:
  void BindConversation(const Ref<Inbox::Conversation>& conversation);

 protected:
  void Bind() override;

 private:
  void Leave(bool block);

  BIND(UIUserThumbnail, _person);
  BIND(UILabel, _title);
  BIND(UILabel, _message);
  BIND(UIButton, _acceptButton);
  BIND(UIButton, _deleteButton);
  BIND(UIButton, _blockButton);
  Ref<Inbox::Conversation> _conversation;
};

}  // namespace Vaziza::UI
