#pragma once
#include "headless/Orders.h"

namespace Vaziza {

// The season, missions, and the event that runs.
class EventOrders final : public OrdersInTurn {
 public:
  explicit EventOrders(Changes& turns);

 private:
  void AddSeason();
  void AddEvent();
};

}  // namespace Vaziza
