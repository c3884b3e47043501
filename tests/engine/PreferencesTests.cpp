/*
 * Writes preferences to a temporary file and opens it again to see what has survived. A
 * Preferences saves when it is destroyed, on Save, or from the frame loop a while after a change,
 * so blocks and temporaries in these tests mark the moments of saving. The later tests cover
 * values locked by a password, damaged content, paths that can't be read or written, and the file
 * replacement beneath.
 */
#include "engine/device/Preferences.h"

#include "engine/device/FileReplacement.h"
#include "support/Frames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

struct PreferencesTest : testing::Test {
  TemporaryFolder folder;
  std::filesystem::path file = folder.path / "below/preferences";
};

}  // namespace

TEST_F(PreferencesTest, KeepsEveryKindOfValue) {
  // The length is given because the text holds a zero byte, at which a plain literal would end.
  std::string text("\"a\"\n\\ \xF0\x9F\x98\x80 \0 end", 16);
  {
    Preferences preferences(file);
    // Written as a difference because 2147483648 doesn't fit an int, so its negative can't be
    // written directly.
    preferences.Set("whole", -2147483647 - 1);
    preferences.Set("fraction", 0.1f);
    preferences.Set("round", 2.0f);
    preferences.Set("text\n", text);
    preferences.Set("gone", 1);
    preferences.Delete("gone");
  }
  Preferences preferences(file);
  EXPECT_EQ(preferences.Get<int32_t>("whole"), -2147483647 - 1);
  EXPECT_EQ(preferences.Get<float>("fraction"), 0.1f);
  EXPECT_EQ(preferences.Get<float>("round"), 2.0f);
  // A fraction that happens to be whole must keep its kind in the file.
  EXPECT_EQ(preferences.Get<int32_t>("round"), std::nullopt);
  EXPECT_EQ(preferences.Get<std::string>("text\n"), text);
  EXPECT_FALSE(preferences.Has("gone"));
  EXPECT_FALSE(preferences.Has("WHOLE"));
  auto others = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
  EXPECT_EQ(std::filesystem::status(file).permissions() & others, std::filesystem::perms::none);
}

TEST_F(PreferencesTest, SavesSoonAfterAChange) {
  Frames frames;
  Preferences preferences(file);
  preferences.Set("a", 1);
  preferences.Set("b", 2);
  EXPECT_FALSE(std::filesystem::exists(file));
  // The changes are written by the loop, and only once the clock has moved on; until then there is
  // no file.
  frames.clock.Advance(1);
  EXPECT_TRUE(frames.RunUntil([&] { return std::filesystem::exists(file); }));
  EXPECT_TRUE(Preferences(file).Has("b"));
  preferences.Set("c", 3);
  preferences.Save();
  EXPECT_TRUE(Preferences(file).Has("c"));
}

TEST_F(PreferencesTest, OnlyThePasswordOpensSecrets) {
  Preferences(file).Set("old", "plain-token");
  {
    Preferences secrets(file, "password");
    EXPECT_EQ(secrets.Get<std::string>("old"), "plain-token");
    secrets.Set("new", "token \xC3\xA4");
    secrets.Set("other", "");
  }
  // This covers "old" too: it was written in plain text, and saving with a password has to lock it
  // as well.
  EXPECT_EQ(ReadFile(file).find("token"), std::string::npos);
  {
    // While the key service is away they are not there, but they are not lost either, unless they are replaced.
    Preferences locked(file);
    EXPECT_FALSE(locked.Has("new"));
    locked.Delete("old");
    locked.Set("other", "later");
  }
  // The locked preferences have saved once in between, and must have carried "new" along unread.
  Preferences secrets(file, "password");
  EXPECT_EQ(secrets.Get<std::string>("new"), "token \xC3\xA4");
  EXPECT_EQ(secrets.Get<std::string>("other"), "later");
  EXPECT_FALSE(secrets.Has("old"));
  EXPECT_FALSE(Preferences(file, "another").Has("new"));

  // A value that was moved to another name opens nothing.
  secrets.Save();
  // "old" was deleted before, so only the moved value could answer to that name.
  WriteFile(file, Replace(ReadFile(file), "new", "old"));
  EXPECT_FALSE(Preferences(file, "password").Has("old"));
}

TEST_F(PreferencesTest, ADamagedFileLosesOnlyWhatIsDamaged) {
  {
    Preferences preferences(file);
    for (int i = 0; i < 10; ++i) preferences.Set(fmt::format("key{}", i), i);
  }
  auto content = ReadFile(file);
  content.replace(content.find("key4"), 3, "\0\"\xff", 3);
  // The cut takes key9 away, and the line added for key5 holds a number too large for 32 bits.
  WriteFile(file, content.substr(0, content.find("key9")) + "\n[\"key5\",99999999999]\n[[[[");
  Preferences preferences(file);
  int found = 0;
  for (int i = 0; i < 10; ++i) found += preferences.Get<int32_t>(fmt::format("key{}", i)) == i;
  // Only key4 and key9 are lost. The bad second line for key5 must not displace its good first
  // one.
  EXPECT_EQ(found, 8);
}

TEST_F(PreferencesTest, WhatCannotBeReadIsKeptBesideANewFile) {
  create_directories(file);  // which can be opened, but not be read
  {
    Preferences preferences(file);
    preferences.Set("a", 1);
    preferences.Save();
    EXPECT_FALSE(preferences.IsUnsaved());
  }
  EXPECT_TRUE(Preferences(file).Has("a"));
  EXPECT_TRUE(is_directory(folder.path / "below/preferences.unreadable-1"));

  // The file is a regular one by now, so nothing can be created below it. Save must fail without
  // throwing, and the change stays marked as unsaved.
  Preferences homeless(file / "below a file");
  EXPECT_FALSE(homeless.IsUnsaved());
  homeless.Set("a", 1);
  homeless.Save();
  EXPECT_TRUE(homeless.IsUnsaved());
  homeless.Delete("a");
}

// A program that is killed in between finds the old one at its next start.
TEST_F(PreferencesTest, WhatIsPutAsideStaysUntilItIsReplaced) {
  FileReplacement old(file), replacement(file);
  old.Write("old");
  old.Commit();
  // The content gets its second name here but stays readable under the first, until a commit takes
  // that over.
  FileReplacement::PutAside(file);
  EXPECT_EQ(ReadFile(file), "old");
  replacement.Commit();
  EXPECT_TRUE(ReadFile(file).empty());
  EXPECT_EQ(ReadFile(folder.path / "below/preferences.unreadable-1"), "old");
}

}  // namespace Vaziza::Engine
