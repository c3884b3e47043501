/*
 * Runs the page of one conversation, which need not exist yet: until then the page knows just its
 * receivers, and the first thing the user says or does begins the conversation through Obtain. A
 * conversation enters by SetConversation, which hands it to the message list, the composer and the
 * trade panel and then has ShowConversation draw the header and the prompts from it. Signals keep
 * the page up to date from Bind until disposal, also while it is covered; typing and being the
 * active conversation are followed just while it is displayed. Bind has to run before
 * SetConversation, as it makes the provider.
 */
#include "screens/inbox/conversation/UIConversation.h"

#include <ranges>

#include "commands/DeepLink.h"
#include "commands/Items.h"
#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "core/Constants.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "device/Platform.h"
#include "device/Screen.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "screens/calls/UIVoiceCallJoinButton.h"
#include "screens/feed/create/UIMediaPicker.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/UIConversationCell.h"
#include "screens/inbox/UIInbox.h"
#include "screens/inbox/UIMessageRequestsList.h"
#include "screens/inbox/conversation/UIConversationInfo.h"
#include "screens/inbox/conversation/UIConversationPinStatus.h"
#include "screens/inbox/conversation/UIMessageRequestPrompt.h"
#include "screens/inbox/conversation/UIMiniStreakInfo.h"
#include "screens/inbox/conversation/UIStreakPopup.h"
#include "screens/inbox/messages/ConversationAttachments.h"
#include "screens/inbox/messages/MessageActions.h"
#include "screens/inbox/messages/MessagesProvider.h"
#include "screens/inbox/messages/UIMediaCellContent.h"
#include "screens/inbox/messages/UIMessageComposer.h"
#include "screens/inbox/messages/UIMessageMediaViewer.h"
#include "screens/inbox/pickers/UIGifPicker.h"
#include "shop/TipSelectionMode.h"
#include "social/Settings.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/ITradePanel.h"
#include "social/inbox/InboxMediaManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "ui/KeyboardFocus.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIScrollBackControl.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UISplitController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UITypingLabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

using Inbox::Delivery;
using Inbox::IInboxManager;
using Inbox::MessageType;
using Inbox::Outbox;
using Streaks::StreakStatus;

VIEW_CLASS(UIConversation, UINavigationView)

Ref<UIConversation> UIConversation::Instantiate(ConversationConfiguration configuration) {
  auto page = UIView::Instantiate<UIConversation>();
  // The receivers go in before SetConversation, which reads them when there is no conversation:
  // for the place of the draft, the title and the faces.
  page->_receivers = std::move(configuration.Receivers);
  page->_returnsToInbox = configuration.ReturnsToInbox;
  page->SetConversation(std::move(configuration.Conversation));
  // Text is added after SetConversation has told the composer where it writes.
  if (!configuration.InitialMessage.empty()) {
    page->_composer->AddText(configuration.InitialMessage);
    page->_composer->FocusInput();
  }
  return page;
}

// Compares the conversation objects themselves. Two pages without a conversation are never
// duplicates, even with the same receivers.
bool UIConversation::DuplicatesView(const UINavigationView& other) const {
  auto* page = dynamic_cast<const UIConversation*>(&other);
  return page && _conversation && page->_conversation == _conversation;
}

