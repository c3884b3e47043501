/*
 * Shows a text with a link behind it that switches between the original and its translation. The
 * setters keep the original together with a function that shows any text in the same manner, so a
 * translation is displayed just as the original was. Every value ends in SetValue, which puts
 * prefix and suffix around it, while the state decides what the suffix says. A new text switches
 * translation off, so EnableTranslation has to be called after the text is set.
 */
#include "ui/texts/UITranslatableLabel.h"

#include <numbers>

#include "core/Async.h"
#include "core/RichText.h"
#include "device/Palettes.h"
#include "l10n/ITranslationManager.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/RightToLeft.h"
#include "l10n/Settings.h"
#include "l10n/strings/ui/texts.h"
#include "social/StringExtensions.h"

namespace Vaziza::UI {

using Localization::RightToLeft;

ELEMENT_CLASS(UITranslatableLabel, UILabel)

namespace {

// The suffix carries this as its link, and HandleLinkClick looks for it.
constexpr std::string_view ToggleLink = "toggle-translation";
// Twelve steps of 30 degrees make one full turn of the badge.
constexpr int AnimationSteps = 12;

std::string_view Badge(UITranslatableLabel::ColorScheme scheme) {
  using enum UITranslatableLabel::ColorScheme;
  switch (scheme) {
    case Whitefish: return R"(<sprite="TranslateIconWhite" name="badge">)";
    case Blackfish: return R"(<sprite="TranslateIconBlack" name="badge">)";
    case Anchovy: break;
  }
  return R"(<sprite="TranslateIcon" name="badge">)";
}

Color ColorOf(UITranslatableLabel::ColorScheme scheme) {
  using enum UITranslatableLabel::ColorScheme;
  switch (scheme) {
    case Whitefish: return DarkGranite::Whitefish;
    case Blackfish: return DarkGranite::Blackfish;
    case Anchovy: break;
  }
  return Granite::Anchovy();
}

}  // namespace

// --- The text, and what is around it

void UITranslatableLabel::SetPrelocalizedText(std::string text, bool isFixed) {
  SetOriginal(std::move(text), [this, isFixed](auto text) { UILabel::SetPrelocalizedText(std::move(text), isFixed); });
}
void UITranslatableLabel::SetEmojiPrelocalizedText(std::string text, LabelTextOptions options) {
  SetOriginal(std::move(text), [this, options](auto text) {
    UILabel::SetEmojiPrelocalizedText(std::move(text), options);
  });
}
void UITranslatableLabel::SetSocialText(std::string text, LabelTextOptions options) {
  // UILabel's SetSocialEmojiText ends in this virtual method. Without the flag, the text with
  // mapped emojis would replace the original and the function that shows it.
  if (_isInternalChange) return UILabel::SetSocialText(std::move(text), options);  // a social emoji text is one, too
  SetOriginal(std::move(text), [this, options](auto text) { UILabel::SetSocialText(std::move(text), options); });
}
void UITranslatableLabel::SetSocialEmojiText(std::string text, LabelTextOptions options) {
  SetOriginal(std::move(text), [this, options](auto text) { UILabel::SetSocialEmojiText(std::move(text), options); });
}

void UITranslatableLabel::SetOriginal(std::string text, Setter show) {
  _originalText = std::move(text);
  _show = std::move(show);
  Show(_originalText);
  // Drops the translation of the text before, along with its suffix.
  DisableTranslation();
}

void UITranslatableLabel::Show(const std::string& text) {
  _isInternalChange = true;
  // Resets the flag when the method is left, by an exception as well.
  Connection end([this] { _isInternalChange = false; });
  _show(text);
}

void UITranslatableLabel::SetValue(std::string value) {
  // Kept without prefix and suffix, so that a change of either can build the whole anew and not
  // add to the old.
  _coreValue = std::move(value);
  std::string shown = _coreValue;
  // In display order, lines that are read from the right begin at their end. Affixes on lines of their own don't mind.
  const bool isReversed =
      RightToLeft::IsEnabled() && RightToLeft::IsRightToLeft(_coreValue) && !_separator.contains('\n');
  if (!_prefix.empty()) {
    // The prefix goes to the end of the first line: for "abc\ndef" that is position 3, and for a
    // single line the end of the text.
    const size_t begin = isReversed ? std::min(shown.find('\n'), shown.size()) : 0;
    const auto prefix = RightToLeft::Fix(_prefix);
    shown.insert(begin, isReversed ? _separator + prefix : prefix + _separator);
  }
  if (!_suffix.empty()) {
    // The suffix goes before the last line, at position 4 of "abc\ndef" if there is no prefix.
    const size_t end = isReversed ? shown.rfind('\n') + 1 : shown.size();  // 0 where there is a single line
    shown.insert(end, isReversed ? _suffix + _separator : _separator + _suffix);
  }
  // SetSocialText removes the callback from a text without links, but the suffix has a link of its
  // own. So it is set again with each value.
  SetOnLinkPress([this](const std::string& link) { HandleLinkClick(link); });
  const bool isAnother = shown != Text();
  UILabel::SetValue(std::move(shown));
  // Steps of the animation other than 0 change the text, too, but listeners are not told of them.
  // The comparison was made above, before Text() changed.
  if (isAnother && _animationStep == 0 && OnValueUpdated) OnValueUpdated();
}

void UITranslatableLabel::SetPrefix(std::string prefix) {
  // The exchange gives the old value, so an equal one does not build the text again.
  if (std::exchange(_prefix, prefix) != prefix) SetValue(_coreValue);
}
void UITranslatableLabel::SetSeparator(std::string separator) {
  if (std::exchange(_separator, separator) != separator) SetValue(_coreValue);
}
void UITranslatableLabel::SetSuffix(std::string suffix) {
  if (std::exchange(_suffix, suffix) != suffix) SetValue(_coreValue);
}
void UITranslatableLabel::SetSuffixColorScheme(ColorScheme scheme) {
  if (std::exchange(_suffixColorScheme, scheme) != scheme) UpdateSuffix();
}
void UITranslatableLabel::SetAppearance(Appearance appearance) {
  if (std::exchange(_appearance, appearance) != appearance) UpdateSuffix();
}

void UITranslatableLabel::UpdateSuffix() {
  const std::string text = SuffixText();
  SetSuffix(text.empty() ? "" : Colored(text, ColorOf(_suffixColorScheme)));
}

std::string UITranslatableLabel::SuffixText() const {
  const std::string badge(Badge(_suffixColorScheme));
  switch (_state) {
    case TranslationState::Disabled: return {};
    case TranslationState::Enabled: return Link(badge, ToggleLink);
    case TranslationState::Translating: return TranslatingText();
    case TranslationState::Translated: break;
  }
  // Once translated, the suffix is the bare badge in the short appearance and otherwise names the
  // way back. The whole of it is one link that does not break over lines.
  if (IsShortAppearance()) return Link(badge, ToggleLink);
  return Link(WithNoBreak(RightToLeft::Fix(Strings::see_original.Format(badge))), ToggleLink);
}

std::string UITranslatableLabel::TranslatingText() const {
  const float turn = static_cast<float>(_animationStep) / AnimationSteps;
  // The opacity swings around 70 %: at step 0 it is 178 of 255, at step 3 it is 255, and at step 9
  // about 102. As two hexadecimal digits it fits the alpha tag.
  const auto alpha = static_cast<int>(255 * (0.7f + 0.3f * std::sin(turn * 2 * std::numbers::pi_v<float>)));
  const std::string badge = Rotated(Badge(_suffixColorScheme), -30 * _animationStep);
  const std::string text =
      fmt::format("<alpha=#{:02X}>{}<alpha=#FF>", alpha, RightToLeft::Fix(Strings::translating));
  // Written from right to left, the badge comes last in the string, so that it is still read
  // first.
  return WithNoBreak(RightToLeft::IsEnabled() ? text + " " + badge : badge + " " + text);
}

// --- Translation

void UITranslatableLabel::SetState(TranslationState state) {
  _state = state;
  // Back to 0 before the suffix changes, so that listeners hear of the new state.
  _animationStep = 0;
  UpdateSuffix();
  if (state != TranslationState::Translating) return _animation.Close();
  // One turn takes 12 * 0.08 = 0.96 seconds. Each step builds the suffix, and with it the shown
  // text, anew.
  _animation = Schedule(
      [this] {
        _animationStep = (_animationStep + 1) % AnimationSteps;
        UpdateSuffix();
      },
      {.every = 0.08});
}

void UITranslatableLabel::EnableTranslation(const std::string& sourceLanguage) {
  const auto* database = Localization::LocalizationManager::Database();
  const auto* language = database ? database->Language() : nullptr;
  // A text without a known language, or in the user's own, gets no link; the state stays as it
  // was.
  if (sourceLanguage.empty() || (language && sourceLanguage == language->Code)) return;
  _sourceLanguage = sourceLanguage;
  // With automatic translation, a text that is shown translated keeps its state instead of
  // offering the translation again.
  const bool staysTranslated = Settings::AutoTranslateVwChats.Get() && _state == TranslationState::Translated;
  SetState(staysTranslated ? TranslationState::Translated : TranslationState::Enabled);
}

void UITranslatableLabel::DisableTranslation() {
  _translatedText.reset();
  _sourceLanguage.clear();
  // A request under way is not cancelled here, but its result is dropped, since the state is no
  // longer Translating.
  SetState(TranslationState::Disabled);
}

void UITranslatableLabel::SetTranslatedContent(std::string translation, std::string originalText,
                                               LabelTextOptions options) {
  // Without an original the translation is treated as a plain text of its own, with no way to
  // switch.
  if (originalText.empty()) return SetEmojiPrelocalizedText(std::move(translation), options);
  // The fields are set directly, because SetOriginal would throw the translation away.
  _originalText = std::move(originalText);
  _translatedText = std::move(translation);
  _show = [this, options](auto text) { UILabel::SetEmojiPrelocalizedText(std::move(text), options); };
  if (Settings::AutoTranslateVwChats.Get()) Translate();
  else ShowOriginal();
}

void UITranslatableLabel::ToggleTranslation() {
  // While a translation is disabled or still on its way, this does nothing.
  if (_state == TranslationState::Translated) ShowOriginal();
  else if (_state == TranslationState::Enabled) Translate();
}

void UITranslatableLabel::ShowOriginal() {
  // The translation is kept, so the next switch needs no request.
  Show(_originalText);
  SetState(TranslationState::Enabled);
}

void UITranslatableLabel::Translate() {
  // A known translation is shown at once. Otherwise a request starts, and TranslateAsync comes
  // back here when it has stored the result.
  if (_translatedText) {
    Show(*_translatedText);
    return SetState(TranslationState::Translated);
  }
  SetState(TranslationState::Translating);
  // The task shares ownership of the label, which therefore lives at least until the request ends.
  _translation = Async::Run([label = std::static_pointer_cast<UITranslatableLabel>(Share())](
                                Ref<AsyncContext> context) { return label->TranslateAsync(std::move(context)); });
}

Task<> UITranslatableLabel::TranslateAsync(Ref<AsyncContext> context) {
  const std::string text = _originalText;
  auto isWanted = [&] {
    // Checked again after waiting: the label may have got another text, state or request by then.
    // The copy of the text above is what makes that comparison possible.
    return !context->IsCancelled() && _translation == context && _originalText == text &&
           _state == TranslationState::Translating;
  };
  if (!isWanted()) co_return;
  try {
    auto translated = co_await Module::Get<ITranslationManager>().Translate(text, _sourceLanguage);
    if (!isWanted()) co_return;
    _translatedText = std::move(translated);
    Translate();
  } catch (...) {
    // The link comes back, so the user can try again; the error still goes on to whoever runs the
    // task.
    if (isWanted()) SetState(TranslationState::Enabled);
    throw;
  }
}

std::string UITranslatableLabel::TextToCopy() const {
  // Works from the stored texts and not from the shown one, so prefix and suffix are not copied.
  return RichTextUtils::RemoveAllTags(IsTranslated() && _translatedText ? *_translatedText : _originalText);
}

void UITranslatableLabel::HandleLinkClick(const std::string& link) {
  // Handled before the base class is asked, so switching also works in a popover, where other
  // links lead nowhere.
  if (link == ToggleLink) ToggleTranslation();
  else UILabel::HandleLinkClick(link);
}

void UITranslatableLabel::ForgetCallbacks() {
  UILabel::ForgetCallbacks();
  OnValueUpdated = nullptr;
  _animation.Close();
  AsyncContext::Cancel(_translation);
}

}  // namespace Vaziza::UI
