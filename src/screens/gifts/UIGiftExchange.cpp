/*
 * Lays out the contents of gifts as cards and trades the chosen ones for currency. Instantiate
 * turns the gifts into a flat list of choices that keeps their order. Each selection goes through
 * Choose, which updates the cards, the count and the value from ValueOf together. Exchange then
 * groups the chosen items by gift again, sends them and opens what came back.
 */
#include "screens/gifts/UIGiftExchange.h"

#include "commands/PopupCommands.h"
#include "items/GameItemExtensions.h"
#include "items/RewardSignals.h"
#include "items/ShopAttributes.h"
#include "l10n/strings/screens/gifts.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/items/UIItemCard.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGiftExchange, UINavigationView)

std::vector<CurrencyCost> UIGiftExchange::ValueOf(const GameItems& items) {
  std::vector<CurrencyCost> values;
  for (auto type : {CurrencyCost::CurrencyType::Gold, CurrencyCost::CurrencyType::Bubbles}) {
    int64_t sum = 0;
    // Tells a price of zero from no price at all: the first still gives an entry, the second gives
    // none.
    bool isCost = false;
    for (auto& item : items) {
      const auto shop = GetShopAttributes(*item);
      if (!shop || !shop->Cost || shop->Cost->Type != type) continue;
      isCost = true;
      sum += shop->Cost->Amount;
    }
    // Nine tenths of the whole sum, rounded down once: three items at 5 give 15 * 9 / 10 = 13,
    // where rounding each would give 12. Multiplying in 64 bits comes before the limit to 32.
    if (isCost) values.push_back({type, Saturate<int32_t>(sum * 9 / 10)});
  }
  return values;
}

Ref<UIGiftExchange> UIGiftExchange::Instantiate(const Giftables& giftables) {
  auto page = UIView::Instantiate<UIGiftExchange>();
  auto& choices = page->_choices;
  constexpr int32_t most = 200;  // of one thing: others say how many there are
  size_t count = 0;
  for (auto& [giftId, items] : giftables) {
    for (auto& item : items) {
      ++count;
      // Exchangeable stacks are split so that each copy can be chosen alone: 5 become five cards,
      // 250 become 200. Anything else gets one card with its full amount.
      const int32_t copies = item->IsExchangeable() ? std::min(item->Amount, most) : std::min(item->Amount, 1);
      for (int32_t i = 0; i < copies; ++i) {
        choices.push_back({giftId, item->IsExchangeable() ? item->WithAmount(1) : item});
      }
    }
  }
  const bool isSingle = count == 1;
  if (isSingle && !choices.empty()) choices.resize(1);
  for (size_t i = 0; i < choices.size(); ++i) {
    auto card = UIItemCard::Instantiate(choices[i].Item, UIItemCardOptions::RewardSummary);
    card->SetEnabled(choices[i].Item->IsExchangeable());
    choices[i].Cell = card;
    BindPress(*card, [self = page.get(), i, isSingle] {
      if (isSingle) return;
      // Flips the pressed card and keeps the rest: the comparison is true for that one alone, so
      // its state is inverted, while the others are compared with false and stay as they were.
      self->Choose([&](auto& each) { return each.IsChosen != (&each == &self->_choices[i]); });
    });
    page->_cells->Add(card);
  }
  page->_cells->EnableInClassList("gift-exchange__cells--single", isSingle);
  page->_selectAllButton->SetDisplay(!isSingle);
  // Also sets the first state of the footer: a single exchangeable item starts chosen, otherwise
  // nothing is and the footer is hidden.
  page->Choose([&](auto& each) { return isSingle && each.Item->IsExchangeable(); });
  return page;
}

void UIGiftExchange::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::gift_exchanging);
}

void UIGiftExchange::Bind() {
  BindPress(*_selectAllButton, [this] { Choose([](auto& each) { return each.Item->IsExchangeable(); }); });
  // A short press does nothing; giving items away takes a long one.
  BindPress(*_exchangeButton, nullptr, {.onLongPress = [this] { Exchange(); }});
}

void UIGiftExchange::Choose(const std::function<bool(const Choice&)>& isChosen) {
  GameItems chosen;
  for (auto& each : _choices) {
    // The function still sees the old IsChosen here, which the toggle in Instantiate relies on.
    each.IsChosen = isChosen(each);
    each.Cell->SetCheckedPseudoState(each.IsChosen);
    if (each.IsChosen) chosen.push_back(each.Item);
  }
  _footer->SetDisplay(!chosen.empty());
  _exchangeItemsButtonLabel->SetPrelocalizedText(Strings::exchange_num_items.FormatPlural(double(chosen.size())));
  ClearAndDisposeChildren(*_currenciesContainer);
  for (auto& value : ValueOf(chosen)) {
    auto currency = Engine::Make<UICurrency>();
    currency->SetCurrency(value);
    _currenciesContainer->Add(currency);
  }
}

void UIGiftExchange::Exchange() {
  if (IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    Inbox::Giftables given;
    for (auto& each : _choices) {
      if (!each.IsChosen) continue;
      // Comparing with the last group is enough because choices of one gift are neighbours: A, A,
      // B becomes A with two items and B with one.
      if (given.empty() || given.back().first != each.GiftId) given.emplace_back(each.GiftId, std::vector<Ref<GameItem>>());
      // The amount stays the same; the call yields an item that is not const, as Giftables wants.
      given.back().second.push_back(each.Item->WithAmount(each.Item->Amount));
    }
    const auto received = co_await Module::Get<Inbox::IGifts>().ExchangeGiftsAsync(std::move(given));
    ScheduleCommand(OpenRewardPopup{.Rewards = {received.begin(), received.end()}, .AllowOpenAll = true});
    Signal::Dispatch(Signals::GiftExchanged{});
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
