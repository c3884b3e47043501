#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// What a server can do wrong, or does to clients that it will not serve, by name: "duplicate", "logout". Those that
// damage a message take the next one.
void Inject(Server& server, std::string_view fault);  // throws for any other name
std::vector<std::string_view> FaultNames();

}  // namespace Vaziza::Loopback
