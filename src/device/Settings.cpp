#include "device/Settings.h"

#include "core/Dates.h"
#include "device/AppInfo.h"

namespace Vaziza {

MODULE_CLASS(Settings)

namespace {

std::string GetLimitedItemKey(std::string_view collectionId, int sectionIndex, int offerIndex) {
  return fmt::format("item_{}_{}_{}", collectionId, sectionIndex, offerIndex);
}

void Synchronize(std::string key, const std::optional<std::string>& value) {
  Signal::Dispatch(Signals::SynchronizedSettingValueChanged{std::move(key), value.value_or("")});
}

std::vector<void (*)()>& Forgetters() {
  static std::vector<void (*)()> all;
  return all;
}

// All but how they sign in
void ForgetUser() {
  for (auto* forget : Forgetters()) forget();
  DeleteSetting("Vaziza.ReconnectInfo");
}

int Today() { return IntDate(LocalDate(Clock::Current().UtcNow())); }

}  // namespace

Settings::OfUser::OfUser(void (*forget)()) { Forgetters().push_back(forget); }

// An ordinary file had the secrets once: they are taken out of it.
SecretSetting::Text SecretSetting::Get() const {
  auto key = GetSettingKey(_key);
  auto& [values, secrets] = SettingsStore::Current();
  if (auto secret = secrets.Get<std::string>(key)) return secret;
  auto misplaced = values.Get<std::string>(key);
  if (misplaced) {
    secrets.Set(key, *misplaced);
    secrets.Save();
    values.Delete(key);
  }
  return misplaced;
}

void SecretSetting::Set(const Text& value) const {
  auto key = GetSettingKey(_key);
  auto& [values, secrets] = SettingsStore::Current();
  values.Delete(key);
  value ? secrets.Set(key, *value) : secrets.Delete(key);
  // At once, and with whose it is: a program that is killed now neither forgets a log-in nor a log-out.
  values.Save();
  secrets.Save();
  if (_written) _written(value);
}

void Settings::MusicVolumeWritten(const float& before, const float& now) {
  if (before == now) return;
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
  s_areVideosMuted = now <= 0;
  Signal::Dispatch(Signals::VideoVolumeChanged{now});
}
void Settings::MuteVideos(bool muted) {
  s_areVideosMuted = muted;
  Signal::Dispatch(Signals::VideoVolumeChanged{muted ? 0 : ToAudible(VideoVolume.Get())});
}

void Settings::RemoteEnvironmentWritten(const std::string&, const std::string& now) {
  Synchronize(GetRemoteEnvironmentKey(), now);
}
// Whose session was refused has not signed out: the next one who signs in may be somebody else.
void Settings::UserIdWritten(const Text& before, const Text& now) {
  if (before && now && before != now) ForgetUser();
  Synchronize(GetUserIdKey(), now);
}
void Settings::SessionTokenWritten(const Text& now) { Synchronize(GetSessionTokenKey(), now); }

std::string Settings::GetEnvironmentLocalSetting(std::string_view name) {
  return fmt::format("Vaziza.{}.{}", RemoteEnvironment.Get(), name);
}

bool Settings::HasValidLoginInfo() {
  return !LoginUserId.Get().value_or("").empty() && !LoginSessionToken.Get().value_or("").empty();
}

void Settings::ClearUserData() {
  LoginUsername.Set({});
  LoginSessionToken.Set({});
  LoginUserId.Set({});
  ForgetUser();
}

void Settings::UpdateSelectedContentLanguages(Texts languages) {
  SelectedContentLanguages = languages;
  ContentLanguages.Set(std::move(languages));
}

std::string Settings::Draft(const std::string& place) {
  const auto drafts = Drafts.Get();
  const auto found = drafts.find(place);
  return found == drafts.end() ? "" : found->second;
}
void Settings::SetDraft(const std::string& place, const std::string& text) {
  auto drafts = Drafts.Get();
  if (text.empty() ? drafts.erase(place) == 0 : std::exchange(drafts[place], text) == text) return;
  Drafts.Set(std::move(drafts));
}

void Settings::DontAskToWearPurchasedItemAgainToday() { DontAskToWearPurchasedItemDate.Set(Today()); }
bool Settings::ShouldAskToWearPurchasedItemToday() { return DontAskToWearPurchasedItemDate.Get() != Today(); }

void Settings::SaveLimitedItemPurchase(std::string_view collectionId, int sectionIndex, int offerIndex) {
  auto purchases = LimitedItemPurchases.Get();
  purchases[GetLimitedItemKey(collectionId, sectionIndex, offerIndex)] = Clock::Current().UtcNow();
  LimitedItemPurchases.Set(std::move(purchases));
}
std::optional<Clock::Utc> Settings::GetLimitedItemPurchaseDateTime(std::string_view collectionId, int sectionIndex,
                                                                   int offerIndex) {
  auto purchases = LimitedItemPurchases.Get();
  auto found = purchases.find(GetLimitedItemKey(collectionId, sectionIndex, offerIndex));
  return found == purchases.end() ? std::nullopt : std::optional(found->second);
}

void Settings::CacheSalePurchase(const std::string& transactionId, const std::string& saleId) {
  auto purchases = CachedSalePurchases.Get();
  purchases[transactionId] = saleId;
  CachedSalePurchases.Set(std::move(purchases));
}
void Settings::RemoveSalePurchaseFromCache(const std::string& transactionId) {
  auto purchases = CachedSalePurchases.Get();
  purchases.erase(transactionId);
  CachedSalePurchases.Set(std::move(purchases));
}

std::optional<std::string> Settings::GetGachaVideoSeen(const std::string& gachaId) {
  auto seen = GachaIntroVideoSeen.Get();
  auto found = seen.find(gachaId);
  return found == seen.end() ? std::nullopt : std::optional(found->second);
}
void Settings::SetGachaVideoSeen(const std::string& gachaId, const std::string& videoUrl) {
  auto seen = GachaIntroVideoSeen.Get();
  seen[gachaId] = videoUrl;
  GachaIntroVideoSeen.Set(std::move(seen));
}

Task<> Settings::LoadAsync(Ref<AsyncContext>) {
  IsMusicMutedOnStartup = MusicVolume.Get() <= 0;
  s_areVideosMuted = VideoVolume.Get() <= 0;
  Taptic::TapticsOn = HapticFeedback.Get();
  if (int32_t saver = 1; ReadSetting("Vaziza.Performance.BatterySaver", saver)) {  // until the graphics quality came
    GraphicsQuality.Set(saver == 1 ? Vaziza::GraphicsQuality::Default : Vaziza::GraphicsQuality::Quality);
    DeleteSetting("Vaziza.Performance.BatterySaver");
  }
  ListenWhileLoaded<Signals::SessionMetadata>([](auto& signal) {
    if (signal.User) OnSessionMetadata(*signal.User);
  });
  ListenWhileLoaded<Signals::AppPauseChanged>([](auto& signal) {
    if (signal.IsPaused) SettingsStore::Current().Save();
  });
  co_return;
}

void Settings::Unload() { SettingsStore::Current().Save(); }

void Settings::OnSessionMetadata(const fbs::user::UserSessionMetadata& user) {
  // Before anybody takes up what was left unfinished
  if (user.local_user()) LoginUserId.Set(flatbuffers::GetString(user.local_user()->id()));
  PinEnabled = user.pin_enabled();
  ShowEnablePinWarning = user.show_enable_pin_warning();
  AvailableContentLanguages.clear();
  if (auto* languages = user.available_content_languages()) {
    for (auto* each : *languages) AvailableContentLanguages.push_back(each->str());
  }
  std::ranges::sort(AvailableContentLanguages);
  SelectedContentLanguages = ContentLanguages.Get();
  if (!SelectedContentLanguages.empty()) return;
  auto language = InputLanguage.Get().value_or(AppInfo::Current().Language.substr(0, 2));
  bool isOffered = std::ranges::binary_search(AvailableContentLanguages, language);
  SelectedContentLanguages = {isOffered ? language : "en"};
}

}  // namespace Vaziza
