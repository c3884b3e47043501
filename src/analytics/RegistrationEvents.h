#pragma once
#include "analytics/AnalyticsEvent.h"
#include "net/LoginTypes.h"

// Coming in: the first start, the steps of the registration, signing in. `tap_count` is what the touch manager counted
// since it was last asked, `time_spent_since_last_step` the seconds since anything was logged.
namespace Vaziza::Analytics {

enum class RegistrationGender { Male, Female, Unknown };
ENUM_NAMES(RegistrationGender, Male, Female, Unknown)

enum class RegistrationReferralType { None, UserLink };
ENUM_NAMES(RegistrationReferralType, None, UserLink)

struct RegistrationFirstLaunch {
  EVENT(ToAll("Registration_FirstLaunch"))
};

struct RegistrationSeenIntroScreen {
  double time_since_startup;
  RegistrationReferralType referral_type;
  std::optional<std::string> referrer{};  // the id of who invited the user
  EVENT(ToAll("Registration_SeenIntroScreen"), time_since_startup, referral_type, referrer)
};

struct ChosenPlazaAvatar {
  int tap_count;
  bool is_return_from_next_steps;
  std::vector<std::string> items_list;  // what the avatar wears, sorted
  double time_spent_since_last_step;
  bool is_return_from_birthday_step;
  double time_since_startup;
  EVENT("Registration_ChosenPlazaAvatar", tap_count, is_return_from_next_steps, items_list, time_spent_since_last_step,
        is_return_from_birthday_step, time_since_startup)
};

struct RegistrationChoseGender {
  RegistrationGender gender;
  int tap_count;
  double time_spent_since_last_step;
  EVENT(ToAll("Registration_ChoseGender"), gender, tap_count, time_spent_since_last_step)
};

struct RegistrationChangedDefaultOutfit {
  std::string category;  // AnalyticsName of the type of clothing
  int tap_count;
  EVENT(ToAll("Registration_ChangedDefaultOutfit"), category, tap_count)
};

struct RegistrationFinishedDressingAvatar {
  int num_changed, tap_count;
  double time_since_startup;
  EVENT(ToAll("Registration_FinishedDressingAvatar"), num_changed, tap_count, time_since_startup)
};

struct RegistrationPickedUsername {
  int attempt_count, tap_count;
  EVENT(ToAll("Registration_PickedUsername"), attempt_count, tap_count)
};

struct RegistrationPickedDisplayName {
  int attempt_count, tap_count;
  EVENT(ToAll("Registration_PickedDisplayName"), attempt_count, tap_count)
};

struct RegistrationPickedBirthday {
  int age, tap_count;
  EVENT(ToAll("Registration_PickedBirthday"), age, tap_count)
};

struct RegistrationPickedStarterRoom {
  std::string selected_room;
  int tap_count;
  EVENT(ToAll("Registration_PickedStarterRoom"), selected_room, tap_count)
};

struct RegistrationFinishedRegistration {
  bool success;
  int tap_count;
  std::string result;  // the server's code by its name; empty if there was none
  EVENT("Registration_FinishedRegistration", success, tap_count, result)
};

struct RegistrationWentBack {
  std::string From, To;  // classes of the pages; "unknown" without one
  EVENT(ToAll("Registration_WentBack"), From, To)
};

struct RegistrationLoggedIn {
  bool success;
  LoginMethod method;
  EVENT(ToAll("Registration_LoggedIn"), success, method)
};

struct RegistrationAddedNewRegistration {
  LoginMethod method;
  EVENT("Registration_AddedNewRegistration", method)
};

struct RegistrationSubmittedForgotPassword {
  EVENT(ToAll("Registration_SubmittedForgotPassword"))
};

struct CreatedUser {
  EVENT(ToAll("UA_CreatedUser", "CreatedUser"))
};

}  // namespace Vaziza::Analytics