void UIConversation::Bind() {
  NavigationItem().SetMiddle(_middleNavigationContent.Get());
  NavigationItem().SetRight(_rightNavigationContent.Get());
  NavigationItem().OnBack = [this] { Close(); };
  RegisterBackCallback([this] {
    // One press takes back one layer: first the drawer, then the trade, then the page itself.
    // False leaves the key to whoever handles it next.
    if (_actionsDrawer->IsDisplayed()) return SetDrawerOpen(false), true;
    if (_trade && _trade->IsDisplayed()) return ShowTrade(false), true;
    if (_returnsToInbox) Close();  // the key goes where the button does
    return _returnsToInbox;
  });
  // One provider serves the page for life. A new conversation is set on it instead of making
  // another, so the cells stay bound to the same object.
  _provider = std::make_shared<MessagesProvider>([this](auto& press) { OnMessagePress(press); });
  _cells->SetProvider(_provider);
  _pinStatus->OnMessagePress = [this](auto& press) { OnMessagePress(press); };
  // It forgets its picture while the header of another page is there.
  _face->RegisterCallback<Engine::AttachToPanelEvent>([this](auto&) { LoadFace(); }).Keep();
  _face->SetUserClickListener([this](auto& user) {
    if (Receiver()) ScheduleCommand(RouteToUserProfile{.User = user});
    else OpenInfo();  // the faces of a group are too small to be told apart by a finger
  });
  _face->SetCrewClickListener([this](auto&) { OpenInfo(); });
  BindPress(*_conversationTitle, [this] { OpenInfo(); });
  BindPress(*_infoButton, [this] { OpenInfo(); });
  _callButton->OnPress = [this] { Call(); };
  BindPress(*_mainContentContainer, [this] { HideKeyboard(); }, {.effect = PressEffect::NONE});

  _composer->OnSend = [this](std::string text, auto repliedTo) { Send(std::move(text), repliedTo); };
  _composer->OnEdit = [this](auto message, std::string text) { Edit(message, std::move(text)); };
  _composer->OnAnswering = [this](auto& messageId) {
    _provider->Highlight(messageId);
    _pinStatus->CloseMessages();  // one of them may be answered
  };

  BindDrawer();

  auto& scrollView = *_messages->ScrollView();
  scrollView.NotifyWhenVelocityExceeds(Constants::ScrollingVelocityThreshold, [this] { HideKeyboard(); });
  _scrollBack = UIScrollBackControl::Instantiate(ScrollDirection::Down);
  _scrollBack->BindScrollView(scrollView, [this] { _messages->ScrollToBeginning(0.3f); },
                              Screen::DisplayHeight());
  _mainContentContainer->Add(_scrollBack);
  // Messages that come in quick succession restart the wait, so that one TellRead answers for them
  // together.
  _readSoon.OnReady = [this] { TellRead(); };
  Listen();
}

// --- What happens in it, also while other pages cover it

