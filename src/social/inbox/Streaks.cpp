/*
 * Turns the FlatBuffers records of streaks into plain values. Times given as what is left become
 * points in time, so CanRestore can compare them with the clock later.
 */
#include "social/inbox/Streaks.h"

#include "core/Dates.h"

namespace Vaziza::Streaks {

using flatbuffers::GetString;

RestoreMetadata::RestoreMetadata(const fbs::streak::RestoreMetadata& record)
    : StreakId(GetString(record.streak_id())),
      RestoreableUntil(ToDateTimeRelative(record.time_left())),
      FreeRestoresLeft(record.free_restores_left()) {
  if (record.price()) Price = CurrencyCost::Read(record.price());
}

StreakInfo::StreakInfo(const fbs::streak::StreakInfo& record)
    : ActiveStreakId(GetString(record.active_streak_id())),
      Status(record.status()),
      StartedAt(FromUnixSeconds(record.started_at())),
      UpdatedAt(FromUnixSeconds(record.last_update_at())),
      NextStreakUpdateAt(ToDateTimeRelative(record.next_streak_update_in())),
      StreakCount(record.count()) {
  // Absent tables are null. Without this one CanRestore is false, and a Lost streak has ended.
  if (record.restore()) RestoreMetadata.emplace(*record.restore());
}

}  // namespace Vaziza::Streaks
