/*
 * Opens support pages by a scheduled command, which requires a login only if a user is signed in.
 */
#include "app/Intercom.h"

#include "social/ILocalUser.h"
#include "ui/commands/Commands.h"

namespace Vaziza {

bool Intercom::IsUserLoggedIn() {
  auto* user = Module::TryGet<ILocalUser>();
  return user && user->LocalUserId();
}

void Intercom::OpenSupportWebPage(std::string path) {
  ScheduleCommand(RouteToWebPage{.Path = std::move(path), .RequiresLogin = IsUserLoggedIn()});
}

}  // namespace Vaziza