void UIConversation::Listen() {
  // False as long as there is no conversation, so a signal with an empty one is not taken for this
  // page's.
  auto isThis = [this](auto& conversation) { return _conversation && conversation == _conversation; };
  _listening.push_back(Signal::AddListener<Signals::ConversationUpdated>([=, this](auto& signal) {
    if (!isThis(signal.Conversation)) return;
    ShowConversation();
    const auto& callId = _conversation->ActiveVoiceCallId;
    // The signal comes for many reasons, but calls are redrawn just when the id differs from the
    // one shown last. From "" to "a" updates once, a second signal with "a" does nothing, and back
    // to "" updates again.
    if (std::exchange(_shownCallId, callId) != callId) _provider->UpdateCalls();
  }));
  _listening.push_back(Signal::AddListener<Signals::ConversationBegun>([this](auto& signal) {
    // A page that still waits for its conversation knows it by the place made from its receivers.
    // Once it has one, later signals of this kind are ignored.
    if (!_conversation && signal.Place == Place()) SetConversation(signal.Conversation);
  }));
  _listening.push_back(Signal::AddListener<Signals::NewInboxMessage>([=, this](auto& signal) {
    const auto& conversation = signal.Conversation;
    if (!isThis(conversation)) return;
    // A message that has arrived ends the typing of its sender, without waiting for the servers to
    // say so.
    if (auto& message = conversation->LastMessage) {
      if (const auto& sender = message->Sender.Find()) {  // servers say either
        for (auto& name : {sender->Name, sender->DisplayName}) _typingIndicator->SetTyping(name, false);
      }
      _provider->Show(message);
    }
    // News counts as read just while nothing lies over the page. Otherwise See catches up when the
    // user comes back to it.
    if (IsActive()) {
      _hasNews = true;
      _readSoon.Start();
    }
    ShowConversation();
  }));
  _listening.push_back(Signal::AddListener<Signals::MessageChanged>([this](auto& signal) {
    // The signal names no conversation, so whether the provider holds the message decides if it
    // matters here.
    if (_provider->IndexOf(signal.Message->Id) >= 0) _provider->Replace(signal.Message->Id, signal.Message);
    if (signal.Message->IsDeleted) _composer->StopEdit(signal.Message->Id);
  }));
  _listening.push_back(Signal::AddListener<Signals::MessagePending>([this](auto& signal) {
    // Place is compared, not the conversation, so that first words show while the conversation is
    // still being begun.
    if (signal.ConversationId == Place()) _provider->Show(signal.Message);
  }));
  _listening.push_back(Signal::AddListener<Signals::MessageDelivered>([this](auto& signal) {
    if (signal.ConversationId != Place()) return;
    // The pending message gives way to the delivered one, found by the id it had while pending.
    // With no message in the signal the pending one is taken out of the list below.
    if (signal.Message) return _provider->Replace(signal.PendingId, signal.Message), _provider->UpdateStreak();
    _provider->Remove(signal.PendingId);
    _composer->ShowDraft();  // where first words are again
  }));
  _listening.push_back(Signal::AddListener<Signals::ConversationDeleted>([this](auto& signal) {
    if (_conversation && signal.ConversationId == _conversation->Id) Leave();
  }));
  _listening.push_back(Signal::AddListener<Signals::StreakInfoUpdated>([this](auto& signal) {
    if (!_conversation || signal.ConversationId != _conversation->Id) return;
    ShowConversation();
    _provider->UpdateStreak();
    const auto& streak = signal.StreakInfo;
    // The popup celebrates the one step from Started to Unlocked at the smallest count. Without a
    // previous state, or with one that was unlocked already, it stays closed, so repeated updates
    // don't open it again.
    const bool isUnlocked = streak && streak->Status == StreakStatus::Unlocked &&
                            streak->StreakCount == Streaks::StreakInfo::MinStreakCount;
    if (isUnlocked && signal.Previous && signal.Previous->Status == StreakStatus::Started) {
      UIStreakPopup::Open(_conversation);
    }
  }));
  _listening.push_back(Signal::AddListener<Signals::LocalTradeUpdated>([this](auto& step) { OnTradeStep(step); }));
  _listening.push_back(Signal::AddListener<Signals::UserUpdated>([this](auto& signal) {
    if (_conversation && UIConversationCell::IsRenamed(*_conversation, signal)) ShowConversation();
  }));
  // What came while there was no session is known to the servers alone.
  _listening.push_back(Signal::AddListener<Signals::SessionBegin>([this](auto&) {
    // The end of someone's typing may have been missed as well, so nobody is left shown as typing.
    // The load below holds the provider itself, not the page.
    _typingIndicator->Clear();
    LoadWhileThere(*this, "UIConversation.CatchUp", [provider = _provider] { return provider->CatchUp(); });
  }));
}

void UIConversation::OnDispose() {
  UINavigationView::OnDispose();
  // The listeners hold a bare this, so they have to go before the page does.
  _listening.clear();
}

bool UIConversation::IsActive() const {
  // Being displayed is not enough: another conversation may be open above this one, and then the
  // manager names that one as active.
  return IsDisplayed() && _conversation && Module::Get<IInboxManager>().ActiveConversation() == _conversation;
}

// Weak, so that having been seen last does not keep a closed page alive.
static Weak<UIConversation> s_lastSeen;

bool UIConversation::IsOpen(const Inbox::Conversation& conversation) {
  const auto page = s_lastSeen.lock();
  // A page taken out of its panel no longer counts as open. Ids are compared here, so another
  // object for the same conversation matches too.
  return page && page->GetPanel() && page->_conversation && page->_conversation->Id == conversation.Id;
}

