/*
 * Plain records, each kept as one JSON text under one settings key. The member names are the keys
 * in that text, so a renamed member no longer finds what was kept. The functions declared at the
 * end make ReadSetting and WriteSetting accept these types.
 */
#pragma once
#include "device/SettingsStore.h"

// Records that are kept among the settings.
namespace Vaziza {

// A member missing from the kept text reads as false, as in New() and not as in Default().
struct NewUserJourneyState {
  bool DailyQuestOutfitChosen = false, FullDirectoryUnlocked = false;

  static constexpr NewUserJourneyState Default() { return {true, true}; }  // of all who were here before
  static constexpr NewUserJourneyState New() { return {}; }                // of who has just registered
  friend bool operator==(const NewUserJourneyState&, const NewUserJourneyState&) = default;
};

struct TimeSpent {  // by the user in the parts of the program, in seconds
  struct Day {
    // Kept as an ISO text; the epoch if that is missing or unreadable.
    ExactTime Date;
    double Room2DSeconds = 0, WorldSeconds = 0, HomeSeconds = 0, DirectorySeconds = 0, FeedSeconds = 0,
           InboxSeconds = 0, ShopSeconds = 0, ProfileSeconds = 0, ClosetSeconds = 0;
    int32_t ClosetVisits = 0;
    double DropsFeaturedSeconds = 0, DropsInStockSeconds = 0;
    double VwNotJoinedSectonds = 0;  // misspelt in files since long ago
  };
  std::vector<Day> Entries;
};

struct FirstSeenAnalyticsData {
  std::string FirstSeenVersion, FirstSeenTimestamp, FirstSeenDate;
};

// Kept as a number that starts at zero, so Day1 is 0; a new order would change what kept entries
// mean.
enum class RetentionDayLevel { Day1, Day2, Day3 };
// Each value is its number of minutes.
enum class SessionTimeRetentionLevel {
  None = 0, Minutes10 = 10, Minutes20 = 20, Minutes30 = 30, Minutes45 = 45, Minutes60 = 60, Minutes75 = 75,
  Minutes90 = 90,
};
// The order gives the values, Count3 being 3, so nothing may be put in between.
enum class SessionCountRetentionLevel {
  None, Count1, Count2, Count3, Count4, Count5, Count6, Count7, Count8, Count9, Count10,
};
struct RetentionStats {
  struct Entry {
    RetentionDayLevel Day{};
    double CumulativeSessionTime = 0;
    int32_t SessionCount = 0;
    SessionTimeRetentionLevel ReportedTime{};
    SessionCountRetentionLevel ReportedCount{};
  };
  std::vector<Entry> Entries;
};

// Types of their own and not aliases: ToJsonText and ReadJsonText are found through the namespace
// of their argument, which for a bare std::map would be std.
struct TextMap : std::map<std::string, std::string> {
  using map::map;
};
struct PurchaseTimes : std::map<std::string, Clock::Utc> {  // by limited item
  using map::map;
};
// Being a type of its own also keeps it from the overload that joins lists with commas, which a
// path may contain.
struct FilePaths : std::vector<std::string> {
  using vector::vector;
};

#define KEPT_AS_JSON(Record)                    \
  std::string ToJsonText(const Record& record); \
  void ReadJsonText(std::string_view text, Record& record);
KEPT_AS_JSON(NewUserJourneyState)
KEPT_AS_JSON(TimeSpent)
KEPT_AS_JSON(FirstSeenAnalyticsData)
KEPT_AS_JSON(RetentionStats)
KEPT_AS_JSON(TextMap)
KEPT_AS_JSON(PurchaseTimes)
KEPT_AS_JSON(FilePaths)
#undef KEPT_AS_JSON

}  // namespace Vaziza
