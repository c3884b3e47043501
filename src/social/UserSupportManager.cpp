/*
 * Fetches the support details of the signed-in user, keeps them, and derives age, account age and
 * subscription texts from them. Callers share one running request and then read the stored result.
 * The start or end of a session cancels the request, but the details are dropped only when the
 * user leaves or the module loads or unloads.
 */
#include "social/UserSupportManager.h"

#include "core/Async.h"
#include "core/Dates.h"
#include "core/Log.h"
#include "core/ObjectId.h"
#include "core/signals/AppSignals.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(UserSupportManager)

namespace {

std::optional<std::string> TextOf(const flatbuffers::String* text) {
  return text ? std::optional(text->str()) : std::nullopt;
}

std::string StatusOf(const fbs::shop::Subscription* subscription) {
  // Somebody who never had a subscription is reported the same way as one whose subscription is
  // inactive.
  auto status = subscription ? subscription->status() : fbs::shop::SubscriptionStatus::Inactive;
  return EnumNameSubscriptionStatus(status);
}

std::optional<std::string> RenewalOf(const fbs::shop::Subscription* subscription) {
  // The server sends the seconds until the next billing, not a date, so the result depends on the
  // clock at the moment of reading and on the local time zone.
  auto* seconds = subscription ? subscription->next_billing_date_in() : nullptr;
  if (!seconds) return std::nullopt;
  return ToDateString(LocalDate(ToDateTimeRelative(seconds->value())));
}

// The constructor reads the follower count through this, so details without a profile fail there
// and are never stored.
const fbs::user::Profile& ProfileOf(const fbs::shop::UserSupportDetails& details) {
  if (!details.profile()) throw Error("the support details have no profile");
  return *details.profile();
}

std::optional<std::chrono::year_month_day> ParseDate(std::string_view text) {
  auto parts = Split(text, '-');
  // The lengths are checked first, so 2000-2-9 is refused although its numbers would parse. They
  // also keep month and day below 100, within what the chrono types can hold.
  if (parts.size() != 3 || parts[0].size() != 4 || parts[1].size() != 2 || parts[2].size() != 2) return std::nullopt;
  auto year = Parse<int>(parts[0]);
  auto month = Parse<unsigned>(parts[1]), day = Parse<unsigned>(parts[2]);
  if (!year || !month || !day) return std::nullopt;
  auto date = std::chrono::year(*year) / std::chrono::month(*month) / std::chrono::day(*day);
  // Refuses days that the calendar does not have: 2000-02-29 passes, 2001-02-29 does not.
  return date.ok() ? std::optional(date) : std::nullopt;
}

}  // namespace

UserSupportDetails::UserSupportDetails(std::string userId, const fbs::shop::UserSupportDetails& details)
    : TotalSpend(details.cumulative_spend()),
      IsRecentSpender(details.is_recent_spender()),
      SessionCount(details.number_of_sessions()),
      Email(TextOf(details.email())),
      Birthday(TextOf(details.birthday())),
      FollowerCount(static_cast<int>(ProfileOf(details).num_followers())),
      SubscriptionStatus(StatusOf(details.subscription())),
      SubscriptionProductId(details.subscription() ? TextOf(details.subscription()->product_id()) : std::nullopt),
      SubscriptionRenewsAt(RenewalOf(details.subscription())),
      _userId(std::move(userId)) {}

int UserSupportDetails::TimeSinceAccountCreation() const {
  // The id itself holds the time at which the account was made, so no request is needed.
  auto age = Clock::Current().UtcNow() - ObjectId::FromText(_userId).CreationTime();
  return static_cast<int>(std::chrono::duration_cast<std::chrono::seconds>(age).count());
}

std::optional<int> UserSupportDetails::CalculateAge(std::string_view birthdate) {
  // No birthday is an ordinary case and is not logged, unlike a text that cannot be read. Both
  // give no age, which IsAdult counts as under 18.
  if (birthdate.empty()) return std::nullopt;
  auto birth = ParseDate(birthdate);
  if (birth) return GetAge(*birth);
  Log::Error("Failed to calculate age for birthdate {}", birthdate);
  return std::nullopt;
}

Task<> UserSupportManager::LoadAsync(Ref<AsyncContext>) {
  ClearSessionData(true);
  // The details survive a new session, but a request from before it is given up.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { ClearSessionData(false); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) { ClearSessionData(signal.UserLeft()); });
  co_return;
}

void UserSupportManager::Unload() { ClearSessionData(true); }

void UserSupportManager::ClearSessionData(bool forgetCachedDetails) {
  AsyncContext::Cancel(_requestContext);
  if (forgetCachedDetails) _supportDetails = nullptr;
}

Task<Ref<const UserSupportDetails>> UserSupportManager::LoadSupportDetailsAsync() {
  if (_supportDetails) co_return _supportDetails;
  // A completed context with no details stored means that the last attempt failed, so a new one
  // starts; a running one is joined.
  if (!_requestContext || _requestContext->IsCompleted()) {
    _requestContext = Async::Run([this](Ref<AsyncContext> context) {
      return InBackground("UserSupportManager.Load", LoadSupportDetailsInternalAsync(context));
    });
  }
  // Holds on to the context being waited for, since the member may be replaced by another request
  // meanwhile.
  auto request = _requestContext;
  co_await request->WhenCompleted();
  co_return _supportDetails;
}

Task<> UserSupportManager::LoadSupportDetailsInternalAsync(Ref<AsyncContext> context) {
  const auto local = User::Local();
  if (!local) throw Error("nobody is signed in");
  using namespace fbs::networking::socket::shop;
  WireBuilder builder;
  auto request = CreateGetUserSupportDetailsRequest(builder);
  auto answer = co_await Module::Get<ISession>().Send<GetUserSupportDetailsResponse>(std::move(builder), request);
  // Must stay ahead of the assignment below, or the details of the previous user could be stored
  // for the next one.
  context->ThrowIfCancelled();  // somebody else may have signed in meanwhile
  if (!answer->details()) throw Error("there are no support details");
  // Uses the id of the user who was signed in when the request was sent.
  auto details = std::make_shared<UserSupportDetails>(local->Id, *answer->details());
  if (auto* status = answer->details()->profile()->user_status()) User::Get(status->user());
  _supportDetails = std::move(details);
}

}  // namespace Vaziza
