/*
 * Takes what is typed in the input and hands it to the owner through OnSend or OnEdit, trimmed and
 * with its links unpacked. The mode decides which of the two gets it, and whether the text is also
 * kept as the draft under _draftKey. During a correction that draft is left alone, so that it can
 * come back when the correction ends. Starting a mode ends the one before it. Typing raises a flag
 * that is reported only when it changes and falls again by timer, on sending or when the view is
 * no longer displayed.
 */
#include "screens/inbox/messages/UIMessageComposer.h"

#include "core/RichText.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "screens/chat/UITextCommands.h"
#include "screens/chat/UIUserSuggestions.h"
#include "screens/safety/Settings.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/Settings.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMessageComposer, UIView)

void UIMessageComposer::Bind() {
  _editContainer->SetDisplay(false);
  _conversationInput->ShowPlaceholderOnEmptyFocus = true;
  _conversationInput->RegisterCallback<Engine::StringChangeEvent>([this] { OnTyped(); }).Keep();
  _conversationInput->RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { Adjust(); }).Keep();
  _conversationInput->SendOnReturn([this] { Send(); });
  _conversationInput->RegisterCallback<Engine::FocusInEvent>([this](auto&) { if (OnFocus) OnFocus(); }).Keep();
  BindPress(*_sendButton, [this] { Send(); });
  BindPress(*_cancelEditButton, [this] { StopMessageActionModes(); });
  BindPress(*_drawerButton, [this] { if (OnDrawer) OnDrawer(); });
  BindPress(*_trustAndSafetyOverlayButton, [this] { ShowRules(false); }, {.effect = PressEffect::NONE});
  // OnTyped starts this timer with every change that leaves text, and SetTyping stops it as soon
  // as the indicator goes off by another way.
  _typingEnd.OnReady = [this] { SetTyping(false); };
  _textCommands = Instantiate<UITextCommands>();
  _textCommands->Attach(*_conversationInput);
  _userSuggestions = Instantiate<UIUserSuggestions>();
  _userSuggestions->Attach(*_conversationInput);
}

void UIMessageComposer::OnDispose() {
  UIView::OnDispose();
  _textCommands->Dispose();
  _userSuggestions->Dispose();
}

void UIMessageComposer::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The timer calls back into this view, so it is stopped along with the owner's callbacks.
  _typingEnd.Stop();
  OnSend = nullptr;
  OnEdit = nullptr;
  OnAnswering = nullptr;
  OnFocus = nullptr;
  OnDrawer = nullptr;
}

void UIMessageComposer::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _trustAndSafetyOverlayButton->SetDisplay(!Settings::ShownSafetyPopupInInbox.Get());
  Adjust();
}

void UIMessageComposer::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  SetTyping(false);  // nobody writes where nobody is
}

void UIMessageComposer::SetConversation(Ref<Inbox::Conversation> conversation, const std::string& draftKey) {
  if (conversation && !_conversation) {  // before that, anybody can be named
    // The member list is read from the conversation whenever it is asked for, not copied here, so
    // people who join later can be suggested too.
    _userSuggestions->Attach(*_conversationInput, {.AmongUserIds = [conversation] { return conversation->MemberIds; }});
  }
  _conversation = std::move(conversation);
  // The new key must be in place before ShowDraft, which reads by it. With the same key nothing
  // else happens and the text stays. Otherwise an empty input takes up the draft of the new place,
  // while typed text moves: going from "a" to "b" with "hi" typed leaves "a" empty and "b" holding
  // "hi".
  const auto before = std::exchange(_draftKey, draftKey);
  if (before == draftKey) return;
  if (Text().empty()) return ShowDraft();
  Settings::SetDraft(before, "");  // what one is writing goes on there, in place of an old draft
  Settings::SetDraft(draftKey, Text());
}

// --- The text

const std::string& UIMessageComposer::Text() const { return _conversationInput->Value(); }

void UIMessageComposer::SetText(std::string text) {
  // Without notification OnTyped does not run, so text put in by code does not tell the others
  // that somebody is typing. What OnTyped would do besides, keeping the draft and fitting the
  // height, is therefore done here.
  _conversationInput->SetValueWithoutNotify(std::move(text));
  _userSuggestions->HideUserSuggestions();
  if (_mode != MessageMode::Edit) Settings::SetDraft(_draftKey, Text());
  Adjust();
}

void UIMessageComposer::ShowDraft() {
  const auto draft = Settings::Draft(_draftKey);
  // A correction is not overwritten by the draft. Equal text is left as it is, which also keeps
  // open suggestions from being hidden by SetText.
  if (_mode != MessageMode::Edit && draft != Text()) SetText(draft);
}

void UIMessageComposer::OnTyped() {
  if (_mode != MessageMode::Edit) Settings::SetDraft(_draftKey, Text());
  Adjust();
  // Emptying the input does not count as typing. An indicator that is already on is left to the
  // timer.
  if (Text().empty()) return;
  SetTyping(true);
  _typingEnd.Start();
}

void UIMessageComposer::Adjust() {
  // Spaces and line breaks do not count as text, just as Send does not send them alone.
  EnableInClassList("conversation--has-text", !Trim(Text()).empty());
  const auto padding = _conversationInput->ResolvedStyle().Padding();
  const float height = _conversationInput->MeasureTextHeight();
  // The style's height includes the padding: text of 40 with 8 above and 8 below gives 56. A
  // measured height of 0 is ignored, and a later geometry change measures again.
  if (height > 0) _conversationInput->Style().SetHeight(height + padding.top + padding.bottom);
}

