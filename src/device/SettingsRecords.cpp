/*
 * Turns the records of SettingsRecords.h into JSON text and back, for the overloads of ReadSetting
 * and WriteSetting that take records. Write builds a Json by the conversions defined here or the
 * library's own for maps, lists and enumerations; Read goes the other way and reports what it
 * cannot read as an Error.
 */
#include "device/SettingsRecords.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "core/Dates.h"

// Specialised in the library's namespace because ExactTime is only an alias of a std type, so
// conversions in Vaziza would not be found for it.
template <>
struct nlohmann::adl_serializer<Vaziza::ExactTime> {
  static void to_json(json& json, Vaziza::ExactTime time) { json = Vaziza::ToIsoText(time); }
  static void from_json(const json& json, Vaziza::ExactTime& time) {
    // A text that is no time leaves the value as it was; anything but a text throws.
    time = Vaziza::ParseIsoText(json.get<std::string>()).value_or(time);
  }
};

namespace Vaziza {

// Members missing from a text take their default values, so texts written before a member was
// added can still be read.
#define MEMBERS NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT
MEMBERS(NewUserJourneyState, DailyQuestOutfitChosen, FullDirectoryUnlocked)
MEMBERS(FirstSeenAnalyticsData, FirstSeenVersion, FirstSeenTimestamp, FirstSeenDate)
MEMBERS(TimeSpent::Day, Date, Room2DSeconds, WorldSeconds, HomeSeconds, DirectorySeconds, FeedSeconds, InboxSeconds,
        ShopSeconds, ProfileSeconds, ClosetSeconds, ClosetVisits, DropsFeaturedSeconds, DropsInStockSeconds,
        VwNotJoinedSectonds)
MEMBERS(TimeSpent, Entries)
MEMBERS(RetentionStats::Entry, Day, CumulativeSessionTime, SessionCount, ReportedTime, ReportedCount)
MEMBERS(RetentionStats, Entries)
#undef MEMBERS

// {"item_1_2_3": {"fileTime": 133542000000000000}}
static void to_json(Json& json, const PurchaseTimes& times) {
  // Without this an empty map would be written as null and not as {}.
  json = Json::object();
  for (auto& [item, time] : times) {
    // Ticks are tenths of a microsecond, so one second after the epoch gives UnixEpochInFileTime +
    // 10,000,000.
    auto ticks = std::chrono::floor<ExactTime::duration>(time).time_since_epoch().count();
    json[item] = {{"fileTime", ticks + UnixEpochInFileTime}};
  }
}
static void from_json(const Json& json, PurchaseTimes& times) {
  for (auto& [item, time] : json.items()) {
    // An item without "fileTime" throws, and the whole text is refused with it.
    times[item] = FromTicks(time.at("fileTime").get<int64_t>(), UnixEpochInFileTime);
  }
}

namespace {

template <class R>
std::string Write(const R& record) {
  return WriteJson(Json(record));
}
template <class R>
void Read(std::string_view text, R& record) {
  try {
    // The record is assigned only once the whole text is converted, so a failure leaves it
    // untouched.
    record = ParseJson(text).get<R>();
  } catch (const Json::exception& error) {
    // ReadJsonSetting catches Error alone; the library's own exception would pass through it.
    throw Error(error.what());
  }
}

}  // namespace

#define KEPT_AS_JSON(Record)                                        \
  std::string ToJsonText(const Record& record) { return Write(record); } \
  void ReadJsonText(std::string_view text, Record& record) { Read(text, record); }
KEPT_AS_JSON(NewUserJourneyState)
KEPT_AS_JSON(TimeSpent)
KEPT_AS_JSON(FirstSeenAnalyticsData)
KEPT_AS_JSON(RetentionStats)
KEPT_AS_JSON(TextMap)
KEPT_AS_JSON(PurchaseTimes)
KEPT_AS_JSON(FilePaths)

}  // namespace Vaziza
