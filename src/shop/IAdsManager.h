#pragma once

namespace Vaziza {

struct AdMetadata;

// Tells the servers what became of an advertisement.
class IAdsManager {
 public:
  virtual ~IAdsManager() = default;
  virtual void LogAdClick(const Ref<const AdMetadata>& ad, bool isLink) = 0;  // or another tap on it
  virtual void LogAdImpression(const Ref<const AdMetadata>& ad) = 0;          // it was seen
};

}  // namespace Vaziza
