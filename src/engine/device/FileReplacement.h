#pragma once
#include <filesystem>

namespace Vaziza::Engine {

// A file written beside another one, whose place it then takes: whoever reads sees the old one or the new one, whole.
// Without Commit nothing changes. Failures are std::system_error.
class FileReplacement {
 public:
  explicit FileReplacement(std::filesystem::path file, int mode = 0666);  // makes the folders above it
  FileReplacement(const FileReplacement&) = delete;
  ~FileReplacement();

  void Write(std::string_view bytes);
  void Flush();  // so that a loss of power cannot leave the new name with nothing behind it; takes a moment
  void Commit();

  // What can't be read stays beside the new one, where whoever can read it finds it.
  static void PutAside(const std::filesystem::path& file);

  // What programs have left in a folder that were killed while they wrote.
  static void DeleteUnfinished(const std::filesystem::path& folder, bool below = false);

 private:
  std::filesystem::path _file, _written;
  int _descriptor;
};

}  // namespace Vaziza::Engine
