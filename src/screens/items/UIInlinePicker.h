#pragma once
#include "ui/UIView.h"

namespace Vaziza::FilterTypes {
enum class ColorType : int32_t;
}

namespace Vaziza::UI {

class UILabel;

// One of a few choices, all in sight. The first is the usual one: whoever takes back another gets it.
class UIInlinePicker : public UIView {
  VIEW(UIInlinePicker)

 public:
  std::function<void(int index)> OnSelectionChange;
  void SetTitle(const std::string& title);
  void SetChoices(const std::vector<std::string>& texts);
  int SelectedIndex() const { return _selected; }
  void SetSelectedIndex(int index);  // tells nobody
  void SetIndex(int index);          // as a tap does

  void ForgetCallbacks() override;

 private:
  BIND(UILabel, _label);
  BIND(VisualElement, _choiceContainer);
  int _selected = 0;
};

// Up to three colours, the latest last; none of them: all.
class UIInlineColorPicker : public UIView {
  VIEW(UIInlineColorPicker)

 public:
  using Colors = std::vector<FilterTypes::ColorType>;
  std::function<void(const Colors& colors)> OnSelectionChange;
  void SetSelectedColors(Colors colors);

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void Refresh();

  BIND(VisualElement, _container);
  Colors _selected;
};

}  // namespace Vaziza::UI
