/*
 * Turns the state of a gacha into plain values that can be shown: markers on a progress bar, pages
 * of completion rewards, a text of what is collected and the filled share of the bar. The lists
 * hold the counts as they stood when built, so a change means building them again or, for the
 * markers, calling UpdateProgress(). FilledShare() needs the markers sorted by count, as
 * CreateProgressDisplayItems() leaves them.
 */
#include "screens/gacha/box/BlindboxProgress.h"

#include "l10n/strings/screens/gacha/box.h"


namespace Vaziza::UI {

using enum GachaBonusRewardType;

bool ProgressDisplayItem::UpdateProgress(int progress) {
  for (auto& reward : Rewards) reward.ProgressAt = progress;
  return std::exchange(IsWon, progress >= AwardedAt) != IsWon;
}

std::vector<ProgressDisplayItem> CreateProgressDisplayItems(const Shop::Gacha& gacha) {
  const int progress = gacha.CompletionRewardProgress(), all = gacha.CompletionRewardAwardedAt();
  // The map sorts by count and joins what comes at the same one: with rewards at 3 and 5 and the
  // completion at 8, the markers are 3, 5 and 8. Within a marker, those for a limited time come
  // first.
  std::map<int, std::vector<ProgressRewardDisplayItem>> groups;
  const auto add = [&](GachaBonusRewardType type, const Shop::GachaItems& items, int at, std::optional<Clock::Utc> end = {}) {
    for (auto& item : items) groups[at].push_back({type, item, end, progress, at});
  };
  const auto& limited = gacha.LimitedTimeKompu;
  if (limited && limited->IsValid()) add(LimitedTimeKompu, limited->Rewards, all, limited->ExpirationTime);
  add(Kompu, gacha.KompuRewards, all);
  for (auto& reward : gacha.ItemProgressRewards()) add(Progress, reward.Rewards, reward.AwardedAtCount);
  std::vector<ProgressDisplayItem> items;
  for (auto& [at, rewards] : groups) items.push_back({std::move(rewards), at, false, progress >= at});
  if (!items.empty()) items.back().IsBig = true;
  return items;
}

std::string CollectedText(const Shop::Gacha& gacha) {
  const auto won = std::ranges::count_if(gacha.Rewards, [](auto& reward) { return reward.Item->IsWon; });
  return Strings::x_of_y_collected.Format(won, gacha.Rewards.size());
}

std::vector<CompletionRewardDisplayItem> CreateCompletionRewardDisplayItems(const Shop::Gacha& gacha) {
  const int progress = gacha.CompletionRewardProgress(), all = gacha.CompletionRewardAwardedAt();
  std::vector<CompletionRewardDisplayItem> items;
  const auto add = [&](GachaBonusRewardType type, const Ref<GameItem>& reward, int at, int max, std::string title) {
    items.push_back({type, reward, at, max, std::move(title)});
  };
  const auto& limited = gacha.LimitedTimeKompu;
  if (limited && limited->IsValid()) {
    add(LimitedTimeKompu, limited->Rewards.front(), progress, all, Strings::limited_time);
    items.back().ExpirationTime = limited->ExpirationTime;
  }
  for (auto& reward : gacha.KompuRewards) add(Kompu, reward, progress, all, Strings::completion_reward);
  for (auto& reward : gacha.ItemProgressRewards()) {
    if (!reward.Rewards.empty()) add(Progress, reward.Rewards.front(), progress, reward.AwardedAtCount, Strings::progress_reward);
  }
  for (auto& reward : gacha.SpinProgressRewards()) {
    if (reward.Rewards.empty()) continue;
    // Spins are measured by a counter of their own, not by the completion progress.
    add(SpinProgress, reward.Rewards.front(), gacha.SpinRewardProgress(), reward.AwardedAtCount, Strings::spin_reward);
  }
  for (auto& reward : gacha.SecretRewards) {
    // A secret has no count, so it stands at 0 of 1 or 1 of 1 and completes by the same test as
    // the others.
    items.push_back({SecretReward, reward.Item, reward.IsWon ? 1 : 0, 1, Strings::secret_upper});
  }
  return items;
}

float FilledShare(std::span<const ProgressDisplayItem> items, int progress, float firstMarker) {
  const float step = items.size() > 1 ? (1 - firstMarker) / float(items.size() - 1) : 0;
  float before = 0, marker = firstMarker;
  int awardedBefore = 0;
  for (auto& item : items) {
    if (progress < item.AwardedAt) {
      return before + (marker - before) * float(std::max(progress - awardedBefore, 0)) / float(item.AwardedAt - awardedBefore);
    }
    before = marker;
    awardedBefore = item.AwardedAt;
    marker += step;
  }
  return std::min(before, 1.0f);
}

}  // namespace Vaziza::UI
