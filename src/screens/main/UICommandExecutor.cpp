/*
 * Hands each app command to the handler for its type and opens queued popups one after another. A
 * queued popup waits until the awaited one is gone and no loading screen is open; when a popup
 * goes, it sends ClosePopup, which opens the next. Steps that take time run through RunAsync, so
 * that Unload can cancel them, and RunOnce holds back a second run under the same key. PageWait
 * shows a loading sign meanwhile and notices when the user has gone elsewhere.
 */
#include "screens/main/UICommandExecutor.h"

#include "commands/Account.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/Screen.h"
#include "engine/window/Window.h"
#include "l10n/strings/screens/main.h"
#include "net/SocialAuthManager.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/main/CommandTable.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza {

MODULE_CLASS(UICommandExecutor)

// Carried out after the command that opens the page.
struct PageHasOpened {
  std::string Key;
};

static bool IsLoadingScreenOpen() { return IGame::Instance && IGame::Instance->IsLoadingScreenOpen(); }

bool UICommandExecutor::CanOpenNext() const {
  // The popup is held weakly: one that has been freed counts as gone, like one that is disposed.
  const auto popup = _awaitedPopup.lock();
  return !_hasEnded && (!popup || popup->IsDisposed()) && !IsLoadingScreenOpen();
}

Ref<UI::UIView> UICommandExecutor::Execute(const AppCommand& command) {
  if (command.As<ClosePopup>()) return OpenNext();
  if (command.As<ClearPopupQueue>()) {
    _waitingPopups.clear();
    return nullptr;
  }
  if (const auto* opened = command.As<PageHasOpened>()) {
    _underWay.erase(opened->Key);
    return nullptr;
  }
  if (!command.ShouldBeQueued()) return OpenPopupRoute(command);
  // Opens at once only if no other waits, so that popups keep the order in which they came.
  // Otherwise OpenNext takes from the front, and the view returned may belong to an earlier
  // command.
  if (_waitingPopups.empty() && CanOpenNext()) return OpenAwaited(command);
  _waitingPopups.push_back(command);
  return OpenNext();
}

// Some open nothing: there are no rewards, or something fails. Then no other waits for them.
Ref<UI::UIView> UICommandExecutor::OpenAwaited(const AppCommand& popup) {
  const auto opened = OpenPopupRoute(popup);
  _awaitedPopup = opened;
  if (opened) {
    // Sent a frame later, so that the next popup doesn't open from within the closing of this one.
    UI::WhenGone(*opened, [] { Async::RunNextFrameOnMainThread([] { ExecuteCommand(ClosePopup()); }); });
  }
  return opened;
}

Ref<UI::UIView> UICommandExecutor::OpenNext() {
  Ref<UI::UIView> opened;
  // Goes on past popups that open nothing. If the first of three opens nothing and the second a
  // view, the third stays in the queue.
  while (!_waitingPopups.empty() && CanOpenNext()) {
    const auto next = std::move(_waitingPopups.front());
    // Taken out before it opens, so that one that fails isn't tried again.
    _waitingPopups.pop_front();
    Guarded([&] { opened = OpenAwaited(next); });
  }
  // The end of loading sends no ClosePopup, so a task has to watch for it. If several watch, the
  // later ones find the queue empty or a popup open.
  if (!_waitingPopups.empty() && IsLoadingScreenOpen()) {
    RunAsync([this](Ref<AsyncContext>) { return OpenNextAfterLoading(); });
  }
  return opened;
}

Task<> UICommandExecutor::OpenNextAfterLoading() {
  while (IsLoadingScreenOpen()) co_await Async::Yield();
  OpenNext();
}

Ref<UI::UIView> UICommandExecutor::OpenPopupRoute(const AppCommand& route) {
  if (const auto view = route.View(); !route || (view && view->IsDisposed())) return nullptr;
  if (auto* handler = FindCommandHandler(route.Type())) return (*handler)(route, *this);
  Log::Warning("UICommandExecutor.{}: nothing carries out this command", route.Name());
  auto toast = Toast::WithIcon(Strings::coming_soon, "icon-info");
  toast->ClearsQueue = true;
  Notify(std::move(toast));
  return nullptr;
}

