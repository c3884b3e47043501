#include "social/Intercom.h"

#include "commands/Account.h"
#include "social/User.h"

namespace Vaziza {

bool Intercom::IsUserLoggedIn() { return User::Local() != nullptr; }

void Intercom::OpenSupportWebPage(std::string path) {
  // At once: who is suspended has no session that would carry it out.
  ExecuteCommand(RouteToWebPage{.Path = std::move(path), .RequiresLogin = IsUserLoggedIn()});
}

}  // namespace Vaziza
