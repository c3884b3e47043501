/*
 * Opens zip archives from a path or from memory through libzip, then measures, checks or loads
 * their entries. An opened archive must go back to ZipArchiveClose and a loaded entry to
 * ZipArchiveFreeEntry. Failures come out as null, 0 or false.
 */
#include <zip.h>

#include "native/codecs/ArchiveCheck.h"
#include "native/codecs/Picture.h"

namespace Vaziza {

using Codecs::OrNull;

namespace {

struct Entry : NativeZipEntry {
  std::unique_ptr<uint8_t[]> data;
};

struct Close {
  void operator()(zip_t* archive) const { zip_discard(archive); }
  void operator()(zip_file_t* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Close>;

// A path that starts with '*' matches by its ending: "*.json" finds the first entry, in archive
// order, whose name ends with ".json". Other paths go to libzip as a C string, so the view must
// end in a null byte.
bool Find(zip_t* archive, std::string_view path, zip_stat_t& stat) {
  if (!path.starts_with('*')) return zip_stat(archive, path.data(), 0, &stat) == 0;
  for (zip_int64_t i = 0, count = zip_get_num_entries(archive, 0); i < count; ++i) {
    if (zip_stat_index(archive, zip_uint64_t(i), 0, &stat) != 0 || !(stat.valid & ZIP_STAT_NAME)) continue;
    if (std::string_view(stat.name).ends_with(path.substr(1))) return true;
  }
  return false;
}

NativeZipEntry* Read(zip_t* archive, const char* path, uint64_t mostBytes) {
  zip_stat_t stat;
  if (!path || !Find(archive, path, stat) || !(stat.valid & ZIP_STAT_SIZE)) return nullptr;
  // The declared size is checked before memory is taken for it.
  if (stat.size > mostBytes) return nullptr;
  std::unique_ptr<zip_file_t, Close> file(zip_fopen_index(archive, stat.index, 0));
  if (!file) return nullptr;
  auto entry = std::make_unique<Entry>();
  entry->data = std::make_unique_for_overwrite<uint8_t[]>(stat.size);
  uint64_t length = 0;
  while (length < stat.size) {
    auto read = zip_fread(file.get(), entry->data.get() + length, stat.size - length);
    // Zero means that the data ended before its declared size, a negative number that reading
    // failed; either way the partial entry is dropped.
    if (read <= 0) return nullptr;
    length += uint64_t(read);
  }
  uint8_t more;  // the checksum is compared at the very end
  if (zip_fread(file.get(), &more, 1) != 0) return nullptr;
  entry->contents = entry->data.get();
  entry->length = int64_t(length);
  return entry.release();
}

// Unpacks the entry piece by piece, 64 KiB at a time, so that a check needs little memory whatever
// the entry's size.
bool CanRead(zip_t* archive, zip_uint64_t index) {
  zip_stat_t stat;
  std::unique_ptr<zip_file_t, Close> file(zip_fopen_index(archive, index, 0));
  if (!file || zip_stat_index(archive, index, 0, &stat) != 0) return false;
  std::array<uint8_t, 1 << 16> part;
  uint64_t length = 0;
  zip_int64_t read;
  while ((read = zip_fread(file.get(), part.data(), part.size())) > 0) {
    if ((length += uint64_t(read)) > stat.size) return false;  // it may go on for gigabytes
  }
  return read == 0 && length == stat.size;  // the end compares the checksum
}

}  // namespace

struct NativeZip {
  Archive archive;
};

NativeZip* ZipArchiveOpen(const char* path) {
  return OrNull([&]() -> NativeZip* {
    Archive opened(path ? zip_open(path, ZIP_RDONLY, nullptr) : nullptr);
    return opened ? new NativeZip{std::move(opened)} : nullptr;
  });
}

NativeZip* ZipArchiveOpenBinary(const uint8_t* archive, size_t length) {
  return OrNull([&]() -> NativeZip* {
    // The 0 leaves the buffer with the caller: libzip neither copies nor frees it, so the bytes
    // must stay until the archive is closed.
    zip_source_t* source = zip_source_buffer_create(archive, length, 0, nullptr);
    if (!source || length == 0) return zip_source_free(source), nullptr;
    Archive opened(zip_open_from_source(source, ZIP_RDONLY, nullptr));
    if (!opened) zip_source_free(source);  // an open archive owns it
    return opened ? new NativeZip{std::move(opened)} : nullptr;
  });
}

void ZipArchiveClose(NativeZip* archive) { delete archive; }

uint64_t ZipArchiveSize(NativeZip* archive, const char* entryPath) {
  zip_stat_t stat;
  if (!archive) return 0;
  if (entryPath) return Find(archive->archive.get(), entryPath, stat) && (stat.valid & ZIP_STAT_SIZE) ? stat.size : 0;
  uint64_t all = 0;
  for (zip_int64_t i = 0, count = zip_get_num_entries(archive->archive.get(), 0); i < count; ++i) {
    if (zip_stat_index(archive->archive.get(), zip_uint64_t(i), 0, &stat) != 0 || !(stat.valid & ZIP_STAT_SIZE)) continue;
    // Adds at most what is left up to UINT64_MAX, so that the sum stops there instead of wrapping
    // round.
    all += std::min(stat.size, UINT64_MAX - all);
  }
  return all;
}

bool ZipArchiveIsWhole(NativeZip* archive) {
  // No archive counts as -1 and ends in false; an archive without entries counts as whole.
  const auto count = archive ? zip_get_num_entries(archive->archive.get(), 0) : -1;
  for (zip_int64_t i = 0; i < count; ++i) {
    if (!CanRead(archive->archive.get(), zip_uint64_t(i))) return false;
  }
  return count >= 0;
}

NativeZipEntry* ZipArchiveLoadEntry(NativeZip* archive, const char* entryPath, uint64_t mostBytes) {
  return OrNull([&] { return archive ? Read(archive->archive.get(), entryPath, mostBytes) : nullptr; });
}

// The cast back to Entry lets data be freed along with the struct.
void ZipArchiveFreeEntry(NativeZipEntry* entry) { delete static_cast<Entry*>(entry); }

}  // namespace Vaziza
