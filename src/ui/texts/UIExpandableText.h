#pragma once
#include "ui/texts/UITranslatableLabel.h"

namespace Vaziza::UI {

// A long text, cut to some lines until the user wants to see more.
class UIExpandableText : public Engine::VisualElement, public ITranslatable {
  ELEMENT(UIExpandableText)

 public:
  UIExpandableText();

  int MaxLines() const { return _maxLines; }
  void SetMaxLines(int lines) { _maxLines = lines; }  // for the next measurement
  void SetEntityUrlDecoration(EntityUrlDecorationOption options) { _label->SetEntityUrlDecoration(options); }

  const std::string& Text() const { return _label->PrelocalizedText(); }
  void SetText(std::string text);
  void SetSocialEmojiText(std::string text, LabelTextOptions options = {});
  void SetSeparator(std::string separator) { _label->SetSeparator(std::move(separator)); }
  void SetSuffixColorScheme(UITranslatableLabel::ColorScheme scheme) { _label->SetSuffixColorScheme(scheme); }

  void EnableTranslation(const std::string& sourceLanguage) { _label->EnableTranslation(sourceLanguage); }
  TranslationState GetTranslationState() const override { return _label->GetTranslationState(); }
  void ToggleTranslation() override { _label->ToggleTranslation(); }
  std::string TextToCopy() const override { return _label->TextToCopy(); }

  bool IsExpanded() const { return _isExpanded; }
  void Expand(bool notify = true);
  void ToggleExpanded();
  Engine::StyleLength UpdateLabel(bool notify = true);  // cuts the text anew; gives the height of the label

  Event<> OnExpanded;  // by the user
  Event<const Engine::StyleLength&> OnLabelHeightChanged;

 private:
  void Set(const std::string& text, const std::function<void()>& set);
  void Cut(const Engine::StyleLength& height, bool isCut);
  float MeasureTextHeight(std::string_view text) const;
  float CalculateCollapsedHeight(std::string_view text, float maxHeight) const;
  void OnValueUpdated();

  Ref<VisualElement> _cut;  // hides the lines below
  Ref<UITranslatableLabel> _label;
  Ref<UILabel> _seeMore;
  std::optional<std::string> _source;  // as it was given
  int _maxLines = 5;
  bool _isExpanded = false;
};

}  // namespace Vaziza::UI
