#pragma once
#include "items/CurrencyCost.h"

// On how many days in a row two people have written to each other. The servers count.
namespace Vaziza::Streaks {

using fbs::streak::StreakStatus;

// How a lost streak comes back.
struct RestoreMetadata {
  explicit RestoreMetadata(const fbs::streak::RestoreMetadata& record);

  std::string StreakId;
  Clock::Utc RestoreableUntil;
  int32_t FreeRestoresLeft;
  std::optional<CurrencyCost> Price;
};

struct StreakInfo {
  static constexpr int MinStreakCount = 3, StreakOnARollCount = 2;

  explicit StreakInfo(const fbs::streak::StreakInfo& record);

  std::string ActiveStreakId;
  StreakStatus Status;
  Clock::Utc StartedAt, UpdatedAt, NextStreakUpdateAt;
  int32_t StreakCount;
  std::optional<Streaks::RestoreMetadata> RestoreMetadata;

  bool CanRestore() const { return RestoreMetadata && RestoreMetadata->RestoreableUntil > Clock::Current().UtcNow(); }
  bool HasStarted() const { return StreakCount >= MinStreakCount; }
  bool HasEnded() const { return Status == StreakStatus::Lost && !CanRestore(); }
  bool IsActive() const { return HasStarted() && !HasEnded(); }
  // The servers write no message about it, so conversations show one of their own.
  bool ShouldShowAsLocalStreakMessage() const {
    return Status == StreakStatus::AtRisk || (Status == StreakStatus::Started && StreakCount == StreakOnARollCount);
  }
};

// What a message says of a streak.
struct StreakMetadata {
  std::string StreakId;
  StreakStatus Status;
  int32_t StreakCount;
};

}  // namespace Vaziza::Streaks
