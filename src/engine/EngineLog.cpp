#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

auto& Listeners() {
  static auto* listeners = new Event<LogKind, std::string_view>;  // logging must work to the very end
  return *listeners;
}

thread_local bool t_writing = false;

}  // namespace

void WriteLog(LogKind kind, std::string_view text) noexcept {
  if (t_writing) return;  // a listener that logs would go round for ever
  t_writing = true;
  try {
    constexpr std::string_view marks[] = {"", "warning: ", "error: ", "exception: "};
    // The standard output is for the results of programs.
    fmt::print(stderr, "{}{}\n", marks[static_cast<int>(kind)], text);
    Listeners().Send(kind, text);
  } catch (...) {
    // Whoever logs, a destructor perhaps, must not fail for it.
  }
  t_writing = false;
}

Connection ListenToLog(std::function<void(LogKind, std::string_view)> listener) {
  return Listeners().Add(std::move(listener));
}

}  // namespace Vaziza::Engine
