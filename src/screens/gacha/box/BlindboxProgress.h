#pragma once
#include "shop/Gacha.h"

// What a blind box gives beside its items, as its pages show it.
namespace Vaziza::UI {

using GachaBonusRewardType = fbs::networking::socket::shop::GachaBonusRewardType;

// For so many different items
struct ProgressRewardDisplayItem {
  GachaBonusRewardType RewardType{};
  Ref<const GameItem> RewardItem;
  std::optional<Clock::Utc> ExpirationTime{};
  int ProgressAt = 0, ProgressMax = 0;
  bool IsWon() const { return ProgressAt >= ProgressMax; }
};

// All that comes at the same count
struct ProgressDisplayItem {
  std::vector<ProgressRewardDisplayItem> Rewards{};
  int AwardedAt = 0;
  bool IsBig = false, IsWon = false;

  bool UpdateProgress(int progress);  // whether it has just been won, or no longer is
};

std::vector<ProgressDisplayItem> CreateProgressDisplayItems(const Shop::Gacha& gacha);  // the first to come first

std::string CollectedText(const Shop::Gacha& gacha);  // "3/8 collected"; what is unpacked counts at once

// One of the pages below the name of a box
struct CompletionRewardDisplayItem {
  GachaBonusRewardType RewardType{};
  Ref<const GameItem> Reward;
  int ProgressAt = 0, ProgressMax = 0;
  std::string Title{};
  std::optional<Clock::Utc> ExpirationTime{};  // of what is there for a while only

  int CurrentProgress() const { return std::max(std::min(ProgressMax, ProgressAt), 0); }
  bool IsProgressComplete() const { return CurrentProgress() >= ProgressMax; }
  float Share() const { return ProgressMax > 0 ? float(CurrentProgress()) / float(ProgressMax) : 1; }
  friend bool operator==(const CompletionRewardDisplayItem&, const CompletionRewardDisplayItem&) = default;
};

// In the order in which they are shown: for a while only, for all of it, for so many items or spins, secret ones.
std::vector<CompletionRewardDisplayItem> CreateCompletionRewardDisplayItems(const Shop::Gacha& gacha);

// The bar that leads from marker to marker: how much of it is filled, from 0 to 1.
float FilledShare(std::span<const ProgressDisplayItem> items, int progress, float firstMarker);

}  // namespace Vaziza::UI
