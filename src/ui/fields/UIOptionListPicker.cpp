/*
 * Builds pages of texts from which one or several can be chosen. SetUp stores the choices and
 * makes a cell for each; a press on a cell reaches the page's Press with its index. Press updates
 * the selection through SetValue and then calls _onSelect, so that only presses are reported, not
 * values set by code.
 */
#include "ui/fields/UIOptionListPicker.h"

#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOptionListCell, UIView)
VIEW_CLASS(UIOptionListPicker, UINavigationView)
VIEW_CLASS(UIMultiOptionListPicker, UINavigationView)

void UIOptionListCell::Bind() {
  BindPress(*this, [this] {
    // Read at the time of the press, so a cell that is bound again uses its latest callback.
    if (OnSelect) OnSelect();
  }, {.effect = PressEffect::Highlight});
}

void UIOptionListCell::SetText(std::string text) { _label->SetPrelocalizedText(std::move(text)); }
void UIOptionListCell::SetSeparatorVisible(bool visible) { _separator->SetDisplay(visible); }

const Ref<UIScrollView>& OptionListPage::ScrollView() const { return _collection->ScrollView(); }

void OptionListPage::SetUp(std::string title, const std::string& description, std::vector<std::string> choices) {
  NavigationItem().SetTitle(std::move(title));
  _description->SetPrelocalizedText(description);
  _description->SetDisplay(!description.empty());
  // Stored before the cells are added, since bindCell reads the texts and their number from here.
  _choices = std::move(choices);
  auto bindCell = [this](UIView& view, int index) {
    auto& cell = static_cast<UIOptionListCell&>(view);
    cell.SetText(_choices[index]);
    // The last cell has no separator: with three choices, index 2 gives 3 < 3.
    cell.SetSeparatorVisible(index + 1 < std::ssize(_choices));
    cell.OnSelect = [this, index] { Press(index); };
  };
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIOptionListCell>(); }, bindCell));
  _collection->PerformUpdates([this] { _cells->AddCells(static_cast<int>(_choices.size())); });
}

void OptionListPage::Select(int index) {
  // An index outside the choices, such as -1, selects nothing instead of reaching the cells.
  if (index >= 0 && index < std::ssize(_choices)) _cells->Select(index, true);
}

void OptionListPage::DeselectAll() { _cells->DeselectAll(); }

Ref<UIOptionListPicker> UIOptionListPicker::Instantiate(std::string title, const std::string& description, int value,
                                                        std::vector<std::string> choices,
                                                        std::function<void(int)> onSelect) {
  auto page = UIView::Instantiate<UIOptionListPicker>();
  page->AddToClassList("option-picker");
  page->SetUp(std::move(title), description, std::move(choices));
  // Has to follow SetUp: while there are no choices, Select ignores every index.
  page->SetValue(value);
  page->_onSelect = std::move(onSelect);
  return page;
}

void UIOptionListPicker::SetValue(int index) {
  _value = index;
  // Select adds to what is selected, so the earlier choice must be cleared first.
  DeselectAll();
  Select(index);
}

void UIOptionListPicker::Press(int index) {
  // The value is already up to date when the callback runs. Pressing the chosen text again keeps
  // it and calls back again.
  SetValue(index);
  if (_onSelect) _onSelect(index);
}

Ref<UIMultiOptionListPicker> UIMultiOptionListPicker::Instantiate(std::string title, const std::string& description,
                                                                  Indices values, std::vector<std::string> choices,
                                                                  std::function<void(const Indices&)> onSelect) {
  auto page = UIView::Instantiate<UIMultiOptionListPicker>();
  page->SetUp(std::move(title), description, std::move(choices));
  page->SetValue(std::move(values));
  page->_onSelect = std::move(onSelect);
  return page;
}

void UIMultiOptionListPicker::SetValue(Indices indices) {
  _values = std::move(indices);
  DeselectAll();
  // Indices without a choice stay in _values but select no cell.
  for (const int index : _values) Select(index);
}

void UIMultiOptionListPicker::Press(int index) {
  auto values = _values;
  // Takes the index out, or appends it if it wasn't there: from 2, 5 a press on 2 leaves 5, and a
  // press on 7 gives 2, 5, 7.
  if (std::erase(values, index) == 0) values.push_back(index);
  SetValue(std::move(values));
  if (_onSelect) _onSelect(_values);
}

}  // namespace Vaziza::UI
