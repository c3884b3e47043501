/*
 * Turns wire records about crews, their members and their event results into the client's own
 * records. Texts are copied out, users are looked up through User::Get, and times given relative
 * to now become points in time, so the results do not depend on the answer they came from.
 */
#include "social/CrewRecords.h"

#include "core/Dates.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

namespace events = fbs::networking::socket::events;
using flatbuffers::GetString;

Ref<const CrewProfile> CrewProfile::Read(const fbs::crew::CrewProfile& profile) {
  // The permissions are copied as a range into the profile's own vector, which stays valid after
  // the wire record is gone.
  const auto permissions = Entries(profile.permissions());
  // Crew::Read takes a pointer because a crew may be absent elsewhere; here Needed has already
  // returned a reference, so its null case does not arise.
  return std::make_shared<CrewProfile>(CrewProfile{.Crew = Crew::Read(&Needed(profile.crew())),
                                                   .Description = GetString(profile.description()),
                                                   .DescriptionLanguage = GetString(profile.description_language()),
                                                   .CreationDate = FromUnixSeconds(profile.created_at()),
                                                   .Rank = profile.rank(),
                                                   .Permissions = {permissions.begin(), permissions.end()},
                                                   .PendingJoinRequestsCount = profile.pending_join_requests_count()});
}

CrewMember CrewMember::Read(const fbs::crew::CrewMember& member) {
  return {User::Get(Needed(member.user())), member.rank()};
}

CrewEventResult CrewEventResult::Read(const events::CrewEventResult& result) {
  return {.EventId = GetString(result.event_id()),
          .EventTitle = GetString(result.event_title()),
          .IconUrl = GetString(result.icon_url()),
          .EventEndTime = ToDateTimeRelative(result.event_ends_in()),
          .Rank = result.rank(),
          .Tickets = result.tickets(),
          .ThemeIndex = result.theme_ix()};
}

CrewEventDetails CrewEventDetails::Read(const events::GetCrewEventDetailsResponse& answer, int32_t lastMemberNumber) {
  // The event's own fields are filled first, so they are kept even when the member lists below
  // turn out unusable.
  CrewEventDetails details{.EventTitle = GetString(answer.event_title()),
                           .EventBannerUrl = GetString(answer.event_banner_url()),
                           .ThemeBannerUrl = GetString(answer.theme_banner_url()),
                           .EventStartTime = ToDateTimeRelative(answer.event_starts_in()),
                           .EventEndTime = ToDateTimeRelative(answer.event_ends_in())};
  auto* members = answer.members();
  auto* tickets = answer.tickets();
  // Members and tickets are parallel lists joined by index. With 3 members and 2 ticket counts no
  // row is made, rather than giving somebody the wrong count.
  if (!members || !tickets || members->size() != tickets->size()) return details;  // nobody knows what belongs to whom
  for (uint32_t i = 0; i < members->size(); ++i) {
    // The last row of the page gets no separator: of three members, those at index 0 and 1 have
    // one and index 2 has none.
    details.MemberResults.push_back({int32_t(lastMemberNumber + i), User::Get(members->Get(i)), tickets->Get(i),
                                     i + 1 < members->size()});
  }
  return details;
}

}  // namespace Vaziza
