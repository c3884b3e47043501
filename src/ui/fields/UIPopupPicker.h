#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// Shows what is chosen, and opens the choices beside it: a UIPopupPickerView. Sends an IntListChangeEvent.
class UIPopupPicker : public UIView {
  VIEW(UIPopupPicker)

 public:
  // In markup, or before it is used
  bool Grid = true;  // otherwise each choice takes a line
  int MaxSelectionCount = 1;
  bool HasDefault = true;  // the first choice means any, and stands alone
  bool ShowArrow = true;
  bool HasFallback = false;  // the last choice cannot be taken back
  void SetGrid(bool grid) { Grid = grid; }
  void SetMaxSelection(int count) { MaxSelectionCount = count; }
  void SetHasDefault(bool hasDefault) { HasDefault = hasDefault; }
  void SetShowArrow(bool show) { ShowArrow = show; }
  void SetIconClass(std::string name) { _iconClass = std::move(name); }

  Weak<VisualElement> ParentView;  // that the choices open in

  const std::vector<int>& Value() const { return _indices; }
  void SetValue(std::vector<int> indices);
  void SetValueWithoutNotify(std::vector<int> indices);
  int Index() const { return _indices.empty() ? -1 : _indices.front(); }
  void SetIndex(int index);

  const std::string& Title() const { return _title; }
  void SetTitle(std::string title);
  void SetDisplayTitle(std::string title);  // for several choices, in place of the title
  const std::string& Subtitle() const { return _subtitle; }
  void SetSubtitle(std::string subtitle) { _subtitle = std::move(subtitle); }
  const std::vector<std::string>& ChoiceKeys() const { return _choiceKeys; }  // of texts, or texts
  void SetChoiceKeys(std::vector<std::string> keys);
  void SetDisplayKeys(std::vector<std::string> texts);  // for a single choice, in place of its own text

  std::string ChoiceText(int index) const;
  void OpenPickerView();

 protected:
  void OnCreated() override;
  void Bind() override;
  virtual void RefreshState();
  bool HasValidSelection() const;

 private:
  std::string ShownText() const;

  BIND(UILabel, _label);
  BIND(UIImage, _icon);
  BIND(VisualElement, _arrow);
  std::string _title, _displayTitle, _subtitle, _iconClass;
  std::vector<std::string> _choiceKeys, _displayKeys;
  std::vector<int> _indices;
};

// Shows the chosen colour instead of its name.
class UIPopupColorPicker : public UIPopupPicker {
  VIEW(UIPopupColorPicker)

 public:
  void SetSelectedColor(const Color& color);  // that of the choice: only the owner knows it

 protected:
  void OnCreated() override;
  void RefreshState() override;

 private:
  BIND(UILabel, _label);
  BIND(VisualElement, _color);
  Color _selectedColor = Color::Clear();
};

}  // namespace Vaziza::UI
