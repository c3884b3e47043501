#pragma once
#include "commands/AppCommand.h"
#include "engine/Routine.h"

namespace Vaziza {

// Keeps what was asked for until the main screen is there and the user is signed in, then has it carried out in order,
// one command a frame. What still waits when a session is lost goes on with the next one; when the user signs out,
// popups that wait are forgotten.
class AppCommandScheduler final : public ModuleOf<AppCommandScheduler, IAppCommandScheduler> {
 public:
  void Start() { _isStarted = true; }  // the main screen is there
  void Stop() { _isStarted = false; }

  void Schedule(AppCommand command) override;
  bool IsInitialized() const override { return Module::TryGet<IAppCommandExecutor>() != nullptr; }
  Ref<UI::UIView> Execute(const AppCommand& command) override { return ExecuteCommand(command); }
  bool IsReady() const;  // there is something to do, and it can be done

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  Engine::Routine Run();
  void RunNext();

  std::deque<AppCommand> _commands;
  bool _isStarted = false;
  Connection _running;
};

}  // namespace Vaziza
