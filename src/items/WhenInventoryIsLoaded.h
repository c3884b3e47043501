#pragma once
#include "items/InventorySignals.h"

namespace Vaziza {

// The inventory is loaded anew when a session begins and when the answer to a purchase, a claim or the like got lost.
// What else the servers say of things to buy, to win and to claim may be other by then, too:
//
//   _listening = WhenInventoryIsLoaded([this] { _provider->Refresh(); });
inline Connection WhenInventoryIsLoaded(std::function<void()> listener) {
  return Signal::AddListener<Signals::InventoryUpdated>([listener = std::move(listener)](auto& update) {
    if (update.Initial) listener();
  });
}

}  // namespace Vaziza
