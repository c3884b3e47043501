/*
 * Leads the user into voice calls and asks what has to be asked around them. OpenVoiceCall finds
 * or creates the call, brings its conversation up behind it and then opens the sheet.
 * AfterCallRules puts the safety rules before the first call. When the user goes to another room,
 * AskCallToComeAlong finds out whether the others are invited. Rules and question both listen for
 * updates of the call, so they do not outlast their reason.
 */
#include "screens/calls/CallOpener.h"

#include "commands/People.h"
#include "l10n/strings/screens/calls.h"
#include "net/InBackground.h"
#include "rooms/calls/VoiceCallManager.h"
#include "screens/calls/UIVoiceCallSheet.h"
#include "screens/inbox/conversation/UIConversation.h"
#include "screens/safety/Settings.h"
#include "screens/safety/UITrustAndSafetyPopup.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "ui/IGame.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/Ask.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::VoiceCallManager;

namespace {

// Whoever talks has the conversation at hand: it lies behind the call. Whoever furnishes goes back to the room.
Task<> ShowConversation(std::string id) {
  const auto conversation = co_await Module::Get<Inbox::IInboxManager>().GetConversationAsync(std::move(id));
  auto* game = IGame::Instance;
  auto* screen = dynamic_cast<Engine::VisualElement*>(game);
  // Without a conversation or a screen there is nothing to show, and an open editor is not
  // disturbed.
  if (!conversation || !screen || game->IsEditorOpen()) co_return;
  const bool isOpen = GetFirstInHierarchy(*screen, [&](auto& element) {
    auto* page = dynamic_cast<UIConversation*>(&element);
    return page && page->IsDisplayed() && page->Conversation() == conversation;
  }) != nullptr;
  // Opening it again would reset the pages for nothing.
  if (isOpen) co_return;
  constexpr int soon = 100;  // milliseconds, after which the screen is what it was told to be
  game->OpenInInbox(nullptr);
  co_await Async::Delay(soon);
  // The game is looked up again, as it may have gone during the wait.
  if (auto controller = IGame::Instance ? IGame::Instance->CurrentTopNavigationController() : nullptr) {
    controller->Reset();
    co_await Async::Delay(soon);
  }
  // Comes last, so that the conversation opens on the inbox after its pages were reset.
  Signal::Dispatch(Signals::RequestOpenConversation{conversation});
}

}  // namespace

void OpenVoiceCall(RouteToVoiceCall route) {
  static std::set<std::string> s_awaited;  // calls and conversations: whoever has to wait presses again
  std::set ids{route.CallId, route.ConversationId};
  // Many routes lack one of the ids. An empty one left in the set would make unrelated calls block
  // each other.
  ids.erase("");
  if (std::ranges::any_of(ids, [](auto& id) { return s_awaited.contains(id); })) return;
  s_awaited.insert(ids.begin(), ids.end());
  Async::Run([route, ids]() mutable -> Task<> {
    // Takes the marks away however the task ends, be it an early return or an error. It refers to
    // ids and does not copy them, so an id added further down is released too.
    const Connection end([&ids] {
      for (auto& id : ids) s_awaited.erase(id);
    });
    auto& calls = *VoiceCallManager::Instance();
    if (!calls.IsAvailable() || (route.CallId.empty() && route.ConversationId.empty())) co_return;
    auto call = calls.CurrentCall();  // whoever is in it can hang up, even if the servers say nothing
    if (!call || call->Id != route.CallId) {
      const auto pages = IGame::Instance ? IGame::Instance->CurrentTopNavigationController() : nullptr;
      const auto page = pages ? pages->TopView() : nullptr;  // the question whether to leave another call lies over it
      // The loading sign lasts until the end of this block, thus just as long as the call is being
      // fetched or created.
      const auto waiting = page ? ShowLoadingSoon(*page) : Connection();
      call = co_await (route.CallId.empty() ? calls.Create(route.ConversationId) : calls.Fetch(route.CallId));
    }
    if (call->HasEnded()) co_return;
    // A call made from conversation "c" may get the id "9", which was not marked yet. If another
    // press has marked "9" meanwhile, that one opens the sheet and this one stops. It does so
    // before "9" joins ids, or the mark of the other would be erased at the end.
    if (!ids.contains(call->Id) && !s_awaited.insert(call->Id).second) co_return;  // asked for by its id meanwhile
    ids.insert(call->Id);
    // The conversation is only the background: the result is not looked at, and the sheet opens
    // either way.
    if (!call->ConversationId.empty()) co_await InBackground("OpenVoiceCall", ShowConversation(call->ConversationId));
    UIVoiceCallSheet::Open(call);
  });
}

// Goes on at once if the rules were shown before; otherwise the popup gets goOn, and the rest
// waits for it.
void AfterCallRules(std::function<void()> goOn, const std::string& callId) {
  if (Settings::ShownSafetyPopupForVoiceCalls.Get()) return goOn();
  const auto rules = UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::VoiceCallFirstUse(), std::move(goOn));
  static Connection s_end;
  // The one static connection is replaced each time, so only the latest rules are watched. They
  // close when their own call has ended, unless they are gone already.
  s_end = Signal::AddListener<Signals::VoiceCallUpdated>([callId, weak = Weak<UIView>(rules)](auto& signal) {
    const auto open = weak.lock();
    const bool isOver = signal.Call->Id == callId && signal.Call->HasEnded();
    if (isOver && open && !open->IsDisposed()) ClosePopupOrNavigateBack(*open);
  });
}

// A call without a conversation does not count, nor one in which the local user is alone.
bool IsInCallWithOthers() {
  const auto* calls = VoiceCallManager::Instance();
  const auto call = calls ? calls->CurrentCall() : nullptr;
  return call && !call->ConversationId.empty() &&
         std::ranges::any_of(call->Participants, [](auto& user) { return !user->IsLocal(); });
}

// The id of the conversation means that it is to be invited, and "" that the user goes alone. The
// optional leaves room for no answer. There must be a current call, as it is read unchecked.
Task<std::optional<std::string>> AskCallToComeAlong(std::string roomName) {
  using Menu = UIGenericMenu;
  const auto call = Module::Get<VoiceCallManager>().CurrentCall();
  const auto conversation = co_await Module::Get<Inbox::IInboxManager>().GetConversationAsync(call->ConversationId);
  // Asked again after the wait, in which the others may have left. Then there is no question to
  // put.
  if (!conversation || !IsInCallWithOthers()) co_return "";
  // Declared out here so that it listens until the answer has come; inside the function it would
  // close as soon as the menu is open.
  Connection end;
  co_return co_await Ask<std::string>([&](auto answer) {
    end = Signal::AddListener<Signals::VoiceCallUpdated>([answer](auto&) {
      if (!IsInCallWithOthers()) answer("");  // nobody is left who could come along
    });
    return Menu::Open({.Title = roomName.empty() ? std::string(Strings::are_you_sure)  // some addresses have no name
                                                 : Strings::going_to_room.Format(roomName),
                       .Icon = Menu::IconType::Alert,
                       .Sign = "icon-leave",
                       .Content = UILabel::PreLocalized(
                           Strings::do_you_want_to_invite_to_go_with_you.Format(conversation->From())),
                       .Buttons = {{.Type = Menu::ButtonType::Secondary, .Text = Strings::invite_and_go,
                                    .Callback = answer.With(conversation->Id)},
                                   {.Type = Menu::ButtonType::Secondary25, .Text = Strings::go_alone,
                                    .Callback = answer.With("")},
                                   Menu::Button::Cancel()}});
  });
}

}  // namespace Vaziza::UI
