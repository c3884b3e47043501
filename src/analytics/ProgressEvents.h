/*
 * Plain records about timed events and the season pass, each with its event name and fields in the
 * EVENT line. FinishedSession differs in how it is filled: EventTracker keeps one during a stay,
 * adds to it step by step and logs it at the end.
 */
#pragma once
#include "analytics/AnalyticsEvent.h"

// Timed events and the season pass.
namespace Vaziza::Analytics {

struct SubmittedOutfit {
  std::string event_id;
  // Needs to be set just for an outfit that is not for the current theme.
  bool for_current_theme = true;
  EVENT("Event_SubmittedOutfit", event_id, for_current_theme)
};

struct ClaimedCrewBonusReward {
  std::string event_id, crew_id, event_type;
  int index;  // of the chest
  std::string id;
  EVENT("Event_ClaimedCrewBonusReward", event_id, crew_id, event_type, index, id)
};

// One stay in an event's room.
struct FinishedSession {
  std::string event_id;
  std::optional<std::string> event_type;
  std::string event_name;
  // The counts start at 0 because EventTracker adds to them in place.
  int64_t num_tickets_collected = 0;
  int num_energy_depleted = 0;
  // EventTracker cuts off fractions: 90.7 seconds become 90.
  int session_time = 0;  // seconds
  int max_energy_used = 0, half_energy_used = 0, double_bonus_collectibles_used = 0, regular_collectibles_used = 0;
  // Absent if no maximum was known, which differs from 0, a track without progress.
  std::optional<double> participation_track_completion_pct{};  // from 0 to 1
  EVENT("Event_FinishedSession", event_id, event_type, event_name, num_tickets_collected, num_energy_depleted,
        session_time, max_energy_used, half_energy_used, double_bonus_collectibles_used, regular_collectibles_used,
        participation_track_completion_pct)
};

struct SeasonPassBoughtPremium {
  std::string season_id;
  int season_level;
  std::string season_name, product_id;
  EVENT("SeasonPass_BoughtPremium", season_id, season_level, season_name, product_id)
};

struct SeasonPassClaimedReward {
  std::string season_id, season_name;
  int season_level_index;
  EVENT("SeasonPass_ClaimedReward", season_id, season_name, season_level_index)
};

struct SeasonPassCompletedQuest {
  std::string season_id, season_name, quest_id, quest_text, template_id;
  int season_xp;
  bool repeat;
  std::string type;
  EVENT("SeasonPass_CompletedQuest", season_id, season_name, quest_id, quest_text, template_id, season_xp, repeat, type)
};

// Failed claims are reported too, so status has to be looked at before amounts are added up.
struct SeasonPassFreeXPClaimed {
  std::string status, source;  // "ok" or "fail"; "popover" or "app"
  int daily_instance;
  std::string season_id, season_name;
  int season_level, amount;
  EVENT("SeasonPass_FreeXPClaimed", status, source, daily_instance, season_id, season_name, season_level, amount)
};

}  // namespace Vaziza::Analytics
