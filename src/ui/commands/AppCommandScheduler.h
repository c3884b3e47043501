#pragma once
#include "engine/Routine.h"
#include "ui/commands/AppCommand.h"

namespace Vaziza {

// Keeps what was asked for until the main screen is there and the user is signed in, then has it carried out in order,
// one command a frame. What still waits when a session is lost goes on with the next one; when the user signs out,
// popups that wait are forgotten.
class AppCommandScheduler final : public ModuleOf<AppCommandScheduler, IAppCommandScheduler> {
 public:
  void SetExecutor(IAppCommandExecutor* executor) { _executor = executor; }
  void Start() { _isStarted = true; }  // the main screen is there
  void Stop() { _isStarted = false; }

  void Schedule(AppCommand command) override;
  bool IsInitialized() const override { return _executor != nullptr; }
  Ref<UI::UIView> Execute(const AppCommand& command) override;
  bool IsReady() const;  // there is something to do, and it can be done

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  Engine::Routine Run();
  void RunNext();

  std::deque<AppCommand> _commands;
  IAppCommandExecutor* _executor = nullptr;
  bool _isStarted = false;
  Connection _running;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza
