#pragma once

namespace Vaziza {

// The online services that come with the engine.
class IOnlineServices {
 public:
  virtual ~IOnlineServices() = default;
  virtual Task<> InitializeAsync() = 0;

  static Ref<IOnlineServices> Local();  // there are none here: says so in a file
};

// Starts them in the background, while the program starts. Nobody waits for them.
class EngineServicesManager final : public ModuleOf<EngineServicesManager> {
 public:
  static inline std::function<Ref<IOnlineServices>()> MakeServices = IOnlineServices::Local;

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  Ref<IOnlineServices> _services;  // once in the life of the program
};

}  // namespace Vaziza
