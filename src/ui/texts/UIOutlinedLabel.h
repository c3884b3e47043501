#pragma once
#include "engine/ui/TextElement.h"
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

class UILabel;

// A text with an outline around its letters and, if asked, a shadow: three labels over each other, which take colours,
// sizes and the outline from this element's style.
class UIOutlinedLabel : public Engine::TextElement {
  ELEMENT(UIOutlinedLabel)

 public:
  void SetPrelocalizedText(const std::string& text, bool isFixed = false);
  void SetText(LocalizedString text) { SetPrelocalizedText(text.Format()); }
  void SetKey(std::string key);  // of a text of the program; one that nobody knows changes nothing

  void SetUppercase(bool uppercase);  // of texts that are set later
  void SetHasShadow(bool hasShadow);
  void SetMinFontSize(float size);         // to which it shrinks until it fits,
  void SetAutoSizingFontSize(float size);  // from this one; 0: it does not
  void AdjustFontSize();

 protected:
  void OnCreated() override;

 private:
  void SetText(std::string) final {}  // nothing is drawn but the labels

  Ref<UILabel> _shadowLabel, _borderLabel, _innerLabel;
};

}  // namespace Vaziza::UI
