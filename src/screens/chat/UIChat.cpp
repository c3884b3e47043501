/*
 * Runs the chat of a room: its input field, history, whispers, emotes and microphone button. What
 * the user sends goes from Send through SendChat to the room, while a copy waits in _unheard until
 * the room repeats it; texts that come back as lost go to s_unsaid, and TakeBackUnsaid returns
 * them to an empty field, in this chat or a later one. Room events arrive as signals and become
 * history lines. SetRoom gives the chat its room and must be called with null before that room
 * goes, since only a plain pointer is held; unloading does so.
 */
#include "screens/chat/UIChat.h"

#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/Gestures.h"
#include "device/input/InputManager.h"
#include "device/input/InputSignals.h"
#include "engine/FrameLoop.h"
#include "engine/device/Plugins.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/screens/chat.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/RoomInfo.h"
#include "rooms/Settings.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/chat/UIChatHistoryCell.h"
#include "screens/chat/UIChatWhisperBubble.h"
#include "screens/chat/UIEmotes.h"
#include "screens/chat/UITextCommands.h"
#include "screens/chat/UIUserSuggestions.h"
#include "screens/chat/UIWhisperSuggestionCell.h"
#include "screens/safety/Settings.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/StringExtensions.h"
#include "social/TextLimits.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/ScrollKeys.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/texts/UITypingLabel.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using VirtualWorld::BotChatEvent;
using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::IPlayer;
using VirtualWorld::PlayerStatus;
using VirtualWorld::PlayerToBotChatEvent;

ABSTRACT_ELEMENT_CLASS(UIChat, UIView)
UIChat::UIChat() = default;
UIChat::~UIChat() = default;

namespace {

constexpr std::string_view Blanks = " \t\r\n";

// What a lost room never heard stands in the field of the next one, one text after the other. What was only being
// written is there when the user comes back to the same room.
struct {
  // Compared before the texts are used, so that one account's words don't turn up in the field of
  // another.
  std::string UserId;
  std::vector<std::string> Texts;
  std::string RoomId, Draft;
} s_unsaid;

std::string LocalUserId() { return User::Local() ? User::Local()->Id : ""; }
std::string WhisperPrefix(std::string_view whisperedName) { return fmt::format("@{} ", whisperedName); }
std::string RoomIdOf(const VirtualWorld::IRoom& room) { return room.Info() ? room.Info()->Address.Value : ""; }

// Nobody is heard without a speaker, as when the player is null. The local user is heard even if
// marked as blocked.
bool IsHeard(const IPlayer* speaker) { return speaker && (speaker->IsLocal() || !speaker->IsBlocked()); }
bool IsHeard(const Ref<User>& speaker) { return speaker && (speaker->IsLocal() || !speaker->IsBlocked); }

}  // namespace

// ListenToRoom comes last because its handlers use _lines and _unheard, which BindHistory makes.
void UIChat::Bind() {
  BindPress(*_joinRoomButton, [this] { OnJoinRoomClicked(); });
  BindPress(*_emotesButton, [this] { ToggleEmotes(); });
  BindPress(*_sendMessageButton, [this] { Send(); });
  BindPress(*_voiceButton, [this] { OnMuteButtonPressed(); });
  BindInput();
  BindHistory();
  _emotes->SetDisplay(false);
  ShowNewMessages();
  ShowSpectating();
  ListenToRoom();
}

