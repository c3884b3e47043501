/*
 * Shows a card either for sale or as owned, and runs its purchase and its daily claim. Instantiate
 * fills in what doesn't change; Tick chooses between the two containers and renews the countdowns,
 * first at creation, then twice a second while displayed. Buy expects no result itself: success
 * arrives as a signal, which offers notifications and asks for a refresh of the shop. Claim writes
 * the new state into the shared card, where Tick finds it.
 */
#include "screens/cash/UIPaymentCardCell.h"

#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "device/Platform.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/cash.h"
#include "notify/Settings.h"
#include "screens/settings/Notifications.h"
#include "shop/CashShopPage.h"
#include "shop/IIapManager.h"
#include "shop/IShopManager.h"
#include "shop/IapItem.h"
#include "shop/PaymentCard.h"
#include "shop/PurchaseSignals.h"
#include "social/UnseenIndicators.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPaymentCardCell, UIView)
VIEW_CLASS(UIPaymentCardInfo, UIView)

namespace {

// 7 * 24 * 3600. The comparison in Tick is strict: 604800 seconds left don't mark the cell yet,
// 604799 do.
constexpr int SevenDays = 604800;  // seconds

// Takes only items whose type maps to a currency, as the result of the mapping is dereferenced
// straight away.
void ShowAmount(UICurrency& currency, const GameItem& item) {
  currency.SetCurrency(*ToCurrencyType(item.Type), item.Id, item.Amount);
}

// Whoever has bought one wants to hear each day that something waits.
Task<> OfferNotifications() {
  if (!Platform::Current().SupportsPushNotifications) co_return;
  const auto settings = co_await Module::Get<INotificationSettingsManager>().LoadCachedNotificationSettingsAsync();
  if (IsPushPermittedAndEnabled(*settings)) co_return;
  const bool isWanted = co_await UIGenericMenu::Confirm(
      {.Title = Strings::dont_miss_out_on_your_gold,
       .Content = Engine::Make<UILabel>(Strings::enable_push_notifications_to_be_notified_when_your_gold),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25, .Text = Strings::enable_push_notifications},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::not_now}}});
  if (!isWanted) co_return;
  // Permission is requested while the setting says that the prompt hasn't been shown; after that
  // the notification settings open instead.
  if (!Settings::ShownPushNotificationsPrompt.Get()) co_return ScheduleCommand(RequestPushNotificationsPermission());
  ScheduleCommand(OpenModal{.View = UIView::Instantiate<UINotificationSettings>(), .CreateNavController = true});
}

}  // namespace

Ref<UIPaymentCardCell> UIPaymentCardCell::Instantiate(Ref<Shop::PaymentCard> card) {
  auto cell = UIView::Instantiate<UIPaymentCardCell>();
  cell->_card = card;
  cell->_offerImage->Load(card->ImageUrl);
  cell->_title->SetEmojiPrelocalizedText(card->Title);
  ShowAmount(*cell->_totalPriceCurrency, *card->TotalRewards());
  cell->_additionalValue->SetDisplay(!card->BadgeText.empty());
  cell->_additionalValue->SetPrelocalizedText(card->BadgeText);
  cell->_purchasePrice->SetPrelocalizedText(Shop::GetInappPrice(card->StoreId));
  // Both lists need at least one entry, as front() of an empty one is undefined; further entries
  // aren't shown.
  const auto &fixed = *card->FixedRewards.front(), &daily = *card->DailyRewards.front();
  constexpr std::string_view coin = "<sprite=\"GoldThumb\" name=\"badge\">";
  cell->_rewardsDetailsLabel->SetText(Strings::instantly_receive_amount_upon_purchase, coin, fixed.Amount, coin,
                                      daily.Amount, card->DurationDays);
  cell->_rewardsDisclaimerLabel->SetText(Strings::valid_for_n_days_from_purchase_date, card->DurationDays);
  ShowAmount(*cell->_claimCurrency, daily);
  // Shows the right container at once, not only at the first timer call. It reads _card, which has
  // to be set by now.
  cell->Tick();
  return cell;
}

void UIPaymentCardCell::Bind() {
  BindPress(*_infoIcon, [this] {
    ScheduleCommand(OpenPopup{.View = UIPaymentCardInfo::Instantiate(*_card), .Config = PopupConfig::ActionSheet()});
  });
  BindPress(*_purchaseButton, [this] { Buy(); });
  BindPress(*_claimButton, [this] { Claim(); });
}

void UIPaymentCardCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_card) return;
  // Polled, so that the countdowns stay current and a change in what IsOwned or IsClaimable
  // answers shows without a signal.
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
  ListenWhileDisplayed<Shop::PurchaseInProgress>([this](auto&) { UpdatePurchase(); });
  ListenWhileDisplayed<Shop::IapProductPurchased>([this](auto& purchase) {
    if (!purchase.Iap || purchase.Iap->ProductId != _card->StoreId) return;
    // Holds nothing of the cell, so the question doesn't depend on it if the refresh below
    // replaces it.
    Async::Run(OfferNotifications);
    Signal::Dispatch(Shop::RefreshCashShop{CashShopPage::PaymentCard});
  });
  // The signal tells of changes only, so the button's state at the start is read here.
  UpdatePurchase();
  Indicators::Update([](auto& unseen) { unseen.HasNewPaymentCard = false; });
}

void UIPaymentCardCell::Tick() {
  const bool isOwned = _card->IsOwned();
  _purchaseContainer->SetDisplay(!isOwned);
  _claimContainer->SetDisplay(isOwned);
  // UserState is dereferenced from here on, which a card on sale needn't have.
  if (!isOwned) return;
  const auto& state = *_card->UserState;
  const int left = SecondsUntil(state.ExpiresAt);
  EnableInClassList("expiring-soon", left < SevenDays);
  _expiresInLabel->SetText(Strings::expires_in, LocalizedValue::TimeLeft(left));
  _availableInLabel->SetText(Strings::available_in, LocalizedValue::TimeLeft(SecondsUntil(state.NextResetAt)));
  _availableInLabel->SetDisplay(!state.IsClaimable());
  _claimButton->SetDisplay(state.IsClaimable());
}

void UIPaymentCardCell::UpdatePurchase() {
  const bool isSold = Module::Get<IIapManager>().GetProduct(_card->StoreId).has_value();
  _purchaseButton->SetEnabled(isSold && !Module::Get<IShopManager>().PurchaseInProgress());
}

void UIPaymentCardCell::Buy() {
  auto method = std::make_shared<const Shop::PaymentMethod>(Shop::PaymentMethod::WithProductId(_card->StoreId));
  // Method and title are copied, so the purchase doesn't need the cell to stay.
  Async::Run([method, title = _card->Title] { return Module::Get<IShopManager>().MakePurchase(method, "", {}, title); });
}

void UIPaymentCardCell::Claim() {
  // Holds the card by its own Ref: the state is updated even if the cell is disposed during the
  // request, and only Tick needs the cell. If the request throws, nothing after it runs.
  RunAsync([this, card = _card](Ref<AsyncContext>) -> Task<> {
    const auto claimed = co_await Module::Get<IShopManager>().ClaimPaymentCardAsync(card->UserState->CardId);
    ScheduleCommand(OpenRewardPopup{.Rewards = claimed.Rewards, .AllowOpenAll = true});
    // A state from the answer is taken over; without one the old state is marked as claimed,
    // before Tick reads it.
    if (claimed.UpdatedUserState) card->UpdateUserState(claimed.UpdatedUserState);
    else card->UserState->State = fbs::shop::PaymentCardState::Claimed;
    Indicators::Update([](auto& unseen) { unseen.HasClaimablePaymentCard = false; });
    if (!IsDisposed()) Tick();
  }, {.modal = false});
}

// --- What it is

Ref<UIPaymentCardInfo> UIPaymentCardInfo::Instantiate(const Shop::PaymentCard& card) {
  auto info = UIView::Instantiate<UIPaymentCardInfo>();
  const auto daily = card.DailyRewards.front()->DisplayName(true);
  info->_title->SetText(Strings::name_info, card.Title);
  // The arguments follow the order of the text's placeholders. The hour is padded to two digits: 5
  // becomes 05:00.
  info->_description->SetText(Strings::payment_card_info, card.FixedRewards.front()->DisplayName(true), daily,
                              card.DurationDays, card.TotalRewards()->DisplayName(true), daily,
                              fmt::format("{:02}:00", card.DailyResetHours), card.DurationDays);
  return info;
}

void UIPaymentCardInfo::Bind() {
  BindPress(*_gotItButton, [this] { ClosePopupOrNavigateBack(*this); });
}

}  // namespace Vaziza::UI
