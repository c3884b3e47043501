#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

// What may stand behind the user's rooms, as the servers say.
class BackdropsManager final : public ModuleOf<BackdropsManager> {
 public:
  using Items = std::vector<Ref<GameItem>>;
  struct AvailableBackdrops {
    Items FromCurrentSubscriptionTier, SubscriptionLocked, Owned, Free;
  };

  Task<Ref<const AvailableBackdrops>> GetAvailableBackdropsAsync();
  // As far as is known:
  bool IsOwnedBackdrop(const std::string& id) const;
  bool IsBackdropLocked(const std::string& id) const;  // only subscribers may use it

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  Ref<const AvailableBackdrops> _cached;
};

}  // namespace Vaziza
