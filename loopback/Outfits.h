#pragma once
#include "loopback/Server.h"

namespace Vaziza::Loopback {

// From now on the account wears this, and everybody sees it.
flatbuffers::Offset<fbs::networking::socket::user::SetUserOutfitResponse> Wear(
    Call& call, const fbs::networking::socket::user::SetUserOutfitRequest& request);

}  // namespace Vaziza::Loopback
