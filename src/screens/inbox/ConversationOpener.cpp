/*
 * Finds a conversation by its people, its id or its crew and puts its page on the screen. Every
 * way in ends in Place, which picks the spot from the parent view it is given. The lookups take
 * time, so the asking view is held weakly meanwhile and may be gone when the page is ready, which
 * then opens fullscreen.
 */
#include "screens/inbox/ConversationOpener.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "l10n/strings/screens/inbox.h"
#include "net/AskAgain.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UISplitController.h"

namespace Vaziza::UI {

using Inbox::IInboxManager;

namespace {

// A split controller goes before a navigation controller. With no parent, or with neither of them
// around it, the page opens fullscreen.
void Place(const Ref<UIConversation>& page, const Engine::VisualElement* parentView) {
  auto* split = parentView ? UISplitController::Get(*parentView) : nullptr;
  auto* controller = parentView ? UINavigationController::Get(parentView) : nullptr;
  if (split) split->OpenDetailView(page, *parentView, true);
  else if (controller) controller->Push(page);
  else ScheduleCommand(OpenFullscreen{.View = page});
}

void TellThereIsNone() { Notify(Toast::Error(Strings::content_is_no_longer_available)); }

}  // namespace

void ConversationOpener::Open(const Ref<Inbox::Conversation>& conversation, const Engine::VisualElement* parentView) {
  Place(UIConversation::Instantiate({.Conversation = conversation}), parentView);
}

void ConversationOpener::OpenWith(UIView& view, Users receivers, Options options) {
  // With nobody to write to, nothing starts, and OnFinished isn't called either.
  if (receivers.empty()) return;
  // An empty parent is how Popup gets its way, since Place then finds no controller.
  const auto parentView = options.Popup ? nullptr : std::static_pointer_cast<UIView>(view.Share());
  // This lambda is not a coroutine itself: OpenWithAsync takes its arguments by value, so they
  // last through the wait independently of the captures.
  view.RunAsync([parent = Weak<UIView>(parentView), receivers = std::move(receivers),
                 message = std::move(options.InitialMessage), returns = options.ReturnsToInbox](Ref<AsyncContext>) {
    return OpenWithAsync(receivers, message, parent, returns);
  }, {.disable = options.Disable, .callback = std::move(options.OnFinished)});
}

Task<> ConversationOpener::OpenWithAsync(Users receivers, std::string initialMessage, Weak<UIView> parentView,
                                         bool returnsToInbox) {
  std::vector<std::string> ids;
  for (auto& user : receivers) ids.push_back(user->Id);
  auto conversation = co_await Module::Get<IInboxManager>().FindConversationAsync(std::move(ids));
  // Locked only after the wait, as a Ref taken earlier would keep a closed view alive until the
  // answer.
  const auto parent = parentView.lock();
  Place(UIConversation::Instantiate({.Conversation = std::move(conversation), .Receivers = std::move(receivers),
                                     .InitialMessage = std::move(initialMessage),
                                     .ReturnsToInbox = returnsToInbox}),
        parent.get());
}

// The id goes before the name if both are given. Without either, or if no user is found, nothing
// opens and no message appears. The empty parent makes the page fullscreen.
Task<> ConversationOpener::OpenWithUser(RouteToConversationWithUser who) {
  if (who.UserId.empty() && who.UserName.empty()) co_return;
  auto& users = *UserManager::Instance();
  Ref<User> user;
  if (who.UserId.empty()) user = co_await users.GetUserByNameAsync(who.UserName);
  else user = (co_await users.GetUserProfileAsync(who.UserId))->UserStatus.User;
  if (user) co_await OpenWithAsync({user}, who.InitialMessage, {});
}

Task<> ConversationOpener::OpenById(std::string conversationId) {
  const auto conversation = co_await AskAgain([conversationId] {  // whoever came by a link can't press it again
    return Module::Get<IInboxManager>().GetConversationAsync(conversationId);
  });
  if (conversation) Open(conversation);
  else TellThereIsNone();
}

// A parent that closed during the lookup gives a null pointer here, which Open accepts.
Task<> ConversationOpener::OpenCrewConversation(std::string crewId, Weak<UIView> parentView) {
  const auto conversation = co_await Module::Get<IInboxManager>().FindCrewConversationAsync(std::move(crewId));
  const auto parent = parentView.lock();
  if (conversation) Open(conversation, parent.get());
  else TellThereIsNone();
}

}  // namespace Vaziza::UI
