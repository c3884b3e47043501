/*
 * Asks whether to accept a message request, delete it or block its sender. BindConversation has to
 * come before the first press, since the handlers read the conversation it stores. Accepting runs
 * on the view, while declining is left to a free coroutine with its own reference to the
 * conversation.
 */
#include "screens/inbox/conversation/UIMessageRequestPrompt.h"

#include "core/Async.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/people/BlockPrompt.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::IInboxManager;

VIEW_CLASS(UIMessageRequestPrompt, UIView)

// What comes of it is heard by whoever shows the conversation.
void UIMessageRequestPrompt::Bind() {
  BindPress(*_acceptButton, [this] {
    RunAsync([this](Ref<AsyncContext>) -> Task<> {
      if (!co_await Module::Get<IInboxManager>().JoinConversationAsync(_conversation)) {
        TellFailed();
      }
    });
  });
  BindPress(*_deleteButton, [this] { Leave(false); });
  BindPress(*_blockButton, [this] { Leave(true); });
}

void UIMessageRequestPrompt::BindConversation(const Ref<Inbox::Conversation>& conversation) {
  _conversation = conversation;
  const auto partner = conversation->Partner();
  // Without a partner, the conversation's own From() takes the place of the name in both texts.
  const auto name = partner ? partner->ShownName() : conversation->From();
  _title->SetText(Strings::user_wants_to_send_you_a_message, name);
  _message->SetText(Strings::let_user_send_messages, name);
  _blockButton->SetDisplay(conversation->Type == Inbox::ConversationType::Direct);
  // front() of an empty list is undefined, so without members the picture stays as it was.
  if (!conversation->RecentMembers.empty()) _person->Load(conversation->RecentMembers.front());
}

static Task<> Decline(Ref<Inbox::Conversation> conversation) {
  if (!co_await Module::Get<IInboxManager>().LeaveConversationAsync(conversation->Id)) TellFailed();
}

// In wide windows the answer closes this view: what follows is not its work.
void UIMessageRequestPrompt::Leave(bool block) {
  const auto partner = _conversation->Partner();
  // Without a partner there is nobody to block, and the request is simply declined below.
  if (block && partner) {  // whoever would rather not, after all, keeps the request
    Async::Run([conversation = _conversation, partner]() -> Task<> {
      if (co_await AskToBlockUser(partner)) co_await Decline(conversation);
    });
    return;
  }
  const auto leaving = Async::Run([conversation = _conversation] { return Decline(conversation); });
  // The view only waits for work that Async::Run has already started, so closing the view ends the
  // waiting and not the request.
  RunAsync([leaving](Ref<AsyncContext>) { return AsyncContext::Wait(leaving); });
}

}  // namespace Vaziza::UI
