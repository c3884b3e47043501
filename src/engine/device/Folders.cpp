/*
 * Finds the program's folders from the environment, the user database and the path of the running
 * executable. Current does so once, at its first call, and returns the same changeable object from
 * then on.
 */
#include "engine/device/Folders.h"

#include <pwd.h>
#include <unistd.h>

namespace Vaziza::Engine {

namespace {

std::filesystem::path UserFolder(const char* variable, std::string_view belowHome) {
  const char* folder = std::getenv(variable);
  // Unset, empty and relative values all fall back to the folder below home.
  if (folder && *folder == '/') return std::filesystem::path(folder) / "vaziza";
  return HomeFolder() / belowHome / "vaziza";
}

}  // namespace

std::filesystem::path HomeFolder() {
  const char* home = std::getenv("HOME");
  if (home && *home == '/') return home;
  passwd entry, *found = nullptr;
  std::array<char, 16384> texts;
  if (getpwuid_r(getuid(), &entry, texts.data(), texts.size(), &found) == 0 && found && *found->pw_dir == '/') {
    // The text lies in the local buffer; the returned path copies it.
    return found->pw_dir;
  }
  throw Error("this user has no home folder: HOME can name one");
}

Folders& Folders::Current() {
  static Folders folders{.cache = UserFolder("XDG_CACHE_HOME", ".cache"),
                         .persistent = UserFolder("XDG_DATA_HOME", ".local/share"),
                         .package = std::filesystem::read_symlink("/proc/self/exe").parent_path()};
  return folders;
}

}  // namespace Vaziza::Engine
