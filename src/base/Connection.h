#pragma once
#include <functional>
#include <utility>

namespace Vaziza {

// A registration that ends when this object goes: a signal's listener, a function in the frame loop, a timer. Also the
// end of a scope: what fails there is reported, since destructors must not throw. Close passes it on.
class [[nodiscard]] Connection {
 public:
  Connection() = default;
  explicit Connection(std::function<void()> end) : _end(std::move(end)) {}
  Connection(Connection&& other) noexcept : _end(std::exchange(other._end, nullptr)) {}
  Connection& operator=(Connection&& other) noexcept {
    if (this != &other) {
      if (_end) CloseGuarded();
      _end = std::exchange(other._end, nullptr);
    }
    return *this;
  }
  ~Connection() {
    if (_end) CloseGuarded();
  }

  void Close() {
    if (auto end = std::exchange(_end, nullptr)) end();
  }
  void Keep() { _end = nullptr; }  // for what lasts as long as the program
  explicit operator bool() const { return _end != nullptr; }

 private:
  void CloseGuarded() noexcept;

  std::function<void()> _end;
};

}  // namespace Vaziza
