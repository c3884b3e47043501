#pragma once
#include "headless/Orders.h"

namespace Vaziza {

// What one does with others: trades and crews; and how oneself and one's pets look.
class PeopleOrders final : public OrdersInTurn {
 public:
  explicit PeopleOrders(Changes& turns);

 private:
  void AddTrades();
  void AddCrews();
  void AddLooks();
};

}  // namespace Vaziza
