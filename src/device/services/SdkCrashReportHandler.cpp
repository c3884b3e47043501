/*
 * Passes the client's log lines and metadata to a crash-report service, and holds them back until
 * that service is ready. Load registers the handler and starts Prepare, which waits for the
 * readiness check and then lets Initialize empty the queues. Log and SetMetaData look at
 * _initialized under _lock: before it is set they queue, afterwards they call the service
 * directly. The local service writes what it is given to a journal.
 */
#include "device/services/SdkCrashReportHandler.h"

#include "device/services/ServiceJournal.h"
#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

class LocalCrashReports final : public ICrashReportSdk {
 public:
  Task<Status> CheckReadiness() override { co_return Status::Available; }
  void SetReportsUncaughtExceptionsAsFatal(bool fatal) override {
    _journal.Write(fmt::format("uncaught exceptions are {}", fatal ? "fatal" : "not fatal"));
  }
  void Log(std::string_view line) override { _journal.Write(line); }
  void SetUserId(std::string_view userId) override { _journal.Write(fmt::format("user = {}", userId)); }
  void SetCustomKey(std::string_view key, std::string_view value) override {
    _journal.Write(fmt::format("{} = {}", key, value));
  }

 private:
  ServiceJournal _journal{"crash-reports", "Crash reports"};
  // Declared after _journal so that it is destroyed first: the listener is gone before the journal
  // that it writes to.
  Connection _exceptions = Engine::ListenToLog([this](Engine::LogKind kind, std::string_view text) {
    if (kind == Engine::LogKind::Exception) _journal.Write(fmt::format("Exception: {}", text));
  });
};

}  // namespace

std::unique_ptr<ICrashReportSdk> ICrashReportSdk::Local() { return std::make_unique<LocalCrashReports>(); }

void SdkCrashReportHandler::Load(std::unique_ptr<ICrashReportSdk> sdk) {
  auto handler = std::make_shared<SdkCrashReportHandler>(std::move(sdk));
  // Added before the service is asked, so that what is logged during the check is queued. Prepare
  // holds its own reference to the handler while it waits.
  CrashManager::AddHandler(handler);
  (void)Prepare(handler);
}

Task<> SdkCrashReportHandler::Prepare(Ref<SdkCrashReportHandler> self) {
  auto status = co_await self->_sdk->CheckReadiness();
  if (status == ICrashReportSdk::Status::Available) co_return self->Initialize();
  Engine::LogError(fmt::format("The crash-report service cannot be used: status {}", static_cast<int>(status)));
}

// The service is never called under the lock. What comes meanwhile joins the queue, so that the order stays.
void SdkCrashReportHandler::Initialize() {
  _sdk->SetReportsUncaughtExceptionsAsFatal(false);
  // The flag is set only in a round that finds both queues empty. With three lines waiting, the
  // first round sends them, a line that came meanwhile goes in the second, and the third finds
  // nothing and opens the direct way.
  while (!_initialized) {
    std::unique_lock guard(_lock);
    auto logs = std::exchange(_pendingLogs, {});
    auto metadata = std::exchange(_pendingMetadata, {});
    _initialized = logs.empty() && metadata.empty();
    guard.unlock();
    for (auto& [level, message] : logs) Send(level, message);
    for (auto& [key, value] : metadata) SendMetaData(key, value);
  }
}

void SdkCrashReportHandler::Log(LogLevel level, std::string_view message) {
  std::unique_lock guard(_lock);
  if (!_initialized) {
    // With 2000 lines waiting, the oldest makes room for the new one.
    if (_pendingLogs.size() == MaximumPendingLogs) _pendingLogs.pop_front();
    _pendingLogs.emplace_back(level, message);
    return;
  }
  guard.unlock();
  Send(level, message);
}

void SdkCrashReportHandler::SetMetaData(std::string_view key, std::string_view value) {
  std::unique_lock guard(_lock);
  if (!_initialized) {
    // A key that is set again while it waits keeps only its last value.
    _pendingMetadata[std::string(key)] = value;
    return;
  }
  guard.unlock();
  SendMetaData(key, value);
}

void SdkCrashReportHandler::Send(LogLevel level, std::string_view message) {
  if (level == LogLevel::Error) _sdk->Log(fmt::format("Error: {}", message));
  if (level == LogLevel::Warning) _sdk->Log(fmt::format("Warning: {}", message));
  if (level == LogLevel::Info) _sdk->Log(message);
}

void SdkCrashReportHandler::SendMetaData(std::string_view key, std::string_view value) {
  key == "userId" ? _sdk->SetUserId(value) : _sdk->SetCustomKey(key, value);
}

}  // namespace Vaziza
