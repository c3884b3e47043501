/*
 * Draws one conversation in a list and handles what can be done with it there: open it, join its
 * call, wave to a new contact, or long-press for more actions. BindConversation stores the
 * conversation and redraws all parts from it. Between bindings, signals and a timer refresh single
 * parts while the cell is displayed, each through its own Show method. Presses read the stored
 * conversation at that moment, so handlers bound once serve whichever conversation the cell shows.
 * Naming and faces are static, so they work without a cell.
 */
#include "screens/inbox/UIConversationCell.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "l10n/strings/screens/inbox.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "screens/inbox/conversation/UIMiniStreakInfo.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

using Inbox::ConversationType;

VIEW_CLASS(UIConversationCell, UIRecyclableCell)
VIEW_CLASS(UIConversationSkeletonCell, UIRecyclableCell)

static void ShowActions(const Ref<Inbox::Conversation>& conversation, const Ref<Engine::VisualElement>& origin) {
  // Read once, when the sheet opens, so each action does what its title said even if the
  // conversation changes while the sheet is up.
  const bool isPinned = conversation->IsPinned, isMuted = conversation->IsMuted;
  UIActionSheet::Category regular, destructive;
  // Pinning is offered only where the user has joined, and not for the crew's conversation.
  if (conversation->Type != ConversationType::Crew && conversation->IsJoined) {
    regular.Buttons.push_back({.Icon = "icon-pin-unfilled", .Title = isPinned ? Strings::unpin : Strings::pin,
                               .Action = [=] { PinConversation(conversation, !isPinned); }});
  }
  regular.Buttons.push_back({.Icon = isMuted ? "icon-notifications" : "icon-notifications-muted",
                             .Title = isMuted ? Strings::unmute_speaker : Strings::mute_speaker,
                             .Action = [=] { MuteConversation(conversation, !isMuted, origin); }});
  // A direct conversation can be deleted and a group left. Other types get neither, and their
  // second category is then left out below.
  if (conversation->Type == ConversationType::Direct) {
    destructive.Buttons.push_back({.Icon = "icon-delete", .Title = Strings::delete_,
                                   .Type = UIActionSheet::ButtonType::Destructive,
                                   .Action = [=] { DeleteConversation(conversation, false); }});
  } else if (conversation->Type == ConversationType::Group) {
    destructive.Buttons.push_back({.Icon = "icon-leave", .Title = Strings::leave_group,
                                   .Type = UIActionSheet::ButtonType::Destructive,
                                   .Action = [=] { LeaveConversation(conversation, true); }});
  }
  std::vector categories{std::move(regular)};
  if (!destructive.Buttons.empty()) categories.push_back(std::move(destructive));
  ScheduleCommand(OpenActionSheetPopup{.Configuration = {.Categories = std::move(categories)}, .Origin = origin});
}

void UIConversationCell::Bind() {
  BindPress(*this, [this] { if (OnPress) OnPress(_conversation); },
            {.onLongPress = [this] { ShowActions(_conversation, Share()); }, .effect = PressEffect::Highlight});
  BindPress(*_joinCallButton, [this] {
    ScheduleCommand(RouteToVoiceCall{.CallId = _conversation->ActiveVoiceCallId, .ConversationId = _conversation->Id});
  });
  BindPress(*_waveButton, [this] { Wave(); });
  _thumbnail->SetUserClickListener([this](auto& user) { if (OnUserPress) OnUserPress(user); });
  _thumbnail->SetCrewClickListener([this](auto& crew) { if (OnCrewPress) OnCrewPress(crew); });
  _dotLabel->SetPrelocalizedText("·");
  _waveButton->Add(UILabel::EmojiPrelocalized("👋"));
}

void UIConversationCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  // Signals can arrive before a conversation is bound, hence the check here and in the handler for
  // renamed users.
  ListenWhileDisplayed<Signals::ActiveVoiceCallChanged>([this](auto&) {
    if (_conversation) ShowCall();
  });
  ListenWhileDisplayed<Signals::ActiveConversationChanged>([this](auto&) {
    Schedule([this] { ShowWhetherOpen(); }).Keep();  // once its page has gone, or lies below another one
  });
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    if (_conversation && IsRenamed(*_conversation, update)) ShowNames();
  });
  constexpr double minute = 60;
  // Without this the time since the last message would stand still until the next binding.
  // ShowTime copes with a cell that has no conversation.
  WhileDisplayed(Schedule([this] { ShowTime(); }, {.every = minute}));
  // The cell doesn't hear the signals above while it isn't displayed, so it catches up on whether
  // the conversation is open.
  ShowWhetherOpen();
}

void UIConversationCell::BindConversation(const Ref<Inbox::Conversation>& conversation, bool isSelected) {
  _conversation = conversation;
  _toggle->SetVisible(conversation->Type == ConversationType::Direct);
  _toggle->SetCheckedPseudoState(isSelected);
  _pinnedIcon->SetDisplay(conversation->IsPinned);
  _mutedIcon->SetDisplay(conversation->IsMuted);
  _groupChatIcon->SetDisplay(conversation->Type == ConversationType::Group);
  // Has to come before ShowLastMessage, which looks at whether the username is displayed to decide
  // about the dot.
  ShowNames();
  ShowLastMessage();
  const bool isUnread = conversation->UnreadCount > 0;
  _unreadBadge->SetDisplay(isUnread);
  EnableInClassList("conversation-cell--unread", isUnread);
  EnableInClassList("conversation-cell--alert", conversation->IsPinnedAlert());
  _streakInfo->Setup(conversation);
  ShowCall();
  ShowWhetherOpen();
}

void UIConversationCell::ShowWhetherOpen() {
  // Without a conversation the class is taken off.
  EnableInClassList("conversation-cell--open", _conversation && UIConversation::IsOpen(*_conversation));
}

void UIConversationCell::ShowNames() {
  const auto partner = _conversation->Partner();
  // A conversation with a partner shows that person's name, badge and handle. Any other has just a
  // title, and the handle left from an earlier binding is hidden below.
  if (partner) {
    SetNameWithBadgeText(*_fromDisplayNameLabel, partner->ShownName(), partner->NameBadge());
    _fromUsernameLabel->SetPrelocalizedText(partner->Handle());
  } else {
    _fromDisplayNameLabel->SetEmojiPrelocalizedText(TitleOf(*_conversation));
  }
  _fromUsernameLabel->SetDisplay(partner != nullptr);
  LoadFaces(*_thumbnail, *_conversation);
}

// Groups tell of the others who are in them. Where all have left, there is only the user.
static bool IsAloneIn(const Inbox::Conversation& conversation) {
  // The local user is part of the test, so callers can use User::Local() without checking it
  // again.
  return conversation.Type == ConversationType::Group && conversation.RecentMembers.empty() && User::Local();
}

void UIConversationCell::LoadFaces(UIUserThumbnail& thumbnail, const Inbox::Conversation& conversation) {
  // The order matters: a crew conversation whose crew isn't there falls through to its recent
  // members. The last branch clears the thumbnail, so a reused cell doesn't keep the faces of the
  // conversation before.
  if (conversation.Type == ConversationType::Crew && conversation.Crew) thumbnail.Load(conversation.Crew);
  else if (!conversation.RecentMembers.empty()) thumbnail.Load(conversation.RecentMembers);
  else if (IsAloneIn(conversation)) thumbnail.Load(User::Local());
  else thumbnail.Unload();
}

// Takes the conversation's own title first. A group without one that everybody else has left bears
// the user's own name, and what remains is called unknown.
std::string UIConversationCell::TitleOf(const Inbox::Conversation& conversation) {
  auto title = conversation.From();
  if (!title.empty()) return title;
  return IsAloneIn(conversation) ? User::Local()->ShownName() : std::string(Strings::unknown);
}

