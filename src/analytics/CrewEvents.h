#pragma once
#include "analytics/AnalyticsEvent.h"

// Crews.
namespace Vaziza::Analytics {

struct CreatedCrew {
  std::string crew_id;
  bool is_private;
  EVENT(ToAll("Crew_CreatedCrew", "CreatedCrew"), crew_id, is_private)
};

// One for each thing that was changed. `is_private` is what the crew was before; for its privacy what it is now.
struct UpdatedCrew {
  std::string aspect;  // "Name", "Bio", "Flag", "Privacy"
  std::string crew_id;
  bool is_private;
  EVENT("Crew_UpdatedCrew" + aspect, crew_id, is_private)
};

struct JoinedCrew {
  std::string crew_id;
  int member_count;
  EVENT(ToAll("Crew_JoinedCrew", "JoinedCrew"), crew_id, member_count)
};

struct RequestedJoin {
  std::string crew_id;
  int member_count;
  EVENT(ToAll("Crew_RequestedJoin", "JoinedCrew"), crew_id, member_count)
};

struct LeftCrew {
  std::string crew_id;
  bool is_private;
  int member_count;
  EVENT("Crew_LeftCrew", crew_id, is_private, member_count)
};

struct DisbandedCrew {
  std::string crew_id;
  bool is_private;
  int member_count;
  EVENT("Crew_DisbandedCrew", crew_id, is_private, member_count)
};

struct InvitedUser {
  std::string crew_id, user_id;
  EVENT("Crew_InvitedUser", crew_id, user_id)
};

}  // namespace Vaziza::Analytics
