#pragma once

namespace Vaziza {

// Translates what people wrote into the reader's language, which the servers know.
namespace TranslationManager {

Task<std::string> Translate(std::string text, std::string sourceLanguage);

}  // namespace TranslationManager

}  // namespace Vaziza
