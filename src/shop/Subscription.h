#pragma once
#include "base/Clock.h"
#include "l10n/LocalizedString.h"

namespace Vaziza {

struct ProfileBackground;

// Where a plan was bought. LM: a gift from the service.
enum class SubscriptionSource : uint8_t { Android, IOS, Web, LM, Unknown };
SubscriptionSource ReadSubscriptionSource(std::string_view name);
constexpr bool IsUpgradeable(SubscriptionSource source) {
  return source == SubscriptionSource::Android || source == SubscriptionSource::IOS;
}
// Why it can't be changed here.
LocalizedString ToManagePlanInfo(SubscriptionSource source, bool hasExtraSub, bool canChangePlan);
// The store's account pays for somebody else already.
LocalizedString ToAlreadySubscribedTitle(std::optional<SubscriptionSource> source);
LocalizedString ToAlreadySubscribedMessage(std::optional<SubscriptionSource> source);

struct Subscription {
  std::string ProductId{};  // the store's
  fbs::shop::SubscriptionStatus Status = fbs::shop::SubscriptionStatus::Inactive;
  std::optional<Clock::Utc> NextBillingDateAt{};
  SubscriptionSource Source = SubscriptionSource::Unknown;

  static Subscription Read(const fbs::shop::Subscription& table);
  bool IsActiveOrPending() const { return Status != fbs::shop::SubscriptionStatus::Inactive; }
};

// One of the things that subscribers get, as it is told.
struct SubscriptionFeatureInfo {
  std::string IconUrl{}, Title{}, Description{};
  fbs::shop::SubscriptionFeatureInfoDesign Design{};
  fbs::shop::SubscriptionFeatureInfoBadge Badge{};
};

struct SubscriptionFeatures {
  std::vector<fbs::shop::AnySubscriptionFeature> Features{};
  int32_t GoldStipend = 0;  // a month
  int32_t SavedOutfitSlots = 0;
  std::vector<Ref<const ProfileBackground>> ProfileBackgrounds{};
  std::vector<SubscriptionFeatureInfo> FeatureInfos{};

  static Ref<const SubscriptionFeatures> Read(
      const fbs::networking::socket::shop::GetSubscriptionFeatureInfoListResponse& response);
  bool Has(fbs::shop::AnySubscriptionFeature feature) const {
    return std::ranges::find(Features, feature) != Features.end();
  }
  std::string DisplayMonthlyStipend() const;
  std::string DisplayName() const;
};

struct ExtraSubscription {
  Vaziza::Subscription Subscription{};
  SubscriptionFeatures Features{};
};

struct ActiveSubscriptionInfo {
  Vaziza::Subscription Subscription{};
  SubscriptionFeatures Features{};
  std::vector<ExtraSubscription> ExtraSubscriptions{};

  const Vaziza::Subscription* TryGetUpgradeableSubscription() const;  // bought in a store; none: there is none
  const Vaziza::Subscription* TryGetFreeSubscription() const;         // a gift; the same
  bool IsPaidSubscriptionFromCurrentPlatform() const;
};

}  // namespace Vaziza
