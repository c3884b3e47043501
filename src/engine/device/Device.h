#pragma once
#include "engine/DataAsset.h"

namespace Vaziza::Engine {

// What a desktop cannot know of the screen that its window stands for.
class ScreenFacts : public DataAsset {
 public:
  std::optional<float> density;  // pixels per unit; none: the window's own
  std::optional<float> dpi;      // none: 163 for each unit
  std::optional<float> refreshRate;  // none: the window's own
  int statusBar = 0, bottomInset = 0;  // pixels that the system covers
  bool isLandscape = false, isTablet = false;

 protected:
  void ReadFields(DataReader& fields) override;
};

struct MemoryFacts {
  uint64_t total = 0, available = 0;  // bytes
  uint64_t threshold = 0;             // below it the system is short of memory
  static MemoryFacts Read();
};

}  // namespace Vaziza::Engine
