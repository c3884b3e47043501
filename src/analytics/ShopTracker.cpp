/*
 * Turns purchases, sales and gacha spins into analytics events. Rewards from ads arrive by a
 * signal that LoadAsync listens to; for everything else the code that completes the action calls
 * the matching Track method. Such a method collects the facts from the shop's own objects,
 * converts units and names, and logs the result. Most of them add CurrentSurroundings, which is
 * read at the moment of logging. The one thing remembered between calls is the setting that tells
 * whether a first purchase was already reported.
 */
#include "analytics/ShopTracker.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ItemNames.h"
#include "analytics/Settings.h"
#include "analytics/ShopEvents.h"
#include "commands/Items.h"
#include "device/AppInfo.h"
#include "events/IEventManager.h"
#include "items/GameItemExtensions.h"
#include "items/InventorySignals.h"
#include "items/ItemDescriptor.h"
#include "items/ShopAttributes.h"
#include "shop/Gacha.h"
#include "shop/ItemCollection.h"
#include "shop/PurchaseIapResult.h"
#include "social/Crew.h"
#include "social/User.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

MODULE_CLASS(ShopTracker)

using fbs::networking::socket::notification::InventoryChangeSource;
using fbs::networking::socket::shop::FreeSpinType;
using fbs::networking::socket::shop::GachaBonusRewardType;
using fbs::shop::GachaProgressRewardType;

namespace {

// Missing parts are no error: without a user, a crew, an event manager or a running event the
// fields stay empty, so callers needn't check anything beforehand.
Analytics::Surroundings CurrentSurroundings() {
  Analytics::Surroundings now;
  if (const auto user = User::Local(); user && user->Crew) now.crew_id = user->Crew->Id;
  auto* events = Module::TryGet<Events::IEventManager>();
  if (const auto event = events ? events->ActiveEventData() : std::nullopt) {
    now.active_event_id = event->Id;
    now.active_event_name = event->Title;
    now.active_event_type = Events::AnalyticsName(event->Type);
  }
  return now;
}

std::string Join(const std::vector<std::string>& texts) { return fmt::format("{}", fmt::join(texts, ", ")); }

std::string TypeName(const CurrencyCost& cost) { return std::string(AnalyticsName(ToGameItemType(cost.Type))); }

// An item without a descriptor is named by its own text instead.
std::string DescriptorName(const GameItem& item) {
  const auto descriptor = item.Descriptor();
  return descriptor ? descriptor->Name : item.Text;
}

// Cuts a duration to whole seconds and derives the hours from them. Both round towards zero: 7199
// seconds are 1 hour, and -1800 seconds are 0 hours, though Seconds stays negative.
struct Span {
  explicit Span(Clock::Utc::duration time) : Seconds(std::chrono::duration_cast<std::chrono::seconds>(time).count()) {}
  int64_t Seconds;
  int64_t Hours() const { return Seconds / 3600; }
};

void TrackAdRewards(const Signals::RewardReceived& received) {
  const bool isVideo = received.ChangeSource == InventoryChangeSource::RewardVideo;
  // Rewards from other sources raise the same signal and have to be dropped here, or they would
  // count as watched ads.
  if (!isVideo && received.ChangeSource != InventoryChangeSource::Offerwall) return;
  for (auto& item : received.Items) {
    Analytics::Log(Analytics::WatchedAd{.item_type = std::string(AnalyticsName(item->Type)),
                                        .item_count = item->Amount,
                                        .source = isVideo ? "video_ad" : "offerwall",
                                        .surroundings = CurrentSurroundings()});
  }
}

}  // namespace

Task<> ShopTracker::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::RewardReceived>(TrackAdRewards);
  co_return;
}

// --- For money

