#pragma once
#include "net/WireReader.h"
#include "social/UserLists.h"

namespace Vaziza {

// Shows others in the present two-dimensional room what the local user is busy with; Unknown: nothing.
void SetUserIndicator(fbs::room::indicator::UserStatusType status);

// Who watches an isometric room.
Task<UserPage<Ref<User>>> GetSpectatorsListAsync(std::string roomId, int page);

// The shortcuts that the servers want over a place, or on the first page: that has no id.
using fbs::networking::socket::user::WidgetCategory;
using fbs::networking::socket::user::WidgetsConfiguration;
Task<Received<WidgetsConfiguration>> GetVWWidgetsConfigurationAsync(WidgetCategory category, std::string id = {},
                                                                    std::string instanceId = {});

}  // namespace Vaziza
