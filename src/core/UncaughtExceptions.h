#pragma once
#include <typeindex>

namespace Vaziza {

// Errors that no caller was left to hear of. The latest handler for exactly that type of error is asked first; one that
// returns true has dealt with it. What nobody takes goes to the log. Main thread.
class UncaughtExceptions {
 public:
  template <class E>
  static Connection AddHandler(std::function<bool(const E&)> handler) {
    return Add(typeid(E), [handler = std::move(handler)](const std::exception& error) {
      return handler(static_cast<const E&>(error));
    });
  }
  static bool HandleException(const std::exception_ptr& error);

  // Sends here what ReportError is given, on the main thread.
  static void Install();

 private:
  static Connection Add(std::type_index type, std::function<bool(const std::exception&)> handler);
};

}  // namespace Vaziza
