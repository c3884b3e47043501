/*
 * Sends a line to the engine's log if the set level admits it, then to the listeners whatever that
 * level is.
 */
#include "core/Log.h"

#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

std::atomic<LogLevel> s_level = LogLevel::Info;
// One flag per thread: lines that other threads write meanwhile still reach the listeners.
thread_local bool t_telling = false;

auto& Listeners() {
  static auto* listeners = new Event<LogLevel, std::string_view>;
  return *listeners;
}

}  // namespace

void Log::SetLevel(LogLevel level) { s_level = level; }

void Log::Write(LogLevel level, std::string_view message) noexcept {
  // Levels grow from None to Verbose: with Info (3) set, Warning (2) passes and Verbose (4) does
  // not.
  if (s_level.load() >= level) {
    Engine::WriteLog(level == LogLevel::Error     ? Engine::LogKind::Error
                     : level == LogLevel::Warning ? Engine::LogKind::Warning
                                                  : Engine::LogKind::Info,
                     message);
  }
  if (std::exchange(t_telling, true)) return;  // a listener that logs is not told of its own lines
  try {
    Listeners().Send(level, message);
  } catch (...) {
    // An exception that left this noexcept method would end the program.
    Engine::LogException(std::current_exception());
  }
  t_telling = false;
}

void Log::Exception(const std::exception_ptr& error) noexcept { Engine::LogException(error); }

Connection Log::ListenToLines(std::function<void(LogLevel, std::string_view)> listener) {
  return Listeners().Add(std::move(listener));
}

}  // namespace Vaziza
