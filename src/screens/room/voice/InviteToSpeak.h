#pragma once
#include "base/Connection.h"

namespace Vaziza::UI {

// As long as the connection is open, invitations to speak come as banners with an answer on them; to whoever is in a
// call, once it has ended. Who could not follow them gets none.
[[nodiscard]] Connection ShowInvitesToSpeak();

}  // namespace Vaziza::UI
