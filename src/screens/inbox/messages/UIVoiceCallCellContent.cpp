/*
 * Tells on a card whether a call is going on or has ended, with a line about who is in it or how
 * long it lasted. Until the call is loaded, the conversation's active call id decides; afterwards
 * the fetched call does, replaced by each newer one that a signal brings. Update draws all of it
 * from the current state, so it can run after any change and on a repeating timer while the view
 * is displayed.
 */
#include "screens/inbox/messages/UIVoiceCallCellContent.h"

#include "core/Log.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/inbox/messages/MessageContent.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Message.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;
using Inbox::VoiceCallState;

VIEW_CLASS(UIVoiceCallCellContent, UIView)

namespace {

std::string TellWhoIsHere(const std::vector<Ref<User>>& users) {
  if (users.empty()) return "";
  const auto first = users.front()->Name;
  if (users.size() == 1) return Strings::user_is_here.Format(first);
  // Names the first user and counts the others: with four users the plural is formed for 3.
  return Strings::users_are_here.Format(Strings::group_chat_display_name.FormatPlural(double(users.size() - 1), first));
}

std::chrono::seconds Between(Clock::Utc begin, Clock::Utc end) {
  // Clocks may disagree, so a beginning that lies after the end gives 0 and not a negative length.
  return std::max(std::chrono::duration_cast<std::chrono::seconds>(end - begin), std::chrono::seconds(0));
}

}  // namespace

void UIVoiceCallCellContent::Show(const Inbox::Message& message, Ref<Inbox::Conversation> conversation) {
  _callId = message.CallId;
  _conversation = std::move(conversation);
  Update();
  const auto* calls = VoiceCallManager::Instance();
  if (_callId.empty() || !calls || !calls->IsAvailable()) return;
  // Listening starts before the fetch, so a change that happens while it runs is not missed.
  _following = Signal::AddListener<Signals::VoiceCallUpdated>([this](auto& signal) {
    if (signal.Call->Id != _callId) return;
    _call = signal.Call;
    Update();
  });
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    try {
      auto call = co_await Module::Get<VoiceCallManager>().Fetch(_callId);
      // A call that a signal brought in the meantime is newer than the fetched one and stays.
      if (!_call) _call = std::move(call);
    } catch (const OperationCancelled&) {
      throw;
    } catch (const Error& error) {  // no more is told than that there was one
      Log::Warning("The call {} can't be shown: {}", _callId, error.Message());
    }
    if (!IsDisposed()) Update();
  }, {.modal = false, .disable = false});
}

void UIVoiceCallCellContent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Update(); }, {.delay = 0.5, .every = 0.5}));
}

bool UIVoiceCallCellContent::HasEnded() const {
  // While the call is not loaded, it counts as live only if the conversation names it as its
  // active one. Without a conversation or an id it has ended.
  return _call ? _call->HasEnded() : !_conversation || _callId.empty() || _conversation->ActiveVoiceCallId != _callId;
}

void UIVoiceCallCellContent::Update() {
  const bool isLive = !HasEnded();
  _card->ShowThing(isLive ? "icon-call" : "icon-call-end", isLive);
  _card->SetTexts(isLive ? Strings::ongoing_call : Strings::call_ended, About());
}

std::string UIVoiceCallCellContent::About() const {
  if (!_call) return "";
  switch (Module::Get<VoiceCallManager>().StateOf(*_call)) {
    case VoiceCallState::Disabled: return "";
    case VoiceCallState::NotJoined: return TellWhoIsHere(_call->Participants);
    case VoiceCallState::Joined: {
      // Measured against the present at each update, so the shown time runs on with the timer.
      const auto length = Between(_call->CreatedAt, Clock::Current().UtcNow());
      return LocalizedValue::HoursMinutesSeconds(int32_t(length.count()));
    }
    case VoiceCallState::Ended: return LocalizedValue::TimeSpan(Between(_call->CreatedAt, *_call->EndedAt));
  }
  return "";
}

}  // namespace Vaziza::UI
