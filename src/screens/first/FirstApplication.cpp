/*
 * Starts the client on the environments listed in a given file, loads the modules and puts UIFirst
 * on the screen.
 */
#include "screens/first/FirstApplication.h"

#include "app/ApplicationHost.h"
#include "app/Settings.h"
#include "net/RemoteEnvironment.h"
#include "screens/first/UIFirst.h"

namespace Vaziza {

FirstApplication::FirstApplication(ApplicationHost& host, std::string environments)
    : MobileApplication(host.Window(), host.Screen()), _environments(std::move(environments)) {}

UIApplication::Environments FirstApplication::RemoteEnvironments() { return RemoteEnvironment::Load(_environments); }

Task<> FirstApplication::StartAsync(Ref<AsyncContext> context) {
  // Set before the base class starts, and on each start, so a choice stored earlier doesn't last.
  Settings::RemoteEnvironment.Set("Production");
  co_await MobileApplication::StartAsync(context);
}

Task<> FirstApplication::LoadAsync(Ref<AsyncContext> context) {
  co_await LoadModulesAsync(context);
  // Waits for the modules.
  AddView<UI::UIFirst>();
}

Task<> FirstApplication::UnloadAsync(bool) { return UnloadModulesAsync(); }

}  // namespace Vaziza
