/*
 * Handles warnings, suspensions, birthdays and proofs of age. A warning is kept with the account
 * and pushed at once; TellWarnings pushes again what is still kept, until the user acknowledges
 * it. Suspensions go through the server, whether a moderator or a birthday causes them.
 */
#include "core/Dates.h"
#include "loopback/server/Server.h"

// What moderators do about people, what people report, and how old one has to be.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using user::ResolutionType;

namespace {

// Anything outside the table is taken for its nearest end: 3 gives 24 hours, and 9 gives the 168
// hours of the last entry. A length of 0 makes it a warning in Moderate.
std::chrono::hours LengthOf(ResolutionType resolution) {
  constexpr int lengths[] = {0, 1, 12, 24, 3 * 24, 7 * 24};
  return std::chrono::hours(lengths[std::clamp(int(resolution), 0, int(std::size(lengths)) - 1)]);
}

void TellWarning(Server& server, const Account& who, const std::string& reason, const std::string& offence) {
  server.PushTo(who, [&](Call& call) {
    const auto text = call.Quote(reason);
    return user::CreateWarningEvent(call.out, text, call.Text(offence));
  });
}

void Moderate(Call& call, const user::ModerateUserRequest& request) {
  using enum fbs::user::Privilege;
  auto& offender = call.Find(request.offender_id());
  const auto length = LengthOf(request.resolution());
  const bool isWarning = length.count() == 0;
  // A warning takes a Moderator, anything longer a Moderator2. This is checked before anything
  // changes.
  if (call.account->privilege < (isWarning ? Moderator : Moderator2)) throw Refusal{"That isn't yours to decide"};
  const auto reason = GetString(request.explanation()), offence = GetString(request.offense());
  if (!isWarning) return call.server.Suspend(offender, {.reason = reason, .until = Clock::Current().UtcNow() + length});
  offender.warnings.emplace_back(reason, offence);
  TellWarning(call.server, offender, reason, offence);
}

constexpr auto AgeDeed = "somebody has shown their age";  // their id, and whether they are of age

}  // namespace

// Doesn't set isOfAge itself. That is left to what AddSafetyAnswers registers for the same deed,
// so the text written here and its reading there have to change together.
void SettleAge(Server& server, const Account& who, bool isOfAge) {
  server.Happen(AgeDeed, fmt::format("{} {}", who.id, isOfAge ? "yes" : "no"));
  server.PushTo(who, [&](Call& call) { return user::CreateAgeVerificationChangedEvent(call.out, isOfAge); });
  server.PushTo(who, [](Call& call) {
    return user::CreateUserAccountStatusUpdatedEvent(call.out, fbs::user::CreateUserAccountStatus(call.out, false, true));
  });
}

void TellWarnings(Server& server, const Account& who) {
  for (auto& [reason, offence] : who.warnings) TellWarning(server, who, reason, offence);
}

void AddSafetyAnswers(Server& server) {
  server.LetHappen(AgeDeed, [&server](auto& detail) {
    // "u7 no" is split into the id "u7" and an ending other than "yes", which means not of age. An
    // id that no account has is passed over.
    const auto end = detail.find(' ');
    if (auto* who = server.FindAccount(&Account::id, detail.substr(0, end))) who->isOfAge = detail.ends_with("yes");
  });
  server.Answer([](Call& call, const user::ReportUserRequest&) { return user::CreateReportUserResponse(call.out); });
  server.Answer([](Call& call, const user::ModerateUserRequest& request) {
    Moderate(call, request);
    return user::CreateModerateUserResponse(call.out);
  });
  server.Answer([](Call& call, const user::AckWarningMessageRequest&) {
    // One acknowledgement clears all warnings, however many there are.
    call.account->warnings.clear();
    return user::CreateAckWarningMessageResponse(call.out);
  });
  server.Answer([](Call& call, const user::SetBirthdayRequest& request) {
    constexpr std::chrono::years youngest(13);
    int year = 0;
    unsigned month = 0, day = 0;
    if (std::sscanf(request.birthday()->c_str(), "%d-%u-%u", &year, &month, &day) != 3) throw Error("that is no date");
    const auto birthday = std::chrono::year(year) / std::chrono::month(month) / std::chrono::day(day);
    if (GetAge(birthday) < youngest.count()) {
      // Somebody born on 2015-06-01 is suspended until 2028-06-01. For 2016-02-29 the sum is a day
      // that 2029 doesn't have, and sys_days makes it the first of March.
      call.server.Suspend(*call.account, {.type = fbs::networking::SuspensionType::UNDERAGE,
                                          .reason = "You have to be 13 to live here",
                                          .until = std::chrono::sys_days(birthday + youngest)});
    }
    return user::CreateSetBirthdayResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
