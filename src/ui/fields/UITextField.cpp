/*
 * Adds a placeholder, buttons, decorated text and limits on typed characters to the base text
 * field. During editing, the overlay's callbacks put each new text into _waiting, and TakeTyped
 * hands on the latest, usually in a scheduled step. Setting a value drops what waits and brings
 * placeholder, clear button and style classes up to date. s_current is the field being edited, and
 * s_makingWay its connection to the popups; both are shared by all fields.
 */
#include "ui/fields/UITextField.h"

#include "core/Async.h"
#include "core/RichText.h"
#include "engine/text/TextBreaks.h"
#include "engine/ui/Image.h"
#include "engine/ui/StyleSheet.h"
#include "engine/ui/TextSelection.h"
#include "l10n/EmojiUtils.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/MarkupText.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UrlDecorator.h"

namespace Vaziza::UI {

namespace {

constexpr std::string_view PlaceholderUssClassName = "text-field__placeholder";
constexpr std::string_view ClearUssClassName = "text-field__clear";
constexpr std::string_view SearchUssClassName = "text-field__search";
constexpr std::string_view ShowPasswordUssClassName = "text-field__show-password";
constexpr std::string_view BigEmojisUssClassName = "text-field__big-emojis";
constexpr std::string_view TooLongUssClassName = "text-field__input-too-long";

Ref<Engine::VisualElement> MakePart(std::string_view className) {
  auto part = Engine::Make<Engine::Image>();
  part->AddToClassList(className);
  return part;
}

// As labels show what people have written.
std::string WithHarmlessTags(std::string_view text) {
  constexpr std::string_view links[] = {"link"};
  return RichTextUtils::RemoveUnsafeTagsWithExceptions(text, links);
}

// A text that is pasted may end in a line break, too. With Shift, one writes on below it.
bool IsReturnTyped(std::string_view before, std::string_view text, size_t caret) {
  // The text must be the old one with just a line break before the caret: "ab" becoming "a\nb"
  // counts, also if the break replaced a selection. Pasting "hi\n" there gives "ahi\nb", whose
  // beginning "ahi" isn't in the old text, so it doesn't.
  return !Engine::IsEditedWithShift() && caret > 0 && text[caret - 1] == '\n' &&
         before.starts_with(text.substr(0, caret - 1)) && before.ends_with(text.substr(caret));
}

bool s_isPasting = false;  // lines, perhaps, which are still to be sent

Connection s_makingWay;  // of the one that is being edited

// What edits a text lies over all else. Below a popup the field shows its text itself, and the popup is what one taps.
Connection MakeWayForPopups(UITextField& field) {
  auto makeWay = [&field, editor = Weak<Engine::VisualElement>(field.GetPanel()->VisualTree()->Children().back())] {
    const auto box = editor.lock();
    // This runs later than it was asked for; the editor may be gone by then, or another field may
    // have the focus.
    if (!box || UITextField::FocusedTextField() != &field) return;
    const bool isFree = !DialogOver(field);
    if (box->IsDisplayed() == isFree) return;
    box->SetDisplay(isFree);
    // Only one of the two texts may be seen. While the editor shows its own, the field's is
    // transparent; under a popup the inline opacity is taken back, and the field's text appears.
    auto& text = field.InputPart()->TextPart()->Style();
    if (isFree) text.SetOpacity(0);
    else text.SetOpacity(Engine::StyleKeyword::Null);
  };
  auto soon = [&field, makeWay] { field.Schedule(makeWay).Keep(); };
  soon();
  return Signal::AddListener<PopupsChanged>([soon](auto&) { soon(); });
}

}  // namespace

ELEMENT_CLASS(UITextField, UITextFieldBase, {"placeholder", &UITextField::SetPlaceholderKey},
              {"clear", &UITextField::SetShowClearButton}, {"search", &UITextField::SetShowSearchIcon},
              {"big-emojis", &UITextField::SetBigEmojis})

UITextField::UITextField() : _placeholder(Engine::Make<UILabel>()) {
  ClearClassList();
  AddToClassList(UssClassName);
  InputPart()->ClearClassList();
  InputPart()->AddToClassList(InputUssClassName);
  InputPart()->AddToClassList(Engine::TextFieldInput::SingleLineUssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/fields/UITextField.css"));
  _placeholder->AddToClassList(PlaceholderUssClassName);
  _placeholder->SetPicking(Engine::PickingMode::Ignore);
  InputPart()->AddPhysical(_placeholder);
}

UITextField::~UITextField() {
  // Another field may be the current one by now, and must stay so.
  if (s_current == this) s_current = nullptr;
}

void UITextField::ForgetCallbacks() {
  if (s_current == this) Blur();
  CancelPendingMentionsFetch();
  UITextFieldBase::ForgetCallbacks();
}

void UITextField::OnKeyboardSizeChanged(int height) {
  static int s_height = 0;
  // The last height is kept between calls, so a keyboard that opens to 300 is reported as 0 to
  // 300, and when it closes as 300 to 0.
  Signal::Dispatch(NativeKeyboardSizeChanged{.From = static_cast<float>(std::exchange(s_height, height)),
                                             .To = static_cast<float>(height)});
}

// --- Editing

void UITextField::BeginEditing() {
  s_current = this;
  UITextFieldBase::BeginEditing();
  UpdatePlaceholder();
  // Who types into an amount means another one, not more digits of the same.
  const bool isAmount = TouchKeyboardType == NativeKeyboardType::Number &&
                        TouchKeyboardContentType == NativeKeyboardContentType::Default;
  if (isAmount) Engine::EditOverlay::Current().Select(0, Value().size());
  s_makingWay = MakeWayForPopups(*this);
}

void UITextField::EndEditing() {
  // If another field has begun editing before this one ends, both belong to that field and are
  // left alone.
  if (s_current == this) {
    s_current = nullptr;
    s_makingWay.Close();
  }
  // The order keeps the last characters: the composition is finished first, so that what it adds
  // can still be taken, and TakeTyped hands it on before the base ends the editing.
  Engine::EditOverlay::Current().FinishComposition();
  TakeTyped();
  UITextFieldBase::EndEditing();
  UpdatePlaceholder();
}

Engine::EditOverlay::Callbacks UITextField::Callbacks() {
  // Takes the waiting text before the action, so listeners to a return or a backspace find the
  // value up to date.
  auto inThisFrame = [this](std::function<void()> action) {
    Schedule([this, action = std::move(action)] {
      TakeTyped();
      action();
    }).Keep();
  };
  return {
      .textChanged = [this](const std::string& text) {
        const auto before = std::exchange(_waiting, text);
        const auto written = before.value_or(Value());
        const bool isSending = TouchKeyboardReturnType == NativeKeyboardReturnType::Send &&
                               IsReturnTyped(written, text, Engine::EditOverlay::Current().Caret());
        if (isSending) {  // at once: what is typed after it in this frame belongs to the next text
          const auto self = Share();  // listeners may close what this is in
          // The text from before the line break is put back, so what is sent doesn't contain it.
          _waiting = written;
          TakeTyped();
          return SendReturnEvent(Value());
        }
        // If a text was waiting already, a step to take it is scheduled, and it will find the
        // newer one.
        if (before) return;
        Schedule([this] { TakeTyped(); }).Keep();
      },
      .valueRejected = [this, inThisFrame](const std::string& text) {
        // Only what the base refuses is reported. A character that merely doesn't suit a number
        // keyboard is dropped in silence.
        if (!UITextFieldBase::Accepts(text)) inThisFrame([this, text] { SendValueRejectedEvent(text); });
      },
      .returned = [this, inThisFrame, take = UITextFieldBase::Callbacks().returned] {
        inThisFrame([this, take] {
          take();
          SendReturnEvent(Value());
        });
      },
      .deletedBack = [this, inThisFrame] { inThisFrame([this] { SendBackspaceEvent(); }); },
      .composed = [this] { UpdatePlaceholder(); },
      .pressed = [this] { TakeTyped(); },
  };
}

void UITextField::TakeTyped() {
  // Emptied first, so a second step in the same frame finds nothing to do. Having no text waiting
  // is different from having an empty one, which is handed on.
  const auto text = std::exchange(_waiting, std::nullopt);
  if (!text) return;
  // Up as long as Typed runs, so a ReturnEvent sent from within it is passed over by the listener
  // of SendOnReturn. The connection takes it down again on leaving.
  s_isPasting = true;
  const Connection end([] { s_isPasting = false; });
  Typed(*text);
}

bool UITextField::Accepts(std::string_view text) const {
  if (!UITextFieldBase::Accepts(text)) return false;
  if (TouchKeyboardType != NativeKeyboardType::Number && TouchKeyboardType != NativeKeyboardType::NumberPassword) {
    return true;
  }
  const bool isForPhoneNumbers = TouchKeyboardContentType == NativeKeyboardContentType::PhoneNumber;
  const std::string_view keys = isForPhoneNumbers ? "0123456789+-() " : "0123456789";
  auto countOthers = [&](std::string_view any) {
    return std::ranges::count_if(any, [&](char c) { return !keys.contains(c); });
  };
  // Counts instead of forbidding: with "12a" in the field, "123a" is accepted, as it still has one
  // foreign character, but "12ab" with two is not. Otherwise such a text could not even be
  // shortened step by step.
  return countOthers(text) <= countOthers(Engine::EditOverlay::Current().Text());  // what is there already may stay
}

void UITextField::SetValueWithoutNotify(std::string value) {
  // A value that is set outranks typed text that hasn't been taken yet, which would overwrite it
  // in the next step.
  _waiting.reset();
  if (value != Value()) {
    CancelPendingMentionsFetch();
    // The decoration belongs to the old text, so it gives way to the new one with its tags
    // filtered. A field without decoration stays without.
    if (_decorated) _decorated = WithHarmlessTags(value);
  }
  UITextFieldBase::SetValueWithoutNotify(std::move(value));
  if (_clearButton) _clearButton->SetDisplay(!Value().empty());
  UpdatePlaceholder();
  EnableInClassList(BigEmojisUssClassName, _bigEmojis && EmojiUtils::ValidForBigEmojis(Value()));
  // A negative limit means none. With a limit of 10, the class appears at 11 characters; they are
  // marked here, not cut off.
  EnableInClassList(TooLongUssClassName, InputLengthLimit >= 0 && Engine::CountCharacters(Value()) >
                                                                      static_cast<size_t>(InputLengthLimit));
}

void UITextField::SetDecoratedValueWithoutNotify(std::string text) {
  CancelPendingMentionsFetch();
  SetEnableMarkup(true);
  auto decorated = UrlDecorator::Decorate(WithHarmlessTags(text), {.EntityOptions = EntityUrlDecorationOption::All});
  // Set twice on purpose. The first call makes this the current value, so the second finds no
  // difference, leaves the new decoration in place and shows it. With one call after the
  // assignment, a changed value would replace the decoration at once.
  SetValueWithoutNotify(text);
  _decorated = std::move(decorated.SyncValue);
  SetValueWithoutNotify(text);
  if (!decorated.AsyncValue) return;
  _mentionsFetch = Async::Run([weak = Weak<VisualElement>(Share()), find = std::move(decorated.AsyncValue)](
                                  Ref<AsyncContext> context) -> Task<> {
    std::string found = co_await find();
    const auto element = weak.lock();
    auto* field = static_cast<UITextField*>(element.get());
    // The context tells whether this search is still the latest. The field is held weakly, so a
    // long search doesn't keep it alive.
    if (!field || field->_mentionsFetch != context) co_return;  // it has another text by now
    field->_mentionsFetch = nullptr;
    field->_decorated = std::move(found);
    // The value stays the same; setting it again only makes the field show the new decoration.
    field->SetValueWithoutNotify(field->Value());
  });
}

void UITextField::CancelPendingMentionsFetch() { AsyncContext::Cancel(_mentionsFetch); }

std::string UITextField::ShownText(const std::string& value) const {
  return UITextFieldBase::ShownText(_decorated ? *_decorated : value);
}

void UITextField::UpdatePlaceholder() {
  // Editing hides the placeholder unless ShowPlaceholderOnEmptyFocus keeps it until something is
  // written. A composition counts as written, though Value() may still be empty.
  const bool isInTheWay = IsEditing() && (!ShowPlaceholderOnEmptyFocus || Engine::EditOverlay::Current().IsComposing());
  _placeholder->Style().SetOpacity(Value().empty() && !isInTheWay ? 1 : 0);
}

void UITextField::BlurOnReturn() {
  RegisterCallback<ReturnEvent>([this] { Blur(); }).Keep();
}

void UITextField::SendOnReturn(std::function<void()> send) {
  SetMultiline(true);
  // Also makes the callbacks treat a typed line break as a return, which in a field of several
  // lines would otherwise just begin a new one.
  TouchKeyboardReturnType = NativeKeyboardReturnType::Send;
  RegisterCallback<ReturnEvent>([this, send = std::move(send)](auto& event) {
    event.StopImmediatePropagation();
    if (s_isPasting) return;
    send();
    // What couldn't be sent stays. Keyboards of telephones ask for it with a line break.
    if (!IsEditing() && ContainsLineBreak(Value())) SetValue(RemoveLineBreaks(Value()));
  }).Keep();
}

// --- What is around the text

void UITextField::SetPlaceholderText(LocalizedString text) { _placeholder->SetText(text); }
void UITextField::SetPlaceholderText(std::string_view text) {
  _placeholder->SetEmojiPrelocalizedText(std::string(text));
}

void UITextField::SetPlaceholderKey(const std::string& key) {
  if (auto text = FindText(key)) SetPlaceholderText(*text);
  else SetPlaceholderText(std::string_view(key));
}

void UITextField::SetEnableMarkup(bool enable) { InputPart()->TextPart()->SetEnableRichText(enable); }

void UITextField::SetShowClearButton(bool show) {
  if (show == ShowClearButton()) return;
  if (!show) return std::exchange(_clearButton, nullptr)->RemoveFromHierarchy();
  _clearButton = MakePart(ClearUssClassName);
  _clearButton->SetDisplay(!Value().empty());
  BindPress(*_clearButton, [this] {
    Focus();  // also by a key, to write something else
    SetValue({});
  });
  AddPhysical(_clearButton);
  _clearButton->PlaceInFront(*InputPart());
}

void UITextField::SetShowSearchIcon(bool show) {
  if (show == ShowSearchIcon()) return;
  if (!show) return std::exchange(_searchIcon, nullptr)->RemoveFromHierarchy();
  InsertPhysical(0, _searchIcon = MakePart(SearchUssClassName));
  TouchKeyboardReturnType = NativeKeyboardReturnType::Search;
}

void UITextField::OnIsPasswordFieldChanged() {
  // A password that is being shown isn't in a password field any more, so _showPassword has to
  // keep the button there to hide it again.
  const bool wants = IsPasswordField() || _showPassword;
  if (wants == (_showPasswordButton != nullptr)) return;
  if (!wants) return std::exchange(_showPasswordButton, nullptr)->RemoveFromHierarchy();
  AddPhysical(_showPasswordButton = MakePart(ShowPasswordUssClassName));
  BindPress(*_showPasswordButton, [this] {
    // Changed before SetPasswordField, since the check for the button reads it: with the old
    // value, showing the password would take the button away.
    _showPassword = !_showPassword;
    _showPasswordButton->SetCheckedPseudoState(_showPassword);
    SetPasswordField(!_showPassword);
  });
}

float UITextField::MeasureTextHeight() const {
  const auto& text = *InputPart()->TextPart();
  // Measured at the present width, so wrapped lines count. Outside a panel the height is 0.
  return GetPanel() ? text.MeasureText(text.RenderedText(), text.ContentRect().width).y : 0;
}

}  // namespace Vaziza::UI
