/*
 * Checks the device plugins as the desktop provides them: some report that they are missing, the
 * others answer from the window, the environment or programs of the desktop. The fixture fills the
 * plugins for a window without a real screen, and tasks are awaited by running its frames. Tests
 * that depend on the environment change its variables for their own duration and use a temporary
 * folder in place of the user's own.
 */
#include <cstdlib>

#include "engine/RawPeer.h"
#include "engine/device/Device.h"
#include "engine/device/Plugins.h"
#include "engine/device/Preferences.h"
#include "engine/window/Window.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

// A variable that was missing or empty before is unset again. The name is kept as a pointer, so it
// has to outlive this object.
struct Variable {  // of the environment, put back afterwards
  Variable(const char* name, const std::string& value) : name(name), before(getenv(name) ? getenv(name) : "") {
    setenv(name, value.c_str(), 1);
  }
  ~Variable() { before.empty() ? unsetenv(name) : setenv(name, before.c_str(), 1); }
  const char* name;
  std::string before;
};

struct DeviceTest : testing::Test {
  Frames frames;
  TemporaryFolder folder;
  ManualWindow window{{1080, 2340}, 3};
  Plugins plugins;

  DeviceTest() { UseDesktop(plugins, window, DataAsset::Create<ScreenFacts>()); }
};

}  // namespace

TEST_F(DeviceTest, WhatIsMissingSaysSoAtOnce) {
  // Where an answer can't be made up, awaiting it throws; where an empty text or false says
  // enough, nothing is thrown.
  EXPECT_THROW(Await(frames, plugins.contacts->GetContacts()), PluginError);
  EXPECT_THROW(Await(frames, plugins.snapchatLogin->Login()), PluginError);
  EXPECT_EQ(Await(frames, plugins.locale->GetGooglePlayCountryCode()), "");
  EXPECT_FALSE(plugins.installedApps->OpenIntentForLink("https://example.com", "com.example"));
}

TEST_F(DeviceTest, TheDesktopServesTheRest) {
  plugins.activity->MoveTaskToBack();
  EXPECT_TRUE(window.Now().closing);
  // 1080 pixels at a scale of 3.
  EXPECT_EQ(plugins.deviceInfo->GetSmallestScreenWidthDp(), 360);
  // The encoding and what follows it are dropped, and the underscore becomes a hyphen.
  Variable language("LC_ALL", "pt_BR.UTF-8@x");
  EXPECT_EQ(plugins.locale->GetCultureName(), "pt-BR");
  EXPECT_EQ(plugins.locale->GetLanguage(), "pt");
  EXPECT_FALSE(plugins.locale->GetTimezoneName().empty());
}

TEST_F(DeviceTest, TheBrowserShowsHowToVerifyAnAge) {
  using enum VerifyAgePlugin::Result;
  // The browser is opened, but it reports nothing back, so the age stays undetermined. An address
  // that isn't a web page ends in an error instead.
  EXPECT_EQ(Await(frames, plugins.verifyAge->VerifyAge("https://example.com")), CannotDetermine);
  EXPECT_EQ(window.opened, std::vector<std::string>{"https://example.com"});
  EXPECT_EQ(Await(frames, plugins.verifyAge->VerifyAge("file:///etc/passwd")), Error);
}

TEST_F(DeviceTest, SavesToThePicturesWithoutReplacingAny) {
  // Both point into the temporary folder, so the settings written below are read and the pictures
  // of whoever runs the tests stay untouched.
  Variable home("HOME", folder.path), settings("XDG_CONFIG_HOME", folder.path);
  WriteFile(folder.path / "user-dirs.dirs", "XDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
  WriteFile(folder.path / "a.png", "one");
  Await(frames, plugins.mediaStore->SaveMediaToGallery(folder.path / "a.png", "image/png"));
  // Same name, other content: the second copy gets a number, and the first keeps what it had.
  WriteFile(folder.path / "a.png", "two");
  Await(frames, plugins.mediaStore->SaveMediaToGallery(folder.path / "a.png", "image/png"));
  EXPECT_EQ(ReadFile(folder.path / "Bilder/a.png"), "one");
  EXPECT_EQ(ReadFile(folder.path / "Bilder/a (2).png"), "two");
  EXPECT_THROW(Await(frames, plugins.mediaStore->SaveMediaToGallery("/nowhere", "image/png")), PluginError);
}

TEST_F(DeviceTest, PicksFilesWithTheDesktopsDialog) {
  // The folder is the whole search path, so no dialog installed on the machine can be found, and
  // the first request fails. The scripts still run, as they name their shell with its full path.
  Variable path("PATH", folder.path), display("DISPLAY", ":99");
  auto dialog = folder.path / "kdialog";
  auto install = [&](std::string_view script) {
    WriteFile(dialog, script);
    std::filesystem::permissions(dialog, std::filesystem::perms::owner_all);
  };
  EXPECT_THROW(Await(frames, plugins.mediaPicker->PickMedia(true)), PluginError);
  // One path on each line, so a space within a name doesn't split it.
  install("#!/bin/sh\necho /a b.png\necho /c.mp4\n");
  auto picked = Await(frames, plugins.mediaPicker->PickMultipleMedia(true));
  EXPECT_EQ(picked, (std::vector<std::string>{"/a b.png", "/c.mp4"}));
  // A dialog that fails like this counts as closed by the user, which is told apart from a missing
  // one.
  install("#!/bin/sh\nexit 1\n");
  EXPECT_THROW(Await(frames, plugins.mediaPicker->PickMedia(true)), OperationCancelled);
}

TEST_F(DeviceTest, KnowsItself) {
  auto memory = MemoryFacts::Read();
  EXPECT_GT(memory.total, memory.available);
  EXPECT_GT(memory.available, memory.threshold);
  EXPECT_GT(memory.threshold, 0u);
}

}  // namespace Vaziza::Engine
