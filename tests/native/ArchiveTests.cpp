#include "native/Fixtures.h"

namespace Vaziza {

using namespace Fixtures;

namespace {

std::optional<std::string> Take(NativeZipEntry* entry) {
  if (!entry) return std::nullopt;
  std::string text(reinterpret_cast<const char*>(entry->contents), size_t(entry->length));
  ZipArchiveFreeEntry(entry);
  return text;
}

}  // namespace

TEST(Archives, EntriesAreReadFromMemoryAndFromFiles) {
  auto path = testing::TempDir() + "archive.zip";
  FILE* file = fopen(path.c_str(), "wb");
  fwrite(Zip.data(), 1, Zip.size(), file);
  fclose(file);
  EXPECT_EQ(Take(ZipArchiveLoadEntry(path.c_str(), "a/b.txt")), std::string(56, 'a'));
  EXPECT_EQ(Take(ZipArchiveLoadEntryBinary(Zip.data(), Zip.size(), "a/b.txt")), std::string(56, 'a'));
  EXPECT_EQ(Take(ZipArchiveLoadEntryBinary(Zip.data(), Zip.size(), "empty")), "");
  EXPECT_EQ(Take(ZipArchiveLoadEntryBinary(Zip.data(), Zip.size(), "*b.txt")), std::string(56, 'a'));
  EXPECT_EQ(ZipArchiveLoadEntryBinary(Zip.data(), Zip.size(), "*.png"), nullptr);
  remove(path.c_str());

  EXPECT_EQ(ZipArchiveLoadEntry(path.c_str(), "a/b.txt"), nullptr);
  EXPECT_EQ(ZipArchiveLoadEntryBinary(Zip.data(), Zip.size(), "b.txt"), nullptr);
  EXPECT_EQ(ZipArchiveLoadEntryBinary(nullptr, 0, "a/b.txt"), nullptr);
}

TEST(Archives, DamagedOrOversizedEntriesAreNone) {
  size_t data = 38, checksum = 14, size = 22, directory = 0x4E;
  struct {
    size_t offset;
    uint8_t value;
  } damages[] = {{data, 0x54}, {directory + checksum + 2, 1}, {directory + size + 5, 0x7F}};
  for (auto [offset, value] : damages) {
    Bytes damaged = Zip;
    damaged[offset] = value;
    EXPECT_EQ(Take(ZipArchiveLoadEntryBinary(damaged.data(), damaged.size(), "a/b.txt")), std::nullopt) << offset;
  }
}

}  // namespace Vaziza
