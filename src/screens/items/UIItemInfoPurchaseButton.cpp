/*
 * Sells an item from its page, either as an offer of an item collection or as a plain shop item,
 * and shows the limit of an offer. Refresh works out the button's state from the configuration,
 * the typed amount, the time and the last limited purchase, and redraws it on a change. Press
 * checks amount and payment, asks for confirmation if there is something to pay, and calls Buy.
 * Buy claims a key for the purchase, so that a second start of the same one stops, and continues
 * in BuyOffer or BuyItem.
 */
#include "screens/items/UIItemInfoPurchaseButton.h"

#include "analytics/ShopTracker.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/audio/PlaySound.h"
#include "items/GameItem.h"
#include "items/Item.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/WearPurchase.h"
#include "shop/CanPay.h"
#include "shop/IShopManager.h"
#include "shop/ItemCollection.h"
#include "shop/ItemCollectionReward.h"
#include "shop/Settings.h"
#include "ui/UIViewExtensions.h"
#include "ui/UnderWay.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/ReadQuantity.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoPurchaseButton, UIView)
VIEW_CLASS(UIItemInfoPurchaseLimit, UIView)

using Offered = ItemInfoConfiguration::CollectionItemInfo;
using Sold = ItemInfoConfiguration::ShopItemInfo;

// An offer is known by its place, so two offers of the same item have different keys: collection
// 7, section 0, offer 2 gives "buy 7/0/2". Refresh and Buy must build the key alike, or the button
// would not show the purchase that Buy began.
static std::string KeyOfPurchase(const ItemInfoConfiguration& about) {
  const auto* offered = about.Get<Offered>();
  if (!offered) return "buy " + about.Item->Key().ToString();
  return fmt::format("buy {}/{}/{}", offered->ItemCollection->Id, offered->Item->SectionIndex, offered->Item->OfferIndex);
}

void UIItemInfoPurchaseButton::Bind() {
  // Hidden until SetUp has brought a configuration and Refresh finds the item for sale.
  SetDisplay(false);
  _shopQuantityInput->TouchKeyboardType = NativeKeyboardType::Number;
  // Set before the callback is registered and without notifying, so OnQuantityChange does not run
  // while there is no configuration yet.
  _shopQuantityInput->SetValueWithoutNotify("1");
  _shopQuantityInput->RegisterCallback<Engine::StringChangeEvent>([this] { OnQuantityChange(); }).Keep();
  BindPress(*_purchaseButton, [this] { Press(); });
}

void UIItemInfoPurchaseButton::SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose) {
  _configuration = about;
  _onClose = std::move(onClose);
  Refresh();
}

void UIItemInfoPurchaseButton::Refresh() {
  const auto* offered = _configuration.Get<Offered>();
  const bool isForSale = offered || _configuration.Get<Sold>();
  SetDisplay(isForSale);
  if (!isForSale) return;
  ShowUnderWay(*this, KeyOfPurchase(_configuration), *_purchaseButton);
  const bool isLimited = offered && offered->ItemCollection->SaleType != fbs::shop::LimitedSaleType::None;
  // The last purchase matters just for collections with a limited kind of sale, so it is not
  // looked up for others.
  const auto last = isLimited ? Settings::GetLimitedItemPurchaseDateTime(
                                    offered->ItemCollection->Id, offered->Item->SectionIndex, offered->Item->OfferIndex)
                              : std::nullopt;
  auto state =
      ItemInfoPurchaseButtonState::Of(_configuration, SelectedAmount(), Clock::Current().UtcNow(), last);
  // The new state is stored first, and Show gets a reference to the stored one.
  if (_state != state) Show(_state.emplace(std::move(state)));
}

void UIItemInfoPurchaseButton::Show(const ItemInfoPurchaseButtonState& state) {
  // An empty field blocks buying only where the user can see and fill it.
  const bool hasAmount = !state.EnableQuantityPicker || !_shopQuantityInput->Value().empty();
  _purchaseButton->SetEnabled(state.Enabled && hasAmount);
  _purchaseButtonLabel->SetPrelocalizedText(state.Title);
  _purchaseButtonCurrency->SetDisplay(state.Cost.has_value());
  if (state.Cost) _purchaseButtonCurrency->SetCurrency(*state.Cost);
  _shopQuantityInput->SetDisplay(state.EnableQuantityPicker);
  EnableInClassList("purchase--many", state.EnableQuantityPicker);
  // SelectedAmount reads the field even when it is hidden. Without this reset, a number typed
  // earlier would still decide how many are bought.
  if (!state.EnableQuantityPicker) _shopQuantityInput->SetValueWithoutNotify("1");
}

// --- How many

// While the field is empty nothing can be bought, and it costs nothing.
int32_t UIItemInfoPurchaseButton::SelectedAmount() const {
  const auto& typed = _shopQuantityInput->Value();
  // "5" gives 5, "250" gives 100 and "-3" gives 0, while text that cannot be parsed gives 1.
  // Clamping the 64-bit value before the cast keeps large numbers from wrapping around.
  return typed.empty() ? 0 : static_cast<int32_t>(std::clamp<int64_t>(Parse<int64_t>(typed).value_or(1), 0, 100));
}

void UIItemInfoPurchaseButton::OnQuantityChange() {
  ReadQuantity(*_shopQuantityInput, ItemInfoPurchaseButtonState::MaxAmount(_configuration));
  // Show also looks at whether the field is empty, which is not compared in Refresh. Dropping the
  // state makes sure that Show runs after each edit.
  _state.reset();
  Refresh();
}

// --- Buying

