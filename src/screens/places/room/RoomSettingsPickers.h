#pragma once
#include "rooms/directory/DirectoryRecords.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UIScrollView;
class UITextField;

// What a room is for, by kinds.
class UICategoryPicker : public UIView {
  VIEW(UICategoryPicker)

 public:
  using OnCategoryChanged = std::function<void(const RoomSubcategory& category)>;
  static Ref<UICategoryPicker> Instantiate(const std::vector<RoomCategoriesMapping>& mappings, std::string selectedKey,
                                           OnCategoryChanged onChanged);
  const Ref<UIScrollView>& ScrollView() const { return _scrollView.Get(); }

 private:
  BIND(UIScrollView, _scrollView);
};

// How many may come in. Whatever holds is taken over at once, so it doesn't matter how the sheet is closed.
class UIMaxVisitorsField : public UIView {
  VIEW(UIMaxVisitorsField)

 public:
  static Ref<UIMaxVisitorsField> Instantiate(int value, int minimum, int maximum, std::function<void(int)> onChange);
  static bool IsValid(std::string_view text, int minimum, int maximum);  // 0: there is no maximum

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UITextField, _maxVisitorsField);
  BIND(UILabel, _descriptionLabel);
};

std::string LayoutDisplayName(const std::string& name);  // as its file has it, if nobody has translated it

// The shape of a room's floor, drawn with tiles.
class UIRoomLayoutPicker : public UIView {
  VIEW(UIRoomLayoutPicker)

 public:
  static Ref<UIRoomLayoutPicker> Instantiate(const std::string& selected,
                                             std::function<void(const std::string& layout)> onSelected);
  const Ref<UIScrollView>& ScrollView() const { return _scrollView.Get(); }

 private:
  BIND(UIScrollView, _scrollView);
  BIND(Engine::VisualElement, _layouts);
};

}  // namespace Vaziza::UI
