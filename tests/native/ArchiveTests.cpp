/*
 * Checks the zip reader on the small archive from the fixtures: opened from a file or from memory
 * it must give the same contents and sizes, and one damaged byte must turn an entry into none.
 * Both tests go through Read, which copies an entry before freeing it.
 */
#include "native/Fixtures.h"
#include "native/codecs/ArchiveCheck.h"

namespace Vaziza {

using namespace Fixtures;

namespace {

// A missing entry and an empty one stay apart: the first gives nullopt, the second an empty
// string.
std::optional<std::string> Read(NativeZip* archive, const char* path) {
  std::optional<std::string> text;
  if (auto* entry = ZipArchiveLoadEntry(archive, path)) {
    text.emplace(reinterpret_cast<const char*>(entry->contents), size_t(entry->length));
    ZipArchiveFreeEntry(entry);
  }
  return text;
}

}  // namespace

TEST(Archives, EntriesAreReadFromMemoryAndFromFiles) {
  auto path = testing::TempDir() + "archive.zip";
  FILE* file = fopen(path.c_str(), "wb");
  fwrite(Zip.data(), 1, Zip.size(), file);
  fclose(file);
  for (auto* archive : {ZipArchiveOpen(path.c_str()), ZipArchiveOpenBinary(Zip.data(), Zip.size())}) {
    EXPECT_EQ(Read(archive, "a/b.txt"), std::string(56, 'a'));
    EXPECT_EQ(Read(archive, "empty"), "");
    EXPECT_EQ(Read(archive, "*b.txt"), std::string(56, 'a'));
    EXPECT_EQ(Read(archive, "*.png"), std::nullopt);
    EXPECT_EQ(Read(archive, "b.txt"), std::nullopt);
    EXPECT_EQ(ZipArchiveSize(archive, "a/b.txt"), 56u);
    EXPECT_EQ(ZipArchiveSize(archive, "b.txt"), 0u);
    EXPECT_EQ(ZipArchiveSize(archive, nullptr), 56u);
    EXPECT_TRUE(ZipArchiveIsWhole(archive));
    ZipArchiveClose(archive);
  }
  remove(path.c_str());

  EXPECT_EQ(ZipArchiveOpen(path.c_str()), nullptr);
  EXPECT_EQ(ZipArchiveOpenBinary(nullptr, 0), nullptr);
  EXPECT_EQ(Read(nullptr, "a/b.txt"), std::nullopt);
}

TEST(Archives, DamagedOrOversizedEntriesAreNone) {
  // In the directory the checksum and size lie two bytes further on than in an entry's own header,
  // so 22 + 5 = 27 is the top byte of the little-endian size: 56 becomes 0x7F000038, about 2 GB.
  size_t data = 38, checksum = 14, size = 22, directory = 0x4E;
  struct {
    size_t offset;
    uint8_t value;
  } damages[] = {{data, 0x54}, {directory + checksum + 2, 1}, {directory + size + 5, 0x7F}};
  for (auto [offset, value] : damages) {
    Bytes damaged = Zip;
    damaged[offset] = value;
    auto* archive = ZipArchiveOpenBinary(damaged.data(), damaged.size());
    EXPECT_EQ(Read(archive, "a/b.txt"), std::nullopt) << offset;
    EXPECT_FALSE(ZipArchiveIsWhole(archive)) << offset;
    ZipArchiveClose(archive);
  }
}

}  // namespace Vaziza
