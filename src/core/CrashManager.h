#pragma once
#include "core/Log.h"

namespace Vaziza {

// Who keeps what a crash report needs. Called from several threads at once.
class ICrashReportHandler {
 public:
  virtual ~ICrashReportHandler() = default;
  virtual void Log(LogLevel level, std::string_view message) = 0;
  virtual void SetMetaData(std::string_view key, std::string_view value) = 0;
  virtual void EndAppStartup() {}
};

// Passes every log line and what is known of the state of the program to the crash-report handlers.
class CrashManager {
 public:
  static void Load();
  static void Unload();
  static void AddHandler(Ref<ICrashReportHandler> handler);  // nothing before Load
  static void EndAppStartup();

  static void SetMetaData(std::string_view key, std::string_view value);
  static void SetMetaData(std::string_view key, const char* value) { SetMetaData(key, std::string_view(value)); }
  static void SetMetaData(std::string_view key, bool value) { SetMetaData(key, value ? "True" : "False"); }
  static void SetMetaData(std::string_view key, int value) { SetMetaData(key, fmt::to_string(value)); }
  static void SetMetaData(std::string_view key, float value) { SetMetaData(key, fmt::to_string(value)); }
};

}  // namespace Vaziza