void UIChat::BindInput() {
  _chatInput->SendOnReturn([this] {  // but not by the one that has opened it
    // The key that focuses the field in ListenToKeys may reach the field within the same frame,
    // and would then send whatever draft is in it.
    if (_openedInFrame != Engine::FrameLoop::Current().Time().frame) Send();
  });
  _chatInput->ShowPlaceholderOnEmptyFocus = true;
  _chatInput->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    // Changes that reach the field from another element don't count.
    if (change.Target() == _chatInput.Get()) OnChatInputUpdated(change.previousValue);
  }).Keep();
  _chatInput->RegisterCallback<Engine::FocusInEvent>([this](auto&) {
    HideEmotes();
    Signal::Dispatch(Signals::RoomChatFocused{true});
  }).Keep();
  _chatInput->RegisterCallback<Engine::FocusOutEvent>([](auto&) {
    Signal::Dispatch(Signals::RoomChatFocused{false});
  }).Keep();
  _chatInput->RegisterCallback<Engine::KeyDownEvent>([this](auto& event) {
    if (event.key != Engine::Key::Tab || !_userSuggestions->IsDisplayed()) return;
    event.PreventDefault();  // or it leads out of the field
    // There is a first child, as the suggestions are displayed only when there are some. Sending
    // it a press takes the same way as a tap on it, to MentionUser.
    const auto first = _userSuggestions->Children().front();
    first->SendEvent(*PressEvent::GetPooled());
  }).Keep();
  // Runs when the writing has paused. The room may be gone by then, and only Typing is reset, so
  // that Voice stays.
  _typingEnd.OnReady = [this] {
    auto* player = _room ? _room->LocalPlayer() : nullptr;
    if (player && player->Status() == PlayerStatus::Typing) player->SetStatus(PlayerStatus::None);
  };
  HideUserSuggestions();
  _whisperBubble->OnPress = [this](auto& user) { BeginWhisper(user); };
  _chatInputSafety->SetDisplay(!Settings::ShownSafetyPopupInVw.Get());
  BindPress(*_chatInputSafety, [this] { ShowSafetyNotice(false); }, {.effect = PressEffect::NONE});
}

void UIChat::BindHistory() {
  BindPress(*_historyButton, [this] { ToggleHistory(); });
  _historyUnreadIndicator->SetDisplay(false);
  BindPress(*_newMessagesIndicatorLabel, [this] { ScrollToEndOfHistory(); });
  _lines = std::make_shared<UIChatHistoryProvider>(
      [this](auto& line, auto& text) { OnChatEventClicked(line, text); }, [this](auto& line) { OnUserClicked(line); });
  _historyCells->SetProvider(_lines);
  // Takes the texts that the room never repeated. They queue behind earlier ones of the same user;
  // those of another user are dropped first.
  _unheard.emplace(*this, _lines, [this](std::vector<std::string> texts) {
    if (s_unsaid.UserId != LocalUserId()) s_unsaid = {.UserId = LocalUserId()};
    std::ranges::move(texts, std::back_inserter(s_unsaid.Texts));
    TakeBackUnsaid();
    if (_room) OnUnheard();
  });
  auto& list = *_historyCells->Collection()->ScrollView();
  list.RegisterValueChangedCallback([this](auto&) { OnHistoryScrolled(); }).Keep();
  // As high as what was said, as far as there is room. Each new line is seen unless somebody reads older ones.
  list.ContentContainer().RegisterCallback<Engine::GeometryChangedEvent>([this, &list](auto& event) {
    // Only the container's own change counts, not one that comes up from a line inside it.
    if (event.Target() != list.ContentContainer().Share()) return;
    _historyCells->Collection()->Style().SetHeight(std::max(list.ContentSize(), 1.0f));
    if (_isFollowing) ScrollToEndOfHistory();
  }).Keep();
  // Lines that came while nobody saw the list have no place until it has been laid out.
  _historyCells->Collection()->RegisterCallback<Engine::GeometryChangedEvent>([this] {
    // Put off until the layout that is reporting the change is done.
    Schedule([this] { OnHistoryResized(); }).Keep();
  }).Keep();
  auto taps = std::make_shared<GestureRecognizer>();
  taps->Add(std::make_shared<TapGesture>());
  taps->AttachTo(*_history);
  _history->RegisterCallback<TapEvent>([](auto& tap) {
    auto kept = std::make_shared<TapEvent>();
    // The event is copied because a listener may keep it beyond this callback. The pointer shares
    // ownership of the copy, which lives as long as somebody holds it.
    Signal::Dispatch(Signals::ChatHistoryShortTap{std::shared_ptr<const TapEvent>(kept, &tap.CloneInto(*kept))});
  }).Keep();
}

