#pragma once

namespace Vaziza {

// Has the server translate what people write, into the language of the user.
class ITranslationManager {
 public:
  virtual ~ITranslationManager() = default;
  virtual Task<std::string> Translate(std::string sourceText, std::string sourceLanguage) = 0;
};

}  // namespace Vaziza
