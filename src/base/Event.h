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
  bool HasListeners() const {
    std::lock_guard guard(_state->lock);
    return _state->list != nullptr;
  }
  void Send(A... arguments) const {
    ForEach([&](auto& listener) { listener(arguments...); });
  }
  void SendToAll(A... arguments) const {  // what a listener throws is reported, and the next one is called
    ForEach([&](auto& listener) { Guarded([&] { listener(arguments...); }); });
  }

 private:
  struct Slot {
    explicit Slot(Listener listener) : listener(std::move(listener)) {}
    const Listener listener;
    std::atomic<bool> alive = true;
  };
  using Slots = std::vector<std::shared_ptr<Slot>>;
  struct List {
    explicit List(Slots slots = {}) : slots(std::move(slots)) {}
    Slots slots;
    std::atomic<int> readers = 0;
  };

  template <class F>
  void ForEach(F call) const {
    struct Reading {
      std::shared_ptr<List> list;
      ~Reading() {
        if (list) list->readers.fetch_sub(1, std::memory_order_release);
      }
    } reading{_state->Read()};
    if (!reading.list) return;
    for (auto& slot : reading.list->slots) {
      if (slot->alive.load(std::memory_order_acquire)) call(slot->listener);
    }
  }

  struct State {
    std::shared_ptr<List> Read() {
      std::lock_guard guard(lock);
      if (list) list->readers.fetch_add(1, std::memory_order_relaxed);
      return list;
    }
    // No listener dies in here, where it could close other connections: whoever takes one out still holds it.
    template <class F>
    void Change(F edit) {
      std::lock_guard guard(lock);
      if (!list) {
        list = std::make_shared<List>();
      } else if (list->readers.load(std::memory_order_acquire) > 0) {  // who is sending goes on with the list as it was
        list = std::make_shared<List>(list->slots);
      }
      edit(list->slots);
      if (list->slots.empty()) list = nullptr;
    }
    std::mutex lock;
    std::shared_ptr<List> list;  // none if there are no listeners
  };

  std::shared_ptr<State> _state = std::make_shared<State>();
};

}  // namespace Vaziza
