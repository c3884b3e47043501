#pragma once
#include "ui/lists/IPreloadedCell.h"

namespace Vaziza {

struct AdMetadata;

// A cell that may show an advertisement. Two of them show the same one if they have the same object.
class ITrackableCell : public IPreloadedCell {
 public:
  virtual Ref<const Vaziza::AdMetadata> AdMetadata() const = 0;  // none: no advertisement
  virtual bool IsAd() const { return AdMetadata() != nullptr; }
  virtual void OnAdViewed(const Ref<const Vaziza::AdMetadata>& ad) = 0;  // the user has seen enough of it
};

}  // namespace Vaziza
