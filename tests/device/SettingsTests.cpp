/*
 * Checks that settings survive a restart, fall back to defaults when their stored text makes no
 * sense, and are kept apart by user, environment and secrecy. Tests often write through Settings
 * and read the raw store or its files, or the other way round, so stored keys and formats are
 * pinned down as well. Two tests get their list of settings by searching the program's sources.
 * Where a reaction to signals or a takeover at the start is wanted, a SettingsModule is loaded by
 * hand.
 */
#include "device/Settings.h"

#include "app/Settings.h"
#include "base/Pattern.h"
#include "core/signals/AppSignals.h"
#include "device/PerformanceSettings.h"
#include "device/audio/Settings.h"
#include "l10n/Settings.h"
#include "net/WireReader.h"
#include "screens/activity/Settings.h"
#include "screens/room/Settings.h"
#include "screens/settings/Settings.h"
#include "shop/Settings.h"
#include "social/Settings.h"
#include "support/AsyncFrames.h"
#include "support/TemporaryFolder.h"

namespace Vaziza {

namespace {

struct SettingsTest : testing::Test {
  TemporaryFolder folder;
  std::optional<SettingsStore> store{std::in_place, folder.path};
  AsyncFrames frames;

  // Destroys the old store before a new one reads the same folder, so what is found afterwards has
  // been through the files. A reference to Values taken earlier must not be used after this.
  void Restart() {
    store.reset();
    store.emplace(folder.path);
  }
};

struct Declared {
  std::string Name, Key;
  bool IsOfUser = false;
};

// Each stands beside whoever uses it: only the sources know them all.
std::vector<Declared> FindDeclared() {
  // Group 1 tells a user's setting, group 2 is the last word before the key, group 3 the key:
  // USER_SETTING(int, Count, "Some.Count") gives Count and Some.Count. Just spaces may stand
  // before the macro on its line, which leaves out its own #define. A declaration with brackets or
  // a semicolon ahead of the key is not found.
  static const Pattern declaration(R"-(\n *(USER_)?SETTING\([^;"()]*?(\w+),\s*"([^"]+)")-");
  std::vector<Declared> found;
  const auto sources = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src";
  using Files = std::filesystem::recursive_directory_iterator;
  for (auto& entry : Files(sources, std::filesystem::directory_options::follow_directory_symlink)) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    const auto text = ReadFile(entry.path());
    if (!text.contains("SETTING(")) continue;
    for (auto& match : declaration.FindAll(text)) {
      found.push_back({std::string(match[2]), GetSettingKey(match[3]), !match[1].empty()});
    }
  }
  return found;
}

}  // namespace

TEST_F(SettingsTest, HaveNamesAndKeysOfTheirOwn) {
  std::set<std::string> names, keys;
  for (auto& [name, key, isOfUser] : FindDeclared()) {
    EXPECT_TRUE(names.insert(name).second) << name;
    EXPECT_TRUE(keys.insert(key).second) << key;
  }
  // Guards against a search that finds nothing, with which the loop above would pass without
  // checking anything.
  EXPECT_TRUE(names.contains("RemoteEnvironment"));
}

TEST_F(SettingsTest, AreForgottenWithTheirUser) {
  auto& values = SettingsStore::Current().Values;
  auto settings = FindDeclared();
  std::erase_if(settings, [](auto& setting) { return !setting.IsOfUser; });
  ASSERT_FALSE(settings.empty());
  // Writes text under each key whatever the setting's type is, as the check goes by the raw value.
  // Clearing may remove a value or replace it, as long as the old one is gone.
  for (auto& setting : settings) values.Set(setting.Key, "theirs");
  Settings::ClearUserData();
  for (auto& setting : settings) EXPECT_NE(values.Get<std::string>(setting.Key), "theirs") << setting.Name;
}

