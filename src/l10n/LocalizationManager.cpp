/*
 * Finds out where the device is at home and loads the program's texts. The database and the chosen
 * language are static and come from SetDatabase before loading; LoadAsync then loads the database
 * and passes its language and the device's country on to AppInfo. The questions about countries go
 * to Culture and RemoteEnvironment instead.
 */
#include "l10n/LocalizationManager.h"

#include "device/AppInfo.h"
#include "device/Settings.h"
#include "engine/DataAsset.h"
#include "engine/device/Plugins.h"
#include "l10n/Culture.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/Settings.h"
#include "net/RemoteEnvironment.h"
#include "net/Url.h"

namespace Vaziza::Localization {

MODULE_CLASS(LocalizationManager)

std::string LocalizationManager::LocalLanguageCode() { return Culture::OfDevice()->LanguageCode(); }

std::string LocalizationManager::LocalCountryCode() {
  auto region = Culture::OfDevice()->RegionCode();
  return region.size() == 2 ? region : "";  // "419" is Latin America
}

std::optional<std::string> LocalizationManager::TryGetCountryName(std::string_view countryCode) {
  auto name = Culture::Current().RegionName(countryCode);
  return name.empty() ? std::nullopt : std::optional(name);
}

std::string LocalizationManager::GetCountryFlag(std::string_view countryCode) {
  const auto& environment = RemoteEnvironment::Current;
  const bool hasOwn = environment && !environment->ImageUrl().empty();
  // The environment's address is joined without a slash, so it has to end in one; the bare host
  // gets its own. "BR" asks for profileflag-br.png.
  return fmt::format("{}images/other/flags/profileflag-{}.png",
                     hasOwn ? environment->ImageUrl() : fmt::format("https://{}/", s_imageHost),
                     EscapeUrl(ToLowerAscii(countryCode)));
}

void LocalizationManager::TrySetInputLanguage() {
  Settings::InputLanguage.Set(Engine::Plugins::Current().locale->GetLanguage());
}

void LocalizationManager::ReadFields(Engine::DataReader& fields) { fields.Read("imageHost", s_imageHost); }

Task<> LocalizationManager::LoadAsync(Ref<AsyncContext>) {
  if (SettingsModule::IsLoaded()) TrySetInputLanguage();  // not in tests that only want texts
  if (!s_database) co_return;
  s_database->Load(s_languageCode.empty() ? s_database->SystemLanguage().Code : s_languageCode);
  auto& app = AppInfo::Current();
  // Read back from the database, because s_languageCode is empty when the device's language was
  // taken.
  app.Language = s_database->Language()->Code;
  auto country = LocalCountryCode();
  app.CountryCode = country.empty() ? std::nullopt : std::optional(country);
}

void LocalizationManager::Unload() {
  // The database is not owned here: it is emptied, but the pointer stays for another LoadAsync.
  if (s_database) s_database->Unload();
}

}  // namespace Vaziza::Localization
