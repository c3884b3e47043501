/*
 * Reacts to written settings and keeps the values derived from them in step. Most hooks compare or
 * store something and then dispatch a signal, so that other parts needn't know the store.
 * SettingsModule fills the derived values at load, takes in the user's data when session metadata
 * arrives, and saves the store on pause and unload. Signing out and changing the user both end in
 * ForgetUser.
 */
#include "device/Settings.h"

#include "core/signals/AppSignals.h"
#include "device/AppInfo.h"
#include "device/PerformanceSettings.h"
#include "device/Taptic.h"
#include "device/audio/Settings.h"
#include "l10n/Settings.h"

namespace Vaziza {

MODULE_CLASS(SettingsModule)

namespace {

void Synchronize(std::string key, const std::optional<std::string>& value) {
  // A missing value is sent as an empty string.
  Signal::Dispatch(Signals::SynchronizedSettingValueChanged{std::move(key), value.value_or("")});
}

// Kept apart from the stored volume, so muting for a while doesn't lose the level the user chose.
bool s_areVideosMuted = false;

void TakeIn(const fbs::user::UserSessionMetadata& user) {
  // Before anybody takes up what was left unfinished
  if (user.local_user()) Settings::LoginUserId.Set(flatbuffers::GetString(user.local_user()->id()));
  Settings::PinEnabled = user.pin_enabled();
  Settings::ShowEnablePinWarning = user.show_enable_pin_warning();
  Settings::AvailableContentLanguages.clear();
  if (auto* languages = user.available_content_languages()) {
    for (auto* each : *languages) Settings::AvailableContentLanguages.push_back(each->str());
  }
  // The binary search below needs the list in order.
  std::ranges::sort(Settings::AvailableContentLanguages);
  Settings::SelectedContentLanguages = Settings::ContentLanguages.Get();
  if (!Settings::SelectedContentLanguages.empty()) return;
  // Without a choice of the user's, the input language counts, else the first two letters of the
  // program's: "pt-BR" gives "pt". If that isn't offered, it is English. The result isn't written
  // to ContentLanguages, so it is worked out again next time.
  auto language = Settings::InputLanguage.Get().value_or(AppInfo::Current().Language.substr(0, 2));
  bool isOffered = std::ranges::binary_search(Settings::AvailableContentLanguages, language);
  Settings::SelectedContentLanguages = {isOffered ? language : "en"};
}

}  // namespace

void Settings::MusicVolumeWritten(const float& before, const float& now) {
  if (before == now) return;
  // Zero isn't remembered: after 0.6, 0 and 0.8 the previous volume is still 0.6, the last one
  // that could be heard.
  if (before > 0) PreviousMusicVolume.Set(before);
  Signal::Dispatch(Signals::MusicVolumeChanged{now});
}
void Settings::SoundVolumeWritten(const float& before, const float& now) {
  if (before == now) return;
  PreviousSoundVolume.Set(before);
  Signal::Dispatch(Signals::SoundVolumeChanged{now});
}
void Settings::VideoVolumeWritten(const float& before, const float& now) {
  if (before == now) return;
  // Writing a different volume also decides about muting, so an audible one ends what
  // MuteVideos(true) began.
  s_areVideosMuted = now <= 0;
  Signal::Dispatch(Signals::VideoVolumeChanged{now});
}
void Settings::HapticFeedbackWritten(const bool&, const bool& now) { Taptic::TapticsOn = now; }
bool Settings::AreVideosMuted() { return s_areVideosMuted; }
void Settings::MuteVideos(bool muted) {
  s_areVideosMuted = muted;
  // Listeners get the volume to play at, zero while muted; the stored one isn't touched.
  Signal::Dispatch(Signals::VideoVolumeChanged{muted ? 0 : ToAudible(VideoVolume.Get())});
}

void Settings::PerformanceSettingWritten() { Signal::Dispatch(Signals::PerformanceSettingChanged()); }
void Settings::AutoTranslateWritten(const bool&, const bool&) {
  Signal::Dispatch(Signals::AutoTranslateVwChatsChanged());
}

void Settings::RemoteEnvironmentWritten(const std::string&, const std::string& now) {
  Synchronize(GetRemoteEnvironmentKey(), now);
}
// Whose session was refused has not signed out: the next one who signs in may be somebody else.
void Settings::UserIdWritten(const Text& before, const Text& now) {
  // Replacing one user by another forgets the first. Going from none to a user, or from a user to
  // none, doesn't.
  if (before && now && before != now) ForgetUser();
  Synchronize(GetUserIdKey(), now);
}
void Settings::SessionTokenWritten(const Text& now) { Synchronize(GetSessionTokenKey(), now); }

std::string Settings::GetEnvironmentLocalSetting(std::string_view name) {
  // The environment is part of the key, so each has its own values: "test" and "Name" make
  // "Vaziza.test.Name".
  return fmt::format("Vaziza.{}.{}", RemoteEnvironment.Get(), name);
}

bool Settings::HasValidLoginInfo() {
  // Tells only that an id and a token are stored, not whether the server still accepts them.
  return !LoginUserId.Get().value_or("").empty() && !LoginSessionToken.Get().value_or("").empty();
}

void Settings::ClearUserData() {
  LoginUsername.Set({});
  LoginSessionToken.Set({});
  LoginUserId.Set({});
  // Needed here because UserIdWritten doesn't forget anybody when the id becomes empty.
  ForgetUser();
}

void Settings::UpdateSelectedContentLanguages(Texts languages) {
  // Copied first, as the next line moves the list away.
  SelectedContentLanguages = languages;
  ContentLanguages.Set(std::move(languages));
}

Task<> SettingsModule::LoadAsync(Ref<AsyncContext>) {
  // The hooks run only on writing, so what they derive has to be read from the stored values once
  // at the start.
  Settings::IsMusicMutedOnStartup = Settings::MusicVolume.Get() <= 0;
  s_areVideosMuted = Settings::VideoVolume.Get() <= 0;
  Taptic::TapticsOn = Settings::HapticFeedback.Get();
  if (int32_t saver = 1; ReadSetting("Vaziza.Performance.BatterySaver", saver)) {  // until the graphics quality came
    Settings::GraphicsQuality.Set(saver == 1 ? GraphicsQuality::Default : GraphicsQuality::Quality);
    // Deleted so that this happens once; otherwise each start would overwrite the quality chosen
    // since.
    DeleteSetting("Vaziza.Performance.BatterySaver");
  }
  ListenWhileLoaded<Signals::SessionMetadata>([](auto& signal) {
    if (signal.User) TakeIn(*signal.User);
  });
  ListenWhileLoaded<Signals::AppPauseChanged>([](auto& signal) {
    // A paused program may be ended by the system without further notice, so Unload alone wouldn't
    // be enough.
    if (signal.IsPaused) SettingsStore::Current().Save();
  });
  co_return;
}

void SettingsModule::Unload() { SettingsStore::Current().Save(); }

}  // namespace Vaziza
