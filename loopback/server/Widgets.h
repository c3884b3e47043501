#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// The shortcuts over a room, and whether the season's telephone lies there.
void AddWidgetAnswers(Server& server, std::function<bool(const Account&)> hasGifts = {});
void TellWidgets(Server& server, Account& account);  // once they are others
void TellWidgets(Server& server, bool hasPhone);     // from now on

}  // namespace Vaziza::Loopback