void UIMessageComposer::FocusInput() {
  Schedule([this] { _conversationInput->Focus(); }).Keep();
}

void UIMessageComposer::SetTyping(bool isTyping) {
  if (!isTyping) _typingEnd.Stop();
  // Without a conversation this returns before the flag is touched, so the flag does not claim a
  // report that was not made. With one, ten keystrokes in a row make a single report, since only
  // the first changes the flag.
  if (!_conversation || std::exchange(_isTyping, isTyping) == isTyping) return;
  Module::Get<Inbox::IInboxManager>().UpdateTypingIndicator(*_conversation, isTyping);
}

void UIMessageComposer::Send() {
  // Until the rules have been shown, the popup opens in place of sending. The text stays in the
  // input, and the popup's callback calls Send again.
  if (!Settings::ShownSafetyPopupInInbox.Get()) return ShowRules(true);
  std::string text(Trim(RichTextUtils::UnpackLinks(Text())));
  SetTyping(false);  // the others see what was sent; the next one is announced again
  if (_mode == MessageMode::Edit) {
    // Kept here because ending the mode clears _activeMessage and puts the old draft into the
    // input. The new text was copied out above for the same reason.
    const auto message = _activeMessage;
    StopMessageActionModes();
    // Both sides are unpacked and trimmed alike, so a correction that changes nothing but outer
    // spaces is dropped. An emptied one does count as a change and goes out as empty text.
    if (text != Trim(RichTextUtils::UnpackLinks(message->Content)) && OnEdit) OnEdit(message, std::move(text));
    return;
  }
  // This clears the draft as well, but a reply that was begun stays open.
  if (text.empty()) return SetText("");  // line breaks alone are nothing to send
  auto answered = _mode == MessageMode::Reply ? _activeMessage : nullptr;
  StopMessageActionModes();
  // The mode is Regular by now, so this empties the stored draft too. It happens before OnSend, so
  // anything the handler puts into the input remains.
  SetText("");
  if (OnSend) OnSend(std::move(text), std::move(answered));
}

void UIMessageComposer::AddText(const std::string& text) {
  // Text that already occurs anywhere in the input is not added again. Otherwise "hi" and "you"
  // become "hi you".
  if (Text().find(text) != std::string::npos) return;
  SetText(Text().empty() ? text : Text() + " " + text);
}

// --- Answers and corrections

std::string UIMessageComposer::EditKey(const Inbox::Message& message) { return "edit " + message.Id; }

void UIMessageComposer::StartReply(const Ref<Inbox::Message>& message) {
  StartMode(MessageMode::Reply, message);
  const auto& sender = message->Sender.Find();
  _editLabel->SetEmojiPrelocalizedText(
      Strings::replying_to_user.Format(sender ? sender->ShownName() : ""));
}

void UIMessageComposer::StartEdit(const Ref<Inbox::Message>& message) {
  // The mode must be Edit before SetText below, or the correction would replace the draft of the
  // unsent message.
  StartMode(MessageMode::Edit, message);
  _editLabel->SetText(Strings::editing_message);
  // A correction that did not arrive is gone on with.
  const auto place = EditKey(*message), draft = Settings::Draft(place);
  // The kept correction is used up here, so one that is then cancelled does not turn up again at
  // the next edit.
  Settings::SetDraft(place, "");
  SetText(draft.empty() ? RichTextUtils::UnpackLinks(message->Content) : draft);
}

void UIMessageComposer::StopEdit(const std::string& messageId) {
  // Only a correction ends this way; a reply to the same message goes on.
  if (IsEditing() && _activeMessage->Id == messageId) StopMessageActionModes();
}

void UIMessageComposer::StartMode(MessageMode mode, const Ref<Inbox::Message>& message) {
  // Going from a correction to a reply first brings the draft back, so the reply does not begin
  // with the corrected text. OnAnswering then hears an empty id before the new one.
  StopMessageActionModes();
  _mode = mode;
  _activeMessage = message;
  _editContainer->SetDisplay(true);
  EnableInClassList("conversation--edit-mode", mode == MessageMode::Edit);
  EnableInClassList("conversation--reply-mode", mode == MessageMode::Reply);
  if (OnAnswering) OnAnswering(mode == MessageMode::Reply ? message->Id : "");
  FocusInput();
}

// What was written before a correction comes back.
void UIMessageComposer::StopMessageActionModes() {
  const auto mode = std::exchange(_mode, MessageMode::Regular);
  // Send and StartMode call this whatever the mode is. In Regular it must leave the text alone and
  // not call OnAnswering.
  if (mode == MessageMode::Regular) return;
  _activeMessage = nullptr;
  _editContainer->SetDisplay(false);
  RemoveFromClassList("conversation--edit-mode");
  RemoveFromClassList("conversation--reply-mode");
  // Only a correction had replaced the text. A reply is written into the ordinary draft and stays
  // in the input.
  if (mode == MessageMode::Edit) SetText(Settings::Draft(_draftKey));
  if (OnAnswering) OnAnswering("");
}

void UIMessageComposer::ShowDrawerOpen(bool isOpen) { _drawerButtonImage->SetCheckedPseudoState(isOpen); }

// --- Before the first message

void UIMessageComposer::ShowRules(bool isSending) {
  UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::Inbox(), WhileThere(*this, [this, isSending] {
    _trustAndSafetyOverlayButton->SetDisplay(false);
    FocusInput();
    // When Send led here, the message goes out without a second press.
    if (isSending) Send();
  }));
}

}  // namespace Vaziza::UI