void UIConversation::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  Module::Get<IInboxManager>().SetActiveConversation(_conversation);
  ListenWhileDisplayed<Signals::ActiveConversationChanged>([this](auto&) {  // another one has closed above it
    if (IsActive()) See(false);
  });
  ListenWhileDisplayed<ServerMessage<fbs::networking::socket::inbox::TypingIndicatorEvent>>([this](auto& message) {
    const auto& event = *message.Content;
    if (_conversation && flatbuffers::GetString(event.conversation_id()) == _conversation->Id) {
      _typingIndicator->SetTyping(flatbuffers::GetString(event.sender_name()), event.show());
    }
  });
  // True for the first display alone; each later one is a return from another page.
  const bool isNew = !std::exchange(_hasBeenDisplayed, true);
  // No field is named while the trade is displayed: the composer closes the trade as soon as it
  // gets the focus.
  WhileDisplayed(KeepWritingIn(*this, [this, field = &*_composer->Q<UITextField>()] {
    return _trade && _trade->IsDisplayed() ? nullptr : field;
  }));
  See(isNew);
  if (isNew && _conversation && _conversation->IsLocalUserAtRisk()) UIStreakPopup::Open(_conversation);
}

// From now on it is the one that the user looks at.
void UIConversation::See(bool isNew) {
  s_lastSeen = std::static_pointer_cast<UIConversation>(Share());
  // A request that has not been accepted stays unread, however often it is looked at.
  if (!_conversation || !_conversation->IsJoined || _conversation->UnreadCount == 0) return;
  if (!isNew) {  // it came while another page lay over this one
    _hasNews = true;
    _readSoon.Start();
  }
  // The count is cleared before the signals go out, as their listeners read it from the
  // conversation. This page is one of them and redraws its header.
  _conversation->UnreadCount = 0;
  Signal::Dispatch(Indicators::UnreadConversationViewed{_conversation->Id, _conversation->IsAlert});
  Signal::Dispatch(Signals::ConversationUpdated{_conversation});
}

void UIConversation::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  Module::Get<IInboxManager>().ClearActiveConversation(_conversation);
  // Leaving doesn't wait for the debouncer: what was seen is reported now.
  TellRead();
  _typingIndicator->Clear();
}

// The servers call read what was fetched. What they sent by themselves would be new again the next time.
void UIConversation::TellRead() {
  // Stopped first, so that a call from OnDisplayEnd isn't followed by a second one from the timer.
  // Clearing the flag makes further calls do nothing until there is news again.
  _readSoon.Stop();
  if (!std::exchange(_hasNews, false)) return;
  // News is noted just when there is a conversation, so the id can be read. It is copied, since
  // the request may outlast the page; the messages fetched are not used here.
  Async::Run([id = _conversation->Id] {
    return InBackground("UIConversation.TellRead", Module::Get<IInboxManager>().GetMessagesAsync(id));
  });
}

// --- The conversation

std::string UIConversation::Place() const { return _conversation ? _conversation->Id : Inbox::PlaceOf(ReceiverIds()); }

std::vector<std::string> UIConversation::ReceiverIds() const {
  std::vector<std::string> ids;
  for (auto& user : _receivers) ids.push_back(user->Id);
  return ids;
}

void UIConversation::SetConversation(Ref<Inbox::Conversation> conversation) {
  // The member changes before anything else, because Place, Receiver and BindTrade below read it.
  // The old one is kept to be cleared as active further down.
  const auto before = std::exchange(_conversation, std::move(conversation));
  _provider->SetConversation(_conversation);
  _composer->SetConversation(_conversation, Place());
  if (IsDisplayed()) {
    auto& inbox = Module::Get<IInboxManager>();
    inbox.SetActiveConversation(_conversation);
    inbox.ClearActiveConversation(before);  // not sooner, or one that is seen below this page would count as read
  }
  BindTrade();
  ShowConversation();
}

