/*
 * Carries over preferences and removes faulty cached files that older versions left behind.
 * LoadAsync walks the list from All, in which the position is the version number, and stores each
 * version that succeeded, so the next start resumes after it. A failure ends the walk: that of an
 * essential migration is kept for ThrowIfFailed and thrown, another is only logged.
 */
#include "app/MigrationManager.h"

#include <filesystem>

#include "analytics/Settings.h"
#include "app/Settings.h"
#include "content/IFileManager.h"
#include "core/Log.h"
#include "device/Settings.h"
#include "device/audio/Settings.h"
#include "engine/EngineLog.h"
#include "engine/device/Plugins.h"
#include "l10n/Settings.h"

namespace Vaziza {

MODULE_CLASS(MigrationManager)

namespace {

// The user of the older program stays signed in.
class AndroidMigration final : public IMigration {
 public:
  std::string_view Name() const override { return "AndroidMigration"; }
  bool IsEssential() const override { return true; }

  void Run() override {
    auto old = Engine::Plugins::Current().preferences->GetPreferences("LumroaPrefs");
    constexpr auto Migrated = "preferences_migrated";
    // Finding no old preferences, or ones already taken over, is a success: the version counts as
    // done.
    if (!old || old->GetBoolean(Migrated, false)) return;
    // Only values that exist are copied, so a missing one leaves the present setting alone.
    if (auto token = old->GetString("session_token")) Settings::LoginSessionToken.Set(token);
    if (auto userId = old->GetString("user_id")) Settings::LoginUserId.Set(userId);
    if (auto name = old->GetString("login")) Settings::LoginUsername.Set(name);
    if (auto deviceId = old->GetString("VazizaDeviceId")) Settings::DeviceId.Set(deviceId);
    Settings::FirstRunReported.Set(old->GetBoolean("launched_before", false));
    Settings::IsMusicMutedOnStartup = old->GetBoolean("music_muted", false);
    // The old setting was only on or off: muted becomes volume 0, anything else 1.
    Settings::SoundVolume.Set(old->GetBoolean("sound_effects_muted", false) ? 0 : 1);
    if (auto languages = old->GetStringArray("content_languages")) Settings::ContentLanguages.Set(*languages);
    SettingsStore::Current().Save();  // before the old ones count as taken over
    old->SetBoolean(Migrated, true);
  }
};

// A family of clothes was published with mistakes in its archives.
class ZadUziAssetMigration final : public IMigration {
 public:
  std::string_view Name() const override { return "ZadUziAssetMigration"; }
  bool IsEssential() const override { return false; }

  void Run() override {
    auto* files = Module::TryGet<IFileManager>();
    // Returning here would mark the version as done; throwing lets the next start try again.
    if (!files) throw Error("ZadUziAssetMigration.Run: Migration failed due to missing file manager");
    std::vector<std::string> names;
    for (auto& match : files->MatchFiles("cache:///cdn/avatar/body-pet_petghost2024body*.zip")) {
      files->Delete(match);
      // A file that is still there fails the whole migration, so that it is not recorded as done.
      if (files->DoesExist(match)) throw Error(fmt::format("{} cannot be deleted", match));
      names.push_back(std::filesystem::path(match).filename());
    }
    Engine::LogInfo(fmt::format("ZadUziAssetMigration.Run: deleted {} clothing assets (matches={})", names.size(),
                                fmt::join(names, ", ")));
  }
};

}  // namespace

// The message is read before the cause is moved, since the base is initialized before the members.
MigrationFailedException::MigrationFailedException(std::exception_ptr cause)
    : Error(MessageOf(cause)), Cause(std::move(cause)) {}

std::vector<std::unique_ptr<IMigration>> MigrationManager::All() {
  std::vector<std::unique_ptr<IMigration>> all;
  all.push_back(std::make_unique<AndroidMigration>());
  all.push_back(std::make_unique<ZadUziAssetMigration>());
  return all;
}

Task<> MigrationManager::LoadAsync(Ref<AsyncContext>) {
  auto migrations = _migrations();
  const int count = static_cast<int>(migrations.size());
  // Keeps a stored number within the list: of two migrations, a stored 5 becomes 2 and none runs,
  // a stored -1 becomes 0 and both run.
  const int current = std::clamp(Settings::LastMigrationVersion.Get(), 0, count);
  if (current < count) Log::Info("MigrationManager: {} migration(s) available", count - current);
  // Versions count from 1, the list from 0: with 1 stored, version 2 runs, which is migrations[1].
  for (int version = current + 1; version <= count; ++version) {
    auto& migration = *migrations[version - 1];
    try {
      Log::Info("MigrationManager.Running.{}", migration.Name());
      migration.Run();
      Settings::FirstLoginAfterMigration.Set(true);
      // Set after each migration, not after the loop, so a later failure does not repeat those
      // that succeeded.
      Settings::LastMigrationVersion.Set(version);
      Log::Info("MigrationManager.Complete: version={}, username={}, userId={}", version,
                Settings::LoginUsername.Get().value_or(""), Settings::LoginUserId.Get().value_or(""));
    } catch (...) {
      Log::Info("MigrationManager.Failed");
      auto failure = std::make_exception_ptr(MigrationFailedException(std::current_exception()));
      if (!migration.IsEssential()) {  // it is tried again at the next start, with those after it
        Log::Exception(failure);
        co_return;
      }
      _failure = failure;
      std::rethrow_exception(failure);
    }
  }
}

}  // namespace Vaziza
