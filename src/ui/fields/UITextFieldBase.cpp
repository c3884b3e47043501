/*
 * Takes each new value of a text field through one gate, SetValue: the pattern decides whether the
 * text may come in, then it is cleaned, stored and, where a line break was added, reported as a
 * return. A refused text goes out in an event and the old value is shown again. What is shown is
 * made apart from the value by ShownText, through two replaceable static functions. The caret and
 * selection methods work on the engine's one current edit overlay, so they ask IsEditing() before
 * they touch it.
 */
#include "ui/fields/UITextFieldBase.h"

#include "base/Pattern.h"
#include "core/Log.h"
#include "engine/ui/PointerShapes.h"
#include "l10n/EmojiUtils.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UITextFieldBase, Engine::TextField, {"input-pattern", &UITextFieldBase::SetInputPattern})

namespace {

// For the events that carry a text. They come from a pool, so Value is filled in before each
// sending.
template <class E>
void SendFrom(UITextFieldBase& field, std::string value) {
  auto event = E::GetPooled();
  event->Value = std::move(value);
  field.SendEvent(*event);
}

}  // namespace

std::function<std::string(std::string_view)> UITextFieldBase::EmojiParser = EmojiUtils::MapToInternalEmojis;
std::function<std::string(std::string, Engine::TextElement*)> UITextFieldBase::FixRightToLeft = FixDirection;

UITextFieldBase::UITextFieldBase(std::string label) : TextField(std::move(label)) {
  AddToClassList(UssClassName);
  LabelPart()->AddToClassList(LabelUssClassName);
  InputPart()->AddToClassList(InputUssClassName);
  Engine::SetPointerShape(*InputPart(), Engine::PointerShape::Text);
}

void UITextFieldBase::SetValue(std::string value) {
  const auto self = Share();  // listeners may close what this is in
  // The pattern judges the text as it came, before Sanitized() changes it.
  if (!Accepts(value)) {
    SendValueRejectedEvent(std::move(value));
    SetValueWithoutNotify(Value());  // what edits the text may show the other one
    return;
  }
  value = Sanitized(value);
  // Counted before the new value is stored, as Value() is the new one afterwards. From "hi" to
  // "hi\n" the count goes from 0 to 1, so a ReturnEvent with "hi" follows; an edit that keeps or
  // lowers the count sends none.
  const auto before = std::ranges::count_if(Value(), IsLineBreak);
  if (value == Value()) SetValueWithoutNotify(value);
  else TextField::SetValue(value);
  if (IsMultiline() && std::ranges::count_if(value, IsLineBreak) > before) {
    SendReturnEvent(RemoveLineBreaks(value));
  }
}

void UITextFieldBase::SetPasswordField(bool password) {
  TextField::SetPasswordField(password);
  if (password) SetMultiline(false);
  // Comes last, so that overrides find the field already switched.
  OnIsPasswordFieldChanged();
}

void UITextFieldBase::SetInputPattern(const std::string& pattern) {
  if (pattern.empty()) {
    _inputPattern.clear();
    _pattern = nullptr;
    return;
  }
  try {
    // For example "a)(b" is wrong by itself, but would become the valid "(?:a)(b)" below. An error
    // leaves both members as they were.
    Pattern check(pattern);  // alone: brackets that are wrong may fit those around it
    // The group keeps alternatives together: without it "a|b" would also match "ax", as \A would
    // belong to the first one only.
    _pattern = std::make_shared<Pattern>(fmt::format("\\A(?:{})\\z", pattern));
    _inputPattern =
        fmt::format("{}{}{}", pattern.starts_with('^') ? "" : "^", pattern, pattern.ends_with('$') ? "" : "$");
  } catch (const Error& error) {
    Log::Warning("UITextFieldBase.InputPattern: {}", error.Message());
  }
}

bool UITextFieldBase::Accepts(std::string_view text) const { return !_pattern || _pattern->Matches(text); }

// Emojis are replaced first and the direction is fixed last, on the text that is really drawn.
// Either function may be empty, and its step then falls away.
std::string UITextFieldBase::ShownText(const std::string& value) const {
  auto* element = InputPart()->TextPart().get();
  // Without tags the font has to draw the emojis, as it does while the text is edited.
  std::string text = EmojiParser && element->EnableRichText() ? EmojiParser(value) : value;
  return FixRightToLeft ? FixRightToLeft(std::move(text), element) : text;
}

Engine::TextAnchor UITextFieldBase::TextAlign() const { return InputPart()->ResolvedStyle().Text().align; }
void UITextFieldBase::SetTextAlign(Engine::TextAnchor anchor) { InputPart()->Style().SetTextAlign(anchor); }
Engine::FontStyle UITextFieldBase::FontStyle() const { return InputPart()->ResolvedStyle().Text().fontStyle; }

void UITextFieldBase::SetFontSize(const Engine::StyleLength& size) {
  // FontSize() reads the style of the field itself, so the size is set here as well as on the
  // input part.
  Style().SetFontSize(size);
  InputPart()->Style().SetFontSize(size);
}

void UITextFieldBase::SendReturnEvent(std::string value) { SendFrom<ReturnEvent>(*this, std::move(value)); }
void UITextFieldBase::SendShiftReturnEvent() { SendEvent(*ShiftReturnEvent::GetPooled()); }
void UITextFieldBase::SendValueRejectedEvent(std::string value) {
  SendFrom<ValueRejectedEvent>(*this, std::move(value));
}
void UITextFieldBase::SendBackspaceEvent() { SendEvent(*BackspaceEvent::GetPooled()); }

std::optional<size_t> UITextFieldBase::CaretPosition() const {
  return IsEditing() ? std::optional(Engine::EditOverlay::Current().Caret()) : std::nullopt;
}
std::optional<Rect> UITextFieldBase::CaretArea() const {
  return IsEditing() ? std::optional(Engine::EditOverlay::Current().CaretArea()) : std::nullopt;
}

void UITextFieldBase::SelectAll() {
  // Focus comes first, since it may start the editing that the selection needs.
  Focus();
  if (IsEditing()) Engine::EditOverlay::Current().Select(0, Value().size());
}

void UITextFieldBase::SelectTextEnd() {
  // Both ends are the same, which puts the caret there with nothing selected. Unlike SelectAll()
  // this does not take the focus.
  if (IsEditing()) Engine::EditOverlay::Current().Select(Value().size(), Value().size());
}

void UITextFieldBase::ReplaceSelection(std::string_view text) {
  if (!IsEditing()) return SetValue(Value() + std::string(text));
  auto& overlay = Engine::EditOverlay::Current();
  overlay.ReplaceSelection(text);
  // The overlay has changed only its own text so far. SetValue checks it like any other, and shows
  // the old value again if it is rejected.
  SetValue(overlay.Text());
}

}  // namespace Vaziza::UI
