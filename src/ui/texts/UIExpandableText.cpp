/*
 * Shows a text folded to a number of lines, with a label below that unfolds it. UpdateLabel
 * measures the text, folds it and decides whether anything is cut; Expand lifts the limit. It runs
 * again for a new text, an update of the inner label, or a new layout while folded. Listeners are
 * told the resulting height.
 */
#include "ui/texts/UIExpandableText.h"

#include "engine/ui/StyleSheet.h"
#include "l10n/strings/ui/texts.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIExpandableText, Engine::VisualElement, {"max-lines", &UIExpandableText::SetMaxLines},
              {"entity-url-decoration", &UIExpandableText::SetEntityUrlDecoration})

UIExpandableText::UIExpandableText()
    : _cut(Engine::Make<VisualElement>()),
      _label(Engine::Make<UITranslatableLabel>()),
      _seeMore(Engine::Make<UILabel>(Strings::continue_see_more)) {
  AddToClassList("expandable-text");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/texts/UIExpandableText.css"));
  auto container = Engine::Make<VisualElement>();
  _label->OnValueUpdated = [this] { OnValueUpdated(); };
  _label->AddToClassList("expandable-text__label");
  _cut->Add(_label);
  container->Add(_cut);
  _seeMore->AddToClassList("expandable-text__see-more");
  // Hidden until a measurement shows that something is cut.
  _seeMore->SetDisplay(false);
  BindPress(*_seeMore, [this] {
    Expand();
    OnExpanded.Send();
  });
  container->Add(_seeMore);
  AddPhysical(std::move(container));
  RegisterCallback<Engine::GeometryChangedEvent>([this] {
    // An unfolded text has no limit to compute, and UpdateLabel would fold it again.
    if (!_isExpanded) UpdateLabel();
  }).Keep();
}

void UIExpandableText::SetText(std::string text) {
  Set(text, [&] { _label->SetPrelocalizedText(text); });
}

void UIExpandableText::SetSocialEmojiText(std::string text, LabelTextOptions options) {
  Set(text, [&] { _label->SetSocialEmojiText(text, options); });
}

// What is shown again, after a like, stays as the reader has it: unfolded, translated.
void UIExpandableText::Set(const std::string& text, const std::function<void()>& set) {
  // A new text always starts folded, as UpdateLabel at the end resets the state.
  if (std::exchange(_source, text) == text) return;
  auto listener = std::exchange(_label->OnValueUpdated, nullptr);  // the height is told once
  set();
  _label->OnValueUpdated = std::move(listener);
  UpdateLabel();
}

void UIExpandableText::Expand(bool notify) {
  if (_isExpanded) return;
  Cut(Engine::StyleKeyword::Auto, false);
  _isExpanded = true;
  if (notify) OnLabelHeightChanged.Send(Engine::StyleKeyword::Auto);
}

// Arabic letters reach below their line: all of the last one is seen unless others follow it.
void UIExpandableText::Cut(const Engine::StyleLength& height, bool isCut) {
  _cut->Style().SetHeight(height);
  _cut->EnableInClassList("expandable-text__cut", isCut);
  _seeMore->SetDisplay(isCut);
}

void UIExpandableText::ToggleExpanded() {
  // UpdateLabel also folds.
  if (_isExpanded) UpdateLabel();
  else Expand();
}

Engine::StyleLength UIExpandableText::UpdateLabel(bool notify) {
  // Three lines are measured as "A\nA\nA", so the limit follows the label's font. Less than one
  // line counts as one.
  std::string lines = "A";
  for (int i = 1; i < _maxLines; ++i) lines += "\nA";
  const float maxHeight = MeasureTextHeight(lines);
  const std::string& text = _label->TextWithAffixes();
  // Off the panel or invisible, both heights are 0, so nothing is cut until a later layout
  // measures again.
  const bool isCut = MeasureTextHeight(text) > maxHeight;
  Engine::StyleLength height = Engine::StyleKeyword::Null;
  // Only size tags call for the slow way, word by word; otherwise the limit falls between two
  // lines.
  if (isCut) height = text.contains("<size=") ? CalculateCollapsedHeight(text, maxHeight) : maxHeight;
  Cut(height, isCut);
  _isExpanded = false;
  if (notify) OnLabelHeightChanged.Send(height);
  return height;
}

float UIExpandableText::MeasureTextHeight(std::string_view text) const {
  if (!_label->GetPanel() || !_label->IsVisible()) return 0;
  return _label->MeasureText(text, _label->CalculateSize(true).x).y;
}

// Lines of different heights are cut after the last one that fits.
float UIExpandableText::CalculateCollapsedHeight(std::string_view text, float maxHeight) const {
  std::string shown;
  float height = 0;
  for (auto rest = Trim(text); !rest.empty(); rest = Trim(rest)) {
    const auto word = rest.substr(0, rest.find_first_of(" \t\r\n"));
    rest.remove_prefix(word.size());
    if (!shown.empty()) shown += ' ';
    shown += word;
    const float measured = MeasureTextHeight(shown);
    // With a limit of 60 and lines of 20, 30 and 20, the height goes from 20 to 50; 70 is too
    // much, so 50 is returned. The first word counts even if it is higher than the limit, or
    // nothing would be seen.
    if (measured > maxHeight && height > 0) break;
    height = measured;
  }
  return height;
}

void UIExpandableText::OnValueUpdated() {
  // UpdateLabel folds the text, so the state is remembered and restored. Both steps are silent,
  // and listeners hear only the final height.
  const bool wasExpanded = _isExpanded;
  auto height = UpdateLabel(false);
  if (wasExpanded) {
    Expand(false);
    height = Engine::StyleKeyword::Auto;
  }
  OnLabelHeightChanged.Send(height);
}

}  // namespace Vaziza::UI
