#pragma once
#include "engine/ui/TextField.h"

namespace Vaziza {
class Pattern;
}

namespace Vaziza::UI {

struct ReturnEvent : Engine::EventOf<ReturnEvent> {  // the user is done: chats send on it
  static constexpr std::string_view Name = "ReturnEvent";
  std::string Value;
};
struct ShiftReturnEvent : Engine::EventOf<ShiftReturnEvent> {
  static constexpr std::string_view Name = "ShiftReturnEvent";
};
struct ValueRejectedEvent : Engine::EventOf<ValueRejectedEvent> {
  static constexpr std::string_view Name = "ValueRejectedEvent";
  std::string Value;
};
struct BackspaceEvent : Engine::EventOf<BackspaceEvent> {
  static constexpr std::string_view Name = "BackspaceEvent";
};

// A text field that shows emojis and right-to-left text like the program's labels do, and may want its texts to have a
// certain form.
class UITextFieldBase : public Engine::TextField {
  ELEMENT(UITextFieldBase)

 public:
  static constexpr std::string_view UssClassName = "text-field";
  static constexpr std::string_view LabelUssClassName = "text-field__label";
  static constexpr std::string_view InputUssClassName = "text-field__input";

  // What every field does to a text before it shows it.
  static std::function<std::string(std::string_view text)> EmojiParser;
  static std::function<std::string(std::string text, Engine::TextElement* element)> FixRightToLeft;

  explicit UITextFieldBase(std::string label = {});

  // Backslashes never get into a value. One with a new line break in it sends a ReturnEvent.
  void SetValue(std::string value) override;
  const std::string& OriginalValue() const { return InputPart()->TextPart()->Text(); }  // as it is shown

  void SetPasswordField(bool password) override;  // such a field has one line

  // A regular expression that whole values have to match; others are rejected. Empty: any value. One that is no regular
  // expression changes nothing.
  const std::string& InputPattern() const { return _inputPattern; }
  void SetInputPattern(const std::string& pattern);

  // Line breaks always return, whatever is set here.
  bool IsShiftReturnModeEnabled() const { return false; }
  void SetShiftReturnModeEnabled(bool) {}

  Engine::TextAnchor TextAlign() const;
  void SetTextAlign(Engine::TextAnchor anchor);
  Engine::FontStyle FontStyle() const;
  float FontSize() const { return ResolvedStyle().FontSize(); }
  void SetFontSize(const Engine::StyleLength& size);

  void SendReturnEvent(std::string value);
  void SendShiftReturnEvent();
  void SendValueRejectedEvent(std::string value);
  void SendBackspaceEvent();

  // Where the user writes: in bytes of the value, and on the panel. None while nobody edits the text.
  std::optional<size_t> CaretPosition() const;
  std::optional<Rect> CaretArea() const;
  void SelectAll();  // and takes the focus
  void SelectTextEnd();
  void ReplaceSelection(std::string_view text);  // while nobody edits the text, its end counts as selected

 protected:
  virtual void OnIsPasswordFieldChanged() {}
  std::string ShownText(const std::string& value) const override;
  bool Accepts(std::string_view text) const override;

 private:
  std::string _inputPattern;
  Ref<const Pattern> _pattern;
};

}  // namespace Vaziza::UI
