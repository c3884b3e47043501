#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// Call::User as JSON, for records that are kept as such. The client knows one person only: what any record leaves out is
// gone from everywhere.
nlohmann::json PersonOf(Server& server, const std::string& id, Account* reader = nullptr);

// What was written down of users, wherever it stands in `entry`, becomes what they are now.
void RefreshPeople(Server& server, nlohmann::json& entry);

}  // namespace Vaziza::Loopback
