#pragma once

namespace Vaziza {

class IUniversalReactionManager {
 public:
  virtual ~IUniversalReactionManager() = default;
  virtual std::vector<std::string> GetTopUsedEmojis(int count) const = 0;  // the one used most first
};

}  // namespace Vaziza
