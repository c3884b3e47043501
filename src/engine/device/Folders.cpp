#include "engine/device/Folders.h"

namespace Vaziza::Engine {

namespace {

std::filesystem::path UserFolder(const char* variable, std::string_view belowHome) {
  const char* folder = std::getenv(variable);
  if (folder && *folder == '/') return std::filesystem::path(folder) / "vaziza";
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home && *home ? home : "/tmp") / belowHome / "vaziza";
}

}  // namespace

Folders& Folders::Current() {
  static Folders folders{.cache = UserFolder("XDG_CACHE_HOME", ".cache"),
                         .persistent = UserFolder("XDG_DATA_HOME", ".local/share"),
                         .package = std::filesystem::read_symlink("/proc/self/exe").parent_path()};
  return folders;
}

}  // namespace Vaziza::Engine
