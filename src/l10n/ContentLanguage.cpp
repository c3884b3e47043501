/*
 * Names a language in its own words, with the region if the code has a hyphen, as in "pt-BR".
 */
#include "l10n/ContentLanguage.h"

#include "l10n/Culture.h"
#include "l10n/strings/l10n.h"

namespace Vaziza {

std::string ContentLanguage::ParseDisplayName(std::string_view code) {
  auto culture = Localization::Culture::Find(code);
  if (!culture) return Strings::unknown;
  return code.contains('-') ? culture->NativeName() : culture->NativeLanguageName();
}

}  // namespace Vaziza
