#pragma once
#include "l10n/ITranslatable.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// What somebody wrote, perhaps in another language: then a badge follows the text, and a tap on it has it translated,
// or shows the original again. A translation is asked for once.
class UITranslatableLabel : public UILabel, public ITranslatable {
  ELEMENT(UITranslatableLabel)

 public:
  // Of what follows the text. The first two are the same in both looks, as the grounds that need them.
  enum class ColorScheme { Whitefish, Blackfish, Anchovy };
  enum class Appearance { Default, Short };  // Short: of a translation too, only the badge

  // Each new text has to be enabled for translation again.
  void SetPrelocalizedText(std::string text, bool isFixed = false) override;
  void SetEmojiPrelocalizedText(std::string text, LabelTextOptions options = {}) override;
  void SetSocialText(std::string text, LabelTextOptions options = {}) override;
  void SetSocialEmojiText(std::string text, LabelTextOptions options = {}) override;
  // For what comes with its translation. The user's settings say which of them appears.
  void SetTranslatedContent(std::string translation, std::string originalText, LabelTextOptions options = {});

  void EnableTranslation(const std::string& sourceLanguage);  // nothing if it is the user's own, or unknown
  void DisableTranslation();
  void Translate();
  void ShowOriginal();
  TranslationState GetTranslationState() const override { return _state; }
  void SetState(TranslationState state);
  void ToggleTranslation() override;
  std::string TextToCopy() const override;

  const std::string& PrelocalizedText() const override { return _coreValue; }  // without what is around it
  const std::string& TextWithAffixes() const { return Text(); }
  void SetPrefix(std::string prefix);
  void SetSeparator(std::string separator);
  void SetSuffix(std::string suffix);
  void SetSuffixColorScheme(ColorScheme scheme);
  void SetAppearance(Appearance appearance);
  bool IsShortAppearance() const { return _appearance == Appearance::Short; }

  std::function<void()> OnValueUpdated;  // it shows another text; the steps of its animation do not count

  void HandleLinkClick(const std::string& link) override;
  void ForgetCallbacks() override;

 protected:
  void SetValue(std::string value) override;

 private:
  using Setter = std::function<void(std::string text)>;  // shows a text in the way in which the last one was set

  void SetOriginal(std::string text, Setter show);
  void Show(const std::string& text);
  Task<> TranslateAsync(Ref<AsyncContext> context);
  void UpdateSuffix();
  std::string SuffixText() const;
  std::string TranslatingText() const;

  std::string _coreValue, _originalText, _sourceLanguage;
  std::string _prefix, _suffix, _separator = " ";
  std::optional<std::string> _translatedText;
  Setter _show;
  bool _isInternalChange = false;
  TranslationState _state = TranslationState::Disabled;
  ColorScheme _suffixColorScheme = ColorScheme::Anchovy;
  Appearance _appearance = Appearance::Default;
  int _animationStep = 0;
  Connection _animation;
  Ref<AsyncContext> _translation;
};

}  // namespace Vaziza::UI
