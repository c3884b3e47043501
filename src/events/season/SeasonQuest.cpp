/*
 * Turns season quests and their groups from the wire into shared read-only objects, and names
 * quest types for analytics. Times arrive as seconds from now and become points in time during
 * reading, so a message kept for a while and read late would give late times. Reading a group
 * reads its quests too.
 */
#include "events/season/SeasonQuest.h"

#include "base/Numbers.h"
#include "core/Dates.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

using flatbuffers::GetString;

std::string_view ToAnalyticsString(SeasonQuestType type) {
  switch (type) {
    case SeasonQuestType::Story: return "story";
    case SeasonQuestType::Daily: return "daily";
    case SeasonQuestType::Repeat: return "repeat";
  }
  return "";
}

Ref<const SeasonQuest> SeasonQuest::Read(const fbs::season::SeasonQuest& table) {
  // Absence stays nullopt, which differs from 0 seconds: that is a real time.
  const auto in = [](const fbs::misc::NullableInt* seconds) {
    return seconds ? std::optional(ToDateTimeRelative(seconds->value())) : std::nullopt;
  };
  const auto rewards = GameItem::Read(table.rewards());
  return std::make_shared<SeasonQuest>(SeasonQuest{
      .QuestId = GetString(table.quest_id()),
      .Text = GetString(table.text()),
      .Deeplink = GetString(table.deeplink()),
      .ImageUrl = GetString(table.image_url()),
      .ProgressAt = table.progress_at(),
      .ProgressMax = table.progress_max(),
      .IsCollected = table.is_collected(),
      .XpReward = table.xp_reward(),
      .StartsAt = in(table.starts_in()),
      .EndsAt = in(table.ends_in()),
      .TemplateId = GetString(table.template_id()),
      .IsRepeatable = table.repeatable(),
      .Rewards = {rewards.begin(), rewards.end()},
      .NumOfRepeatableToClaim = table.num_of_repeatable_to_claim(),
  });
}

Ref<const SeasonQuestGroup> SeasonQuestGroup::Read(const fbs::season::QuestGroup* table) {
  if (!table) return nullptr;
  // By way of double, so that a count beyond the range of int is cut to its limit, 2147483647, and
  // does not wrap.
  const int seconds = Saturate<int>(static_cast<double>(table->resets_in()));
  return std::make_shared<SeasonQuestGroup>(SeasonQuestGroup{ReadAll(table->quests(), SeasonQuest::Read),
                                                             GetString(table->name()), ToDateTimeRelative(seconds),
                                                             table->can_have_repeatable()});
}

}  // namespace Vaziza
