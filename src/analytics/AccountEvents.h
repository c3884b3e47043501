#pragma once
#include "analytics/AnalyticsEvent.h"

// What users do about their account and their settings.
namespace Vaziza::Analytics {

struct LoggedOut {
  EVENT("Settings_UserLoggedOut")
};

struct SetPassword {
  int num_of_tries;
  EVENT("Settings_SetPassword", num_of_tries)
};

struct SettingsAppearanceChanged {
  std::string setting;  // "none", "system", "dark", "light"
  EVENT("Settings_AppearanceChanged", setting)
};

struct SocialLink_Linked {
  std::string platform;
  EVENT("SocialLink_Linked", platform)
};

struct ProfileSetDisplayName {
  std::string source;  // "legacy_registration", "profile_registration", "profile_settings"
  int attempts_rejected;
  std::string result;  // "saved", "cancelled"
  EVENT("Profile_SetDisplayName", source, attempts_rejected, result)
};

struct SyncedContacts {
  std::string source;
  std::optional<std::string> last_step;  // where it ended unfinished
  bool is_completed;
  int contacts_processed, contacts_found_cnt, contacts_followed_cnt;
  EVENT("Social_SyncedContacts", source, last_step, is_completed, contacts_processed, contacts_found_cnt,
        contacts_followed_cnt)
};

struct VerifiedPhoneNumber {
  std::string source;
  std::optional<std::string> last_step;  // where it ended unfinished
  bool is_completed;
  EVENT("Social_VerifiedPhoneNumber", source, last_step, is_completed)
};

struct ReferralShareAction {
  std::string welcome_gift = "random";
  EVENT(ToAll("Referral_ShareAction"), welcome_gift)
};

}  // namespace Vaziza::Analytics
