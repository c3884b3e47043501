#pragma once
#include "analytics/AnalyticsEvent.h"

// Rooms, worlds and their directory.
namespace Vaziza::Analytics {

struct SwitchedRoom {
  std::string room_id, room_name;
  EVENT(ToAll("UA_SwitchedRoom", "SwitchedRoom"), room_id, room_name)
};

struct VwFinishedVisit {
  std::string vw_type, vw_id, vw_name;  // "room", "world"
  double time_spent_minutes = 0;
  std::optional<std::string> content_language{};  // the first that the user has chosen
  int64_t num_bytes_downloaded = 0;
  double load_time;  // in seconds
  int num_furniture;
  int whispers_sent = 0, vw_messages_sent = 0;
  std::string emotes_usage_dictionary{};  // ["wave"::3,"dance"::1]
  bool is_home_room;
  int room_camera_taps = 0, room_camera_image_share_taps = 0, room_camera_image_save_taps = 0,
      room_camera_image_post_taps = 0;
  int social_x_taps = 0, social_tiktok_taps = 0, social_snapchat_taps = 0, social_instagram_taps = 0;
  int inbox_messages_sent = 0;
  EVENT("VW_FinishedVisit", vw_type, vw_id, vw_name, time_spent_minutes, content_language, num_bytes_downloaded,
        load_time, num_furniture, whispers_sent, vw_messages_sent, emotes_usage_dictionary, is_home_room,
        room_camera_taps, room_camera_image_share_taps, room_camera_image_save_taps, room_camera_image_post_taps,
        social_x_taps, social_tiktok_taps, social_snapchat_taps, social_instagram_taps, inbox_messages_sent)
};

struct CreatedRoom {
  EVENT(ToAttribution("CreatedRoom"))
};

struct DesignModeRoomSaved {
  std::string room_name, room_id;
  bool background_changed;  // another backdrop than the room has
  std::optional<std::string> background_id, background_name;
  std::string role;                      // of the user: "owner", "designer", "regular"
  std::string owner_username, owner_id;  // a person's or a crew's; "N/A"
  double time_spent_minutes;             // since the last time that it was saved
  EVENT("DesignMode_RoomSaved", room_name, room_id, background_changed, background_id, background_name, role,
        owner_username, owner_id, time_spent_minutes)
};

struct NujDirectoryUnlocked {
  EVENT("Directory_Unlocked")
};

struct ChangedDefaultContentLanguage {
  std::string default_language, new_languages;  // codes, joined with ","
  EVENT("Directory_ChangedDefaultContentLanguage", default_language, new_languages)
};

}  // namespace Vaziza::Analytics
