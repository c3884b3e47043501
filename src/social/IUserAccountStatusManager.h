#pragma once

namespace Vaziza {

// What the servers want to know of the user before they let him do everything.
class IUserAccountStatusManager {
 public:
  virtual ~IUserAccountStatusManager() = default;
  virtual Task<std::string> GenerateVerifyAgeUrl() = 0;  // of pages that verify the age, good for one visit; or empty
};

}  // namespace Vaziza
