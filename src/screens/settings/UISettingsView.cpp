/*
 * Supplies what the pages of settings are made of: rows that lead on, take a number or form a
 * choice, a heading with a figure beside it, and the base page. The elements build their children
 * in OnCreated, so setters that touch a child need that to have run. The base page finds rows by
 * name and ties actions to them, and a name that the markup lacks throws at once. Offers brings
 * these together: it shows a value on a row, opens a picker at a press and hands the choice back.
 */
#include "screens/settings/UISettingsView.h"

#include "avatar/CharacterOutfit.h"
#include "content/IFileManager.h"
#include "engine/ui/Panel.h"
#include "social/User.h"
#include "ui/fields/UIOptionListPicker.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/images/AvatarImages.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

// The pairs name an attribute in the markup and the setter that receives it.
VIEW_CLASS(UISettingButton, UISettingElement, {"icon", &UISettingButton::SetIconClass})
VIEW_CLASS(UISettingQuantity, UISettingElement, {"max-value", &UISettingQuantity::SetMaxValue})
VIEW_CLASS(UISettingRadioButton, UISettingElement)
VIEW_CLASS(UIOwnFigure, UIView, {"doing", &UIOwnFigure::SetDoing}, {"look", &UIOwnFigure::SetLook})
VIEW_CLASS(UISettingsTop, UIView, {"key", &UISettingsTop::SetKey}, {"doing", &UISettingsTop::SetDoing})
ABSTRACT_ELEMENT_CLASS(UISettingsView, UINavigationView)

// --- Rows

Ref<UISettingButton> UISettingButton::Instantiate(std::string title, std::string_view icon) {
  auto button = Engine::Make<UISettingButton>();
  button->SetTitle(std::move(title));
  if (!icon.empty()) button->SetIcon(icon);
  return button;
}

void UISettingButton::OnCreated() {
  UISettingElement::OnCreated();
  AddToClassList("setting-button");
  _value = Engine::Make<UILabel>();
  _value->SetName("_value");
  _value->AddToClassList("setting__value");
  _value->SetDisplay(false);
  Add(_value);
  _arrow = Engine::Make<VisualElement>();
  _arrow->SetName("arrow");
  for (auto name : {"icon", "icon-arrow", "setting__arrow"}) _arrow->AddToClassList(name);
  Add(_arrow);
}

void UISettingButton::SetIcon(std::string_view name) {
  // Made at the first call, so a row without an icon carries no empty element. Index 0 puts it
  // before all the other children, whenever it is set.
  if (!_icon) {
    _icon = Engine::Make<VisualElement>();
    _icon->AddToClassList("icon");
    _icon->AddToClassList("setting-icon");
    Insert(0, _icon);
  }
  _icon->AddToClassList(name);
}

void UISettingButton::SetValue(std::string value) {
  _value->SetDisplay(!value.empty());
  _value->SetPrelocalizedText(std::move(value));
}

void UISettingQuantity::OnCreated() {
  UISettingElement::OnCreated();
  AddToClassList("setting-quantity");
  _quantityInput = Engine::Make<UITextField>();
  _quantityInput->SetName("_quantityInput");
  _quantityInput->TouchKeyboardType = NativeKeyboardType::Number;
  _quantityInput->RegisterCallback<Engine::StringChangeEvent>([this](auto& change) {
    change.StopPropagation();  // listeners hear of numbers
    const std::string& typed = change.newValue;
    // Leading zeros are cut before parsing: with a maximum of 50, "0075" becomes "75" and is then
    // clamped to 50. For text of zeros alone the search finds nothing, and std::min holds the
    // position at the end of the text, where substr gives "" and does not throw.
    const auto number = Parse<int32_t>(typed.substr(std::min(typed.find_first_not_of('0'), typed.size())));
    if (number) SetValue(std::clamp(*number, 0, _maxValue));
    else _quantityInput->SetValueWithoutNotify("");
  }).Keep();
  Add(_quantityInput);
}

