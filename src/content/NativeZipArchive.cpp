/*
 * Reads entries of a zip through one native handle, opened by either constructor and closed by the
 * destructor. The methods that use the handle hold the same lock, so calls from several threads
 * take turns. Both public readers go through Read, which differs only in the container it fills.
 */
#include "content/NativeZipArchive.h"

#include "native/codecs/ArchiveCheck.h"

namespace Vaziza {

NativeZipArchive::NativeZipArchive(const std::string& path) : _archive(ZipArchiveOpen(path.c_str())) {}

// The contents are declared before the handle and so are moved in first: the archive opens on the
// bytes that this object keeps.
NativeZipArchive::NativeZipArchive(std::vector<uint8_t> contents)
    : _contents(std::move(contents)), _archive(ZipArchiveOpenBinary(_contents.data(), _contents.size())) {}

NativeZipArchive::~NativeZipArchive() { ZipArchiveClose(_archive); }

uint64_t NativeZipArchive::Size() const {
  std::scoped_lock lock(_lock);
  return ZipArchiveSize(_archive, nullptr);
}

uint64_t NativeZipArchive::SizeOf(const std::string& entry) const {
  std::scoped_lock lock(_lock);
  return ZipArchiveSize(_archive, entry.c_str());
}

bool NativeZipArchive::IsWhole() const {
  std::scoped_lock lock(_lock);
  return ZipArchiveIsWhole(_archive);
}

template <class Bytes>
std::optional<Bytes> NativeZipArchive::Read(const std::string& name, uint64_t mostBytes) const {
  std::scoped_lock lock(_lock);
  std::unique_ptr<NativeZipEntry, decltype(&ZipArchiveFreeEntry)> entry(
      ZipArchiveLoadEntry(_archive, name.c_str(), mostBytes), ZipArchiveFreeEntry);
  if (!entry) return std::nullopt;
  // Copies the bytes out, since the native entry is freed on return, still under the lock.
  return Bytes(entry->contents, entry->contents + entry->length);
}

std::optional<std::vector<uint8_t>> NativeZipArchive::ReadAllBytes(const std::string& entry) const {
  return Read<std::vector<uint8_t>>(entry, MostBytes);
}

std::optional<std::string> NativeZipArchive::ReadAllText(const std::string& entry, uint64_t mostBytes) const {
  return Read<std::string>(entry, mostBytes);
}

}  // namespace Vaziza
