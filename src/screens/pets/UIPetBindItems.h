#pragma once
#include "items/PetLook.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UITouchAndHoldButton;

// What a pet is to get for good: somebody has to hold the button for that.
class UIPetBindItems : public UIView {
  VIEW(UIPetBindItems)

 public:
  // With onLeave, one can also go without them.
  static void Open(const PetLook::Pieces& pieces, std::function<void()> onConfirm, std::function<void()> onLeave = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _description);
  BIND(VisualElement, _itemsContainer);
  BIND(UITouchAndHoldButton, _bindAndSave);
  BIND(UIButton, _leave);
  BIND(UIButton, _cancel);
  std::function<void()> _onConfirm, _onLeave;
  Connection _holding;
};

}  // namespace Vaziza::UI
