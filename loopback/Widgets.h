#pragma once
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// The shortcuts over a room, and whether the season's telephone lies there.
void AddWidgetAnswers(Server& server);
void TellWidgets(Server& server, bool hasPhone);  // from now on
// To the mission on which somebody is, else to what is on offer; none if there are none.
void SetMissionsLink(const Account& account, std::string link);

}  // namespace Vaziza::Loopback