void UIConversation::ShowConversation() {
  _callButton->Show(_conversation);
  const auto people = _conversation ? _conversation->RecentMembers : _receivers;
  // The one other person, if the conversation has such a partner or there is a single receiver.
  // Null means a group, which gets a title or a list of names.
  const auto partner = _conversation ? _conversation->Partner() : people.size() == 1 ? people.front() : nullptr;
  if (partner) {
    SetNameWithBadgeText(*_conversationTitle, partner->ShownName(), partner->NameBadge());
  } else if (_conversation) {
    _conversationTitle->SetEmojiPrelocalizedText(UIConversationCell::TitleOf(*_conversation));
  } else {
    std::string names;
    // Three names at most: Ann, Ben, Cem and Dee give "Ann, Ben, Cem".
    for (auto& user : people | std::views::take(3)) names += (names.empty() ? "" : ", ") + user->ShownName();
    _conversationTitle->SetEmojiPrelocalizedText(std::move(names));
  }
  LoadFace();

  // A request shows the prompt in place of the composer. An alert has neither, and gets its style
  // just when it isn't a request as well.
  const bool isRequest = _conversation && !_conversation->IsJoined;
  _messageRequestPrompt->SetDisplay(isRequest);
  if (isRequest) _messageRequestPrompt->BindConversation(_conversation);
  const bool isAlert = _conversation && _conversation->IsAlert;
  _composer->SetDisplay(!isRequest && !isAlert);
  EnableInClassList("conversation--alert", !isRequest && isAlert);
  _infoButton->SetDisplay(_conversation != nullptr);
  _pinStatus->Setup(_conversation);
  // Hidden first, so that it stays hidden when Setup is skipped: without a conversation, or with a
  // call running on an upright screen.
  _streakInfo->SetDisplay(false);
  const bool isNarrow = _conversation && !_conversation->ActiveVoiceCallId.empty() && !Screen::IsLandscape();
  if (_conversation && !isNarrow) _streakInfo->Setup(_conversation);  // the name needs the room beside a call
}

void UIConversation::LoadFace() {
  if (_conversation) UIConversationCell::LoadFaces(*_face, *_conversation);
  else _face->Load(_receivers);
}

void UIConversation::Close() {
  auto* split = UISplitController::Get(*this);
  auto* controller = NavigationController();
  // Beside the list in landscape there is nothing to go back to, so just the detail side is
  // emptied. Otherwise the way leads to the inbox, past the pages between, or one step back.
  if (split && Screen::IsLandscape()) split->ClearDetailView();
  else if (_returnsToInbox && controller && !controller->IsBottom(*this)) controller->PopTo<UIInbox>();
  else ClosePopupOrNavigateBack(*this);
}

// There is no such conversation any more, nor anything to be said about it on the pages above.
void UIConversation::Leave() {
  auto* controller = NavigationController();
  if (!controller || (UISplitController::Get(*this) && Screen::IsLandscape())) return Close();
  if (!controller->IsBottom(*this)) return controller->PopTo<UIMessageRequestsList>();  // where others wait, or the inbox
  // As the bottom page it has none below to pop to, so the stack is reset and the page then closes
  // in the usual way.
  controller->Reset();
  Close();
}

void UIConversation::Call() {
  HideKeyboard();
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto conversation = co_await Obtain(MessageType::VoiceCall);
    // The call id is empty while no call is running, so the conversation's id goes along.
    ScheduleCommand(RouteToVoiceCall{.CallId = conversation->ActiveVoiceCallId, .ConversationId = conversation->Id});
  });
}

void UIConversation::OpenInfo() {
  if (!_conversation) return;
  auto info = UIConversationInfo::Instantiate(_conversation);
  if (auto* controller = UINavigationController::Get(this)) controller->Push(std::move(info));
  else ScheduleCommand(OpenFullscreen{.View = std::move(info)});
}

void UIConversation::HideKeyboard() {
  SetDrawerOpen(false);  // it has the keyboard's place
  if (Platform::Current().SupportsSoftwareKeyboards) Screen::Blur(this);  // with any other one goes on writing
}

