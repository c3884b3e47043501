/*
 * Keeps the one error handler of the process and turns exceptions into text. ReportError passes an
 * error to the handler or, if none is set, prints what Describe makes of it; whatever goes wrong
 * on the way is caught there, since it must not throw. The handler is shared between threads and
 * is read and replaced under its lock.
 */
#include "base/Error.h"

#include <cxxabi.h>

namespace Vaziza {

namespace {

struct Handler {
  std::mutex lock;
  std::shared_ptr<const std::function<void(std::exception_ptr)>> function;
};

Handler& TheHandler() {
  static auto* handler = new Handler;  // errors may still arrive while the program ends
  return *handler;
}

std::string Demangled(const char* name) {
  int status = 0;
  // The demangler allocates with malloc, hence the free. It returns null for a name it can't read,
  // and the raw name is used then.
  std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status), std::free);
  return text ? text.get() : name;
}

}  // namespace

const std::string& Error::Message() const {
  // Static because a reference to it is returned, and what() hands out its characters.
  static const std::string none;
  return _message ? *_message : none;
}

std::string Error::Name() const {
  auto name = Demangled(typeid(*this).name());
  // Cuts off the namespaces. Without a colon, rfind gives npos, and adding 1 wraps to 0, which
  // keeps the whole name.
  return name.substr(name.rfind(':') + 1);
}

void SetErrorHandler(std::function<void(std::exception_ptr)> handler) {
  // An empty handler becomes a null pointer, which brings back printing to standard error.
  auto function =
      handler ? std::make_shared<const std::function<void(std::exception_ptr)>>(std::move(handler)) : nullptr;
  std::lock_guard guard(TheHandler().lock);
  TheHandler().function = std::move(function);
}

void ReportError(std::exception_ptr error) noexcept {
  try {
    std::shared_ptr<const std::function<void(std::exception_ptr)>> function;
    {
      std::lock_guard guard(TheHandler().lock);
      // The copy keeps the handler alive if another thread replaces it meanwhile. Calling it after
      // the lock is released lets it report errors or set a handler itself without a deadlock.
      function = TheHandler().function;
    }
    if (function) return (*function)(error);
    fmt::print(stderr, "{}\n", Describe(error));
  } catch (...) {
    std::fputs("an error could not be reported\n", stderr);
  }
}

void ReportUnlessCancelled(std::exception_ptr error) noexcept {
  if (!ErrorAs<OperationCancelled>(error)) ReportError(error);
}

std::string MessageOf(const std::exception_ptr& error) {
  auto* known = ErrorAs<std::exception>(error);
  return known ? known->what() : "";
}

std::string Describe(const std::exception_ptr& error) {
  if (!error) return "no error";
  auto* known = ErrorAs<std::exception>(error);
  if (!known) return "an error of unknown type";
  // Our own errors are named without namespaces, others by their full type name.
  auto* ours = dynamic_cast<const Error*>(known);
  auto name = ours ? ours->Name() : Demangled(typeid(*known).name());
  return *known->what() ? fmt::format("{}: {}", name, known->what()) : name;
}

}  // namespace Vaziza
