#pragma once
#include <exception>
#include <memory>
#include <string>
#include <string_view>

namespace Vaziza {

// The base of the program's own errors. One error may be rethrown to many callers on several threads, so errors never
// change once they are thrown.
class Error : public std::exception {
 public:
  Error() = default;
  explicit Error(std::string message) : _message(std::make_shared<const std::string>(std::move(message))) {}

  std::string Name() const;  // of its class: what logs and reports call it
  const std::string& Message() const;
  const char* what() const noexcept override { return Message().c_str(); }

 private:
  std::shared_ptr<const std::string> _message;
};

// Cancelled work ends with an error of this kind; it is never reported as a failure.
class OperationCancelled : public Error {
 public:
  using Error::Error;
};

// Where errors go that no caller is left to hear of. Never throws; until a handler is set they go to the standard
// error stream.
void ReportError(std::exception_ptr error) noexcept;
void ReportUnlessCancelled(std::exception_ptr error) noexcept;
void SetErrorHandler(std::function<void(std::exception_ptr)> handler);

// For calls whose errors must not stop the caller: they are reported.
template <class F>
void Guarded(F&& call) noexcept {
  try {
    call();
  } catch (...) {
    ReportUnlessCancelled(std::current_exception());
  }
}

// What was caught, if it is of that type. It lives as long as the pointer to it.
template <class E>
const E* ErrorAs(const std::exception_ptr& error) {
  if (!error) return nullptr;
  try {
    std::rethrow_exception(error);
  } catch (const E& found) {
    return &found;
  } catch (...) {
    return nullptr;
  }
}

std::string MessageOf(const std::exception_ptr& error);  // empty if there is none
// "ServerException: the text", also for errors that are not ours.
std::string Describe(const std::exception_ptr& error);

}  // namespace Vaziza
