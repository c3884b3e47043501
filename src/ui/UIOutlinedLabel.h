#pragma once
#include "engine/ui/TextElement.h"
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

class UILabel;

// A text with an outline and, if asked, a shadow: three labels over each other. Outline and colours are those of its
// inline style when SetUp runs.
class UIOutlinedLabel : public Engine::TextElement {
  ELEMENT(UIOutlinedLabel)

 public:
  UIOutlinedLabel();
  void SetUp(bool uppercase, bool hasShadow, float minFontSize, float autoSizingFontSize);

  void SetPrelocalizedText(const std::string& text, bool skipRtlValidation = false);
  void SetText(LocalizedString text) { SetPrelocalizedText(text.Format()); }
  void SetText(std::string) override {}  // nothing is drawn but the labels
  void SetUppercase(bool uppercase);
  void SetHasShadow(bool hasShadow);
  void AdjustFontSize();  // makes it fit

  // As markup writes them; the labels follow at once.
  void SetKey(std::string key);
  void SetMinFontSize(float size);
  void SetAutoSizingFontSize(float size);

 protected:
  void OnCreated() override;

 private:
  void SetUp();
  Ref<UILabel> MakeLayer(std::string name);

  Ref<Engine::VisualElement> _container;
  Ref<UILabel> _shadowLabel, _borderLabel, _innerLabel;
  bool _uppercase = false, _hasShadow = false;
  float _minFontSize = 1, _autoSizingFontSize = 0;
};

}  // namespace Vaziza::UI
