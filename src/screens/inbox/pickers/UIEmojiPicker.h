/*
 * Declares a view that searches emojis, marks the tab of the section in sight and reports the
 * chosen emoji through the callback given at creation.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct EmojiData;
}

namespace Vaziza::UI {

class UICollection;
class UITextField;

// All emojis, by their kinds or by their names.
class UIEmojiPicker : public UIView {
  VIEW(UIEmojiPicker)

 public:
  using OnSelected = std::function<void(const EmojiData& emoji)>;
  static void Open(OnSelected onSelected);
  static Ref<UIEmojiPicker> Instantiate(OnSelected onSelected);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show(std::string_view search);
  void MarkTab();
  VisualElement& Tab(size_t section) const { return *_tabContainer->ElementAt(int(section)); }

  BIND(UITextField, _search);
  BIND(VisualElement, _tabContainer);
  BIND(UICollection, _collection);
  BIND(VisualElement, _nothing);
  // May be empty, as it is after ForgetCallbacks; a press then just closes the picker.
  OnSelected _onSelected;
};

}  // namespace Vaziza::UI