void ShopTracker::TrackPurchase(const StorePurchase& purchase) {
  // The binding has to name all members of StorePurchase in their order; adding or moving one
  // there means changing this line.
  const auto& [result, product, gained, receipt, signature, sale, isKnown] = purchase;
  // The amount is in cents, 499 for 4.99 dollars. Dividing by 100.0 and not by 100 keeps the
  // fraction.
  const double price = result.UsdAmount / 100.0;
  Analytics::BoughtIap bought{.success = result.Success,
                              .iap_id = product,
                              .currency_amount = gained.Amount,
                              .currency_type = TypeName(gained),
                              .usd_price = price,
                              .has_additional_rewards = !result.Rewards.empty(),
                              .purchase_platform = AppInfo::Current().OS,
                              .surroundings = CurrentSurroundings()};
  // Outside a sale these fields stay empty, which tells an ordinary purchase from one in a sale.
  if (sale) {
    bought.sale_id = sale->SaleId;
    bought.rulesets = Join(sale->Rulesets);
    bought.rulenames = Join(sale->RuleNames);
    bought.source = std::string(NameOf(sale->Source));
  }
  Analytics::Log(bought);
  // Everything below counts as income, so a failed purchase or one that isn't known must not get
  // there.
  if (!isKnown || !result.Success) return;

  if (auto* analytics = Module::TryGet<IAnalyticsManager>()) {
    analytics->LogRevenue({.ProductId = product, .UsdPrice = price, .Receipt = receipt, .Signature = signature});
  }
  Analytics::Log(Analytics::PurchasedIAP{.product_id = product, .amount = price});
  // The flag is kept in the settings, so later purchases end here. It is set only after the event
  // has been handed over.
  if (Settings::PurchasedFirstIap.Get()) return;
  Analytics::Log(Analytics::PurchasedFirstIAP());
  Settings::PurchasedFirstIap.Set(true);
}

void ShopTracker::TrackSalePurchase(const std::string& saleId, const Shop::PaymentMethod& method, Items items,
                                    std::optional<double> revenueInUsd, const Drop& drop) {
  Analytics::BoughtSale bought{.sale_id = saleId,
                               .payment_method = std::string(method.ToAnalyticsName()),
                               .revenue_amount_in_usd = revenueInUsd,
                               .drop = drop,
                               .purchase_platform = AppInfo::Current().OS};
  if (const auto& cost = method.Cost) {
    bought.currency_type = TypeName(*cost);
    bought.currency_amount = cost->Amount;
    // Only custom currencies are looked up, as the others are fully told by their type. If the
    // lookup finds nothing, the name stays empty and the sale is still logged.
    const auto currency = cost->CustomCurrencyId ? FindCurrency(*cost) : std::nullopt;
    if (currency) bought.custom_currency_name = currency->Descriptor->Name;
  }
  std::vector<std::string> purchased;
  for (auto& item : items) purchased.push_back(fmt::format("{}:{}", AnalyticsName(item->Type), item->Amount));
  // Without items the field stays empty instead of holding an empty text.
  if (!purchased.empty()) bought.purchased_items = Join(purchased);
  Analytics::Log(bought);
}

// A given saleId takes precedence over the sale's own; an empty one means that there is no other.
ShopTracking::SaleAnalyticsData ToAnalyticsData(const Shop::IAPSaleV2& sale, ShopTracking::IapSaleSource source,
                                                const std::string& saleId) {
  return {saleId.empty() ? sale.SaleId : saleId, sale.IAPId(), sale.Rulesets, sale.RuleNames, source};
}

void ShopTracker::TrackSaleImpression(const ShopTracking::SaleAnalyticsData& sale) {
  Analytics::Log(Analytics::SaleImpression{.sale_id = sale.SaleId,
                                           .source = sale.Source,
                                           .iap_id = sale.IAPId,
                                           .rulenames = Join(sale.RuleNames),
                                           .rulesets = Join(sale.Rulesets)});
}

void ShopTracker::TrackPurchaseButtonTap(const Shop::PaymentMethod& method, double localPrice,
                                         const std::string& localCurrency) {
  // A tap is logged before anything is paid, so parts may be missing: no product becomes an empty
  // text and no cost becomes 0 gold. The web price is turned from cents into dollars, 1999 into
  // 19.99.
  Analytics::Log(Analytics::PurchaseButtonTapped{.product_id = method.ProductId.value_or(""),
                                                 .payment_method = std::string(method.ToAnalyticsName()),
                                                 .iap_localized_currency_amount = localPrice,
                                                 .iap_localized_currency_code = localCurrency,
                                                 .web_price_usd = method.WebUsdPrice / 100.0,
                                                 .gold_amount = method.Cost ? method.Cost->Amount : 0,
                                                 .is_web_store = method.IsWeb()});
}

// --- For what the game has