// People are named by what others know of them, which may be news.
bool UIConversationCell::IsRenamed(const Inbox::Conversation& conversation, const Signals::UserUpdated& update) {
  using enum UserProperty;
  // Both must hold: the update touches what goes into a shown name, and the user is among the
  // recent members. Other updates cost no redraw.
  return Has(update.Properties, Name | DisplayName | Badge) &&
         std::ranges::count(conversation.RecentMembers, update.User) > 0;
}

void UIConversationCell::ShowLastMessage() {
  const auto& message = _conversation->LastMessage;
  _timeLabel->SetDisplay(message && !_conversation->IsPinnedAlert());
  // The dot stands between username and time, so it needs both. A group has no username displayed
  // and therefore no dot, even when its time is shown.
  _dotLabel->SetDisplay(_timeLabel->IsDisplayed() && _fromUsernameLabel->IsDisplayed());
  const bool isContact = message && message->Type == Inbox::MessageType::ContactFound && !message->Contacts.empty();
  _waveButton->SetDisplay(isContact);
  // Wave disables the button, and a reused cell would otherwise keep it so for the next contact.
  _waveButton->SetEnabled(true);
  if (!message) {
    // An earlier binding may have hidden the label because its sender had no name, so it is made
    // visible again for this notice.
    _previewLabel->SetVisible(true);
    return _previewLabel->SetText(Strings::content_is_no_longer_available);
  }
  ShowTime();
  // While the sender's name is empty the preview stays hidden.
  _previewLabel->SetVisible(!message->Sender.Name().empty());
  const bool isByAdmin = message->Sender.Find() && message->Sender.Find()->IsAdmin();
  auto text = message->Preview(_conversation->IsGroup());
  if (message->Type == Inbox::MessageType::ConversationUpdated && !text.empty()) {  // who has come or gone
    text = Strings::user_sent_a_message.Format(message->Sender.Name(), text);
  }
  _previewLabel->SetEmojiPrelocalizedText(text, {.isByAdmin = isByAdmin});
}

void UIConversationCell::ShowTime() {
  const auto message = _conversation ? _conversation->LastMessage : nullptr;
  // The timer can call this without a conversation, and a conversation can be without messages;
  // the label is then left as it is.
  if (message) _timeLabel->SetPrelocalizedText(LocalizedValue::TimeAgo(message->Received, true));
}

void UIConversationCell::ShowCall() {
  const bool hasCall = !_conversation->ActiveVoiceCallId.empty();
  _joinCallButton->SetDisplay(hasCall);
  EnableInClassList("conversation-cell--call", hasCall);
  const auto* calls = Inbox::VoiceCallManager::Instance();
  // There may be no call manager and no current call; in both cases the button offers to join.
  const bool isJoined = calls && calls->CurrentCall() && calls->CurrentCall()->Id == _conversation->ActiveVoiceCallId;
  _joinCallButtonLabel->SetText(isJoined ? Strings::joined : Strings::join);
  // The trade badge gives way to a call, so the two are not shown together.
  _tradeBadge->SetDisplay(_conversation->HasActiveTrade && !hasCall);
}

void UIConversationCell::Wave() {
  // Disabled at once, so a second tap doesn't send another wave. ShowLastMessage enables it again
  // at the next binding.
  _waveButton->SetEnabled(false);
  Module::Get<Inbox::Outbox>().SendText(_conversation, "👋");
  Analytics::Log(Analytics::ContactWaved());
}

void UIConversationCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  // Stops a fetch begun for the old preview, which could otherwise finish when the label already
  // shows another conversation.
  _previewLabel->CancelPendingDecoratedLinksFetch();
  _thumbnail->Unload();
}

void UIConversationCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnPress = nullptr;
  OnUserPress = nullptr;
  OnCrewPress = nullptr;
}

}  // namespace Vaziza::UI