void UIChat::ListenToRoom() {
  Listen<ChatEvent>([this](auto& event) {
    // The room repeats the user's own lines as Self, which is the sign that this one has arrived.
    if (event.Type == ChatMessageType::Self) _unheard->OnHeard(event.Message);
    if (event.IsWhisper && IsHeard(event.From)) OfferAnswer(event.From->User());
    // A tip to the room concerns everybody, a tip to one user only its two sides. If Ann tips
    // Theo, a third user sees no line.
    const bool concerns = event.Type != ChatMessageType::Tip || !event.To || event.To->IsLocal() ||
                          (event.From && event.From->IsLocal());
    if (concerns && IsHeard(event.From)) {
      AddToHistory(ChatHistoryMessage::Of(event), event.Type != ChatMessageType::System);
    }
  });
  Listen<BotChatEvent>([this](auto& event) {
    if (IsHeard(event.From)) AddToHistory(ChatHistoryMessage::Of(event));
  });
  Listen<PlayerToBotChatEvent>([this](auto& event) {
    if (IsHeard(event.From)) AddToHistory(ChatHistoryMessage::Of(event));
  });
  Listen<ServerMessage<fbs::networking::socket::room::FriendJoinedEvent>>([this](auto& message) {
    if (auto user = User::Get(message.Content->user())) {
      _lines->AddChatMessage(ChatHistoryMessage::OfFriendWhoJoined(user));
    }
  });
  Listen<Signals::StartWhisper>([this](auto& signal) { BeginWhisper(*signal.User); });
  Listen<Signals::PlayerBeginTyping>([this](auto& signal) {
    if (!signal.Player->IsLocal()) BeginTyping(signal.Player->Name());
  });
  Listen<Signals::PlayerEndTyping>([this](auto& signal) { EndTyping(signal.Player->Name()); });
  Listen<Signals::PlayerLeftRoom>([this](auto& signal) {
    EndTyping(signal.Player->Name());
    if (signal.Player->User() == _whisperBubble->From()) _whisperBubble->SetFrom(nullptr);
  });
  Listen<Signals::UserBlocked>([this](auto& signal) {
    if (signal.Blocked && signal.User == _whisperBubble->From()) _whisperBubble->SetFrom(nullptr);
  });
  Listen<Signals::RoomCountsChanged>([this](auto& counts) {
    // A full room still lets in admins and those with HiddenSpectator on.
    const bool canJoin =
        !counts.IsFull() || Settings::HiddenSpectator.Get() || (User::Local() && User::Local()->IsAdmin());
    _joinRoomButton->SetEnabled(canJoin);
    _joinRoomButtonLabel->SetText(canJoin ? Strings::join_room : Strings::room_full);
  });
  Listen<Signals::UserUpdated>([this](auto& signal) {
    if (signal.User->IsLocal() && Has(signal.Properties, UserProperty::Spectator)) ShowSpectating();
  });
  Listen<Signals::RoomChannelsConnectionChanged>([this](auto&) { UpdateVoice(); });
  Listen<Signals::RoomUnloading>([this](auto& signal) {
    // The unloading of some other room leaves this chat as it is.
    if (signal.Room == _room) SetRoom(nullptr);
  });
  Listen<Signals::SessionConnectionLost>([this](auto&) { _unheard->OnConnectionLost(); });
  Listen<Signals::SessionConnectionRestored>([this](auto&) { _unheard->OnConnectionRestored(); });
  Listen<Signals::BotAdded>([this](auto& signal) { OnBotAdded(signal.BotId, signal.BotName); });
  Listen<Signals::BotRemoved>([this](auto& signal) { _bots.erase(signal.BotId); });
}

void UIChat::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  TellWhetherUnfolded();  // what is around it is new when the window has turned
  ListenToKeys();
  TakeBackUnsaid();
  // Display can begin many times, but the commands are made once and kept until OnDispose.
  if (_textCommands) return;
  _textCommands = Instantiate<UITextCommands>();
  _textCommands->OnHeightChange = [this](auto&) { TellWhetherUnfolded(); };
  _textCommands->Attach(*_chatInput);
}

void UIChat::ListenToKeys() {
  if (auto* input = InputManager::Instance()) input->EnableRoomChatActions();
  ListenWhileDisplayed<Signals::BeginChatButton>([this](auto&) {
    // The key means the chat only if nothing has the focus, no dialog is open and no event popup
    // covers the middle of the field.
    const bool isMeant = !GetPanel()->Focus().FocusedElement() && !TopmostDialog(*Screen::Root());
    const auto* over = GetPanel()->Pick(_chatInput->WorldBound().Center());
    if (!isMeant || (over && UIEventPopup::InInEventPopup(*over))) return;  // what one does there takes the key
    _openedInFrame = Engine::FrameLoop::Current().Time().frame;
    _chatInput->Focus();
  });
  ListenWhileDisplayed<Signals::ChatHistoryFirstButton>([this](auto&) { _historyCells->Collection()->ScrollToBeginning(); });
  ListenWhileDisplayed<Signals::ChatHistoryLastButton>([this](auto&) { ScrollToEndOfHistory(); });
  const auto isFree = [this] { return !ListForKeys(*GetPanel()); };  // other keys scroll the same list
  ListenWhileDisplayed<Signals::ChatHistoryPageUpButton>([=, this](auto&) {
    if (isFree()) TurnHistoryPage(-1);
  });
  ListenWhileDisplayed<Signals::ChatHistoryPageDownButton>([=, this](auto&) {
    if (isFree()) TurnHistoryPage(1);
  });
  ListenWhileDisplayed<Signals::ChatHistoryCloseButton>([this](auto&) { HideHistory(); });
}

