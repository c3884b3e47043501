#pragma once
#include "social/Intercom.h"

namespace Vaziza {

class AsyncContext;

// What the servers know about the user for those who help them, and for features that depend on it.
class UserSupportDetails {
  using Text = std::optional<std::string>;

 public:
  // Throws if the profile is missing.
  UserSupportDetails(std::string userId, const fbs::shop::UserSupportDetails& details);

  const int TotalSpend;
  const bool IsRecentSpender;
  const int SessionCount;
  const Text Email, Birthday;  // "2000-02-29"
  const int FollowerCount;
  const std::string SubscriptionStatus;  // "Active", "Inactive", "Pending"
  const Text SubscriptionProductId, SubscriptionRenewsAt;

  std::optional<int> PlayerAge() const { return CalculateAge(Birthday.value_or("")); }
  bool IsAdult() const { return PlayerAge().value_or(0) >= 18; }
  int TimeSinceAccountCreation() const;  // in seconds
  int DaysSinceAccountCreation() const { return TimeSinceAccountCreation() / 86400; }
  static std::optional<int> CalculateAge(std::string_view birthdate);

 private:
  const std::string _userId;
};

class UserSupportManager final : public ModuleOf<UserSupportManager> {
 public:
  // Loaded once, however many ask. None if that failed: the next to ask tries again.
  Task<Ref<const UserSupportDetails>> LoadSupportDetailsAsync();

  void ShowFaq() { _intercom->ShowFaq(); }
  void ShowCommunityGuidelines() { _intercom->ShowCommunityGuidelines(); }
  void ShowPremiumFaq() { _intercom->ShowPremiumFaq(); }
  void ShowSupportCenter() { _intercom->ShowSupportCenter(); }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  Task<> LoadSupportDetailsInternalAsync(Ref<AsyncContext> context);
  void ClearSessionData(bool forgetCachedDetails);

  std::unique_ptr<IIntercom> _intercom = std::make_unique<Intercom>();
  Ref<const UserSupportDetails> _supportDetails;
  Ref<AsyncContext> _requestContext;  // also of the last request, once it has ended
};

}  // namespace Vaziza
