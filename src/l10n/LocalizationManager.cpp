#include "l10n/LocalizationManager.h"

#include "l10n/LocalizationDatabase.h"

namespace Vaziza::Localization {

MODULE_CLASS(LocalizationManager)

Task<> LocalizationManager::LoadAsync(Ref<AsyncContext>) {
  if (s_database) s_database->Load(s_database->SystemLanguage().Code);
  co_return;
}

void LocalizationManager::Unload() {
  if (s_database) s_database->Unload();
}

}  // namespace Vaziza::Localization