// With its room, mostly: whoever has the chat may hear of that first, or else the chat itself.
void UIChat::OnWillDispose() {
  // SetRoom(nullptr) may have come before, and then _leftRoomId still tells where the draft
  // belongs. Clearing _room ahead of GiveUp keeps TakeBackUnsaid from putting lost texts into this
  // field, which is about to go: they wait for the next chat.
  const auto* room = std::exchange(_room, nullptr);
  const auto roomId = room ? RoomIdOf(*room) : _leftRoomId;
  if (!roomId.empty()) {
    if (s_unsaid.UserId != LocalUserId()) s_unsaid = {.UserId = LocalUserId()};
    s_unsaid.RoomId = roomId;
    const auto& written = _chatInput->Value();
    // A bare "@Ann " was put there by Send, not written, and isn't worth keeping.
    s_unsaid.Draft = written == WhisperPrefix(_whisperedName) ? "" : written;
  }
  if (room) _unheard->GiveUp();
  UIView::OnWillDispose();
}

void UIChat::OnDispose() {
  Signal::Dispatch(Signals::ChatUnfolded());
  _goingBack.Close();
  _leavingHistory.Close();
  _listening.clear();
  _typingEnd.Stop();
  _bots.clear();
  // The pointer is emptied before Dispose runs, so TellWhetherUnfolded finds no commands if it is
  // called meanwhile.
  if (_textCommands) std::exchange(_textCommands, nullptr)->Dispose();
}

void UIChat::SetRoom(VirtualWorld::IRoom* room) {
  // Read while the old room can still be asked; OnWillDispose needs it to file the draft.
  if (_room && !room) _leftRoomId = RoomIdOf(*_room);
  _room = room;
  _emotes->SetRoom(room);
  UpdateVoice();
  // A new room may take the texts that an old one lost. Without a room there is nobody left to
  // repeat the waiting lines, so they are given up, after _room has been cleared.
  if (room) TakeBackUnsaid();
  else _unheard->GiveUp();
  if (room) return;
  _whisperBubble->SetFrom(nullptr);
  _typingIndicator->Clear();
}

void UIChat::ShowSpectating() {
  const bool isSpectating = User::Local() && User::Local()->IsSpectator;
  _chatInput->SetEnabled(!isSpectating);
  _chatInput->SetPlaceholderText(isSpectating ? Strings::join_room_to_chat : Strings::say_something);
  _joinRoomButton->SetDisplay(isSpectating);
  EnableInClassList("chat--spectating", isSpectating);
}

void UIChat::ShowWorldControls(bool show, bool /*extendArea*/) {
  // Showing the controls again doesn't bring the emotes back.
  if (!show) HideEmotes();
}

void UIChat::SetSendButtonEnabled(bool enabled) { _sendMessageButton->SetEnabled(enabled); }

// --- What the user says

void UIChat::Send() {
  if (!_sendMessageButton->EnabledSelf()) return;  // the return key is no other way
  // The notice hides _chatInputSafety and then calls Send again, which gets past this line the
  // second time.
  if (_chatInputSafety->IsDisplayed()) return ShowSafetyNotice(true);
  if (!SendChat(_chatInput->Value())) return;
  // After "@Ann hi" the field holds "@Ann ", so the next line goes to her too. If lost texts are
  // waiting, it is emptied instead, because TakeBackUnsaid fills only an empty field.
  const bool goesOn = !_whisperedName.empty() && s_unsaid.Texts.empty();
  _chatInput->SetValue(goesOn ? WhisperPrefix(_whisperedName) : "");
  _chatInput->SelectTextEnd();
  TakeBackUnsaid();
}

