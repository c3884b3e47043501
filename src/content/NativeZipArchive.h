#pragma once

namespace Vaziza {

// A zip file, on this device or in memory. It is opened anew for every entry: keep the bytes of what you need again.
class NativeZipArchive {
 public:
  explicit NativeZipArchive(std::string path) : _source(std::move(path)) {}
  explicit NativeZipArchive(std::vector<uint8_t> contents) : _source(std::move(contents)) {}

  // None if there is no such entry, or it is damaged. "*.txt" is the first one whose name ends so.
  std::optional<std::vector<uint8_t>> ReadAllBytes(const std::string& entry) const;
  std::optional<std::string> ReadAllText(const std::string& entry) const;

 private:
  std::variant<std::string, std::vector<uint8_t>> _source;
};

}  // namespace Vaziza
