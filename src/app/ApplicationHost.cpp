/*
 * Sets up the window, the graphics device, the plugins and the interface, then drives them frame
 * by frame. RunFrame polls the window, passes its state on to Screen and PerformanceManager, and
 * runs the phases of the loop, which call back into this class for input and presentation.
 * WaitForNextFrame counts from the start time that RunFrame notes, so it belongs after it.
 */
#include "app/ApplicationHost.h"

#include <thread>

#include "app/UIApplication.h"
#include "base/Resources.h"
#include "commands/LaunchLinks.h"
#include "device/DeviceUtility.h"
#include "device/PerformanceManager.h"
#include "device/Screen.h"
#include "engine/device/Device.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/InterfaceRenderer.h"
#include "engine/ui/Interface.h"
#include "engine/window/Window.h"

namespace Vaziza {

namespace {

// The client's questions about the device.
class WindowDevice final : public Device {
 public:
  WindowDevice(Engine::Window& window, Engine::Plugins& plugins) : _window(window), _plugins(plugins) {}
  Vector2Int ScreenSize() override { return _window.Now().size; }
  float GetBatteryTemperature() override { return _plugins.deviceInfo->GetBatteryTemperature(); }
  bool IsTablet() override { return _plugins.deviceInfo->IsTablet(); }
  bool IsEmulator() override { return _plugins.deviceInfo->IsEmulator(); }
  bool IsDarkModeEnabled() override { return _plugins.deviceInfo->IsDarkModeEnabled(); }
  void SetStatusBarStyle(bool isDark) override { _plugins.window->SetStatusBarStyle(isDark); }
  Text GetAndroidId() override { return _plugins.security->GetAndroidId(); }
  Task<Text> GetAdId() override { co_return co_await _plugins.security->GetAdId(); }
  Task<Text> GetAppSetId() override {
    auto id = co_await _plugins.security->GetAppSetId();
    // An empty id becomes no value, so callers need only ask whether there is one.
    co_return id.empty() ? std::nullopt : std::optional(std::move(id));
  }

 private:
  Engine::Window& _window;
  Engine::Plugins& _plugins;
};

void Sleep(double seconds) {
  if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

}  // namespace

// Without assets/Screen.json the facts are created with their defaults; RunFrame then takes the
// refresh rate from the window.
ApplicationHost::ApplicationHost(std::unique_ptr<Engine::Window> window)
    : _window(std::move(window)),
      _screen(HasResource("assets/Screen.json") ? Engine::DataAsset::Load<Engine::ScreenFacts>("Screen")
                                                : Engine::DataAsset::Create<Engine::ScreenFacts>()),
      _graphics(std::make_unique<Engine::GraphicsDevice>(*_window)),
      _plugins(std::make_unique<Engine::Plugins>()) {
  Engine::UseDesktop(*_plugins, *_window, _screen);
  Device::SetCurrent(std::make_unique<WindowDevice>(*_window, *_plugins));
  _phases.push_back(_loop.Add(Engine::Phase::Input, "Window", [this] { _input.NextFrame(); }));
  _interface = std::make_unique<Engine::Interface>(_loop, *_window, _input);
  _phases.push_back(_loop.Add(Engine::Phase::EndOfFrame, "Graphics", [this] {
    // Once true it stays true. A drawn frame whose root is still empty does not count.
    _hasShownPage |= _graphics->IsDisplayDrawn() && Screen::Root() && Screen::Root()->ChildCount() > 0;
    _graphics->Present();
    _graphics->DestroyReleased();
  }));
}

void ApplicationHost::PrepareShadersAtRest() {
  constexpr int rest = 30;  // frames: shorter pauses belong to something that loads
  auto prepare = [this, renderer = std::make_shared<Engine::InterfaceRenderer>(), still = 0, step = 0]() mutable {
    // Counts the frames in a row that draw nothing; a drawn frame or a hidden window starts again
    // at 0.
    still = _graphics->IsDisplayDrawn() || _window->Now().hidden ? 0 : still + 1;
    // The 31st still frame takes step 0, and each further one the next step. Drawing interrupts
    // this but keeps the step, so it resumes there after another pause. When Rehearse returns
    // false the renderer is released and nothing more is done.
    if (renderer && still > rest && !renderer->Rehearse(step++)) renderer = nullptr;
  };
  _phases.push_back(_loop.InsertBefore(Engine::Phase::EndOfFrame, "Graphics", "Shaders", prepare));
}

// The current device refers to the window and the plugins, so it is withdrawn before these members
// are destroyed.
ApplicationHost::~ApplicationHost() { Device::SetCurrent(nullptr); }

void ApplicationHost::RunFrame(UIApplication& application) {
  _frameStart = Clock::Current().Seconds();
  _window->Poll(_input);
  if (auto* links = LaunchLinks::Current(); links && links->WasCalled()) _window->Raise();
  auto& now = _window->Now();
  PerformanceManager::DisplayRefreshRate = _screen->refreshRate.value_or(now.refreshRate);
  // Screen still holds the state of the last frame here, so this must come before SetPaused.
  // Otherwise the pause would count as elapsed time.
  if (Screen::IsPaused() && !now.paused) _loop.ForgetElapsedTime();
  Screen::SetPaused(now.paused);
  Screen::SetFocus(now.focused);
  _loop.SetDrawing(!now.hidden);
  // An application that is ending gets its frames even while paused, so that it can finish.
  if (!now.paused || application.IsEnding()) _loop.RunFrame();
}

void ApplicationHost::WaitForNextFrame() {
  auto* performance = PerformanceManager::Instance();
  const double most = performance ? performance->RefreshRate() : 60;
  // A target of 0 or less means none: the full refresh rate applies.
  double wanted = performance && performance->TargetFrameRate() > 0 ? performance->TargetFrameRate() : most;
  if (_window->Now().hidden) wanted = 10;  // sounds and messages go on
  if (Screen::IsPaused()) wanted = 4;      // looks at the window, no more
  auto until = [&](double rate) { return _frameStart + 1 / rate - Clock::Current().Seconds(); };
  if (until(wanted) > 0) _window->Wait(until(wanted));
  // With a target of 30 and a refresh rate of 60, a frame begun at 10.000 s is followed at 10.033
  // s. Input at 10.005 s ends the wait early, but this holds the next frame back until 10.017 s.
  Sleep(until(most));  // mice tell of themselves more often than the screen can show
}

}  // namespace Vaziza
