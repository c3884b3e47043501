#pragma once
#include "core/ObjectId.h"
#include "core/Timers.h"
#include "screens/inbox/messages/MessagePress.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
struct CurrencyCostDescriptor;
namespace Inbox {
struct MessageParts;
}
namespace Signals {
struct LocalTradeUpdated;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class MessagesProvider;
class UICollection;
class UICollectionCells;
class UILabel;
class UIConversationActionsDrawer;
class UIMediaPickerAsset;
class UIMessageComposer;
class UIMessageRequestPrompt;
class UIConversationPinStatus;
class UIMiniStreakInfo;
class UIScrollBackControl;
class UITypingLabel;
class UIUserThumbnail;
class UIVoiceCallJoinButton;

struct ConversationConfiguration {
  Ref<Inbox::Conversation> Conversation{};  // none: it begins with the first message
  std::vector<Ref<User>> Receivers{};       // with whom, then
  std::string InitialMessage{};
  bool ReturnsToInbox = false;
};

// A conversation: what was said, and where one says more.
class UIConversation : public UINavigationView {
  VIEW(UIConversation)

 public:
  static Ref<UIConversation> Instantiate(ConversationConfiguration configuration);
  bool DuplicatesView(const UINavigationView& other) const override;
  const Ref<Inbox::Conversation>& Conversation() const { return _conversation; }
  // To the list: the last one that was seen, also while pages opened from there lie over it.
  static bool IsOpen(const Inbox::Conversation& conversation);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void SetConversation(Ref<Inbox::Conversation> conversation);
  void ShowConversation();  // as it is now
  void LoadFace();
  void Listen();
  void Close();
  void Leave();
  void OpenInfo();
  bool IsActive() const;  // nothing lies over it: what comes is read
  void See(bool isNew);
  void TellRead();
  void Call();
  std::string Place() const;  // of what is written here, also before there is a conversation
  std::vector<std::string> ReceiverIds() const;

  void Send(std::string text, const Ref<Inbox::Message>& repliedTo);
  Task<Ref<Inbox::Conversation>> Obtain(fbs::inbox::MessageType type, std::string text = {});
  void Edit(const Ref<Inbox::Message>& message, std::string text);
  void OnMessagePress(const MessagePress& press);
  void OpenMedia(const MessagePress& press);
  Task<> Send(Inbox::MessageParts parts);  // without words; if there is no conversation yet, one begins for it
  Task<> SendMedia();
  void BindDrawer();
  void SetDrawerOpen(bool isOpen);
  void ShowTrade(bool isShown);
  void BindTrade();
  void ShowTip(const CurrencyCostDescriptor& tip, const std::string& text);
  void OnTradeStep(const Signals::LocalTradeUpdated& step);
  void Note(Ref<Inbox::Message> note);  // of what the user did, which the servers tell the others alone
  Ref<User> Receiver() const;  // if there is one
  void HideKeyboard();

  BIND(VisualElement, _middleNavigationContent);
  BIND(UIUserThumbnail, _face);
  BIND(UILabel, _conversationTitle);
  BIND(UIMiniStreakInfo, _streakInfo);
  BIND(VisualElement, _rightNavigationContent);
  BIND(UIVoiceCallJoinButton, _callButton);
  BIND(VisualElement, _infoButton);
  BIND(UIConversationPinStatus, _pinStatus);
  BIND(VisualElement, _mainContentContainer);
  BIND(UICollection, _messages);
  BIND(UICollectionCells, _cells);
  BIND(UITypingLabel, _typingIndicator);
  BIND(UIMessageComposer, _composer);
  BIND(UIMessageRequestPrompt, _messageRequestPrompt);
  BIND(UIConversationActionsDrawer, _actionsDrawer);

  Ref<Inbox::Conversation> _conversation;
  std::vector<Ref<User>> _receivers;
  bool _returnsToInbox = false, _hasBeenDisplayed = false;
  std::vector<Ref<UIMediaPickerAsset>> _picked;  // and not sent yet
  Ref<UIView> _trade;  // none: it has not been opened yet
  const std::string _tradeToken = ObjectId::GenerateNewId().ToString();
  Ref<MessagesProvider> _provider;
  Ref<UIScrollBackControl> _scrollBack;
  CallsDebouncer _readSoon{1};
  bool _hasNews = false;  // that came while the user was looking
  std::string _shownCallId;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
