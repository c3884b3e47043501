#pragma once

namespace Vaziza {

// Knows the currencies that worlds and events have of their own.
class ICurrencyDescriptors {
 public:
  virtual ~ICurrencyDescriptors() = default;
  virtual Task<std::string> GetThumbnailUrlAsync(std::string customCurrencyId) = 0;  // fails for unknown ones
};

}  // namespace Vaziza
