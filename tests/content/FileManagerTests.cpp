/*
 * Checks how addresses with a scheme become paths on disk, and what may be read, written, copied,
 * listed and deleted through them. The tests share the one FileManager and build expected paths
 * from the fixture's folder. Files are set up through Write and then looked at by address or by
 * full path. Two tests also run LoadAsync, which clears leftovers and copes with a cache folder
 * that cannot be made.
 */
#include "content/FileManager.h"

#include "content/ContentFixture.h"
#include "engine/device/FileReplacement.h"

namespace Vaziza {

namespace {

class FileManagerTest : public ContentFixture {
 protected:
  FileManager& files = *FileManager::Instance();
  std::string root = folder.path;

  void Write(std::string_view path, std::string_view content) {
    auto file = files.Create(path);
    file.Write(content);
    file.Commit();
  }
};

}  // namespace

TEST_F(FileManagerTest, ResolvesEachScheme) {
  EXPECT_EQ(files.GetFullPath("cache:///a/b.bin"), root + "/cache/a/b.bin");
  EXPECT_EQ(files.GetFullPath("persistent:///x"), root + "/persistent/x");
  EXPECT_EQ(files.GetFullPath("builtin:///cdn/x.fb"), "cdn/x.fb");
  // The scheme takes three slashes with it, so the fourth begins an absolute path.
  EXPECT_EQ(files.GetFullPath("file:////data/x"), "/data/x");
  EXPECT_EQ(files.GetFullPath("/data/x"), "/data/x");
  // Schemes are matched by case: this one is not recognised and comes back unchanged.
  EXPECT_EQ(files.GetFullPath("Cache:///x"), "Cache:///x");
  EXPECT_EQ(files.GetFullPath("cache:///a/../b"), root + "/cache/b");
}

TEST_F(FileManagerTest, NothingLeadsOutOfItsRoot) {
  Write("persistent:///secret", "x");
  // The last path begins with the same letters as the cache folder, so comparing the two strings
  // without a separator would let it pass. An empty rest or a single dot names the root itself,
  // which is refused as well.
  for (auto path : {"cache:///../persistent/secret", "cache:////etc/passwd", "cache:///a/../../b", "cache:///",
                    "cache:///.", "persistent:///..", "cache:///../cache-of-another/x"}) {
    SCOPED_TRACE(path);
    EXPECT_THROW(files.GetFullPath(path), Error);
    EXPECT_THROW(files.ReadAllBytes(path), Error);
    EXPECT_THROW(files.Create(path), Error);
    EXPECT_THROW(files.Delete(path), Error);
  }
  EXPECT_TRUE(files.DoesExist("persistent:///secret"));
  // A name that the system would read up to the zero only.
  EXPECT_EQ(files.GetFullPath({"cache:///../persistent/secret\0/../../cache/x", 44}), root + "/cache/x");
}

TEST_F(FileManagerTest, ReadsWritesAndDeletes) {
  EXPECT_THROW(files.ReadAllText("cache:///a/b"), FileNotFoundException);
  Write("cache:///a/b", std::string(120, 'x'));
  EXPECT_EQ(files.GetFileSize("cache:///a/b"), 120);
  EXPECT_EQ(files.GetFileSize(""), 0);
  // 120 bytes less the 20 skipped are just the 100 asked for. From 50 on only 70 are left, and a
  // short read throws instead of returning fewer.
  EXPECT_EQ(files.ReadBytes("cache:///a/b", 20, 100).size(), 100u);
  try {
    files.ReadBytes("cache:///a/b", 50, 100);
    ADD_FAILURE();
  } catch (const InvalidDataException& error) {
    EXPECT_EQ(error.Message(), "Could not read 100 from file at cache:///a/b, read 70 instead.");
  }

  files.Copy("cache:///a/b", "persistent:///c/d", false);
  Write("cache:///a/b", "new");
  // Without leave to overwrite, the copy fails and the target keeps its 120 bytes.
  EXPECT_THROW(files.Copy("cache:///a/b", "persistent:///c/d", false), std::system_error);
  EXPECT_EQ(files.GetFileSize("persistent:///c/d"), 120);
  files.Copy("cache:///a/b", "persistent:///c/d", true);
  EXPECT_EQ(files.ReadAllText("persistent:///c/d"), "new");

  files.Delete("cache:///a/b");
  files.Delete("cache:///a/b");
  EXPECT_FALSE(files.DoesExist("cache:///a/b"));
}

TEST_F(FileManagerTest, ListsFilesAndClearsFolders) {
  for (auto name : {"cdn/b.zip", "cdn/a.zip", "cdn/a.txt", "cdn/below/c.zip", "top"}) {
    Write(fmt::format("cache:///{}", name), "x");
  }
  // Matches come back as full paths in sorted order, though b was written first, and the folder
  // below is not searched.
  EXPECT_EQ(files.MatchFiles("cache:///cdn/*.zip"),
            (std::vector{root + "/cache/cdn/a.zip", root + "/cache/cdn/b.zip"}));
  EXPECT_EQ(files.MatchFiles("cache:///cdn/?.txt"), std::vector{root + "/cache/cdn/a.txt"});
  EXPECT_TRUE(files.MatchFiles("cache:///nowhere/*").empty());
  // Empties the folders in the cache; a file lying directly in it stays.
  files.ClearCache();
  EXPECT_FALSE(files.DoesExist("cache:///cdn/a.zip"));
  EXPECT_TRUE(files.DoesExist("cache:///top"));
}

TEST_F(FileManagerTest, AKilledProgramLeavesNothingForGood) {
  Write("cache:///worlds/a/half.zip.123-4.part", "half");
  Write("cache:///worlds/a/whole.zip", "whole");
  Await([&] { return files.LoadAsync(nullptr); });
  const std::vector whole{root + "/cache/worlds/a/whole.zip"};
  // The leftover may still be there when loading ends, so frames run until it has gone.
  EXPECT_TRUE(RunUntil([&] { return files.MatchFiles("cache:///worlds/a/*") == whole; }));
}

TEST_F(FileManagerTest, AFolderThatTakesNoFilesKeepsNobodyFromDownloading) {
  // A file where the cache's parent folder should be makes that folder impossible to create.
  Write("persistent:///file", "x");
  Engine::Folders::Current().cache = root + "/persistent/file/cache";
  Await([&] { return files.LoadAsync(nullptr); });
  Write("cache:///furni/chair.zip", "chair");
  EXPECT_EQ(files.ReadAllText("cache:///furni/chair.zip"), "chair");
  const auto path = files.GetFullPath("cache:///furni/chair.zip");
  files.Unload();
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(FileManagerTest, BuiltInFilesCanOnlyBeRead) {
  EXPECT_TRUE(files.ReadAllText("builtin:///README.md").starts_with("What lies here ships with the program"));
  std::string word;
  *files.OpenRead("builtin:///README.md") >> word;
  EXPECT_EQ(word, "What");
  // Existence is not looked up for built-in names; reading one shows that it is missing.
  EXPECT_TRUE(files.DoesExist("builtin:///missing"));
  EXPECT_THROW(files.ReadAllBytes("builtin:///missing"), FileNotFoundException);
  EXPECT_THROW(files.Copy("builtin:///README.md", "cache:///x", true), FileNotFoundException);
  EXPECT_THROW(files.Create("builtin:///x"), Error);
  EXPECT_THROW(files.Delete("builtin:///README.md"), Error);
  EXPECT_THROW(files.GetFileSize("builtin:///README.md"), Error);
}

}  // namespace Vaziza
