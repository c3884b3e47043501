#pragma once
#include <filesystem>

namespace Vaziza::Loopback {

// Clients keep for good what an address had. So that of a file ends with this, and is another one when the content has
// been built anew: "?v=18a5c3". Nothing for what is no file.
inline std::string VersionOf(const std::filesystem::path& file) {
  std::error_code isMissing;
  if (!std::filesystem::is_regular_file(file, isMissing)) return "";
  const auto time = std::filesystem::last_write_time(file, isMissing).time_since_epoch().count();
  return isMissing ? "" : fmt::format("?v={:x}", uint64_t(time));
}

}  // namespace Vaziza::Loopback
