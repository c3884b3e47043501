/*
 * Shows one gold pack with its price and buys it, and has a popup that lists all that comes with
 * it. Instantiate stores the item and then calls Show, which picks the payment method that the
 * button state and the purchase rely on later. Each change of the purchase in progress updates the
 * button. The popup holds a sale cell with the pack as its only content, and closes when something
 * has been bought.
 */
#include "screens/cash/UICashShopGoldPackCell.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/cash.h"
#include "screens/cash/UICashShopSaleCell.h"
#include "shop/IIapManager.h"
#include "shop/IShopManager.h"
#include "shop/IapItem.h"
#include "shop/PurchaseSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopGoldPackCell, UIView)
VIEW_CLASS(UICashShopGoldPackInfo, UIView)

std::string DescribeAdditionalRewards(const Shop::IapItem& item) {
  // Premium rewards come first and begin with the name of the subscription, the others with a plus
  // sign: an additional reward of 20 gold gives "+20". With no rewards the result is empty, and
  // Show then hides the label.
  std::vector<std::string> lines;
  const auto describe = [](const GameItem& reward) {
    if (reward.Type == GameItemType::Gold) return LocalizedValue(reward.Amount).Value;  // as the pack itself
    return reward.DisplayName(reward.Amount > 1 || reward.IsCurrency());
  };
  for (auto& reward : item.PremiumRewards) lines.push_back(std::string(Strings::lm_plus) + " " + describe(*reward));
  for (auto& reward : item.AdditionalRewards) lines.push_back("+" + describe(*reward));
  return fmt::format("{}", fmt::join(lines, "\n"));
}

Ref<UICashShopGoldPackCell> UICashShopGoldPackCell::Instantiate(Shop::GoldPackItem item) {
  auto cell = UIView::Instantiate<UICashShopGoldPackCell>();
  cell->_item = std::move(item);
  // Show reads _item, so it can't be part of Bind and has to follow the assignment.
  cell->Show();
  return cell;
}

void UICashShopGoldPackCell::Bind() {
  BindPress(*_purchaseButton, [this] { Buy(); });
  BindPress(*_info, [this] {
    ScheduleCommand(OpenAlert{.View = UICashShopGoldPackInfo::Instantiate(_item), .Animation = PopupAnimation::FadeIn});
  });
}

void UICashShopGoldPackCell::Show() {
  const auto& item = *_item.Item;
  // May be none. The price then reads "N/A" and UpdateButton keeps the button disabled.
  _method = item.PreferredMethod();
  _image->Load(item.IconUrl);
  _rewardLabel->SetPrelocalizedText(item.Reward ? LocalizedValue(item.Reward->Amount).Value : "");
  const auto more = DescribeAdditionalRewards(item);
  _additionalRewardsLabel->SetDisplay(!more.empty());
  _additionalRewardsLabel->SetPrelocalizedText(more);
  _bonusReward->SetDisplay(!item.BonusRewards.empty());
  // There is room for one bonus: only the first is shown, and front() needs the list not to be
  // empty.
  if (!item.BonusRewards.empty()) {
    LoadItemImage(*_bonusRewardImage, *item.BonusRewards.front());
    _bonusRewardLabel->SetPrelocalizedText("+" + LocalizedValue(item.BonusRewards.front()->Amount).Value);
  }
  _sale->SetDisplay(!item.Sale.empty());
  _saleLabel->SetPrelocalizedText(item.Sale);
  _purchaseButtonLabel->SetPrelocalizedText(_method ? Shop::GetDisplayPrice(*_method) : "N/A");
  UpdateButton();
}

void UICashShopGoldPackCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::PurchaseInProgress>([this](auto&) { UpdateButton(); });
  UpdateButton();
}

void UICashShopGoldPackCell::UpdateButton() {
  const auto purchase = Module::Get<IShopManager>().PurchaseInProgress();
  // A web payment needs no product from the store. Any other method does, so a pack whose product
  // hasn't been found can't be bought until the cell is made again with one.
  const bool canBuy = _method && (_method->IsWeb() || _item.Product);
  // Any purchase under way blocks this button, but only one with this cell's own method marks the
  // cell as in progress.
  _purchaseButton->SetEnabled(canBuy && !purchase);
  EnableInClassList("cash-shop-gold-pack-cell-in-progress", purchase && purchase->Method == _method);
}

void UICashShopGoldPackCell::Buy() {
  auto& shop = Module::Get<IShopManager>();
  // Relies on UpdateButton, which leaves the button enabled only if there is a method.
  shop.ReportPurchaseButtonTap(*_method);
  const auto& reward = _item.Item->Reward;
  const auto gold = reward ? FindCurrency(*reward) : std::nullopt;
  // The product id stands in as the name if the pack has no reward or its currency isn't found.
  const auto name = gold ? gold->DisplayName(true) : _item.Item->ProductId;
  // The method and the name are copied, so the purchase doesn't depend on the cell, which a
  // refresh of the shop may dispose of meanwhile.
  Async::Run([&shop, method = _method, name] { return shop.MakePurchase(method, "", nullptr, name); });
}

// --- All that is in it

Ref<UICashShopGoldPackInfo> UICashShopGoldPackInfo::Instantiate(Shop::GoldPackItem pack) {
  auto info = UIView::Instantiate<UICashShopGoldPackInfo>();
  info->Add(UICashShopSaleCell::Instantiate(Shop::CashShopSaleGroup(std::move(pack))));
  return info;
}

void UICashShopGoldPackInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Either signal closes the popup. Rewards also arrive for other reasons, so the second counts
  // only if it stems from a direct purchase.
  ListenWhileDisplayed<Shop::IapProductPurchased>([this](auto&) { ClosePopupOrNavigateBack(*this); });
  ListenWhileDisplayed<Signals::RewardReceived>([this](auto& reward) {
    using fbs::networking::socket::notification::InventoryChangeSource;
    if (reward.ChangeSource == InventoryChangeSource::DirectPurchase) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
