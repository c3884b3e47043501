/*
 * Keeps a folder of files below a size, going by when they were last written. MarkUsed sets that
 * time to now and Trim sorts by it, so a file that is marked when used stays longer.
 */
#include "world3d/WorldCache.h"

namespace Vaziza::WorldCache {

namespace fs = std::filesystem;

void MarkUsed(const fs::path& file) {
  std::error_code ignored;
  fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
}

void Trim(const fs::path& folder, uint64_t mostBytes) {
  struct File {
    fs::file_time_type used;
    uint64_t size;
    fs::path path;
  };
  std::vector<File> files;
  std::error_code trouble;
  for (auto& entry : fs::directory_iterator(folder, trouble)) {
    std::error_code gone;  // the client may be fetching and replacing some
    if (!entry.is_regular_file(gone)) continue;
    const auto size = entry.file_size(gone);
    const auto used = entry.last_write_time(gone);
    if (!gone) files.push_back({used, size, entry.path()});
  }
  std::ranges::sort(files, std::greater(), &File::used);
  uint64_t total = 0;
  // With a limit of 10, files of 6, 5 and 1 leave the 6: the total passes the limit at the second
  // and never sinks again.
  for (auto& file : files) {
    total += file.size;
    if (total > mostBytes) fs::remove(file.path, trouble);
  }
}

}  // namespace Vaziza::WorldCache
