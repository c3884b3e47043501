/*
 * Looks up texts by key, and gives none unless there is a database with a language that knows the
 * key.
 */
#include "ui/texts/MarkupText.h"

#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"

namespace Vaziza::UI {

std::optional<LocalizedString> FindText(std::string_view key) {
  auto* database = Localization::LocalizationManager::Database();
  LocalizedString text;
  if (!database || !database->Language() || !database->TryGetString(key, text)) return std::nullopt;
  return text;
}

}  // namespace Vaziza::UI
