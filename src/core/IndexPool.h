#pragma once

namespace Vaziza {

// Small numbers that are used again once they are free, the latest first.
class IndexPool {
  struct State {
    std::vector<int> released;
    int next = 0;
  };

 public:
  // One number, until this object goes.
  class Index {
   public:
    Index() = default;  // none
    Index(Index&& other) noexcept : _state(std::move(other._state)), _value(other._value) {}
    Index& operator=(Index&& other) noexcept {
      std::swap(_state, other._state);
      std::swap(_value, other._value);
      return *this;
    }
    ~Index() {
      if (_state) _state->released.push_back(_value);
    }
    explicit operator bool() const { return _state != nullptr; }
    int operator*() const { return _value; }

   private:
    friend class IndexPool;
    Index(Ref<State> state, int value) : _state(std::move(state)), _value(value) {}
    Ref<State> _state;
    int _value = -1;
  };

  Index Get() {
    if (_state->released.empty()) return {_state, _state->next++};
    int value = _state->released.back();
    _state->released.pop_back();
    return {_state, value};
  }

 private:
  Ref<State> _state = std::make_shared<State>();
};

}  // namespace Vaziza
