#pragma once

namespace Vaziza {
struct ItemInfoConfiguration;
}

namespace Vaziza::UI {

// Containers and blind boxes have pages of their own, which are found by name: UIItemContainerInfo and
// UIBlindboxSpinItemInfo.
class IItemInfoView {
 public:
  virtual ~IItemInfoView() = default;
  virtual void SetUp(ItemInfoConfiguration about) = 0;
};

}  // namespace Vaziza::UI
