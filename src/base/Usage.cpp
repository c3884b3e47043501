#include "base/Usage.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

namespace Vaziza {

size_t MemoryTaken() {
#if __has_feature(address_sanitizer)
  return __sanitizer_get_current_allocated_bytes();  // the checks take several times as much
#endif
  static const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
  char text[128];
  const auto length = pread(file, text, sizeof text - 1, 0);
  if (length <= 0) return 0;  // nobody can tell
  text[length] = 0;
  char* rest = text;
  std::strtoull(rest, &rest, 10);  // pages of addresses; then those in memory, and how many of them are files
  const size_t all = std::strtoull(rest, &rest, 10), files = std::strtoull(rest, &rest, 10);
  return (all - files) * size_t(sysconf(_SC_PAGESIZE));
}

double SecondsWorked() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

}  // namespace Vaziza
