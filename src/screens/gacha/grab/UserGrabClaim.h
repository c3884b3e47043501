#pragma once

namespace Vaziza {

struct UserGrab;

namespace UI {

// What others paid waits in the machine until its owner takes it out. The question ends with the work that asks.
Task<> OfferToClaim(Ref<const UserGrab> grab);

}  // namespace UI

}  // namespace Vaziza
