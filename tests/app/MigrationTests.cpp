/*
 * Starts a MigrationManager with two fake steps and reads from s_ran which of them ran and in what
 * order. Steps makes a new pair for the manager, Start does one whole start and answers whether it
 * passed, and s_fails names the step that throws. The number in Settings::LastMigrationVersion
 * carries progress from one start to the next. The last test runs the first real step instead,
 * against old preferences served from a map.
 */
#include "app/MigrationManager.h"
#include "app/Settings.h"
#include "core/AsyncContext.h"
#include "device/Settings.h"
#include "device/audio/Settings.h"
#include "engine/device/Plugins.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

// Both outlive a fixture: Start empties s_ran, but a test that sets s_fails has to clear it, or a
// step in a later test throws.
std::string s_ran, s_fails;

class Step final : public IMigration {
 public:
  Step(std::string name, bool isEssential) : _name(std::move(name)), _isEssential(isEssential) {}
  std::string_view Name() const override { return _name; }
  bool IsEssential() const override { return _isEssential; }
  void Run() override {
    // The name is noted before the throw, so a step that fails still counts as having run.
    s_ran += _name;
    if (s_fails == _name) throw Error("the disk is full");
  }

 private:
  const std::string _name;
  const bool _isEssential;
};

std::vector<std::unique_ptr<IMigration>> Steps() {
  std::vector<std::unique_ptr<IMigration>> steps;
  steps.push_back(std::make_unique<Step>("accounts", true));
  steps.push_back(std::make_unique<Step>("cache", false));
  return steps;
}

struct OldPreferences final : Engine::PreferencesPlugin {
  using Values = std::map<std::string, std::string>;
  struct OldFile final : File {
    explicit OldFile(Values& values) : values(values) {}
    bool GetBoolean(const std::string& key, bool otherwise) override {
      // Asks contains first, because operator[] would add an empty entry for an absent key.
      return values.contains(key) ? values[key] == "true" : otherwise;
    }
    std::optional<std::string> GetString(const std::string& key) override {
      return values.contains(key) ? std::optional(values[key]) : std::nullopt;
    }
    std::optional<std::vector<std::string>> GetStringArray(const std::string&) override { return std::nullopt; }
    void SetBoolean(const std::string& key, bool value) override { values[key] = value ? "true" : "false"; }
    Values& values;
  };
  explicit OldPreferences(Values& values) : values(values) {}
  std::unique_ptr<File> GetPreferences(const std::string& name) override {
    return name == "LumroaPrefs" ? std::make_unique<OldFile>(values) : nullptr;
  }
  Values& values;
};

struct Migrations : testing::Test {
  bool Start(MigrationManager& manager) {  // whether it ended well
    s_ran.clear();
    auto task = manager.LoadAsync(nullptr);
    // No frames are run here, so the task has to be finished by the time LoadAsync returns.
    EXPECT_TRUE(task.IsDone());
    try {
      task.Take();
      return true;
    } catch (const MigrationFailedException& error) {
      EXPECT_EQ(error.Message(), s_fails.empty() ? "" : "the disk is full");
      return false;
    }
  }
  AsyncFrames frames;
  TemporaryFolder folder;
  SettingsStore settings{folder.path};
  Engine::Plugins plugins;
};

}  // namespace

TEST_F(Migrations, RunOnceEach) {
  MigrationManager manager(Steps);
  EXPECT_TRUE(Start(manager));
  EXPECT_EQ(s_ran, "accountscache");
  EXPECT_TRUE(Settings::FirstLoginAfterMigration.Get());
  EXPECT_TRUE(Start(manager));
  EXPECT_EQ(s_ran, "");
  // A version of 1 means that the first step is done, so only the second is left to run.
  Settings::LastMigrationVersion.Set(1);
  EXPECT_TRUE(Start(manager));
  EXPECT_EQ(s_ran, "cache");
}

TEST_F(Migrations, OnlyTheEssentialOnesStopTheClient) {
  MigrationManager manager(Steps);
  s_fails = "accounts";
  EXPECT_FALSE(Start(manager));
  EXPECT_EQ(s_ran, "accounts");
  EXPECT_THROW(manager.ThrowIfFailed(), MigrationFailedException);
  manager.Unload();

  s_fails = "cache";
  EXPECT_TRUE(Start(manager));
  manager.ThrowIfFailed();
  // The failed cache step leaves the version at 1, so the next start tries it again without
  // repeating accounts.
  EXPECT_EQ(Settings::LastMigrationVersion.Get(), 1);
  s_fails.clear();
  EXPECT_TRUE(Start(manager));
  EXPECT_EQ(s_ran, "cache");
}

TEST_F(Migrations, TheUserOfTheOlderProgramStaysSignedIn) {
  OldPreferences::Values old{{"session_token", "secret"}, {"login", "ada"}, {"sound_effects_muted", "true"}};
  plugins.preferences = std::make_unique<OldPreferences>(old);
  // The old values hold no user id, so this one must come through the run unchanged.
  Settings::LoginUserId.Set("kept");
  auto all = MigrationManager::All();
  all[0]->Run();
  EXPECT_EQ(Settings::LoginSessionToken.Get(), "secret");
  EXPECT_EQ(Settings::LoginUsername.Get(), "ada");
  EXPECT_EQ(Settings::LoginUserId.Get(), "kept");
  EXPECT_EQ(Settings::SoundVolume.Get(), 0);

  Settings::LoginUsername.Set("bob");
  all[0]->Run();
  EXPECT_EQ(Settings::LoginUsername.Get(), "bob");
}

}  // namespace Vaziza