// --- What the user says

void UIConversation::Send(std::string text, const Ref<Inbox::Message>& repliedTo) {
  // In an existing conversation the outbox takes over, which also handles retries. The page learns
  // of the message through MessagePending like any other listener.
  if (_conversation) return Module::Get<Outbox>().SendText(_conversation, std::move(text), repliedTo.get());
  // The first words travel with the request that begins the conversation, so no message is sent
  // after it. The answered message is left out, as there is none before a conversation exists.
  // Holding self keeps the page alive until the request is done.
  Async::Run([this, self = Share(), text = std::move(text)]() -> Task<> { co_await Obtain(MessageType::Text, text); });
}

// What the user says or does begins it, if need be.
Task<Ref<Inbox::Conversation>> UIConversation::Obtain(MessageType type, std::string text) {
  if (_conversation) co_return _conversation;
  // The result is not stored here. The page takes up its new conversation when ConversationBegun
  // arrives.
  co_return co_await Module::Get<IInboxManager>().BeginConversationAsync(ReceiverIds(), type, std::move(text));
}

void UIConversation::Edit(const Ref<Inbox::Message>& message, std::string text) {
  // Runs just if the page is still there by then, and leaves alone another edit that has been
  // started meanwhile.
  auto editAgain = WhileThere(*this, [this, message] {
    if (!_composer->IsEditing()) _composer->StartEdit(message);
  });
  Async::Run([editAgain = std::move(editAgain), message, text = std::move(text)]() -> Task<> {
    auto waiting = ShowWaiting();
    if (co_await Module::Get<IInboxManager>().UpdateMessageAsync(message, text)) co_return;
    waiting.Close();
    // The new text is kept as the draft of this edit before anything else can happen, so it
    // survives a failure even if the page has been closed.
    Settings::SetDraft(UIMessageComposer::EditKey(*message), text);
    UIGenericMenu::Error(Strings::unknown_error);
    editAgain();
  });
}

// --- Touches

void UIConversation::OnMessagePress(const MessagePress& press) {
  const auto& message = press.Message;
  // The order of the cases matters: a reaction wins over a long press, and both leave the keyboard
  // as it is. The short presses below end with hiding it.
  if (press.Reaction) return React(message, *press.Reaction);
  if (press.IsLong) {
    if (message->IsInteractable()) ShowMessageActions(press, _conversation, *_composer, _provider->ContextOf(*message));
    return;
  }
  // Media of a failed message does not open; the press falls through to the question whether to
  // retry.
  if (press.Media && message->Delivery != Delivery::Failed) {
    OpenMedia(press);
  } else if (message->Delivery == Delivery::Failed) {
    // Holds the message alone, so the answer still counts when the page is gone.
    Async::Run([message]() -> Task<> {
      const UIGenericMenu::Configuration question{
          .Title = Strings::failed_to_send,
          .Icon = UIGenericMenu::IconType::Alert,
          .Content = Engine::Make<UILabel>(Strings::your_message_failed_to_upload),
          .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::retry},
                      {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::no_thanks}}};
      if (co_await UIGenericMenu::Confirm(question)) Module::Get<Outbox>().Retry(message);
    });
  } else if (message->Type == MessageType::VoiceCall && !message->CallId.empty()) {
    ScheduleCommand(RouteToVoiceCall{.CallId = message->CallId});
  } else if (message->Type == MessageType::Trade) {
    ShowTrade(true);
  } else if (message->Type == MessageType::Url) {
    if (const auto link = DeepLinkParser::Parse(message->Url)) DeepLinkProcessor::Process(*link);
  } else if (message->Type == MessageType::Giftable && !message->Sender.IsLocal()) {
    ScheduleCommand(ShowGifts());
  } else if (message->Type == MessageType::Streak && message->StreakMetadata && _conversation->StreakInfo &&
             _conversation->StreakInfo->ActiveStreakId == message->StreakMetadata->StreakId) {
    UIStreakPopup::Open(_conversation);
  }
  HideKeyboard();
}