// The result says whether the field may be emptied, not whether something was sent: blank text
// gives true. On false the text stays for another try.
bool UIChat::SendChat(std::string_view text) {
  auto* self = _room ? _room->LocalPlayer() : nullptr;
  const std::string typed(Trim(text));
  if (typed.empty()) return true;
  if (!self) {  // on the way in
    Notify(Toast::Alert(Strings::connecting));
    return false;
  }
  if (self->Status() == PlayerStatus::Typing) self->SetStatus(PlayerStatus::None);
  _whisperedName.clear();
  Addressee to{.message = typed};
  if (typed.starts_with('@')) {
    to = FindAddressee(typed);
    // With nobody called "home", "@home" is said to everybody, but "@home " with a blank or "@home
    // is nice" is taken for a failed whisper and stays in the field.
    const bool isWord = !to.user && to.message.empty() && text.ends_with(typed);  // "@home"; a blank ends a name
    if (isWord) {
      to = {.message = typed};
    } else if (!to.user || to.user->IsLocal()) {  // it stays: what they type next isn't for everybody either
      Notify(Toast::Alert(to.user ? std::string(Strings::cant_whisper_to_yourself)
                                  : Strings::user_not_in_room.Format(to.name)));
      return false;
    }
    _whisperedName = to.name;
    // Send then writes the same "@name " anew, ready for the message.
    if (to.message.empty()) return true;  // nothing has been said yet
  }
  if (to.isBot) {
    // Words to a bot travel as a signal, not through the room. The listener in ListenToRoom adds
    // their line, and nothing waits in _unheard.
    Signal::Dispatch(PlayerToBotChatEvent{self, to.user, std::string(to.message), Clock::Current().UtcNow()});
    return true;
  }
  auto message = WithFewLines(RichTextUtils::UnpackLinks(to.message));
  if (!_room->SendChat(self->User(), to.user, message)) return false;
  // Along with the line goes the text as typed, with its "@" and name, which the line's message no
  // longer has.
  _unheard->Add({.From = self->User(),
                 .To = to.user,
                 .Type = ChatMessageType::Self,
                 .Message = std::move(message),
                 .IsWhisper = to.user != nullptr},
                typed);
  return true;
}

// Hands out one lost text at a time: the next follows when Send has emptied the field. The draft
// comes after the last of them, and only in the room where it was written.
void UIChat::TakeBackUnsaid() {
  const bool isFree = _room && GetPanel() && _chatInput->Value().empty();
  if (!isFree || !User::Local() || User::Local()->Id != s_unsaid.UserId) return;
  if (!s_unsaid.Texts.empty()) {
    _chatInput->SetValue(s_unsaid.Texts.front());
    s_unsaid.Texts.erase(s_unsaid.Texts.begin());
    return Notify(Toast::Alert(Strings::failed_to_send));
  }
  // RoomIdOf is empty for a room without info, so the first check keeps two unknown rooms from
  // passing for the same one.
  const bool isBack = !s_unsaid.RoomId.empty() && s_unsaid.RoomId == RoomIdOf(*_room);
  // The exchange empties the draft, so it comes back only once.
  if (isBack) _chatInput->SetValue(std::exchange(s_unsaid.Draft, ""));
}

// The longest name that the text begins with: names may have blanks.
UIChat::Addressee UIChat::FindAddressee(std::string_view text) const {
  text.remove_prefix(1);  // "@"
  // If nobody matches, the first word stands as the name, for the alert in SendChat.
  Addressee found{.name = text.substr(0, text.find_first_of(Blanks))};
  auto consider = [&](const Ref<User>& user, bool isBot) {
    // Of equal names the first one stays, so a player goes before a bot.
    if (!user || !text.starts_with(user->Name) || (found.user && found.name.size() >= user->Name.size())) return;
    const auto rest = text.substr(user->Name.size());
    // The name must end where a blank or the end of the text is: "@Anna hi" isn't for Ann. With
    // both Ann and Ann Lee there, "@Ann Lee hi" goes to Ann Lee, with the message "hi".
    if (rest.empty() || Blanks.contains(rest[0])) found = {user, isBot, text.substr(0, user->Name.size())};
  };
  if (_room) {
    for (auto* player : _room->Players()) consider(player->User(), false);
  }
  for (auto& [id, bot] : _bots) consider(bot, true);
  found.message = Trim(text.substr(found.name.size()));
  return found;
}

