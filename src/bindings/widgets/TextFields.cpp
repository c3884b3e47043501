/*
 * Binds the text fields for scripts: first the base with value, label, selection and focus
 * behaviour, then the field with search, clear button and placeholder. Scripts count text in
 * 16-bit units while the engine counts bytes, so positions are converted on the way in and out.
 * Settings that the fields lack themselves are stored as user properties under the keys below,
 * partly together with the connection that makes them work. Selection calls have an effect only
 * while the field is being edited.
 */
#include "bindings/widgets/Disposal.h"
#include "engine/ui/TextSelection.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::Lua {

namespace {

using Engine::TextField;
using UI::UITextField;
using UI::UITextFieldBase;

// Which part of the text is selected, counted as scripts do: in units of 16 bits.
int ToUnits(std::string_view text, size_t bytes) {
  // In "a😀b" the emoji takes 4 bytes and 2 units, so byte 5 gives 1 + 2 = 3. A byte position
  // behind the end is cut to the length of the text.
  int units = 0;
  for (std::string_view rest = text.substr(0, std::min(bytes, text.size())); !rest.empty();) {
    units += TakeCodePoint(rest) > 0xffff ? 2 : 1;
  }
  return units;
}
// The way back: 3 units of "a😀b" give byte 5. An index of 2, within the emoji's pair, also gives
// 5, since a character is only taken whole. Zero or less gives 0, and too large an index gives the
// end.
size_t ToBytes(std::string_view text, int units) {
  auto rest = text;
  while (units > 0 && !rest.empty()) units -= TakeCodePoint(rest) > 0xffff ? 2 : 1;
  return text.size() - rest.size();
}

// A field has a caret position only while it is edited; the functions below rely on this.
bool IsEdited(UITextFieldBase& field) { return field.CaretPosition().has_value(); }
// Gives 0 while the field isn't edited, the same as for a caret at the start.
int Caret(UITextFieldBase& field) { return ToUnits(field.Value(), field.CaretPosition().value_or(0)); }
// The edited selection belongs to no particular field, so it may be read only after this field is
// known to be the edited one.
int Anchor(UITextFieldBase& field) {
  return IsEdited(field) ? ToUnits(field.Value(), Engine::EditedSelection().anchor) : 0;
}
// Both indices are in script units. The caret comes first here, but the overlay wants the fixed
// end first and the caret second, hence the swapped order in the call. Equal indices leave a caret
// without a selection.
void Select(UITextFieldBase& field, int caret, int other) {
  if (!IsEdited(field)) return;
  Engine::EditOverlay::Current().Select(ToBytes(field.Value(), other), ToBytes(field.Value(), caret));
}

// Whoever comes to the field can type over all that stands there.
constexpr std::string_view SelectsKey = "selects all";
// The mere presence of the property is the setting; its content is the connection that does the
// work.
bool SelectsAll(UITextFieldBase& field) { return field.GetUserProperty(SelectsKey) != nullptr; }
void SetSelectsAll(UITextFieldBase& field, bool selects) {
  // Setting the same value again must not register a second listener.
  if (selects == SelectsAll(field)) return;
  if (!selects) return field.SetUserProperty(SelectsKey, {});
  // The property owns the connection, so emptying it above also ends the listening.
  field.SetUserProperty(SelectsKey, std::make_shared<Connection>(field.RegisterCallback<Engine::FocusEvent>([&field] {
    // Selects in a scheduled step after the focus event instead of within it. Keep is needed
    // because nobody holds what Schedule returns.
    field.Schedule([&field] { field.SelectAll(); }).Keep();
  })));
}

// What clicks into the field select.
using Clicks = Engine::ClickSelection;
constexpr std::string_view ClicksKey = "clicks";
// Gives a copy, or the defaults if no script has set anything. The property may hold nothing but
// Clicks, or the cast throws.
Clicks ClicksOf(UITextFieldBase& field) {
  const auto* kept = field.GetUserProperty(ClicksKey);
  return kept ? std::any_cast<Clicks>(*kept) : Clicks();
}
template <auto flag>
bool GetClicks(UITextFieldBase& field) { return ClicksOf(field).*flag; }
template <auto flag>
void SetClicks(UITextFieldBase& field, bool selects) {
  // Starts from what is set already, so that changing one flag leaves the other two alone.
  auto clicks = ClicksOf(field);
  // A missing property means that no flag was ever set, so the listener is registered just once.
  // This has to be asked before the property is written below.
  if (!field.GetUserProperty(ClicksKey)) {
    field.RegisterCallback<Engine::FocusEvent>([&field] {
      field.Schedule([&field] {
        // The field may have lost the focus again before this step runs. The flags are read anew
        // here, so changes made after registering count too.
        if (IsEdited(field)) Engine::SetClickSelection(ClicksOf(field));
      }).Keep();
    }).Keep();
  }
  clicks.*flag = selects;
  field.SetUserProperty(ClicksKey, clicks);
  // The engine has one click selection for whichever field is edited. It is changed at once only
  // if that is this field; otherwise the next focus does it.
  if (IsEdited(field)) Engine::SetClickSelection(clicks);
}

// For several things at once, whose values differ: a dash, until the user writes another one.
constexpr std::string_view MixedKey = "mixed";
bool IsMixed(UITextFieldBase& field) { return field.GetUserProperty(MixedKey) != nullptr; }
// Changes only what is rendered: the value stays, so scripts still read the old one while the dash
// is shown. Passing nullopt takes the dash away again.
void SetMixed(UITextFieldBase& field, bool isMixed) {
  if (isMixed == IsMixed(field)) return;
  auto& shown = *field.InputPart()->TextPart();
  shown.SetRenderedText(isMixed ? std::optional<std::string>("—") : std::nullopt);
  if (!isMixed) return field.SetUserProperty(MixedKey, {});
  // The first input switches the mixed state off, which also empties the property and with it this
  // connection.
  field.SetUserProperty(MixedKey, std::make_shared<Connection>(field.RegisterCallback<Engine::InputEvent>([&field] {
    SetMixed(field, false);
  })));
}

// Here "value" reads Value(), while "text" and "originalValue" both read OriginalValue().
// "isReadOnly" is the focusable flag turned round, so a read-only field can't take the focus
// either.
const Bound base = Bind<UITextFieldBase, Engine::BindableElement>("UITextFieldBase")
    .New<[] { return WorldElements::Here().Make<UITextFieldBase>(); },
         [](std::string label) { return WorldElements::Here().Make<UITextFieldBase>(std::move(label)); }>()
    // All fields of the app share one: a world can neither replace nor remove it.
    .StaticProperty<"emojiParser", []() -> OrNil<bool> { return {}; },
                    [](OrNil<bool>) { throw Error("the emojis of the app's fields can't be changed"); }>()
    .StaticProperty<"inputUssClassName", [] { return UITextFieldBase::InputUssClassName; }>()
    .StaticProperty<"labelUssClassName", [] { return UITextFieldBase::LabelUssClassName; }>()
    .StaticProperty<"ussClassName", [] { return UITextFieldBase::UssClassName; }>()

