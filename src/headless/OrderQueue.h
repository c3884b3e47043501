#pragma once
#include <list>

#include "headless/Orders.h"

namespace Vaziza {

class AsyncContext;

struct Order {
  std::string number, name, rest;  // the number is the caller's; there need be none
  OrderRules rules{};
  Ref<AsyncContext> work{};  // none: it has not begun
  double begunAt = 0;
};

// What was ordered and hasn't ended. Each order begins once those for which it has to wait are over: it finds what they
// have done.
class OrderQueue {
 public:
  // The order is over when the connection ends.
  using CarryOut = std::function<Task<>(const Order& order, Connection end)>;
  explicit OrderQueue(CarryOut carryOut) : _carryOut(std::move(carryOut)) {}

  void Add(Order order);
  const std::list<Order>& Orders() const { return _orders; }  // as they were given
  size_t CountChangesBefore(const Order& order) const;        // that are under way, or wait
  // Nobody begins another session after the last one has ended: what is asked then would wait for ever.
  void GiveUp(double lastInSession);
  void BeginNoMore() { _isClosed = true; }
  // Those under way are cancelled and given back, the others are told.
  std::vector<Ref<AsyncContext>> End(const std::function<void(const Order& order)>& tell);

 private:
  void Start();

  const CarryOut _carryOut;
  std::list<Order> _orders;
  bool _isClosed = false;
};

}  // namespace Vaziza
