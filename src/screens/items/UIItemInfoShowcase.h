#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;

// Where an item stands in somebody's showcase: the owner takes it out, others may ask for it.
class UIItemInfoShowcase : public UIView {
  VIEW(UIItemInfoShowcase)

 public:
  void SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose);
  void AddToShowcase(bool add);  // or take it out; the sheet closes then
  void MessageOwner();

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _showcaseButton);
  BIND(UIButton, _removeFromShowcasesButton);
  BIND(UIButton, _messageUserButton);
  ItemInfoConfiguration _configuration;
  std::function<void()> _onClose;
};

}  // namespace Vaziza::UI