    .Property<"value", [](UITextFieldBase& field) { return field.Value(); },
              [](UITextFieldBase& field, std::string value) { field.SetValue(std::move(value)); }>()
    .Method<"SetValueWithoutNotify", [](UITextFieldBase& field, std::string value) {
      field.SetValueWithoutNotify(std::move(value));
    }>()
    .Getter<"text", &UITextFieldBase::OriginalValue>().Getter<"originalValue", &UITextFieldBase::OriginalValue>()
    .Property<"label", [](UITextFieldBase& field) { return field.LabelPart()->Text(); },
              [](UITextFieldBase& field, std::string text) { field.LabelPart()->SetText(std::move(text)); }>()
    .Getter<"labelElement", &UITextFieldBase::LabelPart>()
    .Getter<"textElement", [](UITextFieldBase& field) { return field.InputPart()->TextPart(); }>()
    .Property<"inputPattern", [](UITextFieldBase& field) {
      // An empty pattern means none, which scripts see as nil.
      return field.InputPattern().empty() ? OrNil<std::string>() : OrNil<std::string>(field.InputPattern());
    }, [](UITextFieldBase& field, std::string pattern) { field.SetInputPattern(std::move(pattern)); }>()
    .Property<"isDelayed", &UITextFieldBase::IsDelayed, &UITextFieldBase::SetDelayed>()
    .Property<"isPasswordField", &UITextFieldBase::IsPasswordField, &UITextFieldBase::SetPasswordField>()
    .Property<"isShiftReturnModeEnabled", &UITextFieldBase::IsShiftReturnModeEnabled,
              &UITextFieldBase::SetShiftReturnModeEnabled>()
    .Property<"maxLength", &UITextFieldBase::MaxLength, &UITextFieldBase::SetMaxLength>()
    .Property<"multiline", &UITextFieldBase::IsMultiline, &UITextFieldBase::SetMultiline>()
    .Property<"textAlign", &UITextFieldBase::TextAlign, &UITextFieldBase::SetTextAlign>()
    .Getter<"fontStyle", &UITextFieldBase::FontStyle>()
    .Property<"fontSize", [](UITextFieldBase& field) { return Engine::StyleLength(field.FontSize()); },
              [](UITextFieldBase& field, Engine::StyleLength size) { field.SetFontSize(size); }>()