TEST_F(SettingsTest, VolumesAreHeldInRangeAndTold) {
  std::vector<float> volumes;
  auto listening =
      Signal::AddListener<Signals::MusicVolumeChanged>([&](auto& signal) { volumes.push_back(signal.Volume); });
  Settings::MusicVolume.Set(0.5f);
  Settings::MusicVolume.Set(0.5f);
  Settings::MusicVolume.Set(0);
  Settings::MusicVolume.Set(1.4f);
  // Three entries for four calls: setting 0.5 again tells nobody, and 1.4 is cut to 1 before it is
  // stored and told.
  EXPECT_EQ(volumes, (std::vector<float>{0.5f, 0, 1}));
  EXPECT_EQ(Settings::MusicVolume.Get(), 1);
  EXPECT_EQ(Settings::PreviousMusicVolume.Get(), 0.5f);  // silence is nothing to go back to

  // This listener replaces the list instead of adding to it, so the 1 at the end is the last
  // volume told. Unmuting has raised it from 0.
  auto videos = Signal::AddListener<Signals::VideoVolumeChanged>([&](auto& signal) { volumes = {signal.Volume}; });
  Settings::VideoVolume.Set(0);
  Settings::MuteVideos(false);
  EXPECT_EQ(volumes, std::vector<float>{1});
}

TEST_F(SettingsTest, WhatMakesNoSenseReadsAsTheDefault) {
  auto& values = SettingsStore::Current().Values;
  values.Set("Vaziza.Performance.GraphicsQuality", 7);
  values.Set("Vaziza.Performance.RenderScale", "Huge");
  values.Set("Vaziza.HomeSpawn", 2);
  values.Set("Vaziza.Audio.PreviousMusicVolume", 0.0f);
  values.Set("Vaziza.CachedSalePurchases", "{broken");
  values.Set("Vaziza.TimeSpent", R"({"Entries": 3})");
  values.Set("Vaziza.ContentLanguages", "de,,en");
  EXPECT_EQ(Settings::GraphicsQuality.Get(), GraphicsQuality::Default);
  EXPECT_EQ(Settings::RenderScale.Get(), RenderScale::High);
  EXPECT_FALSE(Settings::HomeSpawn.Get());  // only 1 is true
  EXPECT_EQ(Settings::PreviousMusicVolume.Get(), 1);
  EXPECT_FALSE(Settings::TimeSpent.Get());
  EXPECT_EQ(Settings::ContentLanguages.Get(), (std::vector<std::string>{"de", "", "en"}));
  // The broken text left in the store reads as an empty map, so the new purchase becomes its one
  // entry instead of failing for good.
  Settings::CacheSalePurchase("transaction", "sale");  // can be recorded again
  EXPECT_EQ(Settings::CachedSalePurchases.Get(), (TextMap{{"transaction", "sale"}}));
}

TEST_F(SettingsTest, EachEnvironmentHasItsOwnUser) {
  std::vector<std::string> synchronized;
  auto listening = Signal::AddListener<Signals::SynchronizedSettingValueChanged>(
      [&](auto& signal) { synchronized.push_back(signal.Key + "=" + signal.Value); });
  Settings::LoginUserId.Set("ada");
  Settings::LoginSessionToken.Set("secret");
  EXPECT_TRUE(Settings::HasValidLoginInfo());
  // The login is stored under a key that contains the environment, so switching hides it and
  // switching back finds it again. The signals carry the short key, Login.UserId, without the
  // environment.
  Settings::RemoteEnvironment.Set("Test");
  EXPECT_EQ(Settings::LoginUserId.Get(), std::nullopt);
  EXPECT_FALSE(Settings::HasValidLoginInfo());
  Settings::RemoteEnvironment.Set("Production");
  EXPECT_TRUE(Settings::HasValidLoginInfo());
  EXPECT_EQ(synchronized,
            (std::vector<std::string>{"Login.UserId=ada", "Login.SessionToken=secret", "Vaziza.RemoteEnvironment=Test",
                                      "Vaziza.RemoteEnvironment=Production"}));
}