Ref<UI::UIView> UICommandExecutor::OpenScreen(Ref<UI::UIView> view, UI::PopupConfig config) {
  if (!IGame::Instance) return nullptr;
  return IGame::Instance->OpenInFullScreen({.View = std::move(view),
                                            .Animation = UI::UIPopup::Animation::SlideAndFadeBottom,
                                            .Config = std::move(config)});
}

void UICommandExecutor::RunAsync(AsyncContext::Work step) {
  // Finished contexts are dropped here, whenever another is added, so that the list doesn't keep
  // growing.
  std::erase_if(_contexts, [](auto& context) { return context->IsCompleted(); });
  _contexts.push_back(AsyncContext::Start(Async::Main(), std::move(step)));
}

void UICommandExecutor::RunOnce(std::string key, AsyncContext::Work step) {
  if (!_underWay.insert(key).second) return;
  RunAsync([key = std::move(key), step = std::move(step)](Ref<AsyncContext> context) mutable -> Task<> {
    // Runs however the step ends, also by an exception. Otherwise the key would stay in _underWay
    // and block this page until the next LoadAsync.
    const Connection end([&] { ScheduleCommand(PageHasOpened{key}); });
    co_await step(context);
  });
}

PageWait::Place PageWait::PlaceInFront() {
  const auto screen = Screen::Root();
  const auto pages = IGame::Instance ? IGame::Instance->CurrentTopNavigationController() : nullptr;
  return {screen ? UI::TopmostDialog(*screen).get() : nullptr, pages ? pages->TopView().get() : nullptr};
}

PageWait::PageWait() {
  const auto screen = Screen::Root();
  if (!screen) return;
  _sign = UI::ShowLoadingSoon(*screen);
  // What was pressed may close its page, and a second click belongs to the first. After that, one does something else.
  _moment = screen->Schedule([this, screen = screen.get()] {
    // Until this has run there is no place to compare with. _hasActed is still false then, so
    // HasLeft says no.
    _place = PlaceInFront();
    const auto act = [this] { _hasActed = true; };
    _fingers = screen->RegisterCallback<Engine::PointerDownEvent>(act, Engine::TrickleDown::TrickleDown);
    _keys = screen->RegisterCallback<Engine::KeyDownEvent>(act, Engine::TrickleDown::TrickleDown);
    _looking = screen->Schedule([this] {
      if (HasLeft()) _sign.Close();
    }, {.every = 0.2f});
  }, {.delay = Engine::DoubleClickTime});
}

// Whoever has closed what lay over the page waits there.
bool PageWait::HasLeft() const {
  const auto [dialog, page] = PlaceInFront();
  // A changed place isn't enough without a press or key. With dialog A in front at first, closing
  // it leaves no dialog and doesn't count as leaving, while a dialog B in its stead does.
  return _hasActed && (page != _place.second || (dialog && dialog != _place.first));
}

void PageWait::End() const {
  if (HasLeft()) throw AsyncCancelException();
}

Task<> UICommandExecutor::LoadAsync(Ref<AsyncContext>) {
  if (auto* signIn = SocialAuthManager::Instance()) {
    signIn->OpenOAuthUrl = [](auto& address) { ExecuteCommand(RouteToOAuthUrl{address}); };
  }
  _hasEnded = false;
  _awaitedPopup.reset();  // it has gone with all that was open
  _underWay.clear();
  // The queue is emptied before the commands are scheduled, so that those queued anew don't stand
  // in it twice.
  for (auto& popup : std::exchange(_waitingPopups, {})) ScheduleCommand(std::move(popup));
  co_return;
}

void UICommandExecutor::Unload() {
  _hasEnded = true;  // what still waits opens when the program has started again
  // The list is moved out first, since cancelling may run code that adds to _contexts.
  for (auto& context : std::exchange(_contexts, {})) context->Cancel();
}

}  // namespace Vaziza
