#pragma once

namespace Vaziza {

// What the user's subscription allows.
class IPremiumManager {
 public:
  virtual ~IPremiumManager() = default;
  virtual bool IsSubscriptionActiveOrPending() const = 0;
  virtual bool HasFeature(fbs::shop::AnySubscriptionFeature feature) const = 0;
};

}  // namespace Vaziza
