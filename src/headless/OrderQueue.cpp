/*
 * Keeps orders in the sequence in which they were given and begins each as soon as nothing before
 * it stands in its way. Add and the end of any order both lead to Start, which goes through the
 * whole list again.
 */
#include "headless/OrderQueue.h"

#include "core/Async.h"

namespace Vaziza {

void OrderQueue::Add(Order order) {
  _orders.push_back(std::move(order));
  Start();
}

// Only whoever goes somewhere else doesn't wait for a world: that ends the way there. Nobody overtakes a question, which is
// about what there is by then, and what is bought can be put on right away.
void OrderQueue::Start() {
  auto before = OrderScope::None, beforeLeaving = OrderScope::None;
  bool isAsked = false, isQueued = false, isQueueWaiting = false;
  for (auto order = _orders.begin(); order != _orders.end(); ++order) {
    const auto& rules = order->rules;
    const auto last = rules.scope == OrderScope::Room ? beforeLeaving : before;
    const bool changesSomething =
        !rules.asks && (rules.scope == OrderScope::Account || rules.scope == OrderScope::InRoom);
    const bool waits = int(last) + int(rules.scope) >= int(OrderScope::Session) || (changesSomething && isAsked) ||
                       (rules.takesGoods && isQueued) || (rules.goesInTurn && isQueueWaiting);
    isAsked |= rules.asks;
    isQueued |= rules.goesInTurn;
    isQueueWaiting |= rules.holdsTurn || (rules.goesInTurn && !order->work && waits);
    if (!order->work && !waits) {
      order->begunAt = Clock::Current().Seconds();
      // The iterator can be kept while the order runs: in a std::list it stays valid when others
      // come or go.
      order->work = Async::Run([this, order] {
        return _carryOut(*order, Connection([this, order] {
          _orders.erase(order);
          if (!_isClosed) Start();
        }));
      });
    }
    before = std::max(before, rules.scope);
    beforeLeaving = std::max(beforeLeaving, order->work && rules.mayBeLeft ? OrderScope::Account : rules.scope);
  }
}

// Compares addresses, so it needs the queue's own element: for a copy it would count the whole
// queue.
size_t OrderQueue::CountChangesBefore(const Order& order) const {
  const auto self = std::ranges::find_if(_orders, [&](auto& each) { return &each == &order; });
  return static_cast<size_t>(std::count_if(_orders.begin(), self, [](auto& each) {
    return each.rules.scope != OrderScope::None && !each.rules.asks;
  }));
}

void OrderQueue::GiveUp(double lastInSession) {
  constexpr double patience = 2;  // those whose answers got lost say so themselves
  const double now = Clock::Current().Seconds();
  for (auto& order : _orders) {
    const bool isOfUser = order.rules.scope != OrderScope::None && order.rules.scope != OrderScope::Session;
    // Patience counts from the later moment: begun at 10 with a session last seen at 15, an order
    // is cancelled after 17.
    if (order.work && isOfUser && now - std::max(order.begunAt, lastInSession) > patience) order.work->Cancel();
  }
}

std::vector<Ref<AsyncContext>> OrderQueue::End(const std::function<void(const Order& order)>& tell) {
  // Must come first: cancelled orders leave the queue, and each would otherwise let the next
  // begin.
  BeginNoMore();
  std::vector<Ref<AsyncContext>> running;
  for (auto& order : _orders) {
    if (order.work) running.push_back(order.work);
    else tell(order);
  }
  for (auto& work : running) work->Cancel();
  return running;
}

}  // namespace Vaziza
