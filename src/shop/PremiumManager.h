#pragma once
#include "core/Newest.h"
#include "shop/IPremiumManager.h"
#include "shop/Subscription.h"

namespace Vaziza {

// Keeps what the servers say of the user's subscription. It is fetched with each session and outlasts it, unless the
// user leaves.
class PremiumManager final : public ModuleOf<PremiumManager, IPremiumManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

  bool IsSubscriptionActiveOrPending() const override;
  bool IsKnown() const override { return _isKnown; }
  bool HasFeature(fbs::shop::AnySubscriptionFeature feature) const override;
  std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const override;
  Ref<const Vaziza::ActiveSubscriptionInfo> ActiveSubscriptionInfo() const override { return _info; }
  Task<Ref<const Vaziza::ActiveSubscriptionInfo>> GetAndCacheActiveSubscriptionAsync() override;
  Task<Ref<const SubscriptionFeatures>> GetSubscriptionFeaturesAsync(std::string productId) override;

 private:
  void Set(Ref<const Vaziza::ActiveSubscriptionInfo> info);
  void Refresh();

  Ref<const Vaziza::ActiveSubscriptionInfo> _info;
  Ref<const SubscriptionFeatures> _defaults;  // what there is for who has none
  bool _isKnown = false;
  Newest _refreshing;
};

}  // namespace Vaziza
