#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;

// What was in wrapped gifts can be given back for most of what it costs.
class UIGiftExchange : public UINavigationView {
  VIEW(UIGiftExchange)

 public:
  static Ref<UIGiftExchange> Instantiate(const Giftables& giftables);
  // What comes back for them, in gold and bubbles; nothing for what has no price.
  static std::vector<CurrencyCost> ValueOf(const GameItems& items);

 protected:
  void OnCreated() override;
  void Bind() override;

 private:
  struct Choice {
    std::string GiftId;
    Ref<const GameItem> Item;
    Ref<VisualElement> Cell{};
    bool IsChosen = false;
  };
  void Choose(const std::function<bool(const Choice&)>& isChosen);
  void Exchange();

  BIND(VisualElement, _cells);
  BIND(VisualElement, _selectAllButton);
  BIND(VisualElement, _footer);
  BIND(VisualElement, _currenciesContainer);
  BIND(UIButton, _exchangeButton);
  BIND(UILabel, _exchangeItemsButtonLabel);
  std::vector<Choice> _choices;
};

}  // namespace Vaziza::UI
