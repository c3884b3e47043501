/*
 * Builds a tree of loaders from list assets, gives each module its settings, then binds the
 * modules one by one and unbinds them in reverse. Both directions walk the flat order of
 * GetAllModules, nested loaders first. A module's _shouldUnload flag is raised before its bind
 * starts and taken down by UnloadAll, so one load leads to at most one unbind, whichever loader of
 * the tree asks for it.
 */
#include "core/ModuleLoader.h"

#include "base/Resources.h"
#include "core/Async.h"
#include "engine/DataAsset.h"
#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

struct ModuleList : Engine::DataAsset {
  std::vector<Ref<ModuleList>> loaders;
  std::vector<std::string> modules;
  void ReadFields(Engine::DataReader& fields) override { FIELDS(loaders, modules); }
};

// Settings are read here, before anything can bind the module. A class without a file keeps the
// defaults of its fields.
std::unique_ptr<Module> MakeWithSettings(const std::string& className) {
  auto module = ModuleClass::Make(className);
  auto file = fmt::format("assets/modules/{}.json", className);
  if (HasResource(file)) Engine::DataReader::ReadFile(file, [&](auto& fields) { module->ReadFields(fields); });
  return module;
}

std::unique_ptr<ModuleLoader> MakeLoader(const ModuleList& list) {
  std::vector<std::unique_ptr<ModuleLoader>> loaders;
  for (auto& loader : list.loaders) loaders.push_back(MakeLoader(*loader));
  return ModuleLoader::FromClasses(list.modules, std::move(loaders));
}

}  // namespace

std::unique_ptr<ModuleLoader> ModuleLoader::FromAsset(const std::string& name) {
  return MakeLoader(*Engine::DataAsset::Load<ModuleList>(name));
}

std::unique_ptr<ModuleLoader> ModuleLoader::FromClasses(std::span<const std::string> names,
                                                        std::vector<std::unique_ptr<ModuleLoader>> loaders) {
  std::vector<std::unique_ptr<Module>> modules;
  for (auto& name : names) modules.push_back(MakeWithSettings(name));
  return std::make_unique<ModuleLoader>(std::move(loaders), std::move(modules));
}

std::vector<Module*> ModuleLoader::GetAllModules() const {
  std::vector<Module*> modules;
  for (auto& loader : _loaders) {
    for (auto* module : loader->GetAllModules()) modules.push_back(module);
  }
  for (auto& module : _modules) {
    if (module) modules.push_back(module.get());
  }
  return modules;
}

// In a context of its own, so that an unload can end it without ending whoever asked for the load.
Task<> ModuleLoader::LoadModulesAsync(Ref<AsyncContext> context) {
  // A second call during a load returns at once and does not wait, so its end does not mean that
  // the modules are ready.
  if (_loaded || _loading) co_return;
  // The local reference keeps the context alive for the callback and the check below, after
  // _loading has been emptied.
  auto loading = _loading = Async::Run([this](Ref<AsyncContext> own) { return LoadAll(std::move(own)); });
  std::stop_callback cancels(context->CancellationToken(), [loading] { loading->Cancel(); });
  co_await loading->WhenCompleted();
  _loading = nullptr;
  // Set even when the load was cancelled, and before that is thrown: otherwise a later unload
  // would return early and leave the modules bound so far.
  _loaded = true;
  loading->ThrowIfCancelled();
}

Task<> ModuleLoader::LoadAll(Ref<AsyncContext> context) {
  for (auto* module : GetAllModules()) {
    // Raised before the bind, so that a module that fails or is cancelled halfway is unbound too.
    module->_shouldUnload = true;
    try {
      co_await module->BindAsync(context);
    } catch (const AsyncCancelException&) {
      throw;
    } catch (...) {
      Engine::LogException(std::current_exception());
    }
    // Stops the loop even if the module finished its bind without noticing the cancel.
    context->ThrowIfCancelled();
  }
}

Task<> ModuleLoader::UnloadModulesAsync() {
  if (_loading) {
    auto loading = _loading;
    co_await loading->CancelAsync();
  } else if (!_loaded) {
    co_return;
  }
  // Listeners run while the modules are still bound.
  Unloading.Send(*this);
  UnloadAll();
  _loaded = false;
}

ModuleLoader::~ModuleLoader() { UnloadAll(); }

void ModuleLoader::UnloadAll() {
  auto modules = GetAllModules();
  // The index is tested before it is lowered: three modules are visited as 2, 1, 0, and an empty
  // list not at all.
  for (size_t i = modules.size(); i-- > 0;) {
    // The modules of nested loaders are in this list as well. When those loaders are destroyed
    // later, they find the flags down and skip them.
    if (!std::exchange(modules[i]->_shouldUnload, false)) continue;
    try {
      modules[i]->Unbind();
    } catch (...) {
      Engine::LogException(std::current_exception());
    }
  }
}

}  // namespace Vaziza
