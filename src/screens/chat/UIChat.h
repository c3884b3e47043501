#pragma once
#include "core/Timers.h"
#include "core/signals/Types.h"
#include "screens/chat/UnheardLines.h"
#include "ui/UIView.h"

namespace Vaziza {

class IReportSubject;
class ITranslatable;

namespace VirtualWorld {
class IRoom;
}

namespace Signals {

struct ChatUnfolded {  // what has been said, emotes, commands or whom to whisper to: it needs room
  bool IsUnfolded = false;
};

}  // namespace Signals

namespace UI {

class UIButton;
class UIChatHistoryProvider;
class UIChatWhisperBubble;
class UICollectionCells;
class UIEmotes;
class UILabel;
class UIScrollView;
class UITextCommands;
class UITextField;
class UITypingLabel;

// What one says in a room or world: the line to write in, what has been said, whom to whisper to, emotes and the
// microphone. Each kind of room has a class of its own, whose markup has all these elements.
class UIChat : public UIView {
  ELEMENT(UIChat)

 public:
  static constexpr float EmotesHeight = 224;

  UIChat();
  ~UIChat() override;

  void SetRoom(VirtualWorld::IRoom* room);  // until it unloads; none: nothing can be said
  void AddToHistory(ChatHistoryMessage line, bool showAsNew = true);
  void ClearHistory();
  void BeginTyping(const std::string& name);
  void EndTyping(const std::string& name);
  void UpdateVoice();

  void ShowEmotes(bool show);
  void ToggleEmotes() { ShowEmotes(!_areEmotesShown); }
  void HideEmotes() { ShowEmotes(false); }
  Event<bool> OnEmotesToggled;

  void ShowHistory();
  void HideHistory();
  void ToggleHistory();

  void SetSendButtonEnabled(bool enabled);
  void MentionUser(const User& user);  // in place of the last word
  void BeginWhisper(const User& user);
  virtual void ShowWorldControls(bool show, bool extendArea);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;
  void OnDispose() override;

  VirtualWorld::IRoom* Room() const { return _room; }
  template <class S>
  void Listen(std::function<void(const S&)> listener) {  // until it is disposed, whatever is on the screen
    _listening.push_back(Signal::AddListener<S>(std::move(listener)));
  }

  virtual void OnChatEventClicked(const ChatHistoryMessage& line, ITranslatable& text);
  virtual Ref<IReportSubject> CreateChatReportSubject(const std::string& userId, const std::string& message,
                                                      const std::string& roomId);
  virtual void OnUserClicked(const ChatHistoryMessage&) {}
  virtual void OnMuteButtonPressed();
  virtual void OnJoinRoomClicked() {}
  virtual void OnUnheard() {}  // the room has not repeated what the user has said

 private:
  void BindInput();
  void BindHistory();
  void ListenToRoom();
  void ListenToKeys();

  void TellWhetherUnfolded();
  void Send();
  bool SendChat(std::string_view text);  // false: it stays, to be said later
  void TakeBackUnsaid();
  void OnChatInputUpdated(const std::string& previous);
  void UpdateTypingStatus(const std::string& text, bool isWhisper);
  void UpdateUserSuggestions(std::string_view search);
  void HideUserSuggestions();
  void WriteOn(const std::string& text);
  void OfferAnswer(const Ref<User>& whisperer);
  struct Addressee {
    Ref<User> user{};  // none if nobody here has that name
    bool isBot = false;
    std::string_view name{}, message{};
  };
  Addressee FindAddressee(std::string_view text) const;  // of a text that begins with "@"
  void OnBotAdded(const std::string& id, const std::string& name);

  void OnHistoryScrolled();
  void OnHistoryResized();
  void ScrollToEndOfHistory();
  void TurnHistoryPage(int by);
  void ShowNewMessages();
  void FadeHistory();
  void ShowSpectating();
  void ShowSafetyNotice(bool isSending);

  BIND(UICollectionCells, _historyCells);
  BIND(UITextField, _chatInput);
  BIND(UIScrollView, _userSuggestions);
  BIND(UIChatWhisperBubble, _whisperBubble);
  BIND(Engine::VisualElement, _emotesButton);
  BIND(UIEmotes, _emotes);
  BIND(Engine::VisualElement, _historyButton);
  BIND(Engine::VisualElement, _history);
  BIND(UITypingLabel, _typingIndicator);
  BIND(Engine::VisualElement, _chatInputSafety);
  BIND(Engine::VisualElement, _sendMessageButton);
  BIND(Engine::VisualElement, _voiceButton);
  BIND(Engine::VisualElement, _newMessagesIndicator);
  BIND(Engine::VisualElement, _historyUnreadIndicator);
  BIND(UILabel, _newMessagesIndicatorLabel);
  BIND(UIButton, _joinRoomButton);
  BIND(UILabel, _joinRoomButtonLabel);

  VirtualWorld::IRoom* _room = nullptr;
  std::string _leftRoomId;  // the last one
  std::vector<Connection> _listening;
  Connection _goingBack;  // hides the emotes
  Connection _leavingHistory, _fading;
  Ref<UIChatHistoryProvider> _lines;
  std::optional<UnheardLines> _unheard;
  Ref<UITextCommands> _textCommands;
  std::map<std::string, Ref<User>> _bots;     // by id; none until it is known who that is
  std::string _whisperedName;                 // to whom the last line went
  CallsDebouncer _typingEnd{2};
  int _newMessages = 0;                       // below what can be seen
  int _openedInFrame = -1;                    // by a key
  bool _isFollowing = true;                   // the list shows each new line
  Vector2 _historySize;                       // for which it has its place
  bool _isHistoryShown = false, _areEmotesShown = false;
};

}  // namespace UI

}  // namespace Vaziza