void UISettingQuantity::SetValue(int value) {
  const int before = _value;
  // The value is stored and the field rewritten before the event goes out, so listeners that read
  // Value() get the new number. The field is rewritten even if the number is the same: typing 75
  // when 50 is the maximum and already set shows 50 again and sends nothing.
  SetValueWithoutNotify(value);
  if (value != before) SendEvent(*Engine::IntChangeEvent::GetPooled(before, value));
}

void UISettingQuantity::SetValueWithoutNotify(int value) {
  // The number is taken as given. Callers keep it in range, since clamping happens only for what
  // is typed.
  _value = value;
  _quantityInput->SetValueWithoutNotify(fmt::to_string(value));
}

Ref<UISettingRadioButton> UISettingRadioButton::Instantiate(std::string title, bool isChecked,
                                                            std::function<void()> onPressed) {
  auto button = Engine::Make<UISettingRadioButton>();
  button->SetTitle(std::move(title));
  button->SetCheckedPseudoState(isChecked);
  button->OnPressed = std::move(onPressed);
  return button;
}

void UISettingRadioButton::OnCreated() {
  UISettingElement::OnCreated();
  AddToClassList("setting-radio-button");
  auto tile = Engine::Make<VisualElement>();
  tile->AddToClassList("tile");
  Add(tile);
  BindPress(*this, [this] {
    // The tiles change first, so the callback finds the new choice in place. The callback is
    // copied before the call because it may lead to ForgetCallbacks, which would destroy the
    // function while it runs.
    Check();
    if (const auto tell = OnPressed) tell();
  }, {.effect = PressEffect::Highlight});
}

void UISettingRadioButton::Check() {
  // A group is whatever radio buttons share this parent; other children are passed over. The
  // button must therefore have been added to a parent before it is checked.
  for (auto& sibling : Parent()->Children()) {
    if (auto* other = dynamic_cast<UISettingRadioButton*>(sibling.get())) other->SetCheckedPseudoState(other == this);
  }
}

void UISettingRadioButton::ForgetCallbacks() {
  UISettingElement::ForgetCallbacks();
  OnPressed = nullptr;
}

// --- What stands above them

namespace {

Ref<User> Townsman(std::string_view look) {
  // Builds a user who exists only here, dressed from a bundled file: "ann" reads looks/ann.json.
  // Without a file manager there is nobody, and the caller has to expect null.
  auto* files = Module::TryGet<IFileManager>();
  if (!files) return nullptr;
  auto townsman = std::make_shared<User>(std::string(look), std::string(look));
  townsman->Outfit = std::make_shared<Outfit>(
      CharacterOutfit::Parse(files->ReadAllText(fmt::format("builtin:///cdn/looks/{}.json", look))).Outfit);
  return townsman;
}

}  // namespace

void UIOwnFigure::OnCreated() {
  UIView::OnCreated();
  _image = Engine::Make<UIImage>();
  _image->AddToClassList("overlay");
  Add(_image);
}

void UIOwnFigure::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // A look that was set comes before the signed-in user, and "ann" appears only when there is
  // neither. All this is read at each display, so a look or a doing set later shows the next time.
  const auto self = _look.empty() ? User::Local() : nullptr;
  const auto user = self ? self : Townsman(_look.empty() ? "ann" : _look);  // who meets those that have not signed in
  if (!user) return;
  // Without something to do, or without the service for user images, the figure simply stands.
  if (_doing.empty() || !Module::TryGet<IUserImages>()) return LoadFigure(*_image, user, UserFigure::Standing);
  _image->Load(AvatarImages::MakeEmote(user, _doing));
}

void UISettingsTop::OnCreated() {
  UIView::OnCreated();
  AddToClassList("settings__top");
  _title = Engine::Make<UILabel>();
  _title->AddToClassList("settings__title");
  _title->SetMinFontSize(20);
  _title->SetAutoSizingFontSize(28);
  Add(_title);
  _who = Engine::Make<UIOwnFigure>();
  _who->AddToClassList("settings__who");
  Add(_who);
}

void UISettingsTop::SetKey(const std::string& key) { _title->SetKey(key); }
void UISettingsTop::SetDoing(const std::string& emoteId) { _who->SetDoing(emoteId); }

// --- Pages