void UIItemInfoPurchaseButton::Press() {
  const auto cost = _configuration.GetItemCost();
  const int32_t amount = SelectedAmount();
  // Stops if there is no price or the field is empty, since an empty field counts as 0.
  if (!cost || amount < 1) return;
  const auto total = cost->MultipliedBy(amount);
  if (!CanPayOrOffer(total)) return;
  // A total of zero needs no confirmation and is bought at once.
  if (total.Amount < 1) return Buy(amount);
  // The amount is fixed at the press, so what is bought matches the total in the dialog even if
  // the field changes meanwhile.
  const auto buy = WhileThere(*this, [this, amount] { Buy(amount); });
  UIGenericMenu::Open({.Title = Strings::confirm_purchase,
                       .Item = _configuration.Item,
                       .Content = Engine::Make<UILabel>(Strings::are_you_sure_you_want_to_purchase_item),
                       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::buy_for,
                                                               total, buy),
                                   UIGenericMenu::Button::Cancel()}});
}

// The sheet may close meanwhile. What was bought is shown all the same.
void UIItemInfoPurchaseButton::Buy(int32_t amount) {
  // The coroutine holds a strong reference to the view, so the members it reads stay valid after
  // the sheet has closed.
  Async::Run([self = std::static_pointer_cast<UIItemInfoPurchaseButton>(Share()), amount]() -> Task<> {
    // An empty connection means that this purchase is already under way. It is held in a local so
    // that the claim lasts until the coroutine ends.
    const Connection end = BeginOnce(KeyOfPurchase(self->_configuration));
    if (!end) co_return;
    // Comes after the claim, so that the button can show the purchase as under way.
    self->Refresh();
    if (const auto* offered = self->_configuration.Get<Offered>()) co_await self->BuyOffer(*offered, amount);
    else co_await self->BuyItem(self->_configuration.Item->WithAmount(amount));
  });
}

static void ShowErrorAlert(LocalizedString title, LocalizedString message) {
  UIGenericMenu::Open({.Title = title,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(message),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
}

// The offer is taken by value, because a reference into _configuration could dangle if SetUp ran
// again during the request.
Task<> UIItemInfoPurchaseButton::BuyOffer(Offered offered, int32_t amount) {
  using enum fbs::networking::socket::shop::BuyItemCollectionOfferCodeType;
  const auto& item = *offered.Item;
  const auto bought = co_await Module::Get<IShopManager>().RequestBuyOfferAsync(
      offered.ItemCollection, item.SectionIndex, item.OfferIndex, amount);
  // Sold out and expired are ordinary outcomes: the user is told and the sheet closes. Other
  // failures are thrown further down, past CloseSheet, so the sheet stays open for them.
  if (bought.Code == SoldOut) {
    ShowErrorAlert(Strings::sold_out_exclamation, Strings::sold_out_message);
    co_return CloseSheet();
  }
  if (bought.Code == TimeExpired) {
    ShowErrorAlert(Strings::sale_ended_exclamation, Strings::sale_ended_message);
    co_return CloseSheet();
  }
  if (bought.Code != Success) throw Error(fmt::format("An offer came to {}", static_cast<int>(bought.Code)));
  PlaySound("shop/Bought");
  ShopTracker::TrackItemOfferPurchase(
      *offered.ItemCollection, static_cast<size_t>(item.SectionIndex), static_cast<size_t>(item.OfferIndex), amount,
      offered.DropAnalyticsData ? std::optional(*offered.DropAnalyticsData) : std::nullopt);
  // Brings the offer's own count up to date with the amount just bought. An offer without a limit
  // has none to update.
  if (item.Offer->Limit) item.Offer->Limit->UpdateRemainingPurchasesAllowed(static_cast<uint32_t>(amount));
  OpenItemCollectionRewardPopup popup;
  Ref<const GameItem> clothes;
  for (auto& reward : bought.Rewards) {
    popup.Rewards.push_back(std::make_shared<Shop::ItemCollectionReward>(reward));
    const auto found = std::ranges::find(reward.Rewards, GameItemType::Clothing, &GameItem::Type);
    // Keeps the first piece of clothing found across the rewards. If there are several, the user
    // is asked about wearing that one.
    if (!clothes && found != reward.Rewards.end()) clothes = *found;
  }
  ScheduleCommand(std::move(popup));
  if (clothes) OfferToWear(clothes);
  CloseSheet();
}

Task<> UIItemInfoPurchaseButton::BuyItem(Ref<const GameItem> item) {
  const auto bought = co_await Module::Get<IShopManager>().BuyItem(std::move(item));
  // If nothing came back there is nothing to show or wear, but the sheet closes as well.
  if (bought) {
    PlaySound("shop/Bought");
    ScheduleCommand(OpenRewardPopup{.Rewards = {bought}, .ShouldBeQueued = true});
    OfferToWear(bought);
  }
  CloseSheet();
}

void UIItemInfoPurchaseButton::CloseSheet() {
  // The purchase can outlast the sheet, and a sheet that is gone must not be closed again.
  if (_onClose && !IsDisposed()) _onClose();
}

void UIItemInfoPurchaseLimit::SetUp(const ItemInfoConfiguration& about) {
  const auto* offered = about.Get<Offered>();
  // Plain shop items and offers without a limit hide the note. The flag also guards the access to
  // the limit below.
  const bool isLimited = offered && offered->Item->Offer->Limit;
  SetDisplay(isLimited);
  if (isLimited) _limitInfoLabel->SetPrelocalizedText(offered->Item->Offer->Limit->FormattedNoteString());
}

}  // namespace Vaziza::UI
