#pragma once
#include "app/MobileApplication.h"

namespace Vaziza {

class ApplicationHost;

// The client as far as it goes: everything but the main screen.
class FirstApplication final : public MobileApplication {
 public:
  FirstApplication(ApplicationHost& host, std::string environments);  // the file that lists them

 protected:
  Environments RemoteEnvironments() override;
  Task<> StartAsync(Ref<AsyncContext> context) override;
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<> UnloadAsync(bool restarting) override;

 private:
  const std::string _environments;
};

}  // namespace Vaziza
