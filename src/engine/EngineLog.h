#pragma once
#include "base/Connection.h"

namespace Vaziza::Engine {

// The engine's own log. The client's Log writes here too, and adds levels and crash reports.
enum class LogKind { Info, Warning, Error, Exception };

void WriteLog(LogKind kind, std::string_view text) noexcept;
Connection ListenToLog(std::function<void(LogKind, std::string_view)> listener);  // called on the thread that logs

inline void LogInfo(std::string_view text) { WriteLog(LogKind::Info, text); }
inline void LogWarning(std::string_view text) { WriteLog(LogKind::Warning, text); }
inline void LogError(std::string_view text) { WriteLog(LogKind::Error, text); }
inline void LogException(const std::exception_ptr& error) { WriteLog(LogKind::Exception, Describe(error)); }

}  // namespace Vaziza::Engine
