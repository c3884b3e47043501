#pragma once
#include "items/ItemDetails.h"
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;

// What is in a container, or how likely it is to be; and what can be done with one's own beside opening it.
class UIItemContainerInfo : public UIView {
  VIEW(UIItemContainerInfo)

 public:
  void SetUp(const ItemInfoConfiguration& about, const std::optional<ItemDetails>& details);  // none: not there yet

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _itemsTitleLabel);
  BIND(VisualElement, _itemGridCells);
  BIND(VisualElement, _itemOddsCells);
  BIND(UIButton, _goToInbox);
};

}  // namespace Vaziza::UI
