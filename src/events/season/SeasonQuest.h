#pragma once
#include "base/Clock.h"

namespace Vaziza {

class GameItem;

enum class SeasonQuestType { Story, Daily, Repeat };
std::string_view ToAnalyticsString(SeasonQuestType type);

// What somebody in the story asks of the user: the phone calls it a request.
struct SeasonQuest {
  std::string QuestId{}, Text{}, Deeplink{}, ImageUrl{};
  int32_t ProgressAt = 0, ProgressMax = 0;
  bool IsCollected = false;
  int32_t XpReward = 0;
  std::optional<Clock::Utc> StartsAt{}, EndsAt{};
  std::string TemplateId{};
  bool IsRepeatable = false;
  std::vector<Ref<const GameItem>> Rewards{};
  int32_t NumOfRepeatableToClaim = 0;

  static Ref<const SeasonQuest> Read(const fbs::season::SeasonQuest& table);
  bool IsClaimable() const {
    return IsRepeatable ? NumOfRepeatableToClaim > 0 : ProgressAt >= ProgressMax && !IsCollected;
  }
};

struct SeasonQuestGroup {
  std::vector<Ref<const SeasonQuest>> Quests{};
  std::string Name{};
  Clock::Utc ResetsAt{};
  bool CanHaveRepeatable = false;

  static Ref<const SeasonQuestGroup> Read(const fbs::season::QuestGroup* table);  // none for none
};

struct SeasonRequests {
  Ref<const SeasonQuestGroup> StoryQuests{}, DailyQuests{};  // may be none
  bool HasNew = false;
};

}  // namespace Vaziza
