/*
 * Carries out commands by looking up a handler for their type, and keeps popups that have to wait
 * in a queue. Execute decides between opening and queueing; each ClosePopup then opens the next
 * one in the queue. Work started with RunAsync is held in a list, so that Unload can cancel it.
 */
#include "ui/commands/UICommandExecutor.h"

#include "app/IGame.h"
#include "core/Async.h"
#include "core/Log.h"
#include "net/SocialAuthManager.h"
#include "ui/commands/CommandTable.h"

namespace Vaziza {

MODULE_CLASS(UICommandExecutor)

Ref<UI::UIView> UICommandExecutor::Execute(const AppCommand& command) {
  if (command.As<ClosePopup>()) {
    auto next = _popupQueue.Dequeue();
    return next ? OpenPopupRoute(next) : nullptr;
  }
  if (command.As<ClearPopupQueue>()) {
    _popupQueue.Clear();
    return nullptr;
  }
  if (command.ShouldBeQueued()) {
    const bool isLoading = IGame::Instance && IGame::Instance->IsLoadingScreenOpen();
    // Opens at once only if the queue lets it skip and no loading screen is open. TrySkip comes
    // first, so it is asked even while loading.
    if (!_popupQueue.TrySkip() || isLoading) {
      _popupQueue.Enqueue(command);
      return nullptr;
    }
  }
  return OpenPopupRoute(command);
}

Ref<UI::UIView> UICommandExecutor::OpenPopupRoute(const AppCommand& route) {
  if (!route) return nullptr;
  auto* handler = FindCommandHandler(route.Type());
  if (!handler) Log::Warning("UICommandExecutor.{}: nothing carries out this command", route.Name());
  return handler ? (*handler)(route, *this) : nullptr;
}

Ref<UI::UIView> UICommandExecutor::OpenScreen(Ref<UI::UIView> view, UI::PopupConfig config) {
  if (!IGame::Instance) return nullptr;
  return IGame::Instance->OpenInFullScreen({.View = std::move(view),
                                            .Animation = UI::UIPopup::Animation::SlideAndFadeBottom,
                                            .Config = std::move(config)});
}

void UICommandExecutor::RunAsync(AsyncContext::Work step) {
  // Finished work is dropped whenever new work starts, or the list would grow until Unload.
  std::erase_if(_contexts, [](auto& context) { return context->IsCompleted(); });
  _contexts.push_back(AsyncContext::Start(Async::Main(), std::move(step)));
}

Task<> UICommandExecutor::LoadAsync(Ref<AsyncContext>) {
  if (auto* signIn = SocialAuthManager::Instance()) {
    signIn->OpenOAuthUrl = [](auto& address) { ExecuteCommand(RouteToOAuthUrl{address}); };
  }
  while (auto popup = _popupQueue.Dequeue()) ScheduleCommand(std::move(popup));  // after a restart nothing is open
  co_return;
}

void UICommandExecutor::Unload() {
  // The list is emptied before anything is cancelled, so work that calls RunAsync while it ends
  // can't disturb this loop.
  for (auto& context : std::exchange(_contexts, {})) context->Cancel();
}

}  // namespace Vaziza
