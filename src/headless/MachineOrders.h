#pragma once
#include "headless/Orders.h"

namespace Vaziza {

// Machines that users fill for each other.
class MachineOrders final : public OrdersInTurn {
 public:
  explicit MachineOrders(Changes& turns);
};

}  // namespace Vaziza
