#pragma once

namespace Vaziza {

struct NativeZip;

// A zip file, on this device or in memory, which stays open as long as this. Any thread may read from it.
class NativeZipArchive {
 public:
  explicit NativeZipArchive(const std::string& path);
  explicit NativeZipArchive(std::vector<uint8_t> contents);
  ~NativeZipArchive();

  uint64_t Size() const;                            // of all entries, unpacked
  uint64_t SizeOf(const std::string& entry) const;  // unpacked; 0 if there is none
  bool IsWhole() const;                             // reads all of it, to see that nothing is damaged

  static constexpr uint64_t MostBytes = 512 << 20;

  // None if there is no such entry, or it is damaged or too large. "*.txt" is the first one whose name ends so.
  std::optional<std::vector<uint8_t>> ReadAllBytes(const std::string& entry) const;
  std::optional<std::string> ReadAllText(const std::string& entry, uint64_t mostBytes = MostBytes) const;

 private:
  template <class Bytes>
  std::optional<Bytes> Read(const std::string& name, uint64_t mostBytes) const;

  const std::vector<uint8_t> _contents;
  NativeZip* const _archive;  // none if it can't be read
  mutable std::mutex _lock;
};

}  // namespace Vaziza
