#pragma once
#include "net/IABTestingManager.h"

namespace Vaziza {

struct FeatureFlag {
  std::string Key;
  std::optional<std::string> Variant;
  FeatureFlagType Type;
};

// Keeps what the latest session told. Experiments that the client doesn't know are ignored.
class ABTestingManager final : public ModuleOf<ABTestingManager, IABTestingManager> {
 public:
  bool IsFeatureFlagActive(FeatureFlagType type) override;
  std::optional<std::string> GetVariantForFeatureFlag(FeatureFlagType type) const;
  Task<> IsABTestingLoaded();  // done once a session has told; cancelled if the module is unloaded before
  static Task<std::vector<FeatureFlag>> FetchFeatureFlagsAsync();  // without a session; they are not kept

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void OnSessionMetadata(const fbs::user::UserSessionMetadata* user);

  std::vector<FeatureFlag> _activeFeatureFlags;
  bool _areFeatureFlagsSet = false;
  std::vector<TaskSource<>> _waiting;
};

}  // namespace Vaziza