void UIConversation::OpenMedia(const MessagePress& press) {
  auto media = UIMediaCellContent::MediaOf(*press.Message);
  const auto pressed = std::ranges::find(media, press.Media->Id, &Inbox::MessageMedia::Id);
  // The place among the message's media: pressing the third of three gives 2. One that is not
  // found opens the first.
  const int index = pressed == media.end() ? 0 : int(pressed - media.begin());
  // Asking for more in the viewer acts as a long press on the medium shown there, which need not
  // be the one pressed. The list is copied, so the viewer's index fits it even if the message
  // changes.
  auto onMore = WhileThere(*this, [this, press, media](int shown) {
    auto again = press;
    again.IsLong = true;
    again.Media = media[size_t(shown)];
    OnMessagePress(again);
  });
  UIMessageMediaViewer::Open(media, index, press.VideoTimestamp, onMore, press.ContinueVideo);
}

// --- What can be sent besides words

void UIConversation::BindDrawer() {
  SetDrawerOpen(false);
  _composer->OnDrawer = [this] {
    if (_trade && _trade->IsDisplayed()) return ShowTrade(false);
    // Read before HideKeyboard, which closes the drawer. Read afterwards it would be false each
    // time, and the button could never close the drawer.
    const bool isOpen = _actionsDrawer->IsDisplayed();
    HideKeyboard();
    SetDrawerOpen(!isOpen);
  };
  _composer->OnFocus = [this] { ShowTrade(false); };
  // Wraps an action so that the drawer closes before it runs.
  auto on = [this](std::function<void()> action) {
    return [this, action = std::move(action)] {
      SetDrawerOpen(false);
      action();
    };
  };
  _actionsDrawer->OnInviteClick = on([this] {
    if (const auto invite = InviteHere()) Async::Run([this, self = Share(), invite] { return Send(*invite); });
  });
  _actionsDrawer->OnGifClick = on([this] {
    UIGifPicker::Open(WhileThere(*this, [this](const Inbox::Gif& gif) {
      Async::Run([this, self = Share(), gif]() -> Task<> {  // no conversation begins for one that can't be sent
        co_await Send(co_await Module::Get<Inbox::InboxMediaManager>().RegisterGifAsync(gif));
      });
    }));
  });
  // Both buttons do the same; MayPickMedia decides whether the picker opens.
  _actionsDrawer->OnMediaClick = _actionsDrawer->OnMediaPremiumClick = on([this] {
    if (MayPickMedia()) Async::Run([this, self = Share()] { return SendMedia(); });
  });
  _actionsDrawer->OnTipClick = on([this] {
    // Tips, like gifts, go to one person. In a group nothing happens.
    if (const auto receiver = Receiver()) {
      ScheduleCommand(RouteToTipSelection{.Mode = TipSelectionMode::Inbox, .Receiver = receiver,
                                          .OnTipSent = WhileThere(*this, [this](auto& tip, auto& text) {
        ShowTip(tip, text);
      })});
    }
  });
  _actionsDrawer->OnTradeClick = on([this] {
    Screen::Blur(this);
    ShowTrade(!_trade || !_trade->IsDisplayed());
  });
  _actionsDrawer->OnGiftClick = on([this] {
    if (const auto receiver = Receiver()) ScheduleCommand(RouteToGiftPicker{receiver->Id});
  });
}

Task<> UIConversation::SendMedia() {
  // Those left from an attempt that failed are handed to the picker again. An empty result sends
  // nothing and begins no conversation.
  _picked = co_await PickMediaAsync(UIMediaPickerConfiguration::Inbox(), _picked);
  if (_picked.empty()) co_return;
  const auto conversation = co_await Obtain(MessageType::Media);  // if that fails, they stay picked for the next time
  SendPickedMedia(conversation, std::exchange(_picked, {}));
}

