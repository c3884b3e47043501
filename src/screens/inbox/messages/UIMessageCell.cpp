/*
 * Draws one row of a conversation or a message list from a message and a look, and turns taps into
 * a MessagePress for the owner. Show stores both and then fills the parts in turn: sender, reply,
 * text, content below and state. Cells are used again for other messages, so each part hides or
 * replaces what it had shown. Callbacks read _inboxMessage when they run, and a late answer about
 * a sender is dropped if the message has changed.
 */
#include "screens/inbox/messages/UIMessageCell.h"

#include "commands/People.h"
#include "core/Dates.h"
#include "l10n/CustomaryDate.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "screens/inbox/messages/MessageContent.h"
#include "screens/inbox/messages/UIContentReactions.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Message.h"
#include "ui/LoadWhileThere.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UITranslatableLabel.h"

namespace Vaziza::UI {

using Inbox::Delivery;
using Inbox::MessageType;

VIEW_CLASS(UIMessageCell, UIRecyclableCell)

namespace {

std::string DateText(Clock::Utc time) {
  // Years are compared in local time, as the same moment can belong to another year in UTC.
  const bool isThisYear = LocalDate(time).year() == LocalDate(Clock::Current().UtcNow()).year();
  return Localization::CustomaryDate(time, isThisYear ? "MMM dd" : "MMM dd, yyyy");
}
std::string TimeText(Clock::Utc time) { return Localization::CustomaryDate(time, "h:mm a"); }

// Its words are part of what is shown below, or there are none.
bool HasBubble(const Inbox::Message& message) {
  using enum MessageType;
  // A deleted message has a bubble whatever its type, since ShowText puts the words about the
  // deletion there.
  return message.IsDeleted || !(message.Type == Image || message.Type == Tip || message.Type == Media ||
                                message.Type == Trade || message.Type == Giftable || message.Type == Gift ||
                                message.Type == VoiceCall || message.Type == RoomInvite);
}

}  // namespace

bool IsNote(const Inbox::Message& message) {
  using enum MessageType;
  return message.Type == Streak || message.Type == ConversationUpdated || message.Type == ContactFound;
}

void UIMessageCell::Bind() {
  BindPress(*this, [this] { Press(false); }, {.onLongPress = [this] { Press(true); }, .effect = PressEffect::NONE});
  _reactions->OnSelect = [this](auto& reaction) {
    if (OnPress) OnPress({.Message = _inboxMessage, .Reaction = reaction, .Origin = Share()});
  };
  _message->OnValueUpdated = [this] { NotifyCellSizeUpdated(); };
  const auto openProfile = [this] {
    // Find gives nothing for a sender who has not been met yet; the tap then does nothing.
    if (auto& user = _inboxMessage->Sender.Find()) ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false});
  };
  BindPress(*_senderDisplayName, openProfile);
  _senderAvatar->SetUserClickListener([openProfile](auto&) { openProfile(); });
}

void UIMessageCell::Press(bool isLong) {
  if (OnPress) OnPress({.Message = _inboxMessage, .IsLong = isLong, .Origin = Share()});
}

void UIMessageCell::Show(const Ref<Inbox::Message>& message, const MessageLook& look) {
  _inboxMessage = message;
  _look = look;
  const bool isOwn = message->Sender.IsLocal(), isNote = IsNote(*message);
  const bool hasFace = (look.IsListed || (look.Conversation && look.Conversation->IsGroup())) && !isOwn && !isNote;
  // The classes must be set before ShowSender, which reads the face and grouped ones. A listed
  // cell has a face even for the user's own message, and never the look of an own one.
  EnableInClassList("message-cell--own", isOwn && !isNote && !look.IsListed);
  EnableInClassList("message-cell--note", isNote);
  EnableInClassList("message-cell--face", hasFace || look.IsListed);
  EnableInClassList("message-cell--grouped", look.IsGrouped && !message->RepliedMessage);
  EnableInClassList("message-cell--deleted", message->IsDeleted);
  EnableInClassList("message-cell--highlighted", look.IsHighlighted);
  _date->SetDisplay(look.HasDate);
  if (look.HasDate) _date->SetPrelocalizedText(DateText(message->Received));
  _messageTime->SetDisplay(look.HasTime && !isNote);
  if (look.HasTime) _messageTime->SetPrelocalizedText(TimeText(message->Received));
  ShowSender();
  ShowReply();
  ShowText();
  ShowContent(look.Width);
  ShowState();
}

Ref<UIMessageCell> UIMessageCell::Alone() const {
  auto cell = UIView::Instantiate<UIMessageCell>();
  cell->Show(_inboxMessage, _look);
  cell->AddToClassList("message-cell--alone");
  return cell;
}

Ref<Engine::VisualElement> UIMessageCell::MenuOrigin() {
  if (IsNote(*_inboxMessage)) return Share();
  // Without a bubble, the menu starts from the content below, which then stands for the message.
  return _messageContainer->IsDisplayed() ? _edge.Get() : _additionalContent.Get();
}

