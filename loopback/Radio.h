#pragma once
#include "engine/net/Server.h"

namespace Vaziza::Loopback {

// Radio stations, and a directory of them. Each plays a tune that is made up from its name.
void AddRadio(Engine::Server& server);
std::string StationPath(std::string_view name);

}  // namespace Vaziza::Loopback
