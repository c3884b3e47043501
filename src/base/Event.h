#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "base/Connection.h"
#include "base/Error.h"

namespace Vaziza {

// A list of listeners. They are called in the order in which they came, on the thread that sends. A sending works on
// the list as it was at its start, but a listener whose connection has closed is never called. Sending allocates
// nothing. Any thread may add, remove and send; the event itself may go before its connections.
template <class... A>
class Event {
 public:
  using Listener = std::function<void(A...)>;

  Connection Add(Listener listener) {
    auto slot = std::make_shared<Slot>(std::move(listener));
    _state->Change([&](Slots& slots) { slots.push_back(slot); });
    return Connection([weak = std::weak_ptr(_state), slot] {
      slot->alive.store(false, std::memory_order_release);
      if (auto state = weak.lock()) state->Change([&](Slots& slots) { std::erase(slots, slot); });
    });
  }
  bool HasListeners() const { return _state->Read() != nullptr; }
  void Send(A... arguments) const {
    ForEach([&](auto& listener) { listener(arguments...); });
  }
  void SendToAll(A... arguments) const {  // what a listener throws is reported, and the next one is called
    ForEach([&](auto& listener) { Guarded([&] { listener(arguments...); }); });
  }

 private:
  template <class F>
  void ForEach(F call) const {
    auto slots = _state->Read();
    if (!slots) return;
    for (auto& slot : *slots) {
      if (slot->alive.load(std::memory_order_acquire)) call(slot->listener);
    }
  }

  struct Slot {
    explicit Slot(Listener listener) : listener(std::move(listener)) {}
    const Listener listener;
    std::atomic<bool> alive = true;
  };
  using Slots = std::vector<std::shared_ptr<Slot>>;

  struct State {
    std::shared_ptr<const Slots> Read() {
      std::lock_guard guard(lock);
      return slots;
    }
    template <class F>
    void Change(F edit) {
      std::shared_ptr<const Slots> old;  // goes after the lock: with it may go what closes other connections
      std::lock_guard guard(lock);
      if (slots && slots.use_count() == 1) {  // nobody is sending: no need for a copy
        std::atomic_thread_fence(std::memory_order_acquire);  // whoever was has read it to the end
        edit(const_cast<Slots&>(*slots));
        if (slots->empty()) old = std::exchange(slots, nullptr);
        return;
      }
      Slots changed = slots ? *slots : Slots();
      edit(changed);
      old = std::exchange(slots, changed.empty() ? nullptr : std::make_shared<const Slots>(std::move(changed)));
    }
    std::mutex lock;
    std::shared_ptr<const Slots> slots;  // none if there are no listeners
  };

  std::shared_ptr<State> _state = std::make_shared<State>();
};

}  // namespace Vaziza
