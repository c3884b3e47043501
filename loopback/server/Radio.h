#pragma once
#include <filesystem>

#include "engine/net/Server.h"

namespace Vaziza::Loopback {

// Radio stations, and a directory of them. Each plays the piece of its name in the folder, without an end.
void AddRadio(Engine::Server& server, std::filesystem::path folder);
std::string StationPath(std::string_view name);

}  // namespace Vaziza::Loopback
