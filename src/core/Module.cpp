/*
 * Keeps a table from interface types to the modules that serve them, and takes modules through
 * binding and unbinding. BindAsync fills the injected fields before the module registers and
 * loads; Unbind marks its entries as no longer loaded, and the destructor erases them. A second
 * table, filled by the ModuleClass constructor, makes modules by name.
 */
#include "core/Module.h"

#include <cxxabi.h>

#include "core/AsyncContext.h"
#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

struct Registration {
  Module* module;
  void* interface;
  bool loaded;  // afterwards it still answers those who found it before
};

struct Registry {
  std::mutex lock;
  std::unordered_map<std::type_index, Registration> modules;
};

Registry& TheRegistry() {
  static auto* registry = new Registry;
  return *registry;
}

struct Class {
  std::string_view name;
  std::type_index type;
  std::unique_ptr<Module> (*make)();
};

std::vector<Class>& Classes() {
  // Created on first use, so a ModuleClass built during static initialization finds it whatever
  // the order of the source files.
  static auto* classes = new std::vector<Class>;
  return *classes;
}

std::string TypeName(std::type_index type) {
  // The demangled name is allocated with malloc, hence std::free. On failure it is null, and the
  // raw name serves.
  std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  return name ? name.get() : type.name();
}

}  // namespace

void Injectable::InjectFields() {
  for (auto* field : _injectedFields) {
    // A required field that finds no module is only logged, and the remaining fields are still
    // filled.
    if (field->Fill() || field->_allowNull) continue;
    Engine::LogError(fmt::format("No module of type '{}' found to inject into field '{}.{}'", field->_type, ClassName(),
                                 field->_name));
  }
}

void ModuleInjector::RegisterModule(Module& module, std::span<const std::pair<std::type_index, void*>> casts) {
  std::lock_guard guard(TheRegistry().lock);
  for (auto& [type, interface] : casts) {
    // An entry whose module was unregistered is found again here and overwritten, so a successor
    // can register before the old module is destroyed.
    auto& entry = TheRegistry().modules.try_emplace(type, Registration{}).first->second;
    if (entry.loaded) throw Error(fmt::format("a module of type '{}' is already registered", TypeName(type)));
    entry = {&module, interface, true};
  }
}

void ModuleInjector::UnregisterModule(Module& module) {
  std::lock_guard guard(TheRegistry().lock);
  for (auto& [type, entry] : TheRegistry().modules) {
    // Only the flag changes: Find without onlyLoaded goes on returning the interface until Forget.
    if (entry.module == &module) entry.loaded = false;
  }
}

void ModuleInjector::Forget(Module& module) {
  std::lock_guard guard(TheRegistry().lock);
  // Entries that a successor took over point to that module by now, so they stay.
  std::erase_if(TheRegistry().modules, [&](auto& entry) { return entry.second.module == &module; });
}

void* ModuleInjector::Find(std::type_index type, bool onlyLoaded) {
  std::lock_guard guard(TheRegistry().lock);
  auto found = TheRegistry().modules.find(type);
  if (found == TheRegistry().modules.end() || (onlyLoaded && !found->second.loaded)) return nullptr;
  return found->second.interface;
}

ModuleClass::ModuleClass(std::string_view name, std::type_index type, std::unique_ptr<Module> (*make)()) {
  Classes().push_back({name, type, make});
}

std::unique_ptr<Module> ModuleClass::Make(std::string_view name) {
  auto found = std::ranges::find(Classes(), name, &Class::name);
  if (found == Classes().end()) throw Error(fmt::format("there is no module class '{}'", name));
  return found->make();
}

std::string_view ModuleClass::NameOf(std::type_index type) {
  auto found = std::ranges::find(Classes(), type, &Class::type);
  return found == Classes().end() ? std::string_view(type.name()) : found->name;
}

Module::~Module() { ModuleInjector::Forget(*this); }
Task<> Module::LoadAsync(Ref<AsyncContext>) { co_return; }

void ThrowModuleNotFound(const std::type_info& type) {
  throw Error(fmt::format("Module of type '{}' was not found", TypeName(type)));
}

Task<> Module::BindAsync(Ref<AsyncContext> context) {
  // Set before the steps that can fail, since Unbind does nothing without it and could not undo a
  // half-finished binding.
  _bound = true;
  SetInstance(true);
  InjectFields();
  Register();
  co_await LoadAsync(std::move(context));
}

void Module::Unbind() {
  if (!std::exchange(_bound, false)) return;
  ModuleInjector::UnregisterModule(*this);
  // Clears the instance at the end of the scope, so it is still set while _whileLoaded is emptied
  // and Unload runs.
  auto end = Connection([this] { SetInstance(false); });
  _whileLoaded.clear();
  Unload();
}

}  // namespace Vaziza
