#include "l10n/RightToLeft.h"

#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::Localization {

bool RightToLeft::IsEnabled() {
  auto* database = LocalizationManager::Database();
  return database && database->Language() && database->Language()->IsRTL();
}

std::string RightToLeft::Fix(std::string text) {
  if (!IsArabicOrHebrew(text.c_str())) return text;
  int32_t size = ShapeArabicLength(text.c_str());
  if (size < 1) return text;
  std::string shaped(size, 0);
  if (ShapeArabic(text.c_str(), shaped.data(), size) != 0) return text;
  shaped.pop_back();  // the zero at its end
  return shaped;
}

}  // namespace Vaziza::Localization
