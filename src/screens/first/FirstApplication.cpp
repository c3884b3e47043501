#include "screens/first/FirstApplication.h"

#include "app/Settings.h"
#include "net/RemoteEnvironment.h"
#include "screens/first/UIFirst.h"

namespace Vaziza {

FirstApplication::Environments FirstApplication::RemoteEnvironments() { return RemoteEnvironment::Load(); }

Task<> FirstApplication::StartAsync(Ref<AsyncContext> context) {
  Settings::RemoteEnvironment.Set("Production");
  co_await MobileApplication::StartAsync(context);
}

Task<> FirstApplication::LoadAsync(Ref<AsyncContext> context) {
  co_await LoadModulesAsync(context);
  AddView<UI::UIFirst>();
}

Task<> FirstApplication::UnloadAsync(bool) { return UnloadModulesAsync(); }

}  // namespace Vaziza
