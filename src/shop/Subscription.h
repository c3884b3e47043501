#pragma once
#include "base/Clock.h"

namespace Vaziza {

struct ProfileBackground;

// Where a plan was bought. LM: a gift from the service.
enum class SubscriptionSource : uint8_t { Android, IOS, Web, LM, Unknown };

struct Subscription {
  std::string ProductId{};  // the store's
  fbs::shop::SubscriptionStatus Status = fbs::shop::SubscriptionStatus::Inactive;
  std::optional<Clock::Utc> NextBillingDateAt{};
  SubscriptionSource Source = SubscriptionSource::Unknown;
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
};

struct ExtraSubscription {
  Vaziza::Subscription Subscription{};
  SubscriptionFeatures Features{};
};

struct ActiveSubscriptionInfo {
  Vaziza::Subscription Subscription{};
  SubscriptionFeatures Features{};
  std::vector<ExtraSubscription> ExtraSubscriptions{};
};

}  // namespace Vaziza
