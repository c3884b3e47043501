#pragma once
#include "core/AsyncContext.h"
#include "core/Module.h"

namespace Vaziza {

// A tree of modules. The loaders below load first, then the own modules, one at a time, each ready before the next.
class ModuleLoader {
 public:
  ModuleLoader() = default;
  ModuleLoader(std::vector<std::unique_ptr<ModuleLoader>> loaders, std::vector<std::unique_ptr<Module>> modules)
      : _loaders(std::move(loaders)), _modules(std::move(modules)) {}
  ModuleLoader(ModuleLoader&&) = default;
  ModuleLoader& operator=(ModuleLoader&&) = default;
  ~ModuleLoader();  // unloads what still is: nobody finds a module that has gone
  // From assets/NAME.json: {"loaders": ["loaders/Base"], "modules": ["RoomManager"]}. All modules come with their
  // settings.
  static std::unique_ptr<ModuleLoader> FromAsset(const std::string& name);
  // Modules by their classes' names, with their settings, after those of the loaders.
  static std::unique_ptr<ModuleLoader> FromClasses(std::span<const std::string> names,
                                                   std::vector<std::unique_ptr<ModuleLoader>> loaders = {});

  // A module that fails is reported, and the next one loads. Cancelling ends the load after the current module.
  Task<> LoadModulesAsync(Ref<AsyncContext> context);
  Task<> UnloadModulesAsync();  // in reverse order; a load that still runs is cancelled and waited for
  bool IsLoaded() const { return _loaded; }

  std::vector<Module*> GetAllModules() const;  // in load order
  template <class T>
  T* TryGetModule() const {
    for (auto* module : GetAllModules()) {
      if (auto* found = dynamic_cast<T*>(module)) return found;
    }
    return nullptr;
  }

  static inline Event<ModuleLoader&> Unloading;

 private:
  Task<> LoadAll(Ref<AsyncContext> context);
  void UnloadAll();

  std::vector<std::unique_ptr<ModuleLoader>> _loaders;
  std::vector<std::unique_ptr<Module>> _modules;
  Ref<AsyncContext> _loading;
  bool _loaded = false;
};

}  // namespace Vaziza
