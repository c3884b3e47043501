/*
 * Ties the names of shop events to the values that they carry. A caller fills a struct and hands
 * it to Analytics::Log; EVENT lists the members that go out, so a new member has to be added there
 * as well. Callers name the members in their initializers, and C++ wants those in the order of
 * declaration, while the order within EVENT may differ. Surroundings and Drop are parts that
 * several events share. Members that are optional or have a default can be left out where a caller
 * has nothing to tell.
 */
#pragma once
#include "analytics/ShopTracking.h"

// What users buy, win and exchange. Types of items, currencies and rarities go by their AnalyticsName.
namespace Vaziza::Analytics {

// The user's crew and the timed event that runs, if any.
struct Surroundings {
  // The crew is independent of the event: a user with a crew still reports it while no event runs.
  // The three event fields are filled together.
  std::optional<std::string> crew_id{}, active_event_id{}, active_event_name{}, active_event_type{};
  PROPERTIES(crew_id, active_event_id, active_event_name, active_event_type)
};
using Drop = std::optional<ShopTracking::DropAnalyticsData>;

// Mixes two scopes: items_won and the levels describe how far the gacha has come, while the
// members ending in _in_a_spin count only what this result brought.
struct ShopSpunGacha {
  std::string gacha_id, gacha_name;
  int spin_count;
  // Items won divided by the number at which the completion reward is due, so 6 of 8 is 0.75.
  // Empty if there is no such number.
  std::optional<double> completion_pct;  // from 0 to 1
  // A free spin has a unit price of 1, and its currency is then the name of the kind of free spin.
  int unit_price;
  std::string currency;
  int total_price;
  bool limited_time_kompu_live;
  int completion_count, total_attempt_count, completion_attempt_count, num_items_in_grab;
  bool completed_on_spin, shown_multi_spin_confirmation;
  int items_won, kompus_won_in_a_spin, progress_rewards_won_in_a_spin, spin_progress_rewards_won_in_a_spin;
  int progress_level, spin_progress_level;
  // Both units come from the same span, with hours cut to whole ones: 5400 seconds are 1 hour.
  // They stay 0 without a limited time kompu.
  int64_t limited_time_kompu_duration = 0, limited_time_kompu_duration_seconds = 0;  // from its start to its end
  int64_t limited_time_kompu_age = 0, limited_time_kompu_age_seconds = 0;            // hours, seconds
  Surroundings surroundings;
  Drop drop;
  std::string source;  // "daily_free_spin", "ad_spin", "itemized_gacha_pack", "regular_spin"
  EVENT("Shop_SpunGacha", gacha_id, gacha_name, spin_count, completion_pct, unit_price, currency, total_price,
        limited_time_kompu_live, completion_count, total_attempt_count, completion_attempt_count, num_items_in_grab,
        completed_on_spin, shown_multi_spin_confirmation, items_won, kompus_won_in_a_spin,
        progress_rewards_won_in_a_spin, spin_progress_rewards_won_in_a_spin, progress_level, spin_progress_level,
        limited_time_kompu_duration, limited_time_kompu_duration_seconds, limited_time_kompu_age,
        limited_time_kompu_age_seconds, surroundings, drop, source)
};

// Logged for failed purchases too, so success has to be looked at before prices are summed up.
// PurchasedIAP follows only for successful ones.
struct BoughtIap {
  bool success;
  std::string iap_id;
  int currency_amount;
  std::string currency_type;
  double usd_price;
  bool has_additional_rewards;
  std::string purchase_platform;
  std::optional<std::string> sale_id{}, rulesets{}, rulenames{}, source{};  // of the sale, if it was one
  Surroundings surroundings;
  EVENT("Shop_BoughtIAP", success, iap_id, currency_amount, currency_type, usd_price, has_additional_rewards,
        purchase_platform, sale_id, rulesets, rulenames, source, surroundings)
};

struct PurchasedIAP {
  std::string product_id;
  double amount;  // US dollars
  std::string currency = "USD";
  EVENT("UA_PurchasedIAP", product_id, currency, amount)
};

// Goes out once, guarded by Settings::PurchasedFirstIap.
struct PurchasedFirstIAP {
  EVENT(ToAll("UA_PurchasedFirstIAP", "PurchasedFirstIAP"))
};

struct BoughtItem {
  std::string item_id, type, item_name, currency;
  int unit_price, quantity;
  Surroundings surroundings;
  EVENT("Shop_BoughtItem", item_id, type, item_name, currency, unit_price, quantity, surroundings)
};

struct BoughtItemOffer {
  // item_bought repeats the first entry of offer_contents, or is "n/a" if the offer holds nothing.
  std::string item_collection_id, item_bought;
  std::vector<std::string> offer_contents;
  bool is_gift;
  int age, age_seconds, amount;  // hours and seconds since its collection began
  // These three are set together and stay empty for an offer without a price. price is the unit
  // price multiplied by amount.
  std::optional<std::string> price_currency{};
  std::optional<int> unit_price{}, price{};
  // The collection's type of sale decides whether these or the ltis_ members are filled; one event
  // never has both.
  std::optional<int> lsis_stock_remaining{}, lsis_stock_initial{};  // of a limited stock
  // Of a limited time.
  std::optional<int> ltis_age{}, ltis_age_seconds{}, ltis_time_remaining{}, ltis_time_remaining_seconds{};
  Surroundings surroundings;
  Drop drop;
  EVENT("Shop_BoughtItemOffer", item_collection_id, item_bought, offer_contents, is_gift, age, age_seconds, amount,
        price_currency, unit_price, price, lsis_stock_remaining, lsis_stock_initial, ltis_age, ltis_age_seconds,
        ltis_time_remaining, ltis_time_remaining_seconds, surroundings, drop)
};

struct BoughtSoftCurrency {
  std::string type;
  int amount;
  Surroundings surroundings;
  // Declared last with a default, so that callers who report a completed purchase needn't name it.
  bool success = true;
  EVENT("Shop_BoughtSoftCurrency", success, type, amount, surroundings)
};

struct BoughtGoldBar {
  std::string goldbar_id;
  Surroundings surroundings;
  EVENT("Shop_BoughtGoldBar", goldbar_id, surroundings)
};

struct SoldGoldBar {
  // Both lists run in parallel: amounts[i] is what goldbar_ids[i] brought, and receivedGold is
  // their sum. Bars that brought 50 and 80 give 130.
  std::vector<std::string> goldbar_ids{};
  std::vector<int64_t> amounts{};
  int64_t receivedGold = 0;
  Surroundings surroundings;
  EVENT("Shop_SoldGoldBar", goldbar_ids, amounts, receivedGold, surroundings)
};

// Describes one item of a reward, so a video that gives two items is logged twice.
struct WatchedAd {
  std::string item_type;
  int item_count;
  std::string source;  // "video_ad", "offerwall"
  Surroundings surroundings;
  EVENT("Shop_WatchedAd", item_type, item_count, source, surroundings)
};

struct BoughtSale {
  std::string sale_id, payment_method;
  // The currency members are filled only if the payment method has a cost in a currency of the
  // game; the custom name also needs a currency that can be found.
  std::optional<std::string> currency_type{};
  std::optional<int> currency_amount{};
  std::optional<std::string> custom_currency_name{};
  std::optional<double> revenue_amount_in_usd;
  std::optional<std::string> purchased_items{};  // "Gold:20, Clothing:1"
  Drop drop;
  std::string purchase_platform;
  EVENT("Shop_BoughtSale", sale_id, payment_method, currency_type, currency_amount, custom_currency_name,
        revenue_amount_in_usd, purchased_items, drop, purchase_platform)
};

struct SpunLuckyWheel {
  std::string reward_type;
  int reward_amount;
  std::string spin_type;
  EVENT("LuckyWheel_SpunLuckyWheel", reward_type, reward_amount, spin_type)
};

struct ChangedDropNotificationSettings {
  std::string content_type, drop_id, drop_content_id;
  std::string status;  // "enabled", "disabled"
  bool success;
  EVENT("Drop_ChangedNotificationSettings", content_type, drop_id, drop_content_id, status, success)
};

struct SaleImpression {
  std::string sale_id;
  ShopTracking::IapSaleSource source;
  std::string iap_id, rulenames, rulesets;  // joined with ", "
  EVENT("Shop_SaleImpression", sale_id, source, iap_id, rulenames, rulesets)
};

struct PurchaseButtonTapped {
  std::string product_id, payment_method;
  // In the user's own currency, unlike web_price_usd, which is in whole dollars with cents as the
  // fraction. Compare amounts only together with the code below.
  double iap_localized_currency_amount;
  std::optional<std::string> iap_localized_currency_code;
  double web_price_usd;
  int gold_amount;
  bool is_web_store;
  EVENT("Shop_PurchaseButtonTapped", product_id, payment_method, iap_localized_currency_amount,
        iap_localized_currency_code, web_price_usd, gold_amount, is_web_store)
};

struct ShopWishedGachaItem {
  std::string gacha_id, gacha_name, item_id, item_type, item_name;
  EVENT("Shop_WishedGachaItem", gacha_id, gacha_name, item_id, item_type, item_name)
};

struct WatchedGachaIntro {
  std::string gacha_id;
  bool is_first_time_video;
  int watch_time_ms, video_duration_ms;
  double watch_percentage;  // from 0 to 1
  EVENT("Shop_GachaIntroVideoWatched", gacha_id, is_first_time_video, watch_time_ms, video_duration_ms,
        watch_percentage)
};

// Rewarded videos, as the attribution service counts them.
struct StartedVideoAd {
  std::string source;
  EVENT(ToAttribution("StartedVideoAd"), source)
};

struct CompletedVideoAd {
  std::string source;
  EVENT(ToAttribution("CompletedVideoAd"), source)
};

struct FinishedTradeSession {
  std::string partner_id;
  std::optional<std::string> end_state;  // "cancelled", "none", "locked", "accepted", "collected"
  int gold_count_self, gold_count_partner, legendary_count_self, legendary_count_partner, epic_count_self,
      epic_count_partner, rare_count_self, rare_count_partner, other_count_self, other_count_partner;
  EVENT("Messenger_FinishedTradeSession", partner_id, end_state, gold_count_self, gold_count_partner,
        legendary_count_self, legendary_count_partner, epic_count_self, epic_count_partner, rare_count_self,
        rare_count_partner, other_count_self, other_count_partner)
};

}  // namespace Vaziza::Analytics
