#pragma once
#include "social/Crew.h"

// What is known of a crew beyond its name and flag. To change a record, copy it.
namespace Vaziza {

class ILocationInfo;
class User;

using fbs::crew::CrewRank;

struct CrewProfile {
  Ref<const Vaziza::Crew> Crew;
  std::string Description{}, DescriptionLanguage{};
  Clock::Utc CreationDate{};
  CrewRank Rank{};                                      // of the local user, who may be no more than invited
  std::vector<fbs::crew::CrewPermission> Permissions{};  // theirs, too
  int32_t PendingJoinRequestsCount = 0;

  static Ref<const CrewProfile> Read(const fbs::crew::CrewProfile& profile);
};

struct CrewMember {
  Ref<Vaziza::User> User;
  CrewRank Rank{};

  static CrewMember Read(const fbs::crew::CrewMember& member);
};
constexpr bool CanInvite(CrewRank rank) { return rank >= CrewRank::Senior && rank <= CrewRank::Founder; }

using CrewMembers = std::vector<CrewMember>;

// All that the screens of one crew show. What has changed is another object.
struct CrewData {
  Ref<const Vaziza::Crew> Crew{};
  Ref<const CrewProfile> Profile{};
  Ref<const CrewMembers> Members{};
  Ref<const std::vector<Ref<ILocationInfo>>> Rooms{};
};

// What its founders and admins may set.
struct CrewConfiguration {
  std::string Name, Description{};
  CrewFlag Flag{};
  bool IsPublic = true;
};

namespace Signals {
struct CrewDataUpdatedSignal {
  Ref<const CrewData> NewData, OldData;  // the old one may be none
};
struct CrewCreated {  // by the local user
  Ref<const Vaziza::Crew> Crew;
};
struct CrewLost {  // the local user is in it no more
  Ref<const Vaziza::Crew> Crew;
  bool IsOwnWish;  // otherwise they were sent out, or somebody else has disbanded it
};
}  // namespace Signals

// How a crew did in an event.
struct CrewEventResult {
  std::string EventId{}, EventTitle{}, IconUrl{};
  Clock::Utc EventEndTime{};
  uint32_t Rank = 0;
  uint64_t Tickets = 0;
  int32_t ThemeIndex = 0;

  static CrewEventResult Read(const fbs::networking::socket::events::CrewEventResult& result);
};

struct CrewEventMemberResult {
  int32_t Order;
  Ref<Vaziza::User> User;
  uint64_t Tickets;
  bool ShowSeparator;  // below it
};

// A page of what its members did for that.
struct CrewEventDetails {
  std::string EventTitle{}, EventBannerUrl{}, ThemeBannerUrl{};
  Clock::Utc EventStartTime{}, EventEndTime{};
  std::vector<CrewEventMemberResult> MemberResults{};

  // After the members that are shown already.
  static CrewEventDetails Read(const fbs::networking::socket::events::GetCrewEventDetailsResponse& answer,
                               int32_t lastMemberNumber);
};

}  // namespace Vaziza