TEST_F(SettingsTest, WhatIsLeftUnfinishedIsThereForItsWriterAlone) {
  Settings::LoginUserId.Set("ada");
  Settings::SetDraft("feed", "Dear diary");
  Settings::UnsentMessages.Set({{"1", "conversation\nDear Ben"}});
  // Setting the same id must not count as a change of user. A different id, as below, drops the
  // drafts and unsent messages.
  Settings::LoginUserId.Set("ada");  // signs in again after the session was refused
  EXPECT_EQ(Settings::Draft("feed"), "Dear diary");
  Settings::LoginUserId.Set("ben");
  EXPECT_EQ(Settings::Draft("feed"), "");
  EXPECT_TRUE(Settings::UnsentMessages.Get().empty());
}

TEST_F(SettingsTest, SecretsAreKeptApartAndMovedThere) {
  SettingsStore::Current().Values.Set("Vaziza.Production.Login.SessionToken", "old secret");
  // The token lies under its old key among the ordinary values. Reading finds it there and moves
  // it, so after the restart it comes from the secrets file and is gone from the settings file.
  EXPECT_EQ(Settings::LoginSessionToken.Get(), "old secret");
  Restart();
  EXPECT_EQ(Settings::LoginSessionToken.Get(), "old secret");
  EXPECT_FALSE(ReadFile(folder.path / "settings").contains("secret"));
  namespace fs = std::filesystem;
  EXPECT_EQ(fs::status(folder.path / "secrets").permissions(), fs::perms::owner_read | fs::perms::owner_write);
  Settings::LoginUserId.Set("ada");
  Settings::LoginSessionToken.Set("new secret");
  EXPECT_TRUE(ReadFile(folder.path / "secrets").contains("new secret"));  // at once
  EXPECT_TRUE(ReadFile(folder.path / "settings").contains("ada")) << "whose it is";
  Settings::ClearUserData();
  EXPECT_FALSE(ReadFile(folder.path / "secrets").contains("secret"));
  // A half-written file left by another run. Opening the store must delete it and must not take
  // its content for a token.
  WriteFile(folder.path / "secrets.1-0.part", "secret");  // of a program that was killed
  Restart();
  EXPECT_EQ(Settings::LoginSessionToken.Get(), std::nullopt);
  EXPECT_FALSE(fs::exists(folder.path / "secrets.1-0.part"));
}

TEST_F(SettingsTest, AreOnTheDiskWhenTheProgramPauses) {
  SettingsModule settings;
  (void)settings.LoadAsync(nullptr);
  Settings::LoginUserId.Set("ada");
  Signal::Dispatch(Signals::AppPauseChanged{true});
  EXPECT_TRUE(ReadFile(folder.path / "settings").contains("ada"));  // it may be killed now
  settings.Unload();
}

