/*
 * Takes a code of six figures through one text field and draws it on six tiles. Each change of the
 * text comes to one callback, which cuts it to a single code, draws it with Show and calls
 * OnComplete when it is whole. Reset and StartAnew empty the field without an event and so have to
 * call Show themselves.
 */
#include "screens/shared/UIOneTimeCodeField.h"

#include "screens/settings/UISettingsView.h"
#include "ui/KeyboardFocus.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOneTimeCodeField, UIView)

void UIOneTimeCodeField::OnCreated() {
  UIView::OnCreated();
  AddToClassList("code");
  auto make = [](auto element, std::string_view className, VisualElement& parent) {
    element->AddToClassList(className);
    parent.Add(element);
    return element;
  };
  for (auto& digit : _digits) {
    auto cell = make(Engine::Make<VisualElement>(), "code__cell", *this);
    make(Engine::Make<VisualElement>(), "code__tile", *cell);
    digit = make(Engine::Make<UILabel>(), "code__digit", *cell);
  }
  _who = make(Engine::Make<UIOwnFigure>(), "code__who", *this);
  _input = make(Engine::Make<UITextField>(), "code__input", *this);
  _input->TouchKeyboardType = NativeKeyboardType::Number;
  _input->TouchKeyboardContentType = NativeKeyboardContentType::OneTimePassword;
  // Room for two codes, so that a seventh figure still arrives and can begin the next one.
  _input->SetMaxLength(2 * Length);
  _input->GoOnAtEnd();
  _input->SetInputPattern("[0-9]*");
  _input->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) {
    if (change.newValue.size() > Length) {  // who types on after a whole code begins another one
      // After "123456", a typed 7 gives "1234567", and "7" is kept. A long text that does not
      // begin with the old code keeps its first six. SetValue raises the event again with the
      // shorter text, which is then shown.
      const bool isNext = change.previousValue.size() == Length && change.newValue.starts_with(change.previousValue);
      return _input->SetValue(change.newValue.substr(isNext ? Length : 0, Length));
    }
    Show(change.newValue);
    // Copied, since the handler may clear OnComplete while it runs.
    const auto tell = OnComplete;
    if (tell && change.newValue.size() == Length) tell(change.newValue);
  }).Keep();
  Show("");
}

void UIOneTimeCodeField::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { _input->Focus(); }, {.delay = 0.3}));  // the keyboard comes after the page
}

void UIOneTimeCodeField::Reset() {
  _input->SetValueWithoutNotify("");
  Show("");
  GoOnEditing();
}

void UIOneTimeCodeField::StartAnew() {
  _input->SetValueWithoutNotify("");  // at once: some type fast
  // Shows what the field holds by then, including figures typed during the delay.
  Schedule([this] { Show(_input->Value()); }, {.delay = 0.2}).Keep();
}

void UIOneTimeCodeField::GoOnEditing() { WriteIn(*_input); }

void UIOneTimeCodeField::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnComplete = nullptr;
}

void UIOneTimeCodeField::Show(const std::string& code) {
  for (size_t i = 0; i < Length; ++i) {
    _digits[i]->SetPrelocalizedText(i < code.size() ? code.substr(i, 1) : "");
    _digits[i]->Parent()->EnableInClassList("code__cell--lit", i == code.size());
  }
  // With two figures in, the user stands at 100 * 2.5 / 6, about 41.7 percent, the middle of the
  // third tile. A whole code has no next tile, so the user vanishes and no cell is lit.
  _who->SetVisible(code.size() < Length);
  _who->Style().SetLeft(Engine::Length::Percent(100 * (static_cast<float>(code.size()) + 0.5f) / Length));
}

}  // namespace Vaziza::UI
