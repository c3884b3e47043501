#include "l10n/LocalizationManager.h"

#include "core/AppInfo.h"
#include "l10n/Culture.h"
#include "l10n/LocalizationDatabase.h"

namespace Vaziza::Localization {

MODULE_CLASS(LocalizationManager)

std::string LocalizationManager::LocalLanguageCode() { return Culture::OfDevice()->LanguageCode(); }

std::string LocalizationManager::LocalCountryCode() {
  auto region = Culture::OfDevice()->RegionCode();
  return region.size() == 2 ? region : "";  // "419" is Latin America
}

std::optional<std::string> LocalizationManager::TryGetCountryName(std::string_view countryCode) {
  auto name = Culture::OfDevice()->RegionName(countryCode);
  return name.empty() ? std::nullopt : std::optional(name);
}

Task<> LocalizationManager::LoadAsync(Ref<AsyncContext>) {
  if (!s_database) co_return;
  s_database->Load(s_languageCode.empty() ? s_database->SystemLanguage().Code : s_languageCode);
  auto& app = AppInfo::Current();
  app.Language = s_database->Language()->Code;
  auto country = LocalCountryCode();
  app.CountryCode = country.empty() ? std::nullopt : std::optional(country);
}

void LocalizationManager::Unload() {
  if (s_database) s_database->Unload();
}

}  // namespace Vaziza::Localization
