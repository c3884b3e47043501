/*
 * Turns what the server tells about plans into plain values, and picks the texts and the plan that
 * fit a user's case. A plan's source is read from a name, and the choices further down go by that
 * source. Features come in two lists: typed ones, which set amounts, and described ones, which are
 * only shown. The searches at the end look through the main plan and the extra ones together.
 */
#include "shop/Subscription.h"

#include "base/Text.h"
#include "core/Dates.h"
#include "items/ProfileBackground.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"

namespace Vaziza {

using flatbuffers::GetString;

// Case doesn't matter: "AppStore" becomes "appstore" and gives IOS, as "ios" does. A name that
// isn't in the table gives Unknown instead of failing.
SubscriptionSource ReadSubscriptionSource(std::string_view name) {
  using enum SubscriptionSource;
  static constexpr std::pair<std::string_view, SubscriptionSource> names[] = {
      {"android", Android}, {"ios", IOS}, {"appstore", IOS}, {"web", Web}, {"lm", LM}};
  const auto known = std::ranges::find(names, ToLower(name), &std::pair<std::string_view, SubscriptionSource>::first);
  return known == std::end(names) ? Unknown : known->second;
}

// The order decides: Web and the stores are settled by the source alone, and Unknown gets the text
// for mobile. The two flags count only for LM, and canChangePlan only if there is an extra plan as
// well.
LocalizedString ToManagePlanInfo(SubscriptionSource source, bool hasExtraSub, bool canChangePlan) {
  if (source == SubscriptionSource::Web) return Strings::cant_manage_subscription_error_web;
  if (source != SubscriptionSource::LM) return Strings::cant_manage_subscription_error_mobile;
  if (!hasExtraSub) return Strings::cant_manage_subscription_error_lm;
  return canChangePlan ? Strings::cant_manage_subscription_error_lm_and_paid
                       : Strings::cant_manage_subscription_error_lm_and_paid_different_account;
}

// Whatever isn't Android gets the iOS text, even no source at all. The message below chooses the
// same way, so that title and text match.
LocalizedString ToAlreadySubscribedTitle(std::optional<SubscriptionSource> source) {
  return source == SubscriptionSource::Android ? Strings::android_account_is_already_subscribed
                                               : Strings::ios_account_is_already_subscribed;
}

LocalizedString ToAlreadySubscribedMessage(std::optional<SubscriptionSource> source) {
  return source == SubscriptionSource::Android ? Strings::android_subscription_already_linked_to_another_account
                                               : Strings::ios_subscription_already_linked_to_another_account;
}

Subscription Subscription::Read(const fbs::shop::Subscription& table) {
  Subscription subscription{.ProductId = GetString(table.product_id()),
                            .Status = table.status(),
                            .Source = ReadSubscriptionSource(GetString(table.source()))};
  // The field is a pointer because it may be absent: then there is no billing date, which differs
  // from one that is zero seconds away.
  if (auto* seconds = table.next_billing_date_in()) {
    subscription.NextBillingDateAt = ToDateTimeRelative(seconds->value());
  }
  return subscription;
}

Ref<const SubscriptionFeatures> SubscriptionFeatures::Read(
    const fbs::networking::socket::shop::GetSubscriptionFeatureInfoListResponse& response) {
  auto features = std::make_shared<SubscriptionFeatures>();
  for (auto* feature : Entries(response.features())) {
    const auto kind = feature->data_type();
    // Has to be asked before the kind is added, or no feature would ever be the first.
    const bool isFirst = !features->Has(kind);
    features->Features.push_back(kind);
    // Of features of one kind the first sets the values. With stipends of 100 and then 50,
    // Features holds the kind twice and GoldStipend stays 100.
    if (!isFirst) continue;
    if (auto* stipend = feature->data_as_SubscriptionGoldStipend()) features->GoldStipend = stipend->amount();
    if (auto* outfits = feature->data_as_SubscriptionSavedOutfits()) {
      features->SavedOutfitSlots = outfits->saved_outfit_slots();
    }
    if (auto* backgrounds = feature->data_as_SubscriptionProfileBackgrounds()) {
      for (auto* background : Entries(backgrounds->profile_backgrounds())) {
        // A background that can't be read is left out, so the list holds no empty refs.
        if (auto one = ProfileBackground::Read(background)) features->ProfileBackgrounds.push_back(std::move(one));
      }
    }
  }
  for (auto* info : Entries(response.feature_info())) {
    features->FeatureInfos.push_back({GetString(info->icon_url()), GetString(info->title()),
                                      GetString(info->description()), info->design(), info->badge()});
  }
  return features;
}

std::string SubscriptionFeatures::DisplayMonthlyStipend() const {
  return Strings::subscription_gold_per_month.Format(GoldStipend);
}
std::string SubscriptionFeatures::DisplayName() const { return Strings::vaziza_plus_name_amount.Format(GoldStipend); }

namespace {

// The main plan goes before the extra ones, and those in their order. The result points into info:
// it is good only as long as info lives and its list of extras doesn't change.
template <class F>
const Subscription* FindSubscription(const ActiveSubscriptionInfo& info, F isWanted) {
  if (isWanted(info.Subscription.Source)) return &info.Subscription;
  for (auto& extra : info.ExtraSubscriptions) {
    if (isWanted(extra.Subscription.Source)) return &extra.Subscription;
  }
  return nullptr;
}

}  // namespace

const Subscription* ActiveSubscriptionInfo::TryGetUpgradeableSubscription() const {
  return FindSubscription(*this, IsUpgradeable);
}

const Subscription* ActiveSubscriptionInfo::TryGetFreeSubscription() const {
  return FindSubscription(*this, [](auto source) { return source == SubscriptionSource::LM; });
}

// Looks only at the first plan from a store. If the main plan is from IOS and an extra one from
// Android, the answer is false.
bool ActiveSubscriptionInfo::IsPaidSubscriptionFromCurrentPlatform() const {
  const auto* paid = TryGetUpgradeableSubscription();
  return paid && paid->Source == SubscriptionSource::Android;
}

}  // namespace Vaziza