    .Property<"cursorIndex", &Caret, [](UITextFieldBase& field, int index) { Select(field, index, index); }>()
    .Property<"selectIndex", &Anchor, [](UITextFieldBase& field, int index) { Select(field, Caret(field), index); }>()
    .Getter<"cursorPosition", [](UITextFieldBase& field) {
      // The point is the lower left corner of the caret, in the field's own coordinates. A caret
      // area at (100, 40) with a height of 20 gives the world point (100, 60), which is then made
      // local. Without a caret it is (0, 0).
      const auto area = field.CaretArea();
      return area ? field.WorldToLocal(Vector2{area->x, area->y + area->height}) : Vector2();
    }>()
    .Method<"ReplaceSelection", [](UITextFieldBase& field, std::string text) {
      field.ReplaceSelection(std::move(text));
    }>()
    .Method<"SelectAll", &UITextFieldBase::SelectAll>()
    .Method<"SelectNone", [](UITextFieldBase& field) { Select(field, Caret(field), Caret(field)); }>()
    .Method<"SelectRange", &Select>().Method<"SelectTextEnd", &UITextFieldBase::SelectTextEnd>()

    .Property<"isReadOnly", [](UITextFieldBase& field) { return !field.IsFocusable(); },
              [](UITextFieldBase& field, bool isReadOnly) { field.SetFocusable(!isReadOnly); }>()
    .Property<"selectAllOnFocus", &SelectsAll, &SetSelectsAll>()
    .Property<"selectAllOnMouseUp", &GetClicks<&Clicks::allByFirst>, &SetClicks<&Clicks::allByFirst>>()
    .Property<"doubleClickSelectsWord", &GetClicks<&Clicks::wordByTwo>, &SetClicks<&Clicks::wordByTwo>>()
    .Property<"tripleClickSelectsLine", &GetClicks<&Clicks::lineByThree>, &SetClicks<&Clicks::lineByThree>>()
    .Property<"showMixedValue", &IsMixed, &SetMixed>()
    .Kept<"autoCorrection", false>().Kept<"emojiFallbackSupport", true>().Kept<"hideMobileInput", false>()
    .Missing<"maskChar", "textEdition", "textSelection">()
    .Setter<"maskChar", [](UITextFieldBase&, OrNil<bool>) {}>();  // scripts have no single characters

// Inherits the bindings of the base and puts its own "isPasswordField" over the one there.
const Bound field = Bind<UITextField, UITextFieldBase>("UITextField")
    .New<[] { return WorldElements::Here().Make<UITextField>(); }>()
    // Of this world: what else the user edits is nobody's business.
    .Static<"FocusedTextField", [] { return UITextField::FocusedTextField(); }>()
    .Static<"IsTextFieldFocused", [] {
      // False both when nothing is focused and when the focused field belongs to somebody else.
      auto* focused = UITextField::FocusedTextField();
      return focused && ScriptWorld::Here().Has(*focused);
    }>()
    .Field<"showPlaceholderOnEmptyFocus", &UITextField::ShowPlaceholderOnEmptyFocus>()
    .Field<"disableAutocorrection", &UITextField::DisableAutocorrection>()
    .Field<"inputLengthLimit", &UITextField::InputLengthLimit>()
    .Property<"enableMarkup", &UITextField::EnableMarkup, &UITextField::SetEnableMarkup>()
    .Property<"showClearButton", &UITextField::ShowClearButton, &UITextField::SetShowClearButton>()
    .Property<"showSearchIcon", &UITextField::ShowSearchIcon, &UITextField::SetShowSearchIcon>()
    // The flag alone: the button that shows the password doesn't follow it.
    .Property<"isPasswordField", &UITextField::IsPasswordField, [](UITextField& field, bool isPassword) {
      // The qualified name calls the version of Engine::TextField directly, past the one that
      // UITextField has for itself.
      field.TextField::SetPasswordField(isPassword);
    }>()
    .Method<"BlurOnReturn", &UITextField::BlurOnReturn>().Method<"Dispose", &DisposeElement>()
    .Method<"LeftTextMargin", &UITextField::LeftTextMargin>()
    .Method<"MeasureTextHeight", &UITextField::MeasureTextHeight>()
    .Method<"SetDecoratedValueWithoutNotify", [](UITextField& field, std::string text) {
      field.SetDecoratedValueWithoutNotify(std::move(text));
    }>()
    .Method<"SetPlaceholderText", [](UITextField& field, std::string text) {
      field.SetPlaceholderText(std::string_view(text));
    }>();

}  // namespace

}  // namespace Vaziza::Lua