TEST_F(SettingsTest, RecordsComeBackAsTheyWere) {
  ExactTime date = std::chrono::sys_days(std::chrono::year(2026) / 3 / 7);
  Settings::TimeSpent.Set(TimeSpent{{{.Date = date, .FeedSeconds = 1.5}}});
  Settings::LastActivityTabOpen.Set(date + std::chrono::seconds(5));
  Settings::LastEmailVerificationSentTime.Set(date);
  Settings::SaveLimitedItemPurchase("c", 1, 2);
  // Compared for equality further down, so the clock must not move between saving the purchase and
  // this line.
  auto purchased = Clock::Current().UtcNow();
  Restart();
  EXPECT_EQ(Settings::TimeSpent.Get()->Entries[0].Date, date);
  EXPECT_EQ(Settings::TimeSpent.Get()->Entries[0].FeedSeconds, 1.5);
  EXPECT_EQ(Settings::LastActivityTabOpen.Get(), date + std::chrono::seconds(5));
  EXPECT_EQ(Settings::LastEmailVerificationSentTime.Get(), date);
  Settings::LastEmailVerificationSentTime.Set({});
  EXPECT_EQ(Settings::LastEmailVerificationSentTime.Get(), std::nullopt);
  EXPECT_EQ(Settings::GetLimitedItemPurchaseDateTime("c", 1, 2), purchased);
  // The last number belongs to the key: a purchase saved for 2 is not found under 3.
  EXPECT_EQ(Settings::GetLimitedItemPurchaseDateTime("c", 1, 3), std::nullopt);
  auto stored = SettingsStore::Current().Values.Get<std::string>("Vaziza.Activity.LastOpen");
  EXPECT_EQ(stored, "2026-03-07T00:00:05.0000000Z");
  // The offset is subtracted: 01:30:05 at +01:30 is 00:00:05 UTC. Month 13 gives nullopt instead
  // of running over into the next year.
  EXPECT_EQ(ParseIsoText("2026-03-07T01:30:05+01:30"), date + std::chrono::seconds(5));
  EXPECT_EQ(ParseIsoText("2026-13-07T01:30:05"), std::nullopt);
}

TEST_F(SettingsTest, TakeTheOldPowerSaverOver) {
  // A stored 0 means the saver was off, which loading the module turns into Quality. The old key
  // is removed, or it would override a later choice at the next start.
  SettingsStore::Current().Values.Set("Vaziza.Performance.BatterySaver", 0);
  SettingsModule settings;
  (void)settings.LoadAsync(nullptr);
  EXPECT_EQ(Settings::GraphicsQuality.Get(), GraphicsQuality::Quality);
  EXPECT_FALSE(SettingsStore::Current().Values.Has("Vaziza.Performance.BatterySaver"));
  settings.Unload();
}

TEST_F(SettingsTest, ContentLanguagesFollowTheUserAndTheOffer) {
  SettingsModule settings;
  (void)settings.LoadAsync(nullptr);
  auto begin = [](std::initializer_list<const char*> offered) {
    flatbuffers::FlatBufferBuilder out;
    std::vector<flatbuffers::Offset<flatbuffers::String>> languages;
    for (auto* each : offered) languages.push_back(out.CreateString(each));
    auto vector = out.CreateVector(languages);
    // FlatBuffers does not allow strings or vectors to be created while a table is being built, so
    // the languages are finished before this builder starts.
    fbs::user::UserSessionMetadataBuilder user(out);
    user.add_available_content_languages(vector);
    user.add_pin_enabled(true);
    out.Finish(user.Finish());
    // Just a view into the memory of out, which is why reading and dispatching happen before the
    // lambda returns.
    std::string_view bytes(reinterpret_cast<char*>(out.GetBufferPointer()), out.GetSize());
    Signals::SessionMetadata metadata;
    metadata.User = ReadBuffer<fbs::user::UserSessionMetadata>(bytes);
    Signal::Dispatch(metadata);
  };
  using Texts = std::vector<std::string>;
  Settings::InputLanguage.Set("fr");
  // French is not on offer, so English is selected, and the offer itself comes back sorted. As the
  // user has chosen nothing yet, the next session selects anew and finds French. A choice made by
  // UpdateSelectedContentLanguages is left alone from then on.
  begin({"en", "de"});
  EXPECT_EQ(Settings::AvailableContentLanguages, (Texts{"de", "en"}));
  EXPECT_EQ(Settings::SelectedContentLanguages, Texts{"en"});
  EXPECT_TRUE(Settings::PinEnabled);
  begin({"fr"});
  EXPECT_EQ(Settings::SelectedContentLanguages, Texts{"fr"});
  Settings::UpdateSelectedContentLanguages({"it"});  // stays even if it is not offered
  begin({"fr"});
  EXPECT_EQ(Settings::SelectedContentLanguages, Texts{"it"});
  settings.Unload();
}

}  // namespace Vaziza
