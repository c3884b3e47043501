#pragma once
#include "analytics/AnalyticsEvent.h"

// How the program is used as a whole, how its connection holds, and what opens a session.
namespace Vaziza::Analytics {

struct OpenedApp {
  EVENT(ToAttribution("OpenedApp"))
};

struct ScreenshotTaken {
  std::optional<std::string> screen_name;  // of the view that was shown
  EVENT("UA_ScreenshotTaken", screen_name)
};

// Which of the variants of an experiment this user sees.
struct AbTestExposureEvent {
  std::string flag_key, variant, device_id;
  EVENT("$exposure", flag_key, variant, device_id)
};

struct RetentionSessionCountEvent {
  int day, count;  // from 1
  EVENT(ToAttribution(fmt::format("Session_Count_D{}_{}", day, count)))
};

struct RetentionSessionTimeEvent {
  int day, minutes;
  EVENT(ToAttribution(fmt::format("Session_Time_D{}_{}m", day, minutes)))
};

struct SessionSpentTime {
  std::string date;  // "2026-12-24"
  double time_spent_worlds_minutes, time_spent_rooms_minutes, time_spent_home_minutes, time_spent_directory_minutes,
      time_spent_messenger_minutes, time_spent_newsfeed_minutes, time_spent_shop_minutes, time_spent_profile_minutes,
      time_spent_closet_minutes;
  int visits_closet;
  double time_spent_drop_featured_minutes, time_spent_drop_in_stock_minutes, time_spent_vw_not_joined_minutes;
  EVENT("Session_SpentTime", date, time_spent_worlds_minutes, time_spent_rooms_minutes, time_spent_home_minutes,
        time_spent_directory_minutes, time_spent_messenger_minutes, time_spent_newsfeed_minutes,
        time_spent_shop_minutes, time_spent_profile_minutes, time_spent_closet_minutes, visits_closet,
        time_spent_drop_featured_minutes, time_spent_drop_in_stock_minutes, time_spent_vw_not_joined_minutes)
};

struct DiagnosticsDisconnectTracking {
  std::string socket_type;  // "Session", "World", "Unknown"
  bool is_network_reachable;
  std::optional<int64_t> connected_timestamp;  // Unix seconds
  int64_t disconnected_timestamp;
  std::string error_code;                          // empty without an error
  std::optional<std::string> internal_error_code;  // how the socket was closed: "Abnormal"
  bool is_visible_to_user, was_backgrounded;
  EVENT("Diagnostics_DisconnectTracking", socket_type, is_network_reachable, connected_timestamp,
        disconnected_timestamp, error_code, internal_error_code, is_visible_to_user, was_backgrounded)
};

struct WhatsNewPopupClosed {
  std::string post_id, post_caption_first_50;  // plain text
  int time_spent_open, max_percent_content_scrolled, content_height, scroll_container_height;
  EVENT("WhatsNew_PopupClosed", post_id, post_caption_first_50, time_spent_open, max_percent_content_scrolled,
        content_height, scroll_container_height)
};

struct SurveySubmitted {
  std::string event_name;           // each survey has its own
  std::string answer, survey_type;  // their ids
  int answer_index;                 // from 1; 0: none of those that were offered
  Properties context;               // what the server wants to find again
  EVENT(event_name, answer, survey_type, answer_index, context)
};

struct NujIntentTapped {
  std::string intent;  // "dailyquests", "travel"
  EVENT("NUJ_IntentTapped", intent)
};

}  // namespace Vaziza::Analytics
