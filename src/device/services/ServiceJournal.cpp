/*
 * Appends lines with their time to a log file, and moves that file aside once it has grown past
 * MaximumSize. The constructor prepares the directory and reports whether the file could be
 * opened; Write checks the size before each line, under the lock.
 */
#include "device/services/ServiceJournal.h"

#include "core/Constants.h"
#include "device/SettingsStore.h"
#include "engine/EngineLog.h"

namespace Vaziza {

ServiceJournal::ServiceJournal(std::string_view name, std::string_view service)
    : _file(Constants::PersistentDataPath() / "services" / fmt::format("{}.log", name)) {
  std::error_code error;
  create_directories(_file.parent_path(), error);
  permissions(_file.parent_path(), std::filesystem::perms::owner_all, error);  // it is about one person
  Open();
  Engine::LogInfo(_stream ? fmt::format("{}: this system has no such service, {} keeps it", service, _file.string())
                          : fmt::format("{}: lost, {} cannot be written", service, _file.string()));
}

// With ate the position is at the end at once, so that tellp in Write counts what earlier runs
// wrote.
void ServiceJournal::Open() { _stream.open(_file, std::ios::app | std::ios::ate); }

void ServiceJournal::Write(std::string_view line) {
  std::lock_guard guard(_lock);
  if (_stream.tellp() > MaximumSize) {
    _stream.close();
    std::error_code error;
    // Replaces an earlier .old file. If it fails, Open goes on with the same file.
    rename(_file, _file.string() + ".old", error);
    Open();
  }
  auto now = std::chrono::time_point_cast<ExactTime::duration>(Clock::Current().UtcNow());
  _stream << ToIsoText(now) << ' ' << line << std::endl;
}

}  // namespace Vaziza
