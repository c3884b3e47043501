#pragma once

namespace Vaziza {

struct ProfileBackground;
struct ActiveSubscriptionInfo;

// What the user's subscription allows.
class IPremiumManager {
 public:
  virtual ~IPremiumManager() = default;
  virtual bool IsSubscriptionActiveOrPending() const = 0;
  virtual bool HasFeature(fbs::shop::AnySubscriptionFeature feature) const = 0;
  // That subscribers may have; also for whoever is none.
  virtual std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const = 0;
  virtual Ref<const Vaziza::ActiveSubscriptionInfo> ActiveSubscriptionInfo() const = 0;  // as last heard; none without
  virtual Task<Ref<const Vaziza::ActiveSubscriptionInfo>> GetAndCacheActiveSubscriptionAsync() = 0;
};

}  // namespace Vaziza