void UIChat::OnBotAdded(const std::string& id, const std::string& name) {
  // The bot is known by id at once, but has no user until the lookup ends. Suggestions and
  // FindAddressee skip it until then.
  _bots[id] = nullptr;
  auto introduce = WhileThere(*this, [this, id](const Ref<User>& user) {
    const auto bot = _bots.find(id);  // it may have left
    if (bot != _bots.end()) bot->second = user;
  });
  const auto find = [introduce = std::move(introduce), name]() -> Task<> {
    introduce(co_await Module::Get<UserManager>().GetUserByNameAsync(name));
  };
  // A coroutine made from a lambda reads its captures out of the lambda object, so the outer
  // lambda holds a copy of find instead of referring to the local one.
  Async::Run([find] { return InBackground("UIChat.OnBotAdded", find()); });
}

void UIChat::OnChatInputUpdated(const std::string& previous) {
  if (!_room || !_room->LocalPlayer()) return;
  const std::string text = _chatInput->Value();
  // The limit counts UTF-16 units with links unpacked, as SendChat does before sending. A text
  // that is too long gives way to the previous one, without notice, or this method would run
  // again.
  if (Utf16Length(RichTextUtils::UnpackLinks(text)) > TextLimits::ChatLine) {
    return _chatInput->SetValueWithoutNotify(previous);
  }
  const bool isWhisper = Trim(text).starts_with('@');
  EnableInClassList("chat--whisper", isWhisper);
  EnableInClassList("chat--has-text", !text.empty());
  if (!text.empty()) _whisperBubble->SetFrom(nullptr);
  // Only the word being written counts: "hi @an" searches for "an", and a lone "@" for nothing.
  const auto word = LastWord(text);
  if (word.size() > 1 && word.starts_with('@')) UpdateUserSuggestions(word.substr(1));
  else HideUserSuggestions();
  UpdateTypingStatus(text, isWhisper);
}

void UIChat::UpdateTypingStatus(const std::string& text, bool isWhisper) {
  auto& self = *_room->LocalPlayer();
  if (text.empty()) _typingEnd.Stop();
  else _typingEnd.Start();
  // Speaking outranks writing, so Voice isn't overwritten. A whisper doesn't set Typing either.
  if (self.Status() == PlayerStatus::Voice) return;
  if (text.empty()) self.SetStatus(PlayerStatus::None);
  else if (!isWhisper) self.SetStatus(PlayerStatus::Typing);
}

// --- To whom

void UIChat::UpdateUserSuggestions(std::string_view search) {
  const std::string wanted = ToLower(search);
  std::vector<Ref<User>> users;
  for (auto* player : _room->Players()) {
    const auto user = player->User();
    if (player->IsLocal() || !user || user->IsBlocked || user->IsNPC()) continue;
    // Case doesn't matter, nor where in the name the search is found: "an" finds Ann and Diana.
    if (ToLower(player->Name()).contains(wanted)) users.push_back(user);
  }
  for (auto& [id, bot] : _bots) {
    if (bot) users.push_back(bot);
  }
  // The old cells go first, or the new ones would be added to them.
  HideUserSuggestions();
  for (auto& user : users) {
    auto cell = UIWhisperSuggestionCell::Instantiate(user);
    BindPress(*cell, [this, user] { MentionUser(*user); });
    _userSuggestions->Add(cell);
  }
  _userSuggestions->SetDisplay(!users.empty());
  TellWhetherUnfolded();
}

void UIChat::HideUserSuggestions() {
  _userSuggestions->SetDisplay(false);
  // Walks a copy, because removing a cell changes the list of children.
  for (auto& cell : std::vector(_userSuggestions->Children().begin(), _userSuggestions->Children().end())) {
    UIView::DisposeElement(*cell);
    cell->RemoveFromHierarchy();
  }
  TellWhetherUnfolded();
}

// As long as nothing is written: the next letter may be meant for everybody.
void UIChat::OfferAnswer(const Ref<User>& whisperer) {
  if (whisperer && !whisperer->IsLocal() && _chatInput->Value().empty()) _whisperBubble->SetFrom(whisperer);
}

void UIChat::MentionUser(const User& user) {
  const std::string& text = _chatInput->Value();
  // Replaces the word being written: "hi @an" becomes "hi @Ann ".
  WriteOn(fmt::format("{}@{} ", text.substr(0, text.size() - LastWord(text).size()), user.Name));
}

