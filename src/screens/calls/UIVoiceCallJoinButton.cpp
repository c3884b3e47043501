/*
 * Shows whether a conversation has a running call and hands presses on to OnPress, at once or
 * after the rules of calls. Show and each change of the active call lead to Update, which works
 * out the whole look afresh, so no state of the call is kept here.
 */
#include "screens/calls/UIVoiceCallJoinButton.h"

#include "l10n/strings/screens/calls.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/calls/CallOpener.h"
#include "social/inbox/Conversation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;

VIEW_CLASS(UIVoiceCallJoinButton, UIView)

void UIVoiceCallJoinButton::Bind() {
  BindPress(*this, [this] {
    const bool isRunning = _conversation && !_conversation->ActiveVoiceCallId.empty();
    if (isRunning) OnPress();  // whoever joins reads them there
    else AfterCallRules([this, self = Share()] { OnPress(); });
  });
  _listening = Signal::AddListener<Signals::ActiveVoiceCallChanged>([this](auto&) { Update(); });
}

void UIVoiceCallJoinButton::OnDispose() { _listening.Close(); }

void UIVoiceCallJoinButton::Show(const Ref<Inbox::Conversation>& conversation) {
  _conversation = conversation;
  Update();
}

void UIVoiceCallJoinButton::Update() {
  const auto* calls = VoiceCallManager::Instance();
  const auto callId = _conversation ? _conversation->ActiveVoiceCallId : "";
  // Being in some other call isn't enough: the title then still offers to join this one.
  const bool isJoined = calls && calls->CurrentCall() && calls->CurrentCall()->Id == callId;
  SetDisplay(calls && calls->IsAvailable());
  EnableInClassList("call-button--running", !callId.empty());
  // Depends on any call of the user, whichever conversation it belongs to.
  EnableInClassList("call-button--beside-face", calls && calls->CurrentCall());
  _titleLabel->SetDisplay(!callId.empty());
  _titleLabel->SetText(isJoined ? Strings::joined : Strings::join);
}

}  // namespace Vaziza::UI
