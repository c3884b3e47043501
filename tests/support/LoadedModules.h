/*
 * Loads a list of modules on construction and unloads them on destruction, running frames until
 * either has ended.
 */
#pragma once
#include "core/ModuleLoader.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

// Modules for as long as this lives, loaded in their order: LoadedModules<UserManager, UserFollower> modules{frames};
template <class... M>
class LoadedModules {
 public:
  explicit LoadedModules(AsyncFrames& frames) : _frames(frames) {
    // The frames share the loader, so work that still uses the modules does not lose them when
    // this object goes.
    frames.Keep(_loader);
    Do([this](Ref<AsyncContext> context) { return _loader->LoadModulesAsync(context); });
  }
  ~LoadedModules() {
    Do([this] { return _loader->UnloadModulesAsync(); });
  }
  template <class F>
  void Do(F work) {  // to its end
    auto context = Async::Run(std::move(work));
    EXPECT_TRUE(_frames.RunUntil([&] { return context->IsCompleted(); }));
  }

 private:
  static std::vector<std::unique_ptr<Module>> Make() {
    // An initializer list would have to copy the pointers. The fold pushes them in the order of
    // the template arguments.
    std::vector<std::unique_ptr<Module>> modules;
    (modules.push_back(std::make_unique<M>()), ...);
    return modules;
  }

  AsyncFrames& _frames;
  Ref<ModuleLoader> _loader = std::make_shared<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), Make());
};

}  // namespace Vaziza
