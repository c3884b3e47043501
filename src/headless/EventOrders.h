#pragma once
#include "headless/Orders.h"

namespace Vaziza {

// The season, missions, and the event that runs.
class EventOrders final : public OrdersInTurn {
 public:
  using Approach = std::function<Task<>(std::string userId)>;  // goes to somebody in the room
  EventOrders(Changes& turns, Approach approach);

 private:
  void AddSeason();
  void AddEvent();
};

}  // namespace Vaziza
