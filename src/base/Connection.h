#pragma once
#include <functional>
#include <utility>

#include "base/Error.h"

namespace Vaziza {

// A registration that ends when this object goes: a signal's listener, a function in the frame loop, a timer.
class [[nodiscard]] Connection {
 public:
  Connection() = default;
  explicit Connection(std::function<void()> end) : _end(std::move(end)) {}
  Connection(Connection&& other) noexcept : _end(std::exchange(other._end, nullptr)) {}
  Connection& operator=(Connection&& other) noexcept {
    if (this != &other) {
      Guarded([this] { Close(); });
      _end = std::exchange(other._end, nullptr);
    }
    return *this;
  }
  ~Connection() {
    if (_end) Guarded([this] { Close(); });  // what it guards may throw, and must not end the program
  }

  void Close() {
    if (auto end = std::exchange(_end, nullptr)) end();
  }
  void Keep() { _end = nullptr; }  // for what lasts as long as the program
  explicit operator bool() const { return _end != nullptr; }

 private:
  std::function<void()> _end;
};

}  // namespace Vaziza
