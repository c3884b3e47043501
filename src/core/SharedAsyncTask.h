#pragma once
#include "core/AsyncTask.h"

namespace Vaziza {

// One load for several callers. Each gets a task of its own and leaves by cancelling its chain; when the last one has
// left, the load is cancelled. A result or an error stays for later callers, a cancellation does not.
template <class T>
class SharedAsyncTask {
 public:
  using Factory = std::function<AsyncTask<T>()>;

  explicit SharedAsyncTask(Factory factory, std::function<void(const T&)> onSuccess = nullptr,
                           std::function<void(std::exception_ptr)> onCancelled = nullptr)
      : _state(std::make_shared<State>(std::move(factory), std::move(onSuccess), std::move(onCancelled))) {}

  bool IsActive() const {
    std::lock_guard guard(_state->lock);
    return _state->loads;
  }

  AsyncTask<T> Connect() {
    auto caller = AsyncTask<T>::Pending();
    int id, load = 0;
    {
      std::lock_guard guard(_state->lock);
      if (_state->outcome) return _state->outcome();  // of its own: others cancel and empty theirs
      id = ++_state->lastId;
      _state->callers.emplace(id, caller);
      if (!std::exchange(_state->loads, true)) load = ++_state->loadNumber;
    }
    if (load) Load(load, id);
    return caller.Tap([state = _state, id](const AsyncTask<T>& ended) {
      if (ended.IsCancelled()) Leave(*state, id);
    });
  }

 private:
  struct State {
    State(Factory factory, std::function<void(const T&)> onSuccess, std::function<void(std::exception_ptr)> onCancelled)
        : factory(std::move(factory)), onSuccess(std::move(onSuccess)), onCancelled(std::move(onCancelled)) {}
    const Factory factory;
    const std::function<void(const T&)> onSuccess;
    const std::function<void(std::exception_ptr)> onCancelled;

    std::mutex lock;
    bool loads = false;
    int loadNumber = 0;  // what an abandoned load reports is dropped
    AsyncTask<T> load;
    std::map<int, AsyncTask<T>> callers;
    int lastId = 0;
    std::function<AsyncTask<T>()> outcome;  // once there is one
  };

  // The factory runs outside the lock: it may finish at once, or ask for this very object.
  void Load(int number, int caller) {
    AsyncTask<T> load;
    try {
      load = _state->factory();
    } catch (...) {
      std::map<int, AsyncTask<T>> others;  // came meanwhile
      {
        std::lock_guard guard(_state->lock);
        _state->callers.erase(caller);
        others.swap(_state->callers);
        _state->loads = false;
      }
      for (auto& [id, other] : others) other.SetException(std::current_exception());
      throw;
    }
    bool abandoned;
    {
      std::lock_guard guard(_state->lock);
      abandoned = !_state->loads || _state->loadNumber != number;
      if (!abandoned) _state->load = load;
    }
    if (abandoned) load.CancelChain();
    load.Observe([state = _state, load, number](const T&) { End(*state, load, number); },
                 [state = _state, load, number](std::exception_ptr) { End(*state, load, number); })
        .Keep();
  }

  static void End(State& state, const AsyncTask<T>& load, int number) {
    std::map<int, AsyncTask<T>> callers;
    {
      std::lock_guard guard(state.lock);
      if (!state.loads || state.loadNumber != number) return load.DisposeResult();
      if (load.IsSuccess()) {
        state.outcome = [result = load.Result()] { return AsyncTask<T>::Completed(result); };
      } else if (!load.IsCancelled()) {
        state.outcome = [error = load.Error()] { return AsyncTask<T>::Failed(error); };
      }
      state.loads = false;
      state.load = {};
      callers.swap(state.callers);
    }
    if (load.IsSuccess()) {
      if (state.onSuccess) Guarded([&] { state.onSuccess(load.Result()); });
      for (auto& [id, caller] : callers) caller.SetResult(load.Result());
    } else {
      auto error = load.IsCancelled() ? TaskCancelled() : load.Error();
      if (state.onCancelled) Guarded([&] { state.onCancelled(error); });
      for (auto& [id, caller] : callers) caller.SetException(error);
    }
  }

  static void Leave(State& state, int id) {
    AsyncTask<T> load;
    {
      std::lock_guard guard(state.lock);
      if (!state.callers.erase(id) || !state.callers.empty()) return;
      load = std::exchange(state.load, {});
      state.loads = false;
    }
    if (state.onCancelled) Guarded([&] { state.onCancelled(TaskCancelled()); });
    if (load) load.CancelChain();
  }

  std::shared_ptr<State> _state;
};

}  // namespace Vaziza
