#pragma once

namespace Vaziza {

enum class LogLevel { None, Error, Warning, Info, Verbose };

// The client's own log. Lines name the component and the event first: "Session.Reconnect: ...". Any thread may write;
// writing never throws.
class Log {
 public:
  template <class... A>
  static void Info(fmt::format_string<A...> format, A&&... arguments) {
    Write(LogLevel::Info, fmt::format(format, std::forward<A>(arguments)...));
  }
  template <class... A>
  static void Warning(fmt::format_string<A...> format, A&&... arguments) {
    Write(LogLevel::Warning, fmt::format(format, std::forward<A>(arguments)...));
  }
  template <class... A>
  static void Error(fmt::format_string<A...> format, A&&... arguments) {
    Write(LogLevel::Error, fmt::format(format, std::forward<A>(arguments)...));
  }
  static void Write(LogLevel level, std::string_view message) noexcept;
  static void Exception(const std::exception_ptr& error) noexcept;  // straight to the engine's log

  static void SetLevel(LogLevel level);  // what reaches the engine's log; listeners get every line
  static Connection ListenToLines(std::function<void(LogLevel, std::string_view)> listener);
};

}  // namespace Vaziza
