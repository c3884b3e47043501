#pragma once

namespace Vaziza {

struct ProfileBackground;

// What the user's subscription allows.
class IPremiumManager {
 public:
  virtual ~IPremiumManager() = default;
  virtual bool IsSubscriptionActiveOrPending() const = 0;
  virtual bool HasFeature(fbs::shop::AnySubscriptionFeature feature) const = 0;
  // That subscribers may have; also for whoever is none.
  virtual std::vector<Ref<const ProfileBackground>> ProfileBackgrounds() const = 0;
};

}  // namespace Vaziza
