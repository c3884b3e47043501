#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UITextField;

// Asks how many of an item, and does with them what its sheet is open for: offers them in a trade or in the user's own
// machine, or opens them.
class UIItemInfoQuantity : public UIView {
  VIEW(UIItemInfoQuantity)

 public:
  void SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose);
  static bool CanOpenContainer(const ItemInfoConfiguration& about);

 protected:
  void Bind() override;

 private:
  struct Action {
    LocalizedString Text;
    std::function<void()> Do;
  };
  void Offer(Action main, std::optional<Action> removing, int32_t amount);
  int32_t AvailableItemCount() const;
  int32_t MaxAllowedAmount() const;
  std::optional<int32_t> ReadAmount();

  void EditGrab();
  void EditTrade(const ItemInfoConfiguration::TradeInfo& trade);
  void OpenContainers();
  void OpenBlindBoxes();

  BIND(UIButton, _quantityPositiveButton);
  BIND(UILabel, _quantityPositiveButtonLabel);
  BIND(UIButton, _quantityNegativeButton);
  BIND(UILabel, _quantityNegativeButtonLabel);
  BIND(UITextField, _quantityInput);
  ItemInfoConfiguration _configuration;
  std::function<void()> _onClose;
  bool _isClosing = false;  // another press comes too late
};

}  // namespace Vaziza::UI
