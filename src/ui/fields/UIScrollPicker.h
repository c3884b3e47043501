#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UICollectionSection;
class UILabel;
class UIScrollView;

class IScrollPickerItem {
 public:
  virtual ~IScrollPickerItem() = default;
  virtual std::string DisplayName() const = 0;  // items of the same name are the same
};

class UIScrollPickerCell : public UIRecyclableCell {
  VIEW(UIScrollPickerCell)

 public:
  void BindItem(Ref<const IScrollPickerItem> item);
  const Ref<const IScrollPickerItem>& Item() const { return _item; }
  VisualElement& Content() const { return *_content; }

 private:
  BIND(UILabel, _label);
  BIND(VisualElement, _content);
  Ref<const IScrollPickerItem> _item;
};

// A wheel of texts. The one in the middle is chosen; where the wheel comes to rest, one is always exactly there.
class UIScrollPicker : public UIView {
  VIEW(UIScrollPicker)

 public:
  std::function<void(const IScrollPickerItem&)> OnChange;  // while the wheel turns, whoever turns it

  void BindItems(std::vector<Ref<const IScrollPickerItem>> items);
  void SetItemSelected(const IScrollPickerItem& item, bool animated);
  void SetIndexSelected(int index, bool animated);  // as soon as it is displayed
  void CancelAnimation();
  const Ref<UIScrollView>& ScrollView() const;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  static constexpr float MinScale = 0.5f;

  void ScrollToIndex(int index, bool animated);
  void ScrollToRequested();
  void KeepSelected();
  void Snap();
  void Turn(Engine::WheelEvent& wheel);
  void Turn(Engine::KeyDownEvent& key);
  void Turn(int steps);
  void TurnTo(int index);
  int SelectedIndex() const;  // -1: none yet
  float ItemHeight() const;   // 0: no cell is there yet
  void UpdateCells();
  void UpdateCellsSoon();
  void UpdateVisibleCells();
  void Choose(Ref<const IScrollPickerItem> item);

  BIND(UICollectionSection, _section);
  std::vector<Ref<const IScrollPickerItem>> _items;
  std::optional<int> _scrollToIndex;
  std::optional<std::string> _selected;  // its name
  std::optional<int> _turnsTo;           // where a press, the mouse's wheel or a key led
  float _notches = 0;                    // of it that have turned nothing yet: touchpads send parts
  Connection _scrolling, _resized, _newCells;
};

}  // namespace Vaziza::UI
