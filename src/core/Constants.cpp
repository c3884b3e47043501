/*
 * Holds one path for the whole program, empty until Initialize sets it; no lock guards it, so set
 * it before other threads read it.
 */
#include "core/Constants.h"

namespace Vaziza::Constants {

namespace {

std::filesystem::path& TheDataPath() {
  static std::filesystem::path path;
  return path;
}

}  // namespace

const std::filesystem::path& PersistentDataPath() { return TheDataPath(); }
void Initialize(std::filesystem::path persistentDataPath) { TheDataPath() = std::move(persistentDataPath); }

}  // namespace Vaziza::Constants