void UIMessageCell::ShowSender() {
  const bool isShown = ClassListContains("message-cell--face") && !ClassListContains("message-cell--grouped");
  _senderAvatar->SetDisplay(isShown);
  _header->SetDisplay(isShown);
  const auto& sender = _inboxMessage->Sender.Find();
  if (isShown && sender) _senderAvatar->Load(sender);
  else _senderAvatar->Unload();
  if (!isShown) return;
  _senderDisplayName->SetEmojiPrelocalizedText(_inboxMessage->Sender.Name());
  _sentAt->SetDisplay(_look.IsListed);
  _sentAt->SetPrelocalizedText(DateText(_inboxMessage->Received));
  if (sender || _inboxMessage->Sender.Id().empty()) return;
  // Nobody has met them yet.
  LoadWhileThere(*this, "UIMessageCell.ShowSender", [this, message = _inboxMessage]() -> Task<> {
    const auto found = co_await Module::Get<UserManager>().GetBatchUsers({message->Sender.Id()});
    // By now the cell may be gone or show another message. Find must have succeeded as well: if
    // the user were still unknown, ShowSender would ask again, and so on without end.
    if (!IsDisposed() && _inboxMessage == message && message->Sender.Find()) ShowSender();
  });
}

void UIMessageCell::ShowText() {
  const auto& message = *_inboxMessage;
  const bool hasBubble = HasBubble(message);
  _messageContainer->SetDisplay(hasBubble);
  // Closed before any return: a countdown left from the streak shown before would write its text
  // over the new one's.
  _countdown.Close();
  if (!hasBubble) return;
  if (message.IsDeleted) return _message->SetText(Strings::deleted_a_message);
  // Whoever had it translated goes on reading while others write.
  const auto before = std::exchange(_shownText, message.Id + message.Content);
  // The key is id and content, so an edited message or a reused cell gets its text anew even then.
  if (before == _shownText && GetTranslationState() >= TranslationState::Translating) return;
  const auto& sender = message.Sender.Find();
  auto text = message.FormattedContent();
  if (message.Type == MessageType::ConversationUpdated && sender) {
    text = fmt::format("{} · {}", Boldened(message.Sender.Name()), text);
  }
  if (message.Type == MessageType::Streak) {
    _message->SetEmojiPrelocalizedText(text, {.isTrusted = true});
    if (message.StreakMetadata && message.StreakMetadata->Status == Streaks::StreakStatus::Lost) {
      // The words of a lost streak can change with time. They are made anew every 0.4 seconds, but
      // set only when they differ, because a new value makes the cell tell its list of a new size.
      _countdown = Schedule([this, shown = text]() mutable {
        auto now = _inboxMessage->FormattedContent();
        if (std::exchange(shown, now) == now) return;
        _message->SetEmojiPrelocalizedText(std::move(now), {.isTrusted = true});
      }, {.delay = 0.4, .every = 0.4});
    }
    return;
  }
  _message->SetBigEmojis(message.Type == MessageType::Text);
  _message->SetSocialEmojiText(text, {.isByAdmin = sender && sender->IsAdmin()});
  if (message.Type == MessageType::Text && !message.Sender.IsLocal()) _message->EnableTranslation(message.Language);
}

void UIMessageCell::ShowContent(float width) {
  ClearAndDisposeChildren(*_additionalContent);
  // A deleted message has no content, whatever its type was. The old content is disposed of first,
  // as each Show builds it anew rather than updating it.
  auto content = _inboxMessage->IsDeleted ? nullptr : MakeMessageContent(_inboxMessage, _look.Conversation, width);
  _additionalContent->SetDisplay(content != nullptr);
  if (!content) return;
  // Not all content reports taps or sizes. OnPress is read at the tap, so it may be set or
  // forgotten after this.
  if (auto* media = dynamic_cast<IMessageContent*>(content.get())) {
    media->OnPress = [this](MessagePress press) { if (OnPress) OnPress(press); };
    media->OnSizeChanged = [this] { NotifyCellSizeUpdated(); };
  }
  _additionalContent->Add(std::move(content));
}

void UIMessageCell::ShowReply() {
  const auto& replied = _inboxMessage->RepliedMessage;
  _replyContainer->SetDisplay(replied.has_value());
  // Unloaded first: the sender of the replied message may be unknown, and then no earlier face
  // must stay.
  _replyAvatar->Unload();
  if (!replied) return;
  if (auto& sender = replied->Sender.Find()) _replyAvatar->Load(sender);
  if (replied->IsDeleted) _replyText->SetText(Strings::deleted_a_message);
  else _replyText->SetEmojiPrelocalizedText(replied->FormattedContent());
}

void UIMessageCell::ShowState() {
  const auto& message = *_inboxMessage;
  _reactions->Show(_inboxMessage);
  _reactions->SetDisplay(!message.Reactions.empty() && !message.IsDeleted);
  _pinnedContainer->SetDisplay(message.IsPinned() && !_look.IsListed);
  if (message.IsPinned()) {
    const auto name = message.PinnedBy->Name();
    // Somebody whose name is not known is told by their id instead.
    _pinnedByLabel->SetText(Strings::pinned_by, name.empty() ? message.PinnedBy->Id() : name);
  }
  EnableInClassList("message-cell--sending", message.Delivery == Delivery::Sending);
  _errorContainer->SetDisplay(message.Delivery == Delivery::Failed);
}

TranslationState UIMessageCell::GetTranslationState() const { return _message->GetTranslationState(); }
void UIMessageCell::ToggleTranslation() { _message->ToggleTranslation(); }
std::string UIMessageCell::TextToCopy() const { return _message->TextToCopy(); }

void UIMessageCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  // The timer and the fetch belong to the message that is leaving. Its content goes too, so that a
  // waiting cell does not keep films or pictures.
  _countdown.Close();
  _message->CancelPendingDecoratedLinksFetch();
  ClearAndDisposeChildren(*_additionalContent);
}

void UIMessageCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  // Content and reactions hold lambdas that ask for OnPress, so clearing it here silences them
  // too, without reaching into them.
  OnPress = nullptr;
  OnCellSizeUpdate = nullptr;
}

}  // namespace Vaziza::UI
