#pragma once
#include <filesystem>
#include <fstream>

namespace Vaziza {

// Stands in for a service that this system has not: keeps what the service would have been given, for people to read,
// in services/NAME.log below the user's data. The log says so once. From any thread; never throws.
class ServiceJournal {
 public:
  ServiceJournal(std::string_view name, std::string_view service);  // "crash-reports", "Crash reports"
  void Write(std::string_view line);
  const std::filesystem::path& File() const { return _file; }

  static constexpr int64_t MaximumSize = 4 << 20;  // then it begins anew, and the file before it is kept for a while

 private:
  void Open();

  const std::filesystem::path _file;
  std::mutex _lock;
  std::ofstream _stream;
};

}  // namespace Vaziza
