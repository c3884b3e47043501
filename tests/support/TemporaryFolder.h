/*
 * Gives a test a folder on disk that is removed with all its content, and reads and writes whole
 * files as bytes.
 */
#pragma once
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace Vaziza {

// A folder of the test's own, gone afterwards.
struct TemporaryFolder {
  TemporaryFolder() {
    std::string name = testing::TempDir() + "vaziza-XXXXXX";
    // mkdtemp replaces the six X in place, so it needs a writable string.
    path = mkdtemp(name.data());
  }
  ~TemporaryFolder() { std::filesystem::remove_all(path); }

  std::filesystem::path path;
};

inline std::string ReadFile(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

inline void WriteFile(const std::filesystem::path& file, std::string_view content) {
  std::ofstream(file, std::ios::binary) << content;
}

}  // namespace Vaziza
