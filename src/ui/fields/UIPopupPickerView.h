/*
 * Declares the rows and the list in which a UIPopupPicker offers its choices. A row carries its
 * index and a callback that takes one; the view keeps the chosen indices in a vector, which its
 * picker can read.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIPopupPicker;

class UIPopupPickerItem : public UIView {
  VIEW(UIPopupPickerItem)

 public:
  std::function<void(int index)> OnIndexClick;
  void BindItem(int index, std::string text);
  // The class means the opposite of the argument: a grid takes it away, anything else puts it on.
  void SetGrid(bool grid) { EnableInClassList("popup-picker-item-whole-width", !grid); }
  int Index() const { return _index; }

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  BIND(UILabel, _label);
  int _index = 0;
};

// The choices of a UIPopupPicker, which takes them over when the user applies them.
class UIPopupPickerView : public UIView {
  VIEW(UIPopupPickerView)

 public:
  void BindPicker(const Ref<UIPopupPicker>& picker);
  void SetIndex(int index);  // chooses it, or takes it back
  void OnApply();
  const std::vector<int>& SelectedIndices() const { return _selectedIndices; }

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void RefreshItems();

  BIND(UILabel, _label);
  BIND(UILabel, _subtitle);
  BIND(UIButton, _applyButton);
  BIND(VisualElement, _pickerChoices);
  // Held weakly, so the view doesn't keep its picker alive and has to lock this before each use.
  Weak<UIPopupPicker> _picker;
  std::vector<int> _selectedIndices;
  size_t _maxSelected = 1;
  bool _hasDefault = true, _hasFallback = false;
  int _fallbackIndex = 0;
};

}  // namespace Vaziza::UI
