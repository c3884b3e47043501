#pragma once
#include "analytics/AnalyticsEvent.h"

// The closet and the outfit of the day.
namespace Vaziza::Analytics {

struct OOTD_Submitted {
  std::string outfit_items, hashtag;                  // ids, joined with ", "
  std::optional<std::string> reward_currency_type{};  // AnalyticsName, like all currencies, items and rarities here
  int reward_currency_amount = 0;
  std::string source;  // AnalyticsName of the SubmitOotdSource
  int64_t time_spent;  // seconds; -1: not known
  EVENT("OOTD_Submitted", outfit_items, hashtag, reward_currency_type, reward_currency_amount, source, time_spent)
};

struct OOTD_SavedPhoto {
  std::string outfit_items;  // ids, joined with ","
  EVENT("OOTD_SavedPhoto", outfit_items)
};

struct ClosetSaved {
  std::vector<std::string> items{};
  int change_count;
  bool layering_changed, slider_height_changed;
  std::optional<std::string> slider_height_value{};  // the item that gives the body its size
  bool pet_saved;
  int pet_changes, pet_bindings;
  EVENT("Closet_SavedCloset", items, change_count, layering_changed, slider_height_changed, slider_height_value,
        pet_saved, pet_changes, pet_bindings)
};

}  // namespace Vaziza::Analytics
