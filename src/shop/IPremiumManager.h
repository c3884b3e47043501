#pragma once

namespace Vaziza {

struct ProfileBackground;
struct ActiveSubscriptionInfo;
struct SubscriptionFeatures;

// What the user's subscription allows.
class IPremiumManager {
 public:
  virtual ~IPremiumManager() = default;
  virtual bool IsSubscriptionActiveOrPending() const = 0;  // false as long as nothing is known
  virtual bool IsKnown() const { return true; }            // the servers have told of this user
  virtual bool HasFeature(fbs::shop::AnySubscriptionFeature feature) const = 0;
  // That subscribers may have; also for whoever is none.
  virtual std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const = 0;
  virtual Ref<const Vaziza::ActiveSubscriptionInfo> ActiveSubscriptionInfo() const = 0;  // as last heard; none without
  virtual Task<Ref<const Vaziza::ActiveSubscriptionInfo>> GetAndCacheActiveSubscriptionAsync() = 0;
  // What a plan brings; without a product, what there is for those who have none.
  virtual Task<Ref<const SubscriptionFeatures>> GetSubscriptionFeaturesAsync(std::string productId) = 0;
};

}  // namespace Vaziza
