#pragma once
#include "core/CrashManager.h"

namespace Vaziza {

// The service that collects crash reports. It is asked from several threads, and only once it is ready. Exceptions it
// takes from the engine's log by itself.
class ICrashReportSdk {
 public:
  enum class Status { Available, Unavailable };

  virtual ~ICrashReportSdk() = default;
  virtual Task<Status> CheckReadiness() = 0;
  virtual void SetReportsUncaughtExceptionsAsFatal(bool fatal) = 0;
  virtual void Log(std::string_view line) = 0;
  virtual void SetUserId(std::string_view userId) = 0;
  virtual void SetCustomKey(std::string_view key, std::string_view value) = 0;

  static std::unique_ptr<ICrashReportSdk> Local();  // keeps all in a file
};

// Hands the service the client's log and state. The client logs from its first moment on: what comes before the service
// is ready waits, the latest lines of it.
class SdkCrashReportHandler final : public ICrashReportHandler {
 public:
  static constexpr size_t MaximumPendingLogs = 2000;

  static void Load(std::unique_ptr<ICrashReportSdk> sdk);
  explicit SdkCrashReportHandler(std::unique_ptr<ICrashReportSdk> sdk) : _sdk(std::move(sdk)) {}

  void Log(LogLevel level, std::string_view message) override;
  void SetMetaData(std::string_view key, std::string_view value) override;

 private:
  static Task<> Prepare(Ref<SdkCrashReportHandler> self);
  void Initialize();
  void Send(LogLevel level, std::string_view message);
  void SendMetaData(std::string_view key, std::string_view value);

  const std::unique_ptr<ICrashReportSdk> _sdk;
  bool _initialized = false;
  std::mutex _lock;
  std::deque<std::pair<LogLevel, std::string>> _pendingLogs;
  std::map<std::string, std::string> _pendingMetadata;
};

}  // namespace Vaziza
