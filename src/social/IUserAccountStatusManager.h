#pragma once
#include "base/Flags.h"

namespace Vaziza {

// What the servers want to know of the user before they allow everything.
struct UserAccountStatus {
  bool VerifyAgeRequired = false, VerifyAgeCompleted = false;
  friend bool operator==(const UserAccountStatus&, const UserAccountStatus&) = default;
};

enum class UserAccountStatusProperty : int32_t { VerifyAgeRequired = 1, VerifyAgeCompleted = 2, All = 2147483647 };
FLAGS(UserAccountStatusProperty)

namespace Signals {

struct UserAccountStatusUpdated {
  UserAccountStatus Status;
  UserAccountStatusProperty Updates;  // what changed

  bool VerifyAgeRequiredChanged() const { return Has(Updates, UserAccountStatusProperty::VerifyAgeRequired); }
  bool VerifyAgeCompletedChanged() const { return Has(Updates, UserAccountStatusProperty::VerifyAgeCompleted); }
};

}  // namespace Signals

class IUserAccountStatusManager {
 public:
  virtual ~IUserAccountStatusManager() = default;
  virtual Task<std::optional<UserAccountStatus>> LoadStatusAsync() = 0;  // none: the servers do not tell
  virtual Task<std::string> GenerateVerifyAgeUrl() = 0;  // of pages that verify the age, good for one visit; or empty
};

}  // namespace Vaziza
