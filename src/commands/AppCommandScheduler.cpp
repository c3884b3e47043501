/*
 * Holds commands in a queue and runs them one by one while a session lasts. The routine starts
 * with SessionBegin and closes with SessionEnd; the queue itself outlives both.
 */
#include "commands/AppCommandScheduler.h"

#include "commands/UrlPreProcessor.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "net/Session.h"

namespace Vaziza {

MODULE_CLASS(AppCommandScheduler)

void AppCommandScheduler::Schedule(AppCommand command) {
  Log::Info("Command.Schedule.{}", command.Name());
  _commands.push_back(std::move(command));
}

bool AppCommandScheduler::IsReady() const {
  auto* session = Session::Instance();
  return !_commands.empty() && _isStarted && session && session->IsConnected() && session->IsSocketConnected() &&
         IsInitialized();
}

Engine::Routine AppCommandScheduler::Run() {
  while (true) {
    // Waits again before each command, since the one before may have ended the session or stopped
    // the scheduler.
    co_await Engine::Until([this] { return IsReady(); });
    RunNext();
  }
}

void AppCommandScheduler::RunNext() {
  // Taken out before it runs, so a command that throws is not tried again.
  auto command = std::move(_commands.front());
  _commands.pop_front();
  Log::Info("Command.Run.{}", command.Name());
  try {
    ExecuteCommand(command);
  } catch (...) {
    ReportUnlessCancelled(std::current_exception());
  }
}

Task<> AppCommandScheduler::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { _running = Async::StartRoutine(Run()); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    _running.Close();
    // After a mere loss of the session, the queue stays for the next one.
    if (!signal.UserLeft()) return;
    std::erase_if(_commands, [](auto& command) { return command.OpensPopup(); });
    ExecuteCommand(ClearPopupQueue());
  });
  WhileLoaded(UrlPreProcessor::SetUp());
  co_return;
}

}  // namespace Vaziza
