/*
 * Draws one text with three labels on top of each other, for shadow, outline and letters.
 * OnCreated makes them, and the setters need them to exist. Text, case and font sizes go to all
 * three alike, for the layers only cover each other if they are laid out the same way.
 */
#include "ui/texts/UIOutlinedLabel.h"

#include "engine/ui/StyleSheet.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIOutlinedLabel, Engine::TextElement, {"uppercase", &UIOutlinedLabel::SetUppercase},
              {"shadow", &UIOutlinedLabel::SetHasShadow}, {"min-font-size", &UIOutlinedLabel::SetMinFontSize},
              {"auto-sizing-font-size", &UIOutlinedLabel::SetAutoSizingFontSize}, {"key", &UIOutlinedLabel::SetKey})

void UIOutlinedLabel::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/texts/UIOutlinedLabel.css"));
  AddToClassList("outlined-label");
  auto add = [&](std::string name) {
    auto label = Engine::Make<UILabel>();
    label->SetName(std::move(name));
    Add(label);
    return label;
  };
  // The order of adding is the order of drawing: the shadow lies lowest, the letters on top.
  _shadowLabel = add("_shadowLabel");
  _borderLabel = add("_borderLabel");
  _innerLabel = add("_innerLabel");
  SetHasShadow(false);
}

void UIOutlinedLabel::SetPrelocalizedText(const std::string& text, bool isFixed) {
  for (auto& label : {_shadowLabel, _borderLabel, _innerLabel}) label->SetPrelocalizedText(text, isFixed);
}

void UIOutlinedLabel::SetKey(std::string key) {
  auto* database = Localization::LocalizationManager::Database();
  LocalizedString text;
  // Unlike UILabel, this has no emoji variant: the string is formatted and handed to the three
  // labels.
  if (database && database->TryGetString(key, text)) SetText(text);
}

void UIOutlinedLabel::SetUppercase(bool uppercase) {
  for (auto& label : {_shadowLabel, _borderLabel, _innerLabel}) label->SetUppercase(uppercase);
}
// A hidden shadow still gets each text and size, so it is up to date whenever it is shown.
void UIOutlinedLabel::SetHasShadow(bool hasShadow) { _shadowLabel->SetDisplay(hasShadow); }
void UIOutlinedLabel::SetMinFontSize(float size) {
  for (auto& label : {_shadowLabel, _borderLabel, _innerLabel}) label->SetMinFontSize(size);
}
void UIOutlinedLabel::SetAutoSizingFontSize(float size) {
  // Only stores the size in each label; it takes effect with their next text or layout, or through
  // AdjustFontSize.
  for (auto& label : {_shadowLabel, _borderLabel, _innerLabel}) label->SetAutoSizingFontSize(size);
}
void UIOutlinedLabel::AdjustFontSize() {
  for (auto& label : {_shadowLabel, _borderLabel, _innerLabel}) label->AdjustFontSize();
}

}  // namespace Vaziza::UI
