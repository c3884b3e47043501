#pragma once
#include "l10n/ITranslatable.h"
#include "screens/inbox/messages/MessagePress.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UIContentReactions;
class UILabel;
class UITranslatableLabel;
class UIUserThumbnail;

bool IsNote(const Inbox::Message& message);  // nobody speaks: it is told in the middle

// A message: its words in a bubble on the side of whoever wrote them, and whatever else it has below.
class UIMessageCell : public UIRecyclableCell, public IResizeableCell, public ITranslatable {
  VIEW(UIMessageCell)

 public:
  MessagePressHandler OnPress;
  void Show(const Ref<Inbox::Message>& message, const MessageLook& look);
  const Ref<Inbox::Message>& Message() const { return _inboxMessage; }
  Ref<UIMessageCell> Alone() const;  // once more, as large, without what stands around it
  Ref<VisualElement> MenuOrigin();   // in wide windows menus stand beside what was said, not on it

  TranslationState GetTranslationState() const override;
  void ToggleTranslation() override;
  std::string TextToCopy() const override;

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void UpdateResizeableCell() override {}  // whoever changes the message shows it anew

 private:
  void ShowSender();
  void ShowText();
  void ShowContent(float width);
  void ShowReply();
  void ShowState();
  void Press(bool isLong);

  BIND(UILabel, _date);
  BIND(UIUserThumbnail, _senderAvatar);
  BIND(VisualElement, _header);
  BIND(UILabel, _senderDisplayName);
  BIND(UILabel, _sentAt);
  BIND(VisualElement, _replyContainer);
  BIND(UIUserThumbnail, _replyAvatar);
  BIND(UILabel, _replyText);
  BIND(VisualElement, _messageContainer);
  BIND(UITranslatableLabel, _message);
  BIND(VisualElement, _edge);
  BIND(VisualElement, _additionalContent);
  BIND(UIContentReactions, _reactions);
  BIND(VisualElement, _pinnedContainer);
  BIND(UILabel, _pinnedByLabel);
  BIND(VisualElement, _errorContainer);
  BIND(UILabel, _messageTime);
  Ref<Inbox::Message> _inboxMessage;
  MessageLook _look;
  std::string _shownText;  // and whose it is
  Connection _countdown;
};

}  // namespace Vaziza::UI
