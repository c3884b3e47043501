#pragma once

namespace Vaziza {

enum class TranslationState {
  Disabled,     // the text cannot be translated
  Enabled,      // it appears as it was written
  Translating,
  Translated,
};

// A view that shows what somebody wrote, and can show it in the reader's language.
class ITranslatable {
 public:
  virtual ~ITranslatable() = default;
  virtual TranslationState GetTranslationState() const = 0;
  virtual void ToggleTranslation() = 0;         // starts a translation, or goes back to what was written
  virtual std::string TextToCopy() const = 0;  // what is showing, without tags

  bool CanTranslate() const { return GetTranslationState() == TranslationState::Enabled || IsTranslated(); }
  bool IsTranslated() const { return GetTranslationState() == TranslationState::Translated; }
};

}  // namespace Vaziza
