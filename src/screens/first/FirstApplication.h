#pragma once
#include "app/MobileApplication.h"

namespace Vaziza {

// The client as far as it goes: everything but the main screen.
class FirstApplication : public MobileApplication {
 public:
  using MobileApplication::MobileApplication;

 protected:
  Environments RemoteEnvironments() override;
  Task<> StartAsync(Ref<AsyncContext> context) override;
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<> UnloadAsync(bool restarting) override;
};

}  // namespace Vaziza
