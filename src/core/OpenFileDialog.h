#pragma once
#include <filesystem>

namespace Vaziza {

class OpenFileDialog {
 public:
  // The path itself if something is there, otherwise the current folder.
  static std::filesystem::path VerifyPath(const std::filesystem::path& path) {
    std::error_code error;
    return std::filesystem::exists(path, error) ? path : std::filesystem::current_path();
  }
  // This platform has no folder picker: always fails.
  static std::filesystem::path OpenFolder(const std::filesystem::path& start, std::string_view title) {
    throw Error(fmt::format("no folder picker for '{}' in {}", title, VerifyPath(start).string()));
  }
};

}  // namespace Vaziza