void UISettingsView::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Only pages that called BeginWith take the focus; the others bring up no keyboard by
  // themselves.
  if (!_firstField) return;
  auto begin = [this] {
    if (!GetPanel()->Focus().FocusedElement()) _firstField->Focus();  // some are faster, and type elsewhere
  };
  WhileDisplayed(Schedule(begin, {.delay = 0.3}));  // the keyboard comes after the page
}

void UISettingsView::Push(Ref<UIView> page) {
  if (auto* pages = NavigationController()) pages->Push(std::move(page));
}

void UISettingsView::GoBack() { ClosePopupOrNavigateBack(*this); }

void UISettingsView::BeginWith(UITextField& field) {
  field.ShowPlaceholderOnEmptyFocus = true;
  // Only a pointer is kept, so the field must live as long as the page. Call this before the page
  // is displayed, as OnDisplayBegin reads it.
  _firstField = &field;
}

UIButton& UISettingsView::AddMainButton(LocalizedString text) {
  auto button = Engine::Make<UIButton>(text);
  button->AddToClassList("button-primary");
  // The navigation item has to hold the button from here on: the local Ref goes at the return, and
  // the caller gets a plain reference.
  NavigationItem().SetRight(button);
  return *button;
}

void UISettingsView::OnPress(std::string_view row, std::function<void()> action) {
  BindPress(Find(row), std::move(action), {.effect = PressEffect::Highlight});
}

void UISettingsView::OnSubmit(UIButton& button, std::initializer_list<UITextField*> fields,
                              std::function<void()> action) {
  for (auto* field : fields) {
    // The Return key obeys the state of the button, so it does nothing while that is hidden or
    // disabled. Each field gets its own copy of the action, and only the last use may move it. The
    // button is held by reference and must outlive these callbacks.
    field->RegisterCallback<ReturnEvent>([&button, action] {
      if (button.IsDisplayed() && button.EnabledInHierarchy()) action();
    }).Keep();
  }
  BindPress(button, std::move(action));
}

void UISettingsView::OnToggle(std::string_view toggle, std::function<void(bool)> action) {
  Find<UISettingToggle>(toggle)
      .RegisterCallback<Engine::BoolChangeEvent>(
          [action = std::move(action)](Engine::BoolChangeEvent& change) { action(change.newValue); })
      .Keep();
}

void UISettingsView::OnTyped(UITextField& field, std::function<void(const std::string&)> action) {
  field.RegisterCallback<Engine::StringChangeEvent>(
      [action = std::move(action)](Engine::StringChangeEvent& change) { action(change.newValue); })
      .Keep();
}

void UISettingsView::Keeps(std::string_view toggle, const Setting<bool>& setting, std::function<void(bool)> then) {
  // Set without an event and before the listener is there, so showing the stored value neither
  // writes it again nor calls then. The setting is held by reference and must outlive the page.
  Find<UISettingToggle>(toggle).SetValueWithoutNotify(setting.Get());
  OnToggle(toggle, [&setting, then = std::move(then)](bool isOn) {
    // Stored first, so that then can already read the new value from the setting.
    setting.Set(isOn);
    if (then) then(isOn);
  });
}

std::function<void()> UISettingsView::Offers(std::string_view name, Choice choice) {
  auto& row = Find<UISettingButton>(name);
  // Get and the names are copied here because choice is moved into the press handler below.
  auto get = choice.Get;
  auto show = [&row, names = choice.Names](int index) {
    // An index outside the names clears the value: with three names, both -1 and 3 do.
    row.SetValue(index >= 0 && index < std::ssize(names) ? names[index] : "");
  };
  show(get());
  // Get is asked again at each press, so the picker starts from what is set then.
  OnPress(name, [this, show, choice = std::move(choice)] {
    Push(UIOptionListPicker::Instantiate(choice.Title, choice.Description, choice.Get(), choice.Names,
                                         [show, set = choice.Set](int index) {
                                           // The row changes before Set is called, so a Set that
                                           // is refused can draw the old value again afterwards.
                                           show(index);
                                           set(index);
                                         }));
  });
  return [show, get = std::move(get)] { show(get()); };
}

}  // namespace Vaziza::UI
