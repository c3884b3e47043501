#include "content/NativeZipArchive.h"

#include "native/codecs/Codecs.h"

namespace Vaziza {

namespace {

template <class Bytes>
std::optional<Bytes> Read(const std::variant<std::string, std::vector<uint8_t>>& source, const std::string& name) {
  auto* path = std::get_if<std::string>(&source);
  auto* contents = std::get_if<std::vector<uint8_t>>(&source);
  std::unique_ptr<NativeZipEntry, decltype(&ZipArchiveFreeEntry)> entry(
      path ? ZipArchiveLoadEntry(path->c_str(), name.c_str())
           : ZipArchiveLoadEntryBinary(contents->data(), contents->size(), name.c_str()),
      ZipArchiveFreeEntry);
  if (!entry) return std::nullopt;
  return Bytes(entry->contents, entry->contents + entry->length);
}

}  // namespace

std::optional<std::vector<uint8_t>> NativeZipArchive::ReadAllBytes(const std::string& entry) const {
  return Read<std::vector<uint8_t>>(_source, entry);
}

std::optional<std::string> NativeZipArchive::ReadAllText(const std::string& entry) const {
  return Read<std::string>(_source, entry);
}

}  // namespace Vaziza