// Whatever was being written, and to whom, is for them now.
void UIChat::BeginWhisper(const User& user) {
  const std::string written(Trim(_chatInput->Value()));
  const std::string name = fmt::format("@{} ", user.Name);
  // "@Bob hello" becomes "@Ann hello": the old name goes, the message stays. If the longer name
  // takes the text over the limit, only "@Ann " is written.
  const std::string text = name + std::string(written.starts_with('@') ? FindAddressee(written).message : written);
  WriteOn(Utf16Length(text) > TextLimits::ChatLine ? name : text);
}

void UIChat::WriteOn(const std::string& text) {
  _chatInput->SetValue(text);
  _chatInput->Focus();
  _chatInput->SelectTextEnd();
  // Comes last, since setting the value can open suggestions for the name just written.
  HideUserSuggestions();
}

void UIChat::ShowSafetyNotice(bool isSending) {
  // Nothing happens if the chat is gone by the time the popup calls back.
  UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::VirtualWorld(), WhileThere(*this, [this, isSending] {
    _chatInputSafety->SetDisplay(false);
    _chatInput->Focus();
    if (isSending) Send();
  }));
}

void UIChat::BeginTyping(const std::string& name) { _typingIndicator->SetTyping(name, true); }
void UIChat::EndTyping(const std::string& name) { _typingIndicator->SetTyping(name, false); }

// --- Emotes

void UIChat::ShowEmotes(bool show) {
  // Asked for the state it is already in, it does nothing, so the animation doesn't start over.
  if (std::exchange(_areEmotesShown, show) == show) return;
  if (show) Screen::Blur(nullptr, true);
  _goingBack = show ? BackPressDispatcher::AddCallback([this] {
    // A chat that isn't displayed doesn't claim the back press.
    if (!IsDisplayed()) return false;
    HideEmotes();
    return true;
  }) : Connection();
  EnableInClassList("chat--show-emotes", show);
  auto& panel = *_emotes;
  // A fold still under way is stopped first, as both would set the same height.
  Tween::Stop(StyleOf(panel), 0, false);
  // The panel must be displayed while it closes too; OnStop hides it at the end.
  panel.SetDisplay(true);
  constexpr float duration = 0.2f;
  TweenOpacity(panel, show ? 0 : 1, show ? 1 : 0).Duration(duration).Play();
  TweenStyle<Engine::StyleProperty::Height>(panel, show ? 0 : EmotesHeight, show ? EmotesHeight : 0)
      .Duration(duration)
      .EaseOutCubic()
      .OnStop([&panel, show] { panel.SetDisplay(show); })
      .Play();
  OnEmotesToggled.Send(show);
  TellWhetherUnfolded();
}

void UIChat::TellWhetherUnfolded() {
  // BindInput comes here before the commands exist, hence the check for null.
  const bool hasCommands = _textCommands && _textCommands->IsDisplayed();
  Signal::Dispatch(Signals::ChatUnfolded{_isHistoryShown || _areEmotesShown || hasCommands ||
                                         !_userSuggestions->Children().empty()});
}

// --- The microphone

void UIChat::UpdateVoice() {
  ShowSpectating();
  // Without the module the voice counts as not connected, and both classes are taken off.
  const auto* channels = Module::TryGet<IRoomChannelManager>();
  const bool isConnected = channels && channels->IsConnectedToVoice();
  const auto connection = channels ? channels->ConnectionState() : UserChannelConnection();
  EnableInClassList("chat--has-voice", isConnected && connection.IsSpeaker);
  EnableInClassList("chat--is-muted", isConnected && connection.IsMuted);
  // JoinedChannel is asked only when connected. Somebody who merely listens to a live broadcast
  // gets no notice for speakers.
  const bool onlyListens = isConnected && !connection.IsSpeaker && channels->JoinedChannel()->IsLiveBroadcast();
  if (!isConnected || onlyListens || Settings::ShownSafetyPopupToVoiceSpeaker.Get()) return;
  // Noted before the popup opens, so that a further change of connection doesn't open a second
  // one.
  Settings::ShownSafetyPopupToVoiceSpeaker.Set(true);
  UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::VoiceSpeaker());
}

void UIChat::OnMuteButtonPressed() {
  if (auto* channels = Module::TryGet<IRoomChannelManager>()) Async::Run([channels] { return channels->ToggleMute(); });
}

}  // namespace Vaziza::UI
