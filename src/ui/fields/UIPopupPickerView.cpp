/*
 * Lists a picker's choices and collects a selection that goes back only when it is applied.
 * BindPicker copies the picker's limits and value and makes one item for each choice. Presses then
 * change _selectedIndices through SetIndex, RefreshItems shows the result, and OnApply hands it to
 * the picker and closes the view.
 */
#include "ui/fields/UIPopupPickerView.h"

#include "l10n/strings/ui/fields.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPopupPickerItem, UIView)
VIEW_CLASS(UIPopupPickerView, UIView)

void UIPopupPickerItem::OnCreated() {
  UIView::OnCreated();
  AddToClassList("popup-picker-item");
}

void UIPopupPickerItem::Bind() {
  BindPress(*this, [this] {
    if (OnIndexClick) OnIndexClick(_index);
  });
}

void UIPopupPickerItem::BindItem(int index, std::string text) {
  _index = index;
  _label->SetPrelocalizedText(std::move(text));
}

void UIPopupPickerView::OnCreated() {
  UIView::OnCreated();
  AddToClassList("popup-picker-view");
}

void UIPopupPickerView::Bind() {
  BindPress(*_applyButton, [this] { OnApply(); });
}

// Adds items without removing earlier ones, so it is meant for a new view, as OpenPickerView
// makes.
void UIPopupPickerView::BindPicker(const Ref<UIPopupPicker>& picker) {
  _picker = picker;
  // At least 1: with 0, SetIndex would erase the first element of an empty list.
  _maxSelected = std::max(picker->MaxSelectionCount, 1);
  _hasDefault = picker->HasDefault;
  _hasFallback = picker->HasFallback;
  _selectedIndices = picker->Value();
  _label->SetPrelocalizedText(picker->Title());
  _subtitle->SetDisplay(!picker->Subtitle().empty());
  _subtitle->SetPrelocalizedText(picker->Subtitle());
  for (int i = 0; i < std::ssize(picker->ChoiceKeys()); ++i) {
    auto item = UIView::Instantiate<UIPopupPickerItem>();
    const std::string text = picker->ChoiceText(i);
    item->BindItem(i, i == 0 && _hasDefault ? Strings::default_filter.Format(text) : text);
    item->SetGrid(picker->Grid);
    item->OnIndexClick = [this](int index) { SetIndex(index); };
    _pickerChoices->Add(std::move(item));
  }
  RefreshItems();
}

void UIPopupPickerView::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  RefreshItems();
}

// The oldest choice gives way at the limit. With a default and a limit of 2, pressing 3, 5 and 7
// turns 0 into 3, then 3, 5, then 5, 7; pressing 0 leaves 0 alone.
void UIPopupPickerView::SetIndex(int index) {
  if (_selectedIndices.size() > _maxSelected) _selectedIndices.erase(_selectedIndices.begin());
  const bool isDefault = _hasDefault && index == 0;
  if (isDefault) {
    _selectedIndices = {index};
  } else if (std::erase(_selectedIndices, index) == 0) {
    if (_hasDefault) std::erase(_selectedIndices, 0);
    if (_selectedIndices.size() >= _maxSelected) _selectedIndices.erase(_selectedIndices.begin());
    _selectedIndices.push_back(index);
  }
  if (_selectedIndices.empty()) {
    // The index just taken away becomes the fallback and is put straight back, so pressing 4 when
    // only 4 is chosen changes nothing. Without _hasFallback the earlier _fallbackIndex is chosen
    // instead.
    if (_hasFallback) _fallbackIndex = index;
    _selectedIndices.push_back(_fallbackIndex);
  }
  RefreshItems();
}

void UIPopupPickerView::RefreshItems() {
  for (auto& child : _pickerChoices->Children()) {
    auto& item = static_cast<UIPopupPickerItem&>(*child);
    item.SetCheckedPseudoState(std::ranges::count(_selectedIndices, item.Index()) > 0);
  }
}

void UIPopupPickerView::OnApply() {
  // The picker isn't kept alive by this view; if it has gone, the selection is dropped and the
  // view still closes.
  if (auto picker = _picker.lock()) picker->SetValue(_selectedIndices);
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
