#pragma once
#include "app/UIApplication.h"

namespace Vaziza {

namespace Engine {
class ScreenFacts;
}

// The application as a device runs it: asks the device about itself, and answers its back key.
class MobileApplication : public UIApplication {
 public:
  MobileApplication(Engine::Window& window, Ref<const Engine::ScreenFacts> screen);
  ~MobileApplication() override;

 protected:
  Task<> StartAsync(Ref<AsyncContext> context) override;
  bool CheckLandscape() override;
  std::string QueryVendorId() override;
  uint64_t GetAvailableMemory() override;
  uint64_t GetThresholdMemory() override;
  float CalcReferenceDpi() override;

 private:
  const Ref<const Engine::ScreenFacts> _screen;
  bool _reportsCrashes = false;
  std::unique_ptr<class BackPressHandler> _backPressHandler;
  Connection _focus;
};

}  // namespace Vaziza
