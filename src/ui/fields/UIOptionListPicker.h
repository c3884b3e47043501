/*
 * Declares a shared page of texts and two kinds of choice on top of it. The base page owns the
 * texts and the selection of cells, while each derived page owns its value and decides in Press
 * what a press does to it. Both are made by Instantiate, which sets up the cells, the first value
 * and the callback in the order they need.
 */
#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UILabel;
class UIScrollView;

class UIOptionListCell : public UIView {
  VIEW(UIOptionListCell)

 public:
  // Replaced whenever the cell is bound to another index; may be empty.
  std::function<void()> OnSelect;
  void SetText(std::string text);
  void SetSeparatorVisible(bool visible);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _label);
  BIND(VisualElement, _separator);
};

// A page of texts to choose from.
class OptionListPage : public UINavigationView {
 public:
  const Ref<UIScrollView>& ScrollView() const;

 protected:
  void SetUp(std::string title, const std::string& description, std::vector<std::string> choices);
  // Called with the index of the pressed cell. The cells aren't selected beforehand, so the
  // override has to do it.
  virtual void Press(int index) = 0;
  void Select(int index);  // with the others; nothing if there is no such choice
  void DeselectAll();

 private:
  BIND(UILabel, _description);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  // The index of a text here is the index that Press, Select and the values use.
  std::vector<std::string> _choices;
};

// One of them.
class UIOptionListPicker : public OptionListPage {
  VIEW(UIOptionListPicker)

 public:
  static Ref<UIOptionListPicker> Instantiate(std::string title, const std::string& description, int value,
                                             std::vector<std::string> choices, std::function<void(int)> onSelect);
  // May be an index without a choice, since SetValue stores what it is given.
  int Value() const { return _value; }
  void SetValue(int index);  // doesn't call onSelect; -1 selects none

 protected:
  void Press(int index) override;

 private:
  int _value = -1;
  // May be empty; then a press changes only the value.
  std::function<void(int)> _onSelect;
};

// Any number of them.
class UIMultiOptionListPicker : public OptionListPage {
  VIEW(UIMultiOptionListPicker)

 public:
  using Indices = std::vector<int>;

  static Ref<UIMultiOptionListPicker> Instantiate(std::string title, const std::string& description, Indices values,
                                                  std::vector<std::string> choices,
                                                  std::function<void(const Indices&)> onSelect);
  const Indices& Value() const { return _values; }  // the latest last
  void SetValue(Indices indices);                   // doesn't call onSelect

 protected:
  void Press(int index) override;

 private:
  Indices _values;
  std::function<void(const Indices&)> _onSelect;
};

}  // namespace Vaziza::UI
