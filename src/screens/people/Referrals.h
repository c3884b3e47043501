#pragma once

// Friends whom the user brings along, and what both win by it.
namespace Vaziza::UI {

void OpenReferrals();
void OpenInvitedFriends();

}  // namespace Vaziza::UI
