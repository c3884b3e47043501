/*
 * Makes a multiline field into the place where a post is written, with people, commands and a
 * counter attached to it. Attach comes first, since Edit, Text and Fits use the field unchecked;
 * Dispose lets go of it. With KeepDraft, each change is saved under a place until ForgetDraft
 * clears it.
 */
#include "screens/feed/posts/PostWords.h"

#include "core/RichText.h"
#include "screens/chat/UITextCommands.h"
#include "screens/chat/UIUserSuggestions.h"
#include "social/Settings.h"
#include "social/StringExtensions.h"
#include "ui/fields/UITextFieldCounter.h"

namespace Vaziza::UI {

void PostWords::Attach(const Ref<UITextField>& field, UITextFieldCounter& counter, std::function<void()> onChange,
                       int maxLength) {
  _field = field;
  _counter = std::static_pointer_cast<UITextFieldCounter>(counter.Share());
  field->SetMultiline(true);
  field->InputLengthLimit = maxLength;
  field->ShowPlaceholderOnEmptyFocus = true;
  field->RegisterCallback<Engine::ChangeEvent<std::string>>([onChange = std::move(onChange)](auto&) { onChange(); })
      .Keep();
  counter.BindTextField(field);
  _userSuggestions = UIView::Instantiate<UIUserSuggestions>();
  _userSuggestions->Attach(*field);
  _textCommands = UIView::Instantiate<UITextCommands>();
  _textCommands->SetSmallSize(true);
  _textCommands->Attach(*field);
  // What they cover of the field is taken from it for so long.
  _textCommands->OnHeightChange = [&field = *field](const Rect& area) {
    // A field that ends at 500 under commands that begin at 420 has 80 covered; laid out 400 high,
    // it becomes 320.
    const float covered = field.WorldBound().Max().y - area.y;
    if (area.height <= 0) field.Style().SetHeight(Engine::StyleKeyword::Null);
    else if (covered > 0) field.Style().SetHeight(std::max(field.Layout().height - covered, 0.0f));
  };
}

void PostWords::Dispose() {
  if (!_field) return;
  _userSuggestions->Dispose();
  _textCommands->Dispose();
  _field = nullptr;
}

void PostWords::Edit(const std::string& text) {
  // No change event comes of this, so the counter has to be updated by hand.
  _field->SetDecoratedValueWithoutNotify(text);
  _counter->ForceUpdate();
}

void PostWords::KeepDraft(std::string place) {
  _place = std::move(place);
  Edit(Settings::Draft(_place));
  _field->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) {
    // The checks let changes after Dispose or ForgetDraft pass without saving.
    if (_field && !_place.empty()) Settings::SetDraft(_place, Text());
  }).Keep();
}
void PostWords::ForgetDraft() {
  // The place is emptied before the draft is, so later changes save nothing.
  if (!_place.empty()) Settings::SetDraft(std::exchange(_place, {}), "");
}

std::string PostWords::Text() const { return RichTextUtils::UnpackLinks(_field->Value()); }

bool PostWords::Fits() const { return int(TextElementsLength(Text())) <= _field->InputLengthLimit; }

}  // namespace Vaziza::UI
