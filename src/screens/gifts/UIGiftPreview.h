#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

class UIButton;
class UIItemContainerInfo;

// A gift box, and what is in it, before somebody decides for it.
class UIGiftPreview : public UIView {
  VIEW(UIGiftPreview)

 public:
  static Ref<UIGiftPreview> Instantiate(Ref<const GameItem> gift, std::function<void()> onChosen);
  void ForgetCallbacks() override;

 private:
  BIND(VisualElement, _itemContainer);
  BIND(UIItemContainerInfo, _contents);
  BIND(UIButton, _previewButton);
  std::function<void()> _onChosen;
};

}  // namespace Vaziza::UI
