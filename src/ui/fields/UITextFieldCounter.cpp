/*
 * Shows how many characters a bound text field has left, and recounts on each change of its text
 * while it has a limit. A new limit alone sends nothing here, so whoever sets it calls
 * ForceUpdate().
 */
#include "ui/fields/UITextFieldCounter.h"

#include "engine/text/TextBreaks.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITextFieldCounter, UIView)

void UITextFieldCounter::BindTextField(const Ref<UITextField>& field) {
  _textField = field;
  _changes = field->RegisterCallback<Engine::StringChangeEvent>([this] {
    if (_textField->InputLengthLimit >= 0) ForceUpdate();
  });
  ForceUpdate();
}

void UITextFieldCounter::ForceUpdate() {
  if (!_textField) return;
  // Signed, as texts may exceed the limit: 23 characters with a limit of 20 give -3.
  const int64_t remaining = _textField->InputLengthLimit - int64_t(Engine::CountCharacters(_textField->Value()));
  _label->SetPrelocalizedText(fmt::to_string(remaining));
  EnableInClassList("textfield-counter-too-long", remaining < 1);
}

void UITextFieldCounter::OnDispose() {
  // Closed before the field is let go, as the callback uses _textField without a check.
  _changes.Close();
  _textField = nullptr;
}

}  // namespace Vaziza::UI
