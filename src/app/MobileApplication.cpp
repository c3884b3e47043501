/*
 * Adds to UIApplication what a device needs. Crash reports and touch scrolling are set up before
 * the base starts; system bars, the waking lock and the back key follow once it has. The overrides
 * answer the base from facts about the device and its window.
 */
#include "app/MobileApplication.h"

#include "app/BackPressHandler.h"
#include "app/Settings.h"
#include "core/signals/AppSignals.h"
#include "device/DeviceUtility.h"
#include "device/INativePluginManager.h"
#include "device/Screen.h"
#include "device/services/SdkCrashReportHandler.h"
#include "engine/device/Device.h"
#include "engine/window/Window.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza {

MobileApplication::MobileApplication(Engine::Window& window, Ref<const Engine::ScreenFacts> screen)
    : UIApplication(window), _screen(std::move(screen)) {}
MobileApplication::~MobileApplication() = default;

Task<> MobileApplication::StartAsync(Ref<AsyncContext> context) {
  // The exchange loads the handler at the first start only.
  if (!std::exchange(_reportsCrashes, true)) SdkCrashReportHandler::Load(ICrashReportSdk::Local());
  UI::UIScrollView::TouchBehaviour = UI::TouchScrollBehavior::Elastic;
  co_await UIApplication::StartAsync(context);
  if (auto* plugins = Module::TryGet<INativePluginManager>()) plugins->SetUpSystemBars();
  // Set once directly, as the listener below hears only of later changes.
  Window().SetKeepsAwake(Screen::HasFocus());
  _focus = Signal::AddListener<Signals::AppFocusChanged>([this](auto& signal) {
    Window().SetKeepsAwake(signal.HasFocus);
  });
  _backPressHandler = std::make_unique<BackPressHandler>();
}

bool MobileApplication::CheckLandscape() { return DeviceUtility::IsTablet() && !Settings::ForcePortraitUI.Get(); }
std::string MobileApplication::QueryVendorId() { return DeviceUtility::GetAID(); }
uint64_t MobileApplication::GetAvailableMemory() { return Engine::MemoryFacts::Read().available; }
uint64_t MobileApplication::GetThresholdMemory() { return Engine::MemoryFacts::Read().threshold; }

// Scales by the window's density over that of the screen: 3 over 2 gives 1.5 times the base value.
// Without a stated screen density the factor is 1.
float MobileApplication::CalcReferenceDpi() {
  const float density = Window().Now().density;
  return UIApplication::CalcReferenceDpi() * density / _screen->density.value_or(density);
}

}  // namespace Vaziza
