#pragma once
#include "core/Timers.h"
#include "ui/UIView.h"

namespace Vaziza::Inbox {
class Conversation;
class Message;
}

namespace Vaziza::UI {

class UILabel;
class UITextCommands;
class UITextField;
class UIUserSuggestions;

// Where one writes: a message, an answer to one, or other words for one's own. What is not sent stays for later.
class UIMessageComposer : public UIView {
  VIEW(UIMessageComposer)

 public:
  std::function<void(std::string text, Ref<Inbox::Message> repliedTo)> OnSend;
  std::function<void(Ref<Inbox::Message> message, std::string text)> OnEdit;
  std::function<void(const std::string& messageId)> OnAnswering;  // whose answer is being written; empty: none
  std::function<void()> OnFocus, OnDrawer;
  void ForgetCallbacks() override;

  void SetConversation(Ref<Inbox::Conversation> conversation, const std::string& draftKey);
  const std::string& Text() const;
  void SetText(std::string text);
  void ShowDraft();                       // it may be another than what was typed here
  void AddText(const std::string& text);  // behind what is there already
  static std::string EditKey(const Inbox::Message& message);  // of the draft of a correction
  void StartReply(const Ref<Inbox::Message>& message);
  void StartEdit(const Ref<Inbox::Message>& message);
  bool IsEditing() const { return _mode == MessageMode::Edit; }
  void StopEdit(const std::string& messageId);  // of a message that is gone
  void StopMessageActionModes();
  void FocusInput();
  void ShowDrawerOpen(bool isOpen);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  enum class MessageMode { Edit, Reply, Regular };

  void StartMode(MessageMode mode, const Ref<Inbox::Message>& message);
  void Send();
  void OnTyped();
  void Adjust();  // to the text that is there
  void SetTyping(bool isTyping);
  void ShowRules(bool isSending);

  BIND(VisualElement, _editContainer);
  BIND(UILabel, _editLabel);
  BIND(VisualElement, _cancelEditButton);
  BIND(VisualElement, _drawerButton);
  BIND(VisualElement, _drawerButtonImage);
  BIND(UITextField, _conversationInput);
  BIND(VisualElement, _sendButton);
  BIND(VisualElement, _trustAndSafetyOverlayButton);
  Ref<UITextCommands> _textCommands;  // these two float above it
  Ref<UIUserSuggestions> _userSuggestions;
  Ref<Inbox::Conversation> _conversation;  // none: it begins with the first message
  std::string _draftKey;
  MessageMode _mode = MessageMode::Regular;
  Ref<Inbox::Message> _activeMessage;
  bool _isTyping = false;
  CallsDebouncer _typingEnd{7};
};

}  // namespace Vaziza::UI
