/*
 * The module behind IAdsManager, through which the client reports what happens to advertisements.
 */
#pragma once
#include "shop/IAdsManager.h"

namespace Vaziza {

class AdsManager final : public ModuleOf<AdsManager, IAdsManager> {
 public:
  void LogAdClick(const Ref<const AdMetadata>& ad, bool isLink) override;
  void LogAdImpression(const Ref<const AdMetadata>& ad) override;
};

}  // namespace Vaziza
