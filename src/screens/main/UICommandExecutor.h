#pragma once
#include "commands/PopupCommands.h"
#include "core/AsyncContext.h"

namespace Vaziza {

// Carries out commands: see CommandTable.cpp for what each of them does. Popups that should be queued take turns, and wait
// while the loading screen is open.
class UICommandExecutor final : public ModuleOf<UICommandExecutor, IAppCommandExecutor> {
 public:
  Ref<UI::UIView> Execute(const AppCommand& command) override;
  Ref<UI::UIView> OpenPopupRoute(const AppCommand& route) override;

  // What most commands for screens do. Unlike OpenFullscreen, no popup waits for it.
  Ref<UI::UIView> OpenScreen(Ref<UI::UIView> view, UI::PopupConfig config = {});
  // For commands that have to fetch something first. What still runs when the program unloads is cancelled.
  void RunAsync(AsyncContext::Work step);
  // Whoever clicks twice meanwhile doesn't get it twice. The key says what is opened.
  void RunOnce(std::string key, AsyncContext::Work step);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  bool CanOpenNext() const;
  Ref<UI::UIView> OpenAwaited(const AppCommand& popup);
  Ref<UI::UIView> OpenNext();
  Task<> OpenNextAfterLoading();

  std::deque<AppCommand> _waitingPopups;
  Weak<UI::UIView> _awaitedPopup;  // that they wait for
  bool _hasEnded = false;
  std::vector<Ref<AsyncContext>> _contexts;
  std::set<std::string> _underWay;
};

// What a page needs that somebody has asked for. After a second one sees that it is on its way. Whoever has gone elsewhere
// by the time it comes isn't interrupted: what would open the page ends there.
//
//   const auto profile = co_await ForPage(Module::Get<CrewManager>().GetCrewProfile(id));
class PageWait {
 public:
  PageWait();
  void End() const;  // throws AsyncCancelException if they have

 private:
  using Place = std::pair<const void*, const void*>;
  static Place PlaceInFront();  // its dialog and its page, to compare them
  bool HasLeft() const;

  Connection _sign, _moment, _fingers, _keys, _looking;
  Place _place;  // where they wait
  bool _hasActed = false;
};

template <class T>
Task<T> ForPage(Task<T> needed) {
  PageWait wait;
  auto found = co_await std::move(needed);
  wait.End();
  co_return found;
}

}  // namespace Vaziza
