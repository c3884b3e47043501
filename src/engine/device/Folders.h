#pragma once
#include <filesystem>

namespace Vaziza::Engine {

// Where this program's files lie. Whoever wants them elsewhere, a test for one, says so before modules load.
struct Folders {
  std::filesystem::path cache;       // may be gone at the next start
  std::filesystem::path persistent;  // the user's own data
  std::filesystem::path package;     // what came with the program: only to be read

  static Folders& Current();
};

std::filesystem::path HomeFolder();  // the user's

}  // namespace Vaziza::Engine
