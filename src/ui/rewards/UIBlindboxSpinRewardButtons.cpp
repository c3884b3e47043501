/*
 * Offers the choices for a won currency that spins blind boxes. BindItem sets the item and the
 * highest quantity, which the field and Quantity rely on. Later finishes at once, while the other
 * two open a screen and finish when it closes. The owner hears of the end through the action given
 * to SetOnFinished.
 */
#include "ui/rewards/UIBlindboxSpinRewardButtons.h"

#include "commands/AppCommand.h"
#include "items/ItemInfoConfiguration.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/ReadQuantity.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxSpinRewardButtons, UIView)

void UIBlindboxSpinRewardButtons::Bind() {
  BindPress(*_seeRewardsButton, [this] { SeeRewards(); });
  BindPress(*_spinButton, [this] { Spin(); });
  BindPress(*_laterButton, [this] { Finish(); });
  _quantityInput->TouchKeyboardType = NativeKeyboardType::Number;
  _quantityInput->RegisterCallback<Engine::StringChangeEvent>([this] {
    ReadQuantity(*_quantityInput, _maxQuantity);
  }).Keep();
  // Hides the view until there is an item, and gives the quantity a defined value.
  BindItem(nullptr);
}

void UIBlindboxSpinRewardButtons::BindItem(Ref<const GameItem> item) {
  _item = std::move(item);
  _maxQuantity = _item ? _item->Amount : 1;
  SetDisplay(_item && _item->IsBlindBoxSpinCurrency());
  // Proposes to spin all there are. Nobody is notified, so the listener that reads the quantity
  // doesn't run for this. With only one there is nothing to choose, and the field is hidden.
  _quantityInput->SetValueWithoutNotify(fmt::to_string(_maxQuantity));
  _quantityInput->SetDisplay(_maxQuantity > 1);
}

std::optional<int> UIBlindboxSpinRewardButtons::Quantity() const {
  const auto number = Parse<int>(_quantityInput->Value());
  // With 5 at most, "3" gives 3, while "0", "6" and text that isn't a number give nothing.
  return number && *number >= 1 && *number <= _maxQuantity ? number : std::nullopt;
}

void UIBlindboxSpinRewardButtons::SeeRewards() {
  if (!_item) return;
  ItemInfoConfiguration configuration{.Mode = ItemInfoMode::Browse, .Item = _item};
  // Holds the view weakly: if it is gone by the time the screen closes, nothing is left to finish.
  configuration.BlindBoxSpinConfiguration = {.IsRewardsFlow = true, .OnClose = [weak = Weak<VisualElement>(Share())] {
    if (auto self = weak.lock()) static_cast<UIBlindboxSpinRewardButtons&>(*self).Finish();
  }};
  ShowItemInfo(std::move(configuration));
}

// Goes on when the screen of the blind box has closed, or at once if there is nothing to spin.
void UIBlindboxSpinRewardButtons::Spin() {
  const auto quantity = Quantity();
  auto* scheduler = Module::TryGet<IAppCommandScheduler>();
  // A quantity that can't be used counts as nothing to spin, so the flow goes on instead of
  // stopping here.
  if (!_item || !quantity || !scheduler) return Finish();
  // Disabled before the command runs, so that a second press can't open a second screen. Both ways
  // out enable it again.
  _spinButton->SetEnabled(false);
  const auto screen = scheduler->Execute(
      OpenBlindBoxSpin{.Item = _item, .Amount = *quantity, .OnClosed = WhileThere(*this, [this] {
        _spinButton->SetEnabled(true);
        Finish();
      })});
  // With a screen, OnClosed finishes later; finishing here too would tell the owner twice.
  if (screen) return;
  _spinButton->SetEnabled(true);
  Finish();
}

void UIBlindboxSpinRewardButtons::Finish() {
  if (_onFinished) _onFinished();
}

}  // namespace Vaziza::UI
