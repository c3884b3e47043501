#pragma once
#include "engine/ui/EditOverlay.h"
#include "engine/ui/TextElement.h"

namespace Vaziza::Engine {

// The part of a text field that shows its text.
class TextFieldInput : public BindableElement {
  ELEMENT(TextFieldInput)

 public:
  static constexpr std::string_view UssClassName = "text-field-element__input";
  static constexpr std::string_view SingleLineUssClassName = "text-field-element__input--single-line";
  static constexpr std::string_view MultilineUssClassName = "text-field-element__input--multiline";

  TextFieldInput();
  const Ref<TextElement>& TextPart() const { return _text; }

 private:
  Ref<TextElement> _text;
};

// A text that the user edits. While it has the focus the edit overlay lies over it.
class TextField : public BindableElement {
  ELEMENT(TextField)

 public:
  static constexpr std::string_view UssClassName = "text-field-element";
  static constexpr std::string_view LabelUssClassName = "text-field-element__label";

  explicit TextField(std::string label = {});

  const Ref<Label>& LabelPart() const { return _label; }
  const Ref<TextFieldInput>& InputPart() const { return _input; }

  const std::string& Value() const { return _value; }
  virtual void SetValue(std::string value);  // sends a StringChangeEvent
  virtual void SetValueWithoutNotify(std::string value);
  bool IsMultiline() const { return _setup.multiline; }
  virtual void SetMultiline(bool multiline);  // without, the text has no line feeds
  bool IsPasswordField() const { return _setup.password; }
  virtual void SetPasswordField(bool password);
  void GoOnAtEnd() { _setup.goesOnAtEnd = true; }  // wherever one presses
  int MaxLength() const { return _setup.maxLength; }
  void SetMaxLength(int length);
  bool IsDelayed() const { return _isDelayed; }  // takes the text on Return or when it loses the focus
  void SetDelayed(bool delayed) { _isDelayed = delayed; }

 protected:
  // What the input shows for a value, unless it is a password.
  virtual std::string ShownText(const std::string& value) const { return value; }
  virtual bool Accepts(std::string_view) const { return true; }  // a text that the user would make by an edit
  virtual void BeginEditing();
  virtual void EndEditing();
  virtual EditOverlay::Callbacks Callbacks();  // what the overlay tells, while it edits this text
  void Typed(const std::string& text);
  bool IsEditing() const { return _isEditing; }
  void ExecuteDefaultAction(EventBase& event) override;

 private:
  EditOverlay::Look Look() const;

  Ref<Label> _label;
  Ref<TextFieldInput> _input;
  std::string _value, _typed;
  EditOverlay::Setup _setup;
  bool _isDelayed = false, _isEditing = false;
  Connection _follow;  // keeps the overlay in its place
};

}  // namespace Vaziza::Engine
