/*
 * Gives tests the real command scheduler together with an executor that only takes notes.
 * CommandModules loads both and runs frames until they are ready, so that they can be used right
 * after it is made.
 */
#pragma once
#include "commands/AppCommandScheduler.h"
#include "commands/Main.h"
#include "core/Async.h"
#include "core/ModuleLoader.h"
#include "support/Frames.h"

namespace Vaziza {

// Writes down what it should carry out.
struct FakeExecutor final : ModuleOf<FakeExecutor, IAppCommandExecutor> {
  // The name is noted before the throw, so a ShowGifts that fails is among the executed ones as
  // well.
  Ref<UI::UIView> Execute(const AppCommand& command) override {
    executed.push_back(command.Name());
    if (command.As<ShowGifts>()) throw Error("no gifts");
    return nullptr;
  }
  Ref<UI::UIView> OpenPopupRoute(const AppCommand&) override { return nullptr; }
  // Hands the list over and leaves it empty, so each check sees only what came since the last one.
  std::vector<std::string> Executed() { return std::exchange(executed, {}); }
  std::vector<std::string> executed;
};

// The scheduler, with an executor of the test's own.
class CommandModules {
 public:
  explicit CommandModules(Frames& frames) : _frames(frames) {
    Async::Run([this](Ref<AsyncContext> context) { return _loader.LoadModulesAsync(context); });
    _frames.RunUntil([&] { return _loader.IsLoaded(); });
  }
  // Unloading needs frames too, so the Frames given to the constructor must outlive this object.
  ~CommandModules() {
    Async::Run([this] { return _loader.UnloadModulesAsync(); });
    _frames.RunUntil([&] { return !_loader.IsLoaded(); });
  }
  FakeExecutor& Executor() { return *FakeExecutor::Instance(); }
  AppCommandScheduler& Scheduler() { return *AppCommandScheduler::Instance(); }

 private:
  static std::vector<std::unique_ptr<Module>> Make() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<FakeExecutor>());
    modules.push_back(std::make_unique<AppCommandScheduler>());
    return modules;
  }
  Frames& _frames;
  ModuleLoader _loader{{}, Make()};
};

}  // namespace Vaziza
