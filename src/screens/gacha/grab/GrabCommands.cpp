/*
 * Answers three routes to a machine by opening a page as a fullscreen sheet. The plain route opens
 * the spin page directly, while the setup and claim routes let OpenOwn choose by whether the
 * machine is enabled.
 */
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "screens/gacha/grab/UIUserGrabSetup.h"
#include "screens/gacha/grab/UIUserGrabSpin.h"
#include "screens/main/CommandTable.h"

namespace Vaziza {

using namespace UI;

static void Open(Ref<UIView> page) {
  ScheduleCommand(OpenFullscreen{.View = std::move(page), .Config = PopupConfig::FullscreenSheet()});
}

// A machine that is off can be filled; what others spin can only be watched.
static void OpenOwn(const std::string& grabId, const std::string& entityId, bool isEnabled, bool canClaim) {
  // The two pages take their ids in opposite order, and both are strings, so a swap would still
  // compile.
  if (isEnabled) Open(UIUserGrabSpin::Instantiate(grabId, entityId, canClaim, true));
  else Open(UIUserGrabSetup::Instantiate(entityId, grabId, canClaim));
}

COMMANDS(On<RouteToUserGrab>([](auto& command) {
           Open(UIUserGrabSpin::Instantiate(command.UserGrabId, command.EntityId, false, false));
         }),
         On<RouteToUserGrabSetup>([](auto& command) {
           OpenOwn(command.UserGrabId, command.EntityId, command.IsEnabled, false);
         }),
         On<RouteToUserGrabClaim>([](auto& command) {
           OpenOwn(command.UserGrabId, command.EntityId, command.IsEnabled, true);
         }))

}  // namespace Vaziza
