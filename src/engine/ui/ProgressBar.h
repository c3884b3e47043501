/*
 * Declares a bar that keeps its range and value as plain numbers and shows them through child
 * elements it owns together with the tree. The setters store first and then redraw through Show,
 * while the title lives in the label alone and is read back from there.
 */
#pragma once
#include "engine/ui/TextElement.h"

namespace Vaziza::Engine {

// Shows where a value lies in a range, with a title. The value is kept as it is given, also outside the range.
class AbstractProgressBar : public BindableElement {
  ELEMENT(AbstractProgressBar)

 public:
  static constexpr std::string_view UssClassName = "progress-bar-element";
  static constexpr std::string_view ContainerUssClassName = "progress-bar-element__container";
  static constexpr std::string_view TitleUssClassName = "progress-bar-element__title";
  static constexpr std::string_view TitleContainerUssClassName = "progress-bar-element__title-container";
  static constexpr std::string_view ProgressUssClassName = "progress-bar-element__progress";
  static constexpr std::string_view BackgroundUssClassName = "progress-bar-element__background";

  float LowValue() const { return _lowValue; }
  void SetLowValue(float value);
  float HighValue() const { return _highValue; }
  void SetHighValue(float value);
  float Value() const { return _value; }
  // An equal value does nothing. Outside a panel the new value is kept and shown, but no event is
  // sent.
  void SetValue(float value);  // sends a FloatChangeEvent
  void SetValueWithoutNotify(float value);
  const std::string& Title() const { return _title->Text(); }
  void SetTitle(std::string title) { _title->SetText(std::move(title)); }
  Label& TitleLabel() { return *_title; }

 protected:
  AbstractProgressBar();

 private:
  void Show();

  Ref<VisualElement> _progress;
  Ref<Label> _title;
  // With this range a value is its own percentage until the range is changed.
  float _lowValue = 0, _highValue = 100, _value = 0;
};

class ProgressBar final : public AbstractProgressBar {
  ELEMENT(ProgressBar)
};

}  // namespace Vaziza::Engine
