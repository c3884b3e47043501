/*
 * Lets the user edit a text by laying the shared edit overlay over the input part while the field
 * has the focus. Focus calls BeginEditing, the overlay reports edits to Typed, and blur or
 * detaching calls EndEditing. _typed holds what is in the overlay and _value what has been taken
 * from it; a delayed field lets them differ until Return or the end of editing. Values pass
 * through SetValueWithoutNotify, which also refreshes the shown text and the overlay.
 */
#include "engine/ui/TextField.h"

#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(TextFieldInput, BindableElement)
ELEMENT_CLASS(TextField, BindableElement, {"multiline", &TextField::SetMultiline},
              {"password", &TextField::SetPasswordField}, {"max-length", &TextField::SetMaxLength},
              {"delayed", &TextField::SetDelayed}, {"value", &TextField::SetValueWithoutNotify})

TextFieldInput::TextFieldInput() : _text(Make<TextElement>()) {
  AddToClassList(UssClassName);
  AddToClassList(SingleLineUssClassName);
  _text->SetEnableRichText(false);
  AddPhysical(_text);
}

TextField::TextField(std::string label) : _label(Make<Label>(std::move(label))), _input(Make<TextFieldInput>()) {
  AddToClassList(UssClassName);
  SetFocusable(true);
  _label->AddToClassList(LabelUssClassName);
  // Decided once, here: a label text set later does not show or hide the label.
  _label->SetDisplay(!_label->Text().empty());
  AddPhysical(_label);
  AddPhysical(_input);
  _setup.accepts = [this](std::string_view text) { return Accepts(text); };
}

void TextField::SetValue(std::string value) {
  if (value == _value) return;
  const std::string previous = _value;
  SetValueWithoutNotify(std::move(value));
  if (GetPanel()) SendEvent(*StringChangeEvent::GetPooled(previous, _value));
}

void TextField::SetValueWithoutNotify(std::string value) {
  _value = std::move(value);
  if (_setup.password) {
    TextEditor shown(EditOverlay::Current());
    shown.SetUp({.password = true});
    shown.SetText(_value);
    _input->TextPart()->SetText(shown.Show().text);
  } else {
    _input->TextPart()->SetText(ShownText(_value));
  }
  // EndEditing writes _typed back, so it has to follow a value set from outside, or the older text
  // would win.
  if (_isEditing) EditOverlay::Current().SetText(_typed = _value);
}

void TextField::SetMultiline(bool multiline) {
  _setup.multiline = multiline;
  _input->EnableInClassList(TextFieldInput::SingleLineUssClassName, !multiline);
  _input->EnableInClassList(TextFieldInput::MultilineUssClassName, multiline);
  // Joins the lines, so that a and b on two lines become ab, and sends a change event if that
  // alters the value on a panel.
  if (!multiline) SetValue(Replace(_value, "\n", ""));
  if (_isEditing) EditOverlay::Current().SetSetup(_setup);
}

void TextField::SetPasswordField(bool password) {
  _setup.password = password;
  SetValueWithoutNotify(_value);
  if (_isEditing) EditOverlay::Current().SetSetup(_setup);
}

void TextField::SetMaxLength(int length) {
  // The limit is told to the overlay; a value already set is not cut here.
  _setup.maxLength = length;
  if (_isEditing) EditOverlay::Current().SetSetup(_setup);
}

EditOverlay::Look TextField::Look() const {
  auto& text = *_input->TextPart();
  const auto style = text.ResolvedStyle();
  Rect place = _input->LocalToWorld(_input->ContentRect());
  // The overlay lies over all else: for strangers it is no larger than what one sees of their field.
  for (const VisualElement* each = this; Mark() && each; each = each->PhysicalParent()) {
    if (each == this || ElementInternals::Of(*each).IsClipping()) place = Intersection(place, each->WorldBound());
  }
  return {place, style.FontSize(), style.Text().fontStyle, style.Text().color};
}

void TextField::BeginEditing() {
  _isEditing = true;
  _typed = _value;
  _setup.align = _input->TextPart()->ResolvedStyle().Text().align;
  _setup.direction = _input->TextPart()->Direction();
  EditOverlay::Current().Show(GetPanel(), _value, Look(), _setup, Callbacks());
  _input->TextPart()->Style().SetOpacity(0);
  // The field may move while it is edited, so place and style are sent again and again; alignment
  // and direction are taken once, above.
  _follow = Schedule([this] { EditOverlay::Current().SetLook(Look()); }, {.every = 0});
}

EditOverlay::Callbacks TextField::Callbacks() {
  return {.textChanged = [this](const std::string& text) { Typed(text); }, .returned = [this] { SetValue(_typed); }};
}

void TextField::EndEditing() {
  // Comes first, while the field still counts as editing, so that text it delivers reaches _typed
  // before that is taken as the value.
  EditOverlay::Current().FinishComposition();
  if (!std::exchange(_isEditing, false)) return;  // somebody who heard of it was faster
  _follow.Close();
  EditOverlay::Current().Hide();
  _input->TextPart()->Style().SetOpacity(StyleKeyword::Null);
  // Runs after _isEditing is cleared, so the value does not go to the overlay that was just
  // hidden.
  SetValue(_typed);
}

void TextField::Typed(const std::string& text) {
  const std::string previous = std::exchange(_typed, text);
  const auto self = Share();  // callbacks may close what this is in
  SendEvent(*InputEvent::GetPooled(previous, text));
  if (!_isDelayed) SetValue(text);
}

void TextField::ExecuteDefaultAction(EventBase& event) {
  BindableElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == FocusEvent::TypeId()) BeginEditing();
  else if (_isEditing && (event.EventTypeId() == BlurEvent::TypeId() ||
                          event.EventTypeId() == DetachFromPanelEvent::TypeId())) EndEditing();
}

}  // namespace Vaziza::Engine
