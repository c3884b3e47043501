/*
 * Declares the translation service as a module whose one call is a coroutine.
 */
#pragma once
#include "l10n/ITranslationManager.h"

namespace Vaziza {

class TranslationManager final : public ModuleOf<TranslationManager, ITranslationManager> {
 public:
  Task<std::string> Translate(std::string sourceText, std::string sourceLanguage) override;
};

}  // namespace Vaziza
