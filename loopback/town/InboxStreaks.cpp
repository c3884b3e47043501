/*
 * Keeps a count of days in the record of a direct conversation. Only the id, the start, the last
 * moment that counted and the count matter there; StreakOf works out the rest from the clock at
 * each reading. KeepStreak raises the count and the restore request moves the last moment to now,
 * and both then send the new state through TellStreak.
 */
#include "core/ObjectId.h"
#include "loopback/town/Inbox.h"

// Two who write to each other day after day keep a streak, which goes by the clock.
namespace Vaziza::Loopback {

namespace streak = fbs::networking::socket::user::streak;
using flatbuffers::GetString;

namespace {

constexpr int64_t Day = 24 * 3600;
// Seconds since last_update_at: from 20 hours on it is at risk, from 48 lost but restorable, and
// from 72 StreakOf gives null.
constexpr int64_t AtRisk = 20 * 3600, Lost = 2 * Day, Over = 3 * Day;  // after the last day that has counted

}  // namespace

nlohmann::json Inbox::BeginStreak(const json& entry) {
  const int64_t last = JsonTables::Beginning() - entry["ago"].get<int64_t>(), days = entry["days"];
  return {{"active_streak_id", entry["id"]}, {"started_at", last - days * Day}, {"last_update_at", last}, {"count", days}};
}

// Null: there is none, or none that could be restored.
nlohmann::json Inbox::StreakOf(const Conversation& conversation) {
  auto streak = conversation.record.value("streak_info", json());
  if (streak.is_null()) return streak;
  int64_t age = SecondsNow() - streak["last_update_at"].get<int64_t>();
  // Rounding down moves nothing over a limit, as the limits are whole minutes: 72,059 becomes
  // 72,000, which is AtRisk either way.
  age -= age % 60;  // whoever asks again gets the same answer
  if (age >= Over) return nullptr;
  const bool isLost = age >= Lost;
  streak["status"] = isLost ? "Lost" : age >= AtRisk ? "AtRisk" : streak["count"] > 2 ? "Unlocked" : "Started";
  // Counts down to the next limit: at an age of 25 hours, 23 are left until Lost.
  streak["next_streak_update_in"] = (isLost ? Over : age >= AtRisk ? Lost : AtRisk) - age;
  if (isLost) {
    streak["restore"] = {{"streak_id", streak["active_streak_id"]},
                         {"time_left", Over - age},
                         {"price", {{"amount", 100}, {"type", "Gold"}}}};
  }
  return streak;
}

void Inbox::KeepStreak(Conversation& conversation, const std::string& writerId) {
  if (!conversation.Is("Direct")) return;
  auto streak = StreakOf(conversation);
  const int64_t now = SecondsNow();
  int64_t last = 0;
  if (!streak.is_null()) {
    last = streak["last_update_at"];
  } else {  // it begins on the second day
    const auto& messages = conversation.messages;
    const auto before = std::find_if(messages.rbegin(), messages.rend(),
                                     [&](auto& each) { return each.value("sender_id", "") == writerId; });
    if (before == messages.rend()) return;
    last = ObjectId::FromText((*before)["id"].get<std::string>()).A();
    // The 1 stands for the day of the earlier message; today's is added below, so the first count
    // stored is 2.
    streak = {{"active_streak_id", ObjectId::GenerateNewId().ToString()}, {"started_at", last}, {"count", 1}};
  }
  // Either the day's number has changed, as from 23:50 to 00:10, or 20 hours have passed within
  // one day.
  const bool isNewDay = now / Day != last / Day || now - last >= AtRisk;
  if (!isNewDay || now - last >= Lost) return;
  streak["count"] = streak["count"].get<int>() + 1;
  streak["last_update_at"] = now;
  conversation.record["streak_info"] = std::move(streak);
  TellStreak(conversation);
}

void Inbox::TellStreak(Conversation& conversation) {
  Tell(conversation, "", [&](Call& call, const std::string&) {
    const auto id = call.Text(conversation.Id());
    const auto info = call.Embed<fbs::streak::StreakInfo>(_tables.Write("fbs.streak.StreakInfo", StreakOf(conversation)));
    return fbs::networking::socket::inbox::CreateConversationStreakUpdatedEvent(call.out, id, info);
  });
}

void Inbox::AnswerStreaks() {
  _server.Answer([this](Call& call, const streak::RestoreStreakRequest& request) {
    const auto lost = AllOf(*call.account, [&](auto& each, auto&) {
      const auto now = StreakOf(each);
      return now.is_object() && now["status"] == "Lost" && now["active_streak_id"] == GetString(request.streak_id());
    });
    if (lost.empty()) throw Refusal{"There is no such streak"};
    auto& conversation = *lost.front();
    // Payment comes first: if it throws, the streak stays lost. Afterwards the count goes on from
    // where it stood.
    Exchange(*call.account, "went on with a streak", {.pays = {StreakOf(conversation)["restore"]["price"]}});
    conversation.record["streak_info"]["last_update_at"] = SecondsNow();
    TellStreak(conversation);
    return streak::CreateRestoreStreakResponse(call.out, call.Wallet());
  });
}

}  // namespace Vaziza::Loopback
