/*
 * Carries out what the user can do with conversations: pin, mute, delete and leave. Most of these
 * start a coroutine of their own and return at once, whereas DeleteConversations and
 * ChangeConversation are awaited by their caller. Where there is a question it comes first, then
 * the waiting sign goes up for the length of the request, and a toast tells the outcome. Pinning
 * and muting both go through ChangeConversation, each with just its own field set.
 */
#include "screens/inbox/ConversationActions.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/signals/FeedSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/inbox.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/calls/VoiceCallManager.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::Conversation;
using Inbox::IInboxManager;
using std::chrono::minutes;

namespace {

// Sent as a duration like the others, and also the mark by which MuteConversation picks its words.
// It can't be mistaken for a timed choice, the longest of which is 1440 minutes.
constexpr minutes Forever{99'999'999};

// Each button answers with its own time. An empty result means that none was chosen, which is not
// the same as zero minutes.
Task<std::optional<minutes>> AskForHowLong(Ref<Engine::VisualElement> origin) {
  return Ask<minutes>([origin](Answer<minutes> answer) -> Ref<UIView> {
    std::vector<UIActionSheet::Button> buttons;
    for (auto time : {minutes(15), minutes(60), minutes(8 * 60), minutes(24 * 60)}) {
      const auto title = Strings::mute_for_.Format(LocalizedValue::TimeSpan(time));
      buttons.push_back({.Title = title, .Action = answer.With(time)});
    }
    buttons.push_back({.Title = Strings::mute_forever, .Action = answer.With(Forever)});
    auto sheet = UIActionSheet::Instantiate(std::move(buttons));
    ScheduleCommand(OpenPopover{.View = sheet, .Origin = origin, .Config = PopupConfig::ActionSheet()});
    return sheet;
  });
}

}  // namespace

// The caller has to hold the result for as long as it waits, which is why it is kept in a local
// variable next to the request. Without a screen the Connection is empty, and the work goes on
// unseen.
Connection ShowWaiting() {
  const auto screen = Screen::Root();
  return screen ? ShowLoadingSoon(*screen) : Connection();
}

Task<> ChangeConversation(Ref<Conversation> conversation, Inbox::ConversationChange change) {
  const auto waiting = ShowWaiting();
  co_await Module::Get<IInboxManager>().UpdateConversationAsync(conversation, std::move(change));
}

void TellFailed() { Notify(Toast::Error(Strings::unknown_error)); }

void PinConversation(Ref<Conversation> conversation, bool pin) {
  Async::Run([conversation, pin]() -> Task<> {
    co_await ChangeConversation(conversation, {.Pin = pin});
    // The conversation itself tells whether the request took effect. If its pin is not as wished,
    // there is neither a toast nor a reload of the lists.
    if (conversation->IsPinned != pin) co_return;
    ScheduleCommand(ShowConfirmationToast{pin ? Strings::pinned_conversation : Strings::unpinned_conversation});
    Signal::Dispatch(Signals::InvalidateConversations{.ForceRefresh = true, .ShouldScrollToBeginning = pin});
  });
}

void MuteConversation(Ref<Conversation> conversation, bool mute, const Ref<Engine::VisualElement>& origin) {
  Async::Run([conversation, mute, origin]() -> Task<> {
    // Unmuting is sent as zero minutes. That is still a value and passes the check below, so only
    // an unanswered question ends here.
    const auto time = mute ? co_await AskForHowLong(origin) : minutes(0);
    if (!time) co_return;
    co_await ChangeConversation(conversation, {.Mute = *time});
    // A timed mute is told by its length, so 480 minutes show as that time span. Unmuting and
    // Forever replace the text with sentences of their own.
    std::string done = LocalizedValue::TimeSpan(*time).Value;
    if (!mute) done = Strings::notifications_unmuted;
    else if (time == Forever) done = Strings::notifications_muted;
    ScheduleCommand(ShowConfirmationToast{std::move(done)});
  });
}

void DeleteConversation(Ref<Conversation> conversation, bool ask) {
  Async::Run([conversation, ask]() -> Task<> {
    const UIGenericMenu::Configuration question{
        .Title = Strings::delete_this_conversation,
        .Icon = UIGenericMenu::IconType::Destructive,
        .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::delete_conversation},
                    UIGenericMenu::Button::Cancel()}};
    if (ask && !co_await UIGenericMenu::Confirm(question)) co_return;
    // Goes up after the answer, so that the time spent on the question doesn't show as waiting.
    const auto waiting = ShowWaiting();
    if (co_await Module::Get<IInboxManager>().DeleteConversationAsync(conversation->Id)) {
      ScheduleCommand(ShowConfirmationToast{Strings::deleted_conversation});
    } else {
      TellFailed();
    }
  });
}

// False comes only from a declined question. After a yes the result is true unless the request
// throws, and that exception goes to the caller, who also has to tell of success.
Task<bool> DeleteConversations(std::vector<std::string> ids, LocalizedString question) {
  const bool isSure = co_await UIGenericMenu::Confirm(
      {.Title = question.FormatPlural(double(ids.size())),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::delete_},
                   UIGenericMenu::Button::Cancel()}});
  if (!isSure) co_return false;
  const auto waiting = ShowWaiting();
  co_await Module::Get<IInboxManager>().BatchDeleteConversationsAsync(std::move(ids));
  co_return true;
}

// The role decides what is asked. A sole member gets the plain question, an owner gets a warning
// but may go, and the last admin who isn't the owner is stopped. An owner who is also the last
// admin counts as owner.
void LeaveConversation(Ref<Conversation> conversation, bool isInList) {
  Async::Run([conversation, isInList]() -> Task<> {
    const auto& self = User::Local();
    const bool isAlone = conversation->MemberIds.size() <= 1;  // there is nobody to take over
    const bool isOwner = !isAlone && conversation->IsOwner(self->Id);
    const bool isLastAdmin = !isAlone && conversation->IsLastAdmin(self->Id);
    UIGenericMenu::Configuration question{.Icon = UIGenericMenu::IconType::Destructive};
    if (isOwner || isLastAdmin) {
      question.Content = UILabel::PreLocalized(isOwner ? Strings::owner_leaving_group : Strings::only_admin_left);
    }
    if (isLastAdmin && !isOwner) {  // somebody has to take over first
      question.Title = Strings::promote_admin_to_leave;
      question.Buttons = {UIGenericMenu::Button::Cancel()};
      UIGenericMenu::Open(question);
      co_return;
    }
    question.Title = isInList ? Strings::leave_group : Strings::are_you_sure_wou_want_to_leave;
    question.Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                         .Text = isInList ? Strings::leave_group_and_delete_conversation : Strings::leave_group_chat},
                        UIGenericMenu::Button::Cancel()};
    if (!co_await UIGenericMenu::Confirm(question)) co_return;
    const auto waiting = ShowWaiting();
    auto* calls = Inbox::VoiceCallManager::Instance();
    const auto call = calls ? calls->CurrentCall() : nullptr;
    // Only a call in this very conversation is hung up; one elsewhere goes on. This happens before
    // the request, so the call is ended even if leaving then fails.
    if (call && call->ConversationId == conversation->Id) calls->HangUp(call->Id);
    if (co_await Module::Get<IInboxManager>().LeaveConversationAsync(conversation->Id)) {
      ScheduleCommand(ShowConfirmationToast{Strings::left_conversation});
    } else {
      TellFailed();
    }
  });
}

}  // namespace Vaziza::UI
