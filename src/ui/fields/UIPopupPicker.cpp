/*
 * Shows a selection as text or colour and opens a view to change it. The selection is a list of
 * indices into _choiceKeys; the setters that affect what is shown store their value and call the
 * virtual RefreshState, which redraws label and checked state. OpenPickerView hands the picker to
 * a new view, and the applied choice comes back through SetValue, which also sends the event.
 */
#include "ui/fields/UIPopupPicker.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/ui/fields.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UIPopupPickerView.h"
#include "ui/images/UIImage.h"
#include "ui/texts/MarkupText.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPopupPicker, UIView, {"grid", &UIPopupPicker::SetGrid},
           {"max-selection", &UIPopupPicker::SetMaxSelection}, {"has-default", &UIPopupPicker::SetHasDefault},
           {"icon-class", &UIPopupPicker::SetIconClass}, {"show-arrow", &UIPopupPicker::SetShowArrow})
VIEW_CLASS(UIPopupColorPicker, UIPopupPicker)

void UIPopupPicker::OnCreated() {
  UIView::OnCreated();
  AddToClassList("popup-picker");
}

void UIPopupPicker::Bind() {
  BindPress(*this, [this] { OpenPickerView(); });
  _icon->SetDisplay(!_iconClass.empty());
  _icon->AddToClassList(_iconClass);
  _arrow->SetDisplay(ShowArrow);
  RefreshState();
}

void UIPopupPicker::SetValue(std::vector<int> indices) {
  // Copied before the change, because the event carries both the old and the new indices.
  const auto previous = _indices;
  SetValueWithoutNotify(std::move(indices));
  // Outside a panel the value is still stored, but no event is sent.
  if (GetPanel()) SendEvent(*Engine::IntListChangeEvent::GetPooled(previous, _indices));
}

void UIPopupPicker::SetValueWithoutNotify(std::vector<int> indices) {
  _indices = std::move(indices);
  RefreshState();
}

void UIPopupPicker::SetIndex(int index) {
  // Does nothing if the index is among the chosen ones, even beside others: 1, 3 stays as it is
  // for 3. Otherwise it replaces them all.
  if (std::ranges::count(_indices, index) == 0) SetValue({index});
}

void UIPopupPicker::SetTitle(std::string title) {
  _title = std::move(title);
  RefreshState();
}
void UIPopupPicker::SetDisplayTitle(std::string title) {
  _displayTitle = std::move(title);
  RefreshState();
}
void UIPopupPicker::SetChoiceKeys(std::vector<std::string> keys) {
  _choiceKeys = std::move(keys);
  RefreshState();
}
void UIPopupPicker::SetDisplayKeys(std::vector<std::string> texts) {
  _displayKeys = std::move(texts);
  RefreshState();
}

std::string UIPopupPicker::ChoiceText(int index) const {
  // Throws for an index out of range, so ShownText checks the selection first.
  const std::string& key = _choiceKeys.at(index);
  const auto text = FindText(key);
  return text ? std::string(*text) : key;
}

bool UIPopupPicker::HasValidSelection() const {
  // True for an empty selection too, which is why callers test for that separately.
  return std::ranges::all_of(_indices, [this](int index) { return index >= 0 && index < std::ssize(_choiceKeys); });
}

std::string UIPopupPicker::ShownText() const {
  // The title stands in for no choice, for an index without a key and for the default.
  if (_indices.empty() || !HasValidSelection() || (HasDefault && std::ranges::count(_indices, 0) > 0)) return _title;
  if (_indices.size() == 1) {
    const int index = _indices.front();
    return index < std::ssize(_displayKeys) ? _displayKeys[index] : ChoiceText(index);
  }
  const std::string& title = _displayTitle.empty() ? _title : _displayTitle;
  // Several choices are shown as their number: "Size" with 2 and 4 chosen gives "Size: 2". Without
  // a title the number stands alone.
  return fmt::format("{}{}{}", title, title.empty() ? "" : ": ", _indices.size());
}

void UIPopupPicker::RefreshState() {
  // The setters may be called before the label is bound; Bind refreshes again.
  if (!_label) return;
  _label->SetEmojiPrelocalizedText(ShownText());
  // Without a default the picker is checked even when nothing is chosen.
  SetCheckedPseudoState(!HasDefault || std::ranges::any_of(_indices, [](int index) { return index != 0; }));
}

void UIPopupPicker::OpenPickerView() {
  auto view = UIView::Instantiate<UIPopupPickerView>();
  ScheduleCommand(OpenPopover{
      .View = view, .Origin = Share(), .ParentView = ParentView, .Config = PopupConfig::ActionSheet()});
  view->BindPicker(std::static_pointer_cast<UIPopupPicker>(Share()));
}

// --- Colours

void UIPopupColorPicker::OnCreated() {
  UIPopupPicker::OnCreated();
  AddToClassList("popup-color-picker");
}

void UIPopupColorPicker::SetSelectedColor(const Color& color) {
  _selectedColor = color;
  RefreshState();
}

void UIPopupColorPicker::RefreshState() {
  // This is the label bound by this class; that of the base is private to it.
  if (!_label) return;
  const auto& indices = Value();
  // Index 0 counts as no colour here, whatever HasDefault says.
  const bool isChosen =
      !indices.empty() && HasValidSelection() && std::ranges::count(indices, 0) == 0;
  _label->SetText(Strings::color);
  _label->SetDisplay(!isChosen);
  _color->SetDisplay(isChosen);
  _color->Style().SetBackgroundColor(_selectedColor);
  SetCheckedPseudoState(isChosen);
}

}  // namespace Vaziza::UI
