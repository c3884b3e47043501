#pragma once

namespace Vaziza {

// The experiments that this client was built for.
enum class FeatureFlagType { DirectoryV4, DirectoryV5, EmailVerification, Looks, LoyaltyWebShop };

// Tells to which groups of the servers' experiments the user belongs.
class IABTestingManager {
 public:
  static constexpr std::string_view DirectoryV4Test = "directory-v4", DirectoryV5Test = "directory-v5",
                                    EmailVerification = "email-verification", Looks = "looks",
                                    LoyaltyWebShop = "loyalty-web-shop";  // in the order of the types
  static constexpr std::string_view FlagOn = "on", FlagEnabled = "enabled";

  virtual ~IABTestingManager() = default;
  virtual bool IsFeatureFlagActive(FeatureFlagType type) = 0;
};

}  // namespace Vaziza
