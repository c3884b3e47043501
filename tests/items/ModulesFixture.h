#pragma once
#include "net/SessionFixture.h"

namespace Vaziza {

// Modules beside the real session, with a server that answers as the test says.
struct ModulesFixture : SessionFixture {
  ~ModulesFixture() override {
    if (modules.IsLoaded()) Finish(Async::Run([&] { return modules.UnloadModulesAsync(); }));
    frames.Keep(std::make_shared<ModuleLoader>(std::move(modules)));
  }
  template <class... T>
  void Load() {
    std::vector<std::unique_ptr<Module>> all;
    (all.push_back(std::make_unique<T>()), ...);
    modules = ModuleLoader({}, std::move(all));
    Finish(Async::Run([&](Ref<AsyncContext> context) { return modules.LoadModulesAsync(context); }));
  }
  void Finish(const Ref<AsyncContext>& context) {
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  ModuleLoader modules;
};

}  // namespace Vaziza
