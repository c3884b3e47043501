#pragma once

namespace Vaziza {

// A cell of a list that prepares what it shows before it comes into view.
class IPreloadedCell {
 public:
  virtual ~IPreloadedCell() = default;
  virtual void WillDisplay() {}
  virtual void WillEndDisplaying() {}
};

}  // namespace Vaziza