void ShopTracker::TrackItemPurchase(const GameItem& item) {
  // Gold bars are furniture by their type and have to be picked out first, or they would be logged
  // as ordinary items. The cast gives null for other descriptors and for none at all, and both go
  // on below.
  const auto furniture = std::dynamic_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
  if (furniture && furniture->FurnitureType == FurnitureType::GoldBar) {
    return Analytics::Log(Analytics::BoughtGoldBar{.goldbar_id = item.Id, .surroundings = CurrentSurroundings()});
  }
  const std::string type(AnalyticsName(item.Type));
  // Bubbles are a currency themselves, so they are reported by amount and without a price.
  if (item.Type == GameItemType::Bubbles) {
    return Analytics::Log(Analytics::BoughtSoftCurrency{
        .type = type, .amount = item.Amount, .surroundings = CurrentSurroundings()});
  }
  const auto attributes = GetShopAttributes(item);
  // An item whose shop attributes name no cost is reported with Bubbles as its currency.
  const auto cost = attributes && attributes->Cost ? *attributes->Cost : CurrencyCost{CurrencyType::Bubbles};
  Analytics::Log(Analytics::BoughtItem{.item_id = item.Id,
                                       .type = type,
                                       .item_name = DescriptorName(item),
                                       .currency = TypeName(cost),
                                       .unit_price = cost.Amount,
                                       .quantity = item.Amount,
                                       .surroundings = CurrentSurroundings()});
}

void ShopTracker::TrackItemOfferPurchase(const Shop::ItemCollection& collection, size_t sectionIndex, size_t offerIndex,
                                         int amount, const Drop& drop) {
  // The indexes come from the caller and may not fit the collection; then nothing is logged. The
  // section has to be checked before its offers can be counted.
  if (sectionIndex >= collection.Sections.size()) return;
  const auto& section = collection.Sections[sectionIndex];
  if (offerIndex >= section.Offers.size()) return;
  const auto& offer = *section.Offers[offerIndex];
  std::vector<std::string> contents;
  for (auto& item : offer.Rewards) contents.push_back(AnalyticsItemId(*item, true));
  const auto now = Clock::Current().UtcNow();
  // One reading of the clock serves both the age and the time left, so the two fit together.
  const Span age(now - collection.StartTime);
  Analytics::BoughtItemOffer bought{.item_collection_id = collection.Id,
                                    .item_bought = contents.empty() ? "n/a" : contents.front(),
                                    .offer_contents = contents,
                                    .is_gift = section.ForCrew,
                                    .age = int(std::max<int64_t>(age.Hours(), 0)),
                                    .age_seconds = int(std::max<int64_t>(age.Seconds, 0)),
                                    .amount = amount,
                                    .surroundings = CurrentSurroundings(),
                                    .drop = drop};
  if (const auto cost = offer.Price()) {
    bought.price_currency = TypeName(*cost);
    bought.unit_price = cost->Amount;
    // For a unit price of 30 and an amount of 3, unit_price stays 30 and price is the cost of all
    // three.
    bought.price = cost->MultipliedBy(amount).Amount;
  }
  // Only the figures that belong to the kind of sale are set; for other kinds both groups stay
  // empty.
  if (collection.SaleType == fbs::shop::LimitedSaleType::LimitedStockItem) {
    bought.lsis_stock_remaining = int(offer.LimitedStockRemaining);
    bought.lsis_stock_initial = int(offer.LimitedStockTotal);
  } else if (collection.SaleType == fbs::shop::LimitedSaleType::LimitedTimeItem) {
    bought.ltis_age = int(age.Hours());
    bought.ltis_age_seconds = int(age.Seconds);
    // Without an end there is no time left to tell, so both fields stay empty. After the end the
    // seconds are negative.
    if (collection.ExpirationTime) {
      const Span left(*collection.ExpirationTime - now);
      bought.ltis_time_remaining = int(left.Hours());
      bought.ltis_time_remaining_seconds = int(left.Seconds);
    }
  }
  Analytics::Log(bought);
}

// Reports all bars in one event. A bar without a sell price still appears in the lists, with an
// amount of 0, so that ids and amounts keep matching.
void ShopTracker::TrackSoldGoldBars(Items items) {
  Analytics::SoldGoldBar sold{.surroundings = CurrentSurroundings()};
  for (auto& item : items) {
    const auto attributes = GetShopAttributes(*item);
    const int64_t price = attributes && attributes->SellPrice ? attributes->SellPrice->Amount : 0;
    sold.goldbar_ids.push_back(item->Id);
    // The price is held in 64 bits, so the product is calculated in 64 bits as well. A price of 25
    // for 2 bars adds 50.
    sold.amounts.push_back(price * item->Amount);
    sold.receivedGold += sold.amounts.back();
  }
  Analytics::Log(sold);
}

// --- For a spin

