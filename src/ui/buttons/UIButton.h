#pragma once
#include "engine/ui/VisualElement.h"
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

// A box that looks like something to press, whatever is in it. BindPress says what it does. Classes choose the look:
// button-primary, button-secondary, button-destructive...
class UIButton : public Engine::VisualElement {
  ELEMENT(UIButton)

 public:
  static constexpr std::string_view UssButton = "button", UssButtonContent = "button__content";

  UIButton();
  explicit UIButton(LocalizedString text);
  explicit UIButton(std::string text);  // in the user's language already
  VisualElement& ContentContainer() override { return *_content; }

 private:
  Ref<VisualElement> _content;
};

}  // namespace Vaziza::UI
