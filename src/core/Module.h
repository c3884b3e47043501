#pragma once
#include <typeindex>

#include "base/Task.h"
#include "core/Signal.h"

// Services of the program. A module is loaded once at the start, found by its interfaces, and unloaded in reverse
// order:
//
//   class RoomManager : public ModuleOf<RoomManager, IRoomManager> {   // RoomManager.h
//    public:
//     Task<> LoadAsync(Ref<AsyncContext> context) override;            // if there is anything to do
//     void Unload() override;
//
//    private:
//     INJECT(IUserManager, _userManager);  // a module that was loaded before this one
//   };
//   MODULE_CLASS(RoomManager)                                          // RoomManager.cpp
//   Task<> RoomManager::LoadAsync(Ref<AsyncContext>) {
//     ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { LeaveRoom(); });
//     co_return;
//   }
//
// Everybody else asks Module::Get<IRoomManager>(). What a designer may set of a module stands in
// assets/modules/RoomManager.json, and is read before the module is loaded.
namespace Vaziza {

namespace Engine {
class DataReader;
}

class InjectedField;
class Module;

// What has injected members: modules, views.
class Injectable {
 public:
  virtual std::string_view ClassName() const = 0;
  void InjectFields();  // what is missing stays empty, and is an error in the log unless it may be missing

 protected:
  virtual ~Injectable() = default;

 private:
  friend class InjectedField;
  std::vector<InjectedField*> _injectedFields;
};

class InjectedField {
 protected:
  InjectedField(Injectable& owner, std::string_view type, std::string_view name, bool allowNull)
      : _type(type), _name(name), _allowNull(allowNull) {
    owner._injectedFields.push_back(this);
  }
  ~InjectedField() = default;

 private:
  friend class Injectable;
  virtual bool Fill() = 0;
  std::string_view _type, _name;
  bool _allowNull;
};

[[noreturn]] void ThrowModuleNotFound(const std::type_info& type);

// The registry. Lookups may come from any thread.
class ModuleInjector {
 public:
  // `casts` names the module under each of its interfaces; throws if one of them is taken.
  static void RegisterModule(Module& module, std::span<const std::pair<std::type_index, void*>> casts);
  static void UnregisterModule(Module& module);
  static void Forget(Module& module);
  static void* Find(std::type_index type, bool onlyLoaded = false);
};

template <class T>
class Injected final : public InjectedField {
 public:
  Injected(Injectable& owner, std::string_view type, std::string_view name, bool allowNull = false)
      : InjectedField(owner, type, name, allowNull) {}
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!_module) ThrowModuleNotFound(typeid(T));
    return *_module;
  }
  explicit operator bool() const { return _module != nullptr; }

 private:
  bool Fill() override {
    auto* found = static_cast<T*>(ModuleInjector::Find(typeid(T), true));
    if (found) _module = found;
    return found != nullptr;
  }
  T* _module = nullptr;
};

#define INJECT(Type, name) Injected<Type> name{*this, #Type, #name}
#define INJECT_OPTIONAL(Type, name) Injected<Type> name{*this, #Type, #name, true}

class Module : public Injectable {
 public:
  virtual ~Module();
  Module() = default;
  Module(const Module&) = delete;

  virtual Task<> LoadAsync(Ref<AsyncContext> context);
  virtual void Unload() {}
  virtual void ReadFields(Engine::DataReader&) {}  // its settings: engine/DataAsset.h
  virtual std::string_view Category() const { return "Managers"; }

  // An interface that was found once keeps answering after its module was unloaded, for as long as the module lives.
  template <class T>
  static T& Get() {
    auto* module = TryGet<T>();
    if (!module) ThrowModuleNotFound(typeid(T));
    return *module;
  }
  template <class T>
  static T* TryGet() {
    return static_cast<T*>(ModuleInjector::Find(typeid(T)));
  }

 protected:
  template <class S>
  void ListenWhileLoaded(std::function<void(const S&)> listener) {
    WhileLoaded(Signal::AddListener<S>(std::move(listener)));
  }
  void WhileLoaded(Connection connection) { _whileLoaded.push_back(std::move(connection)); }  // closed before Unload

 private:
  friend class ModuleLoader;
  virtual void Register() = 0;
  virtual void SetInstance(bool bound) = 0;
  Task<> BindAsync(Ref<AsyncContext> context);
  void Unbind();

  std::vector<Connection> _whileLoaded;
  bool _shouldUnload = false, _bound = false;
};

// What the configuration names: "RoomManager".
class ModuleClass {
 public:
  ModuleClass(std::string_view name, std::type_index type, std::unique_ptr<Module> (*make)());
  static std::unique_ptr<Module> Make(std::string_view name);  // throws if there is none of that name
  static std::string_view NameOf(std::type_index type);
};

#define MODULE_CLASS(Name)                         \
  static const ModuleClass s_moduleClass##Name(    \
      #Name, typeid(Name), []() -> std::unique_ptr<Module> { return std::make_unique<Name>(); });

// Registered under the interfaces, or under its own class if there are none.
template <class T, class... Interfaces>
class ModuleOf : public Module, public Interfaces... {
 public:
  static T* Instance() { return s_instance; }  // none while it is not loaded
  static bool IsLoaded() { return s_instance != nullptr; }
  std::string_view ClassName() const override { return ModuleClass::NameOf(typeid(T)); }

 private:
  void Register() override {
    auto* self = static_cast<T*>(this);
    if constexpr (sizeof...(Interfaces) > 0) {
      const std::pair<std::type_index, void*> casts[] = {{typeid(Interfaces), static_cast<Interfaces*>(self)}...};
      ModuleInjector::RegisterModule(*this, casts);
    } else {
      const std::pair<std::type_index, void*> casts[] = {{typeid(T), self}};
      ModuleInjector::RegisterModule(*this, casts);
    }
  }
  void SetInstance(bool bound) override { s_instance = bound ? static_cast<T*>(this) : nullptr; }
  inline static T* s_instance = nullptr;
};

}  // namespace Vaziza