void ShopTracker::TrackGachaSpin(const Shop::GachaSpinResult& spin, const Drop& drop, bool shownMultiSpinConfirmation) {
  const auto& gacha = *spin.Gacha;
  const bool isFree = spin.FreeSpinType != FreeSpinType::None;
  // A free spin counts as 1 of its kind, so that 3 ad spins cost 3 of that kind and not 0. A spin
  // without a cost takes the same path, which also keeps SpinCost from being read while empty.
  const auto cost = isFree || !spin.SpinCost ? CurrencyCost{.Amount = 1} : spin.SpinCost->Cost;
  const int won = int(gacha.ItemsWon.size()), all = gacha.CompletionRewardAwardedAt();
  // Counts the rewards inside the bonuses, not the bonuses: two of the same type with 1 and 3
  // rewards give 4.
  auto itemsOf = [&](GachaBonusRewardType type) {
    int count = 0;
    for (auto& bonus : spin.BonusRewards) count += bonus.Type == type ? int(bonus.Rewards.size()) : 0;
    return count;
  };
  // The level is the number of rewards whose threshold has been reached. With thresholds at 5, 10
  // and 20, a progress of 12 is level 2.
  auto levelOf = [&](GachaProgressRewardType type, int progress) {
    return int(std::ranges::count_if(gacha.ProgressRewards, [&](auto& reward) {
      return reward.RewardType == type && reward.AwardedAtCount <= progress;
    }));
  };
  size_t itemsInGrab = 0;
  // A gacha with kompu rewards offers those and its regular ones; without them the items of the
  // progress rewards are counted instead.
  if (gacha.KompuRewards.empty()) {
    for (auto& reward : gacha.ProgressRewards) itemsInGrab += reward.Rewards.size();
  } else {
    itemsInGrab = gacha.Rewards.size() + gacha.KompuRewards.size();
  }
  // Free spins are sorted out first, and a blind box is looked for only if the spin was paid.
  // Other kinds of free spin keep "regular_spin".
  std::string source = "regular_spin";
  if (spin.FreeSpinType == FreeSpinType::GachaFreeSpin) source = "daily_free_spin";
  else if (spin.FreeSpinType == FreeSpinType::AdSpin) source = "ad_spin";
  else if (!isFree && spin.SpinCost && spin.SpinCost->Descriptor->IsBlindBoxSpin()) source = "itemized_gacha_pack";

  // The share is calculated as a double, since 6 / 8 in integers would be 0. If no completion
  // reward is due at any number, it stays empty, which also avoids a division by zero.
  Analytics::ShopSpunGacha spun{
      .gacha_id = gacha.Id,
      .gacha_name = gacha.NonLocalizedTitle.empty() ? gacha.Title : gacha.NonLocalizedTitle,
      .spin_count = spin.SpinCount,
      .completion_pct = all > 0 ? std::optional(double(won) / all) : std::nullopt,
      .unit_price = cost.Amount,
      .currency = isFree ? std::string(AnalyticsName(spin.FreeSpinType)) : TypeName(cost),
      .total_price = cost.MultipliedBy(spin.SpinCount).Amount,
      .limited_time_kompu_live = gacha.LimitedTimeKompu && gacha.LimitedTimeKompu->IsLive(),
      .completion_count = gacha.ClaimKompuCount,
      .total_attempt_count = gacha.TotalSpinCount,
      .completion_attempt_count = gacha.SpinCountSinceReset,
      .num_items_in_grab = int(itemsInGrab),
      .completed_on_spin = std::ranges::any_of(
          spin.BonusRewards, [](auto& bonus) { return bonus.Type == GachaBonusRewardType::Kompu; }),
      .shown_multi_spin_confirmation = shownMultiSpinConfirmation,
      .items_won = won,
      .kompus_won_in_a_spin = itemsOf(GachaBonusRewardType::Kompu),
      .progress_rewards_won_in_a_spin = itemsOf(GachaBonusRewardType::Progress),
      .spin_progress_rewards_won_in_a_spin = itemsOf(GachaBonusRewardType::SpinProgress),
      .progress_level = levelOf(GachaProgressRewardType::ItemCount, won),
      .spin_progress_level = levelOf(GachaProgressRewardType::SpinCount, gacha.SpinRewardProgress()),
      .surroundings = CurrentSurroundings(),
      .drop = drop,
      .source = source};
  // Set afterwards, as many gachas have no such kompu and then keep the zeros. One that lasts 36.5
  // hours gives 36 and 131400. The age goes on growing after the end and can exceed the duration.
  if (const auto& kompu = gacha.LimitedTimeKompu) {
    const Span duration(kompu->ExpirationTime - kompu->StartTime), age(Clock::Current().UtcNow() - kompu->StartTime);
    spun.limited_time_kompu_duration = duration.Hours();
    spun.limited_time_kompu_duration_seconds = duration.Seconds;
    spun.limited_time_kompu_age = age.Hours();
    spun.limited_time_kompu_age_seconds = age.Seconds;
  }
  Analytics::Log(spun);
}

}  // namespace Vaziza