void UIConversation::SetDrawerOpen(bool isOpen) {
  // Worked out anew at each opening, since the conversation may have begun or changed since the
  // last one.
  if (isOpen) _actionsDrawer->Setup(AttachmentsFor(_conversation.get(), Receiver() != nullptr));
  _actionsDrawer->SetDisplay(isOpen);
  // The composer has one button for both, so it shows as open while either the drawer or the trade
  // is there.
  _composer->ShowDrawerOpen(isOpen || (_trade && _trade->IsDisplayed()));
}

void UIConversation::ShowTrade(bool isShown) {
  // The panel is made when it is first shown, and just for a single receiver. Afterwards it is
  // hidden and shown again, so it keeps its state.
  if (isShown && !_trade && Receiver()) {
    _trade = InstantiateByName("UITrade");
    if (!_trade) return;
    Insert(IndexOf(_actionsDrawer.Get().get()), _trade);
    _trade->RegisterCallback<DisplayChangedEvent>([this](auto& event) {  // it goes by itself once it is over
      EnableInClassList("conversation--trading", event.IsDisplayed);
      _composer->ShowDrawerOpen(event.IsDisplayed || _actionsDrawer->IsDisplayed());
    }).Keep();
    // SetConversation may have run long before, when there was no panel to bind.
    BindTrade();
  }
  if (!_trade) return;
  _trade->SetDisplay(isShown);
  if (isShown) LeadKeysInto(*_trade);  // the way there would lead over the field, which closes it
}

void UIConversation::BindTrade() {
  // The cast gives null while there is no panel, so this can be called at any time. The token lets
  // OnTradeStep recognise the steps made here.
  if (auto* panel = dynamic_cast<ITradePanel*>(_trade.get())) panel->Bind(Receiver(), _conversation, _tradeToken);
}

// The servers tell the others.
void UIConversation::ShowTip(const CurrencyCostDescriptor& tip, const std::string& text) {
  if (_conversation) {
    return Note(std::make_shared<Inbox::Message>(GameItem::Of(tip),
                                                 text.empty() ? std::string(Strings::you_sent_a_tip) : text));
  }
  // With no conversation there is nothing to add a note to, so the tip begins one and its text
  // goes along.
  Async::Run([this, self = Share(), text]() -> Task<> { co_await Obtain(MessageType::Tip, text); });
}

void UIConversation::Note(Ref<Inbox::Message> note) {
  // There must be a conversation; both callers see to that. The message is set as the last one
  // before the signal, as listeners read it from there.
  _conversation->LastMessage = note;
  _provider->Show(std::move(note));
  Signal::Dispatch(Signals::ConversationUpdated{_conversation});  // lists show it, too
}

// The servers tell the others.
void UIConversation::OnTradeStep(const Signals::LocalTradeUpdated& step) {
  // Each page has its own token, so a step made in the panel of another page on the same
  // conversation is not noted twice.
  if (!_conversation || step.ConversationToken != _tradeToken || step.ConversationId != _conversation->Id) return;
  Note(std::make_shared<Inbox::Message>(step.Message, step.Change ? std::optional(*step.Change) : std::nullopt));
}

Ref<User> UIConversation::Receiver() const {
  // Null for a group, which rules out trades, tips and gifts. Before there is a conversation,
  // exactly one receiver counts.
  if (_conversation) return _conversation->Type == Inbox::ConversationType::Direct ? _conversation->Partner() : nullptr;
  return _receivers.size() == 1 ? _receivers.front() : nullptr;
}

Task<> UIConversation::Send(Inbox::MessageParts parts) {
  // The type is read before the parts are moved away below. Listeners, this page among them, get
  // the message once SendMessageAsync has returned it.
  const auto id = (co_await Obtain(parts.Type))->Id;
  Signal::Dispatch(Signals::MessagePending{
      id, co_await Module::Get<IInboxManager>().SendMessageAsync(id, "", std::move(parts))});
}

}  // namespace Vaziza::UI
