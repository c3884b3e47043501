#pragma once
#include "social/Activities.h"

// What becomes of a room that the user rents in a world.
namespace Vaziza {

std::string TitleOfRoomSubscription(const Activity& activity);
void OpenRoomSubscriptionNotice(const Activity& activity);  // says more, and offers what can be done

}  // namespace Vaziza
