#pragma once
#include "items/GameItem.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIItemCardQuantityPicker;
class UIScrollView;
class UITouchAndHoldButton;

// Names what goes and what comes back for it. It takes a long press, and one more answer for what is rare or worn.
class UIMyItemsRecycleConfirmation : public UIView {
  VIEW(UIMyItemsRecycleConfirmation)

 public:
  using Items = std::vector<Ref<const GameItem>>;
  static void Open(Items items, std::function<void()> onRecycled);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SetUp(Items items, std::function<void()> onRecycled);
  void PresentTotals();
  void AskAgain();
  void Recycle();
  static Task<> ShowRewards(Items recycled, std::string link);

  BIND(VisualElement, _things);
  BIND(UILabel, _titleLabel);
  BIND(UIScrollView, _what);
  BIND(VisualElement, _summaryRows);
  BIND(VisualElement, _stepper);
  BIND(UILabel, _youOwnLabel);
  BIND(UIItemCardQuantityPicker, _quantity);
  BIND(VisualElement, _totalContainer);
  BIND(VisualElement, _backButton);
  BIND(UITouchAndHoldButton, _recycleButton);
  Items _items;  // each as many as go
  std::function<void()> _onRecycled;
};

}  // namespace Vaziza::UI
