/*
 * Works out the text, the price and the availability of the purchase button. Of goes through the
 * obstacles in order of precedence, and the first that applies gives the title; only Buy enables
 * the button, while the other states keep the defaults and stay disabled. The time is passed in,
 * so a countdown moves on only when Of is called again.
 */
#include "screens/items/ItemInfoPurchaseButtonState.h"

#include "l10n/strings/screens/items.h"
#include "shop/ItemCollection.h"

namespace Vaziza::UI {

using Offered = ItemInfoConfiguration::CollectionItemInfo;
using State = ItemInfoPurchaseButtonState;

namespace {

State Buy(const ItemInfoConfiguration& about, int32_t amount, bool isLimited) {
  const auto cost = about.GetItemCost();
  // An item without a known cost can still be bought; the button then shows no price.
  return {.Title = Strings::buy,
          .Cost = cost ? std::optional(cost->MultipliedBy(amount)) : std::nullopt,
          .Enabled = true,
          .EnableQuantityPicker = !isLimited};
}

// The user has bought as many as one may.
State LimitReached(const Shop::ItemCollectionSectionOffer& offer, Clock::Utc now) {
  // A lifetime limit never resets, so there is nothing to count down to. For other periods a reset
  // time already past counts as 0 seconds left.
  if (!offer.Limit || offer.Limit->Period == fbs::shop::MaxPurchasePeriod::Lifetime) return {Strings::sale_ended};
  const auto left = std::chrono::duration_cast<std::chrono::seconds>(offer.Limit->ResetsAt - now);
  return {LocalizedValue::TimeLeft(Saturate<int32_t>(std::max<int64_t>(left.count(), 0)))};
}

}  // namespace

State State::Of(const ItemInfoConfiguration& about, int32_t amount, Clock::Utc now,
                std::optional<Clock::Utc> lastPurchase) {
  const auto* offered = about.Get<Offered>();
  if (!offered) return Buy(about, amount, false);
  const auto& collection = *offered->ItemCollection;
  const auto& item = *offered->Item;
  const bool isLimited = collection.SaleType != fbs::shop::LimitedSaleType::None;
  // The user's own limit comes before expiry and sold out, so it is what shows when several apply.
  if (!item.CanPurchaseMore()) return LimitReached(*item.Offer, now);
  if (collection.ExpirationTime && *collection.ExpirationTime < now) return {Strings::sale_ended};
  if (item.IsSoldOut()) return {Strings::sold_out};
  constexpr std::chrono::seconds pause(20);
  // Five seconds after a purchase the title is "15", and from the twentieth second on the pause is
  // over. A purchase later than now, as after the clock was set back, is ignored.
  if (isLimited && lastPurchase && *lastPurchase <= now && now < *lastPurchase + pause) {
    const auto passed = std::chrono::duration_cast<std::chrono::seconds>(now - *lastPurchase);
    return {fmt::to_string((pause - passed).count())};
  }
  if (collection.StartTime > now) return {Strings::coming_soon};
  return Buy(about, amount, isLimited);
}

int32_t State::MaxAmount(const ItemInfoConfiguration& about) {
  constexpr int32_t most = 100;
  const auto* offered = about.Get<Offered>();
  if (!offered || !offered->Item->Offer->Limit) return most;
  // With 3 purchases remaining the answer is 3, with 250 it is 100.
  return std::min(most, Saturate<int32_t>(offered->Item->Offer->Limit->PurchasesRemaining));
}

}  // namespace Vaziza::UI
